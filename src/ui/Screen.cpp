/*
 * Ties what a screen starts to its widget: tap handlers pass through the widget's `guard`, and a
 * popup receives a watch on its opener before it joins the topmost node. Layouts put their named
 * nodes into `ui`, where `buttons` looks them up.
 */
#include "ui/Screen.h"

#include "engine/Log.h"
#include "engine/Stage.h"
#include "ui/Popup.h"

Screen::Screen(Widget& self) : self_(self) {
    self_.on(offersChanged, [this] { renew(); });
}

Node& Screen::load(const std::string& layout, Node& parent, Size size) {
    return parent.add(loadLayout(layout, ui, {.size = size}), {.from = Point{0.5f, 0.5f}});
}

Button& Screen::onTap(Node& node, Scope::Handler what, Tap how) {
    // The order matters: `sfx::none` becomes an empty name only after empty names were replaced by
    // "confirm".
    if (how.sound.empty()) how.sound = sfx::confirm;
    if (how.sound == sfx::none) how.sound.clear();
    return ::onTap(node, self_.guard(std::move(what)), std::move(how));
}

void Screen::guide(const std::string& key, Node& node) {
    guided().add(key, node);
}

Node& Screen::root() const {
    Node* top = &self_;
    while (top->parent()) top = top->parent();
    return *top;
}

void Screen::show(std::unique_ptr<Popup> popup) {
    if (self_.life().ended()) logError("whoever is closed can open nothing: leave that to the screen below, by `tell`");
    popup->opener_ = self_.watch();
    root().add(std::move(popup));
}

List<Button*> Screen::buttons(std::initializer_list<const char*> names) {
    List<Button*> found;
    for (const char* name : names) found.push_back(&ui.get<Button>(name));
    return found;
}

Node* Guided::find(const std::string& key) const {
    const auto found = nodes_.find(key);
    // An entry may outlive its node, so the weak reference is checked before `seen`.
    if (found == nodes_.end() || !found->second || !found->second->seen()) return nullptr;
    return found->second.get();
}
