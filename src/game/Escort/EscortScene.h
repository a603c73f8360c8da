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
    explicit EscortScene(const Json& reply);

protected:
    void onEnter() override;
    void goBack() override;

private:
    // A cart on the road.
    struct CartOnRoad {
        Cart cart;
        WeakRef<Node> node;
        bool hasArrived = false;  // somebody else's has arrived
    };
    void load(const Json& reply);
    void addCart(const Cart& cart);
    void removeCarts(bool isOwn);
    float horizontalPosition(const Cart& cart) const;
    float verticalPosition(const Cart& cart) const;
    void moveCarts();
    void handleArrival(CartOnRoad& cart);
    void claimPay(const RequestType& request, const Price& price = {});
    void refetchOthers();
    void replaceArrivedCarts();
    void openCart(const Cart& cart);
    void showOwnCart();
    void startOrFinishEscort();
    void startOwnCart(Cart cart);
    void showPay(const List<ItemStack>& things);
    void fetchNewCarts();
    void showCallCooldown();
    CheckedPointer<CartOnRoad> ownCart();

    ScrollView& road_;
    List<CartOnRoad> carts_;
    List<Cart> arrivedCarts_;  // for whom others are to come, one after the other
    double escortMinutes_ = 30;
    bool isClaimingPay_ = false;  // the pay for the own cart is asked for
    bool isReplacing_ = false;
};

void registerEscorts(Navigator& navigator);
