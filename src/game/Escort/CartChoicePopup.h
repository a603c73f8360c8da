#pragma once
#include <functional>

#include "game/Escort/Escort.h"
#include "ui/Popup.h"

// Lets the player choose the cart for the next escort: a random draw, or the best cart for gold.
class CartChoicePopup : public Popup {
public:
    struct Options {
        // The key identifies the new cart on the server.
        std::function<void(int tier, const Json& cartKey)> onStarted;
    };
    explicit CartChoicePopup(Options options);

private:
    // The numbers are those of the server.
    enum DrawKind { RandomDraw = 1, SummonBest };

    void refetch() override;
    void loadAndShow(const Json& reply);
    void markDrawnTier(int tier);
    void showNextDrawPrice();
    void setButtonsEnabled(bool isEnabled);
    InputBlock blockButtons();
    bool checkCanUpgrade() const;
    void sendCartDraw(DrawKind drawKind);
    void showDrawnCart(DrawKind drawKind, const Json& reply);
    void startEscortAndClose();
    bool refetchIfNewDay(const Json& reply);

    const Options options_;
    int cartTier_ = 0, drawsToday_ = 0, remainingEscorts_ = 0;
    bool isBonusHour_ = false;
    TaskHandle bonusChangeTimer_;
};
