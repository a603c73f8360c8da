#pragma once
#include "data/BagItem.h"
#include "data/Json.h"
#include "ui/Popup.h"

// The player's stamina, or his energy for contests, does not last for what he wants: he may use pills, or buy one that
// works at once.
class PillPopup : public Popup {
public:
    enum Pill { Stamina = 4007, Energy };
    struct Options {
        Pill pill = Stamina;
    };
    explicit PillPopup(const Options& options);

    void refetch() override;

private:
    void load(const Json& reply);
    void usePills();
    void usePills(int count);
    void buyPill();
    void refetchAfterFailure();

    const BagItem pill_;
    long long ownedCount_ = 0;
    Json shopOffer_;
};
