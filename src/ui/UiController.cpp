/*
 * Ties taps, notices and popups to the lifetime of a screen's widget. Tap handlers are wrapped so
 * that they do nothing once the widget is gone, and a popup gets a check that tells whether its
 * opener still lives. Popups become children of the topmost ancestor, which is where `findOpen`
 * searches for them.
 */
#include "ui/UiController.h"

#include "data/NoticeNames.h"
#include "engine/Log.h"
#include "engine/SceneManager.h"
#include "ui/Popup.h"

UiController::UiController(Widget& widget) : widget_(widget) {
    widget_.onNotice(NoticeKey::offersChanged, [this] { refetch(); });
}

Node& UiController::addLayout(const std::string& layoutName, Node& parent, Size size) {
    return parent.addChild(loadLayout(layoutName, ui, {.sizeOverride = size}), {.parentAnchor = Point{0.5f, 0.5f}});
}

Button& UiController::onTap(Node& node, Scope::Handler handler, TapOptions options) {
    // Only an unset sound is replaced. `sfx::none` is an empty text, which counts as set and is
    // kept.
    if (!options.soundName) options.soundName = sfx::confirm;
    return ::makeTappable(node, widget_.onlyWhileAlive(std::move(handler)), std::move(options));
}

void UiController::nameForGuide(const std::string& guideKey, Node& node) {
    guideTargets().add(guideKey, node);
}

Node& UiController::topmostAncestor() const {
    Node* top = &widget_;
    while (top->parent()) top = top->parent();
    return *top;
}

Popup& UiController::addPopup(std::unique_ptr<Popup> popup) {
    if (widget_.lifetime().hasEnded())
        logError("a closed screen cannot open popups; use notifyOpener to let the screen below do it");
    popup->isOpenerAlive_ = widget_.aliveCheck();
    return topmostAncestor().addChild(std::move(popup));
}

List<Button*> UiController::namedButtons(std::initializer_list<const char*> names) {
    List<Button*> foundButtons;
    for (const char* name : names) foundButtons.push_back(&ui.get<Button>(name));
    return foundButtons;
}

Node* GuideTargets::findVisible(const std::string& guideKey) const {
    const auto found = nodes_.find(guideKey);
    // A key can outlive its node, since the map holds weak references; the second test catches
    // that.
    if (found == nodes_.end() || !found->second || !found->second->isVisibleInActiveScene()) return nullptr;
    return found->second.get();
}
