/*
 * Tells the player why a feature is locked, either with a toast after a tap or with a grey button
 * and a note on it. Both ways ask `accessTo` anew at each call, so a button has to be updated
 * again when the access changes.
 */
#include "ui/FeatureLock.h"

#include "data/Levels.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "engine/Text.h"
#include "ui/Toast.h"

bool checkAccess(Feature feature) {
    const FeatureAccess access = accessTo(feature);
    if (!access.isOpen) showToast(access.lockedText);
    return access.isOpen;
}

void updateFeatureLock(Node& button, Feature feature) {
    const FeatureAccess access = accessTo(feature);
    greyOutWithCondition(button,
                         access.unlockLevelIfNotReached == 0 ? "" : tr("@LevelOpen", access.unlockLevelIfNotReached));
    // This overrides the grey set by the call above, since a feature may be closed without a level
    // to name.
    button.setGreyscale(!access.isOpen);
}

void greyOutWithCondition(Node& button, const std::string& conditionTextOrEmpty) {
    constexpr const char* name = "lockNote";
    button.setGreyscale(!conditionTextOrEmpty.empty());
    // Removing the old note first keeps repeated calls from stacking plates. The loop stops right
    // after `destroy`, as the list of children may have changed.
    for (const auto& child : button.children())
        if (child->name() == name) {
            child->destroy();
            break;
        }
    if (conditionTextOrEmpty.empty()) return;
    auto& plate = button.makeChild<Picture>("plate/dark", Size{92, 24});
    plate.setName(name);
    plate.place({.parentAnchor = Point{0.5f, 1}, .zOrder = 9});
    plate.makeChild<Text>(conditionTextOrEmpty, TextStyle{.fontSize = 18}).place({.parentAnchor = Point{0.5f, 0.5f}});
}
