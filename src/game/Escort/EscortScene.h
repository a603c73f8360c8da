#pragma once
#include <optional>

#include "data/Price.h"
#include "engine/List.h"
#include "engine/ScrollView.h"
#include "game/Core/BaseScene.h"
#include "game/Escort/Escort.h"

class Navigator;

// Shows the road with the player's own cart and those of other players, which can be robbed.
class EscortScene : public BaseScene {
public:
    explicit EscortScene(const Json& reply);

protected:
    void onEnterActiveScene() override;
    void goBack() override;

private:
    struct CartOnRoad {
        Cart cart;
        WeakRef<Node> node;
        // Only set for other players' carts.
        bool hasLeftRoad = false;
    };
    void loadAndShow(const Json& reply);
    void addCart(const Cart& cart);
    enum class CartOwner { Player, Others };
    void removeCarts(CartOwner owner);
    float assignLaneX(const Cart& cart) const;
    float progressY(const Cart& cart) const;
    void moveCartsAndHandleArrivals();
    void claimOrReplaceArrivedCart(CartOnRoad& cart);
    void claimRewards(const RequestType& request, const Price& price = {});
    void refetchRoad();
    void replaceOneArrivedCart();
    void openCartPopup(const Cart& cart);
    void scrollToOwnCart();
    void chooseCartOrFinish();
    void addStartedOwnCart(int tier, const Json& cartKey);
    void showReportedOrExpectedRewards(const List<ItemStack>& reportedRewards);
    void refetchOtherCarts();
    void showOtherCartsCooldown();
    CheckedPointer<CartOnRoad> ownCart();

    ScrollView& road_;
    List<CartOnRoad> carts_;
    // Each of these is replaced by another player's cart, one request at a time.
    List<Cart> arrivedCartsToReplace_;
    double escortMinutes_ = 30;
    bool isClaimingRewards_ = false;
    bool isReplacingArrivedCart_ = false;
};

void registerEscorts(Navigator& navigator);
