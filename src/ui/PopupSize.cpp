/*
 * Calculates popup sizes of a fixed width whose height never exceeds the top scene's height less a
 * margin. The other two functions go through popupSizeForHeight(), so this limit is kept in one
 * place.
 */
#include "ui/PopupSize.h"

#include "engine/SceneManager.h"
#include "ui/Sections.h"

namespace {
constexpr float popupWidth = 600, textMargin = 44, screenMargin = 60;
constexpr float maxHeight = 1200;
}  // namespace

Size popupSizeForHeight(float wantedHeight) {
    return {popupWidth, std::min(wantedHeight, scenes().topSceneSize().height - screenMargin)};
}

float tallPopupHeight() {
    // On a scene 1000 high this gives 940, and from 1260 upwards it stays at 1200.
    return popupSizeForHeight(maxHeight).height;
}

Size popupSizeForText(const RichString& text, float otherHeight) {
    // The text is laid out here only to measure it, at a width of 600 - 44 = 556. A popup that
    // shows it narrower would need more height.
    return popupSizeForHeight(otherHeight + makeBodyText(text, popupWidth - textMargin)->size().height);
}
