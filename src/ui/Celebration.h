#pragma once
#include "data/Item.h"
#include "engine/List.h"
#include "ui/ChangeView.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// Plays an effect with its sound over a node and blocks the screen's input meanwhile. `onImpact` is called once, when
// the effect reaches its event "atkEff", or after three seconds at the latest.
void playBlockingCelebration(Widget& screen, Node& target, const std::string& effectName, const std::string& soundName,
                             Scope::Handler onImpact = {});

// Lets a light fly from each of `lightStartNodes`, which show food, to the item that was fed, and celebrates there.
void playFeedingEffect(Widget& screen, const List<WeakRef<Node>>& lightStartNodes, Node& target,
                       Scope::Handler onImpact);

// Shows an item or hero that has reached the next rank, with its properties before and after. A touch closes it.
class RankUpPopup : public Popup {
public:
    struct Options {
        Item item;
        std::string nameSuffix;
        List<PropertyChange> changes;
        RichString message;
    };
    explicit RankUpPopup(Options options);
    void touchEnded(const Touch& touch) override;

private:
    const double openedAtRealSeconds_;
};
