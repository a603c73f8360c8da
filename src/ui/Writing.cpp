/*
 * Finds the text fields below a node and carries their texts and the focus over to another tree.
 * Fields are matched by name, and whatever lies inside a CountStepper is left out on both sides.
 */
#include "ui/Writing.h"

#include "engine/List.h"
#include "engine/Stage.h"
#include "engine/TextField.h"
#include "ui/CountStepper.h"

namespace {

void collect(const Node& node, List<TextField*>& fields) {
    if (dynamic_cast<const CountStepper*>(&node)) return;
    for (const auto& child : node.children()) {
        if (auto* const field = dynamic_cast<TextField*>(child.get())) fields.push_back(field);
        collect(*child, fields);
    }
}

List<TextField*> fieldsOf(const Node& screen) {
    List<TextField*> fields;
    collect(screen, fields);
    return fields;
}

}  // namespace

bool isWrittenIn(const Node& screen) {
    return std::ranges::any_of(fieldsOf(screen), [](const TextField* field) { return !field->text().empty(); });
}

void takeWriting(const Node& from, Node& to) {
    const List<TextField*> fields = fieldsOf(to);
    for (const TextField* const before : fieldsOf(from)) {
        // Takes the first field of that name; a field without a counterpart is dropped.
        const auto now = std::ranges::find(fields, before->name(), &Node::name);
        if (now == fields.end()) continue;
        // An empty old field leaves the new one's own text alone.
        if (!before->text().empty()) (*now)->setText(before->text());
        if (stage().focus() == before) stage().setFocus(*now);
    }
}
