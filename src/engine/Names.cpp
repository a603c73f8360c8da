/*
 * Looks up nodes and motions by name for the code of a screen and writes to what it finds. Typed
 * access runs through `get`, which falls back to `standIn`: that logs the miss and hands out a
 * blank node of the requested type. Blank nodes are owned here and used again for the same name
 * and type.
 */
#include "engine/Names.h"

#include "engine/Control.h"
#include "engine/Log.h"
#include "engine/Picture.h"
#include "engine/Text.h"

Node* Names::find(std::string_view name) const {
    const auto found = nodes_.find(name);
    return found == nodes_.end() ? nullptr : found->second.get();
}

Node& Names::standIn(std::string_view name, const std::type_info& type, std::unique_ptr<Node> (*make)()) {
    // `find` ignores the type, so a result here means that only the cast in `get` failed. A node
    // that is gone counts as "nothing".
    logMissing("{}: {} {}", layouts(), find(name) ? "another kind of node is called" : "nothing is called", name);
    for (const StandIn& known : standIns_)
        if (known.name == name && known.type == type) return *known.node;
    return *standIns_.emplace_back(StandIn{std::string(name), type, make()}).node;
}

std::string Names::layouts() const {
    // Two layouts "menu" and "shop" are logged as "menu + shop".
    return layouts_.empty() ? "no layout is loaded" : fmt::format("{}", fmt::join(layouts_, " + "));
}

void Names::text(std::string_view name, std::string text, std::optional<Ink> color) {
    // A button takes the text as its title; it must be tested before `get<Text>`, which would log
    // it as a miss.
    if (auto* button = dynamic_cast<Button*>(find(name))) {
        button->setTitle(text);
        if (color) button->title().setInk(*color);
        return;
    }
    auto& label = get<Text>(name);
    if (color) label.setInk(*color);
    label.setText(std::move(text));
}

void Names::show(std::string_view name, bool shown) {
    get<Node>(name).setVisible(shown);
}

void Names::enable(std::string_view name, bool enabled) {
    get<Control>(name).setEnabled(enabled);
}

void Names::picture(std::string_view name, const std::string& file) {
    if (auto* button = dynamic_cast<Button*>(find(name)))
        button->setPicture(file);
    else
        get<Picture>(name).setPicture(file);
}

void Names::share(std::string_view name, float share) {
    get<Gauge>(name).setShare(share);
}

Action Names::motion(std::string_view name) const {
    const auto found = motions_.find(name);
    if (found != motions_.end()) return found->second;
    logMissing("{}: no motion is called {}", layouts(), name);
    return wait(0);
}

void Names::add(std::string name, Node& node) {
    nodes_.insert_or_assign(std::move(name), Ref<Node>(node));
}

void Names::addMotion(std::string name, Action motion) {
    motions_.insert_or_assign(std::move(name), std::move(motion));
}
