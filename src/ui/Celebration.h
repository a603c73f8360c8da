#pragma once
#include "data/Item.h"
#include "engine/List.h"
#include "ui/ChangeView.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// An effect with its sound plays over a node, and the screen takes no touches meanwhile. `landed` comes once, with the
// effect's blow; whatever its file says, that and the end of the wait never take longer than a moment.
void playCelebration(Widget& screen, Node& target, const std::string& effectName, const std::string& soundName,
                     Scope::Handler onImpact = {});

// What was fed goes into a node as light; with the blow of its arrival `landed` comes.
void flyFoodInto(Widget& screen, const List<WeakRef<Node>>& foodNodes, Node& target, Scope::Handler onImpact);

// Something has risen to its next class: its new card in all its glory, what it was and what it is now. Touching
// anything closes it.
class RankUpPopup : public Popup {
public:
    struct Options {
        Item item;
        std::string nameSuffix;        // behind its name
        List<PropertyChange> changes;  // before and after
        RichString message;            // what else it has brought
    };
    explicit RankUpPopup(Options options);
    void touchEnded(const Touch& touch) override;

private:
    const double openedAt_;
};
