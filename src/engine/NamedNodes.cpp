/*
 * Resolves layout names to nodes and passes changes such as texts, visibility and pictures on to
 * them. The setters go through `find` or `get`, and a lookup that gives no node of the wanted type
 * ends in `logAndGetPlaceholder`, so callers need no check of their own. The maps are filled by
 * `add` and `addAnimation` while a layout loads.
 */
#include "engine/NamedNodes.h"

#include "engine/Control.h"
#include "engine/Log.h"
#include "engine/Picture.h"
#include "engine/Text.h"

Node* NamedNodes::find(std::string_view name) const {
    const auto found = nodes_.find(name);
    // A name can outlast its node: the entry stays in the map, and its weak reference then gives
    // null.
    return found == nodes_.end() ? nullptr : found->second.get();
}

Node& NamedNodes::logAndGetPlaceholder(std::string_view name, const std::type_info& type,
                                       std::unique_ptr<Node> (*make)()) {
    if (find(name))
        logDefect("{}: node \"{}\" has another type", layoutNames(), name);
    else
        logDefect("{}: there is no node \"{}\"", layoutNames(), name);
    // The type must match as well as the name, because `get` casts the result to T without a
    // check.
    for (const Placeholder& known : placeholders_)
        if (known.name == name && known.type == type) return *known.node;
    // The node is on the heap, so this reference stays valid when the vector grows.
    return *placeholders_.emplace_back(Placeholder{std::string(name), type, make()}).node;
}

std::string NamedNodes::layoutNames() const {
    return layoutNames_.empty() ? "no layout is loaded" : fmt::format("{}", fmt::join(layoutNames_, " + "));
}

void NamedNodes::setText(std::string_view name, std::string text, std::optional<AdaptiveColor> color) {
    // Buttons are tried first, since `get<Text>` would log a defect for them.
    if (auto* button = dynamic_cast<Button*>(find(name))) {
        button->setTitle(text);
        if (color) button->title().setTextColor(*color);
        return;
    }
    auto& label = get<Text>(name);
    if (color) label.setTextColor(*color);
    label.setText(std::move(text));
}

void NamedNodes::setVisible(std::string_view name, bool visible) {
    get<Node>(name).setVisible(visible);
}

void NamedNodes::setEnabled(std::string_view name, bool enabled) {
    get<Control>(name).setEnabled(enabled);
}

void NamedNodes::setPicture(std::string_view name, const std::string& pictureName) {
    if (auto* button = dynamic_cast<Button*>(find(name)))
        button->setPicture(pictureName);
    else
        get<Picture>(name).setPicture(pictureName);
}

void NamedNodes::setShare(std::string_view name, float filledShare) {
    get<Gauge>(name).setShare(filledShare);
}

Action NamedNodes::animation(std::string_view animationName) const {
    const auto found = animations_.find(animationName);
    if (found != animations_.end()) return found->second;
    logDefect("{}: there is no animation \"{}\"", layoutNames(), animationName);
    return wait(0);
}

void NamedNodes::add(std::string name, Node& node) {
    nodes_.insert_or_assign(std::move(name), WeakRef<Node>(node));
}

void NamedNodes::addAnimation(std::string animationName, Action animation) {
    animations_.insert_or_assign(std::move(animationName), std::move(animation));
}
