#pragma once
#include "data/Thing.h"
#include "engine/List.h"
#include "ui/ChangeView.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// An effect with its sound plays over a node, and the screen takes no touches meanwhile. `landed` comes once, with the
// effect's blow; whatever its file says, that and the end of the wait never take longer than a moment.
void celebrate(Widget& screen, Node& on, const std::string& effect, const std::string& heard,
               Scope::Handler landed = {});

// What was fed goes into a node as light; with the blow of its arrival `landed` comes.
void flyInto(Widget& screen, const List<Ref<Node>>& foods, Node& into, Scope::Handler landed);

// Something has risen to its next class: its new card in all its glory, what it was and what it is now. Touching
// anything closes it.
class Risen : public Popup {
public:
    struct Options {
        Thing thing;
        std::string note;      // behind its name
        List<Change> changes;  // before and after
        Words news;            // what else it has brought
    };
    explicit Risen(Options options);
    void touchEnded(const Touch& touch) override;

private:
    const double openedAt_;
};
