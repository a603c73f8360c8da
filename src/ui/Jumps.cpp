/*
 * Keeps buttons in step with what the player has unlocked. `showLock` and `showCondition` only
 * change how a button looks, while `mayOpen` decides at the moment of the tap, so a jump follows
 * the current rule.
 */
#include "ui/Jumps.h"

#include "data/Levels.h"
#include "data/Texts.h"
#include "engine/Control.h"
#include "engine/Picture.h"
#include "engine/Text.h"
#include "ui/Screen.h"
#include "ui/Toast.h"

bool mayOpen(OPENCHECK_TYPE feature) {
    const Unlock rule = unlock(feature);
    if (!rule.open) toast(rule.message);
    return rule.open;
}

void showLock(Node& button, OPENCHECK_TYPE feature) {
    const Unlock rule = unlock(feature);
    showCondition(button, rule.open || rule.level == 0 ? "" : tr("@LevelOpen", rule.level));
    // This must come after `showCondition`, which ungreys a button without a note, as happens for
    // a closed feature with level 0.
    button.setGrey(!rule.open);
}

void showCondition(Node& button, const std::string& condition) {
    constexpr const char* name = "lockNote";
    button.setGrey(!condition.empty());
    // Removes the earlier note so that repeated calls do not pile up. The loop must end there,
    // since the list of children has changed.
    for (const auto& child : button.children())
        if (child->name() == name) {
            child->remove();
            break;
        }
    if (condition.empty()) return;
    auto& plate = button.make<Picture>("plate/dark", Size{92, 24});
    plate.setName(name);
    plate.place({.from = Point{0.5f, 1}, .z = 9});
    plate.make<Text>(condition, TextStyle{.size = 18}).place({.from = Point{0.5f, 0.5f}});
}

void setJumps(Names& ui, const List<Jump>& jumps, const std::function<void(Destination)>& go) {
    for (const Jump& jump : jumps)
        onTap(ui[jump.button],
              [go, jump] {
                  if (!jump.feature || mayOpen(*jump.feature)) go(jump.to);
              },
              {.sound = sfx::confirm});
}
