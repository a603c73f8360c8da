#pragma once
#include <optional>

#include "data/Price.h"
#include "engine/List.h"
#include "engine/ScrollView.h"
#include "game/Core/BaseScene.h"
#include "game/Escort/Escort.h"

class Navigator;

// The road on which carts drive to their goal: the player's own, and those of others, which can be robbed.
class EscortScene : public BaseScene {
public:
    explicit EscortScene(const Value& reply);

protected:
    void onEnter() override;
    void back() override;

private:
    // A cart on the road.
    struct OnRoad {
        Cart cart;
        Ref<Node> node;
        bool gone = false;  // somebody else's has arrived
    };
    void load(const Value& reply);
    void put(const Cart& cart);
    void remove(bool own);
    float acrossOf(const Cart& cart) const;
    float heightOf(const Cart& cart) const;
    void drive();
    void arrive(OnRoad& one);
    void collect(const Request& request, const Price& price = {});
    void comeAgain();
    void replaceGone();
    void inspect(const Cart& cart);
    void showOwn();
    void act();
    void depart(Cart cart);
    void finish(const List<Reward>& things);
    void callOthers();
    void showRest();
    Maybe<OnRoad> own();

    ScrollView& road_;
    List<OnRoad> carts_;
    List<Cart> gone_;  // for whom others are to come, one after the other
    double minutes_ = 30;
    bool ending_ = false;  // the pay for the own cart is asked for
    bool replacing_ = false;
};

void addEscorts(Navigator& navigator);
