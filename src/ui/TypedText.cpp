/*
 * Finds the text fields below a screen, to tell whether something is typed in them or to carry
 * text and focus over to another screen. Fields are matched by name, so both screens have to name
 * them alike.
 */
#include "ui/TypedText.h"

#include "engine/List.h"
#include "engine/SceneManager.h"
#include "engine/TextField.h"
#include "ui/CountStepper.h"

namespace {

void collectFields(const Node& node, List<TextField*>& fields) {
    // A stepper's own field is skipped, so its number does not count as typed text.
    if (dynamic_cast<const CountStepper*>(&node)) return;
    for (const auto& child : node.children()) {
        if (auto* const field = dynamic_cast<TextField*>(child.get())) fields.push_back(field);
        collectFields(*child, fields);
    }
}

List<TextField*> fieldsOf(const Node& screen) {
    List<TextField*> fields;
    collectFields(screen, fields);
    return fields;
}

}  // namespace

bool hasTypedText(const Node& screen) {
    return std::ranges::any_of(fieldsOf(screen), [](const TextField* field) { return !field->text().empty(); });
}

void copyTypedTextAndFocus(const Node& oldScreen, Node& newScreen) {
    const List<TextField*> fields = fieldsOf(newScreen);
    for (const TextField* const oldField : fieldsOf(oldScreen)) {
        const auto newField = std::ranges::find(fields, oldField->name(), &Node::name);
        if (newField == fields.end()) continue;
        // An empty old field leaves the new one's text as it is, but can still pass on the focus.
        if (!oldField->text().empty()) (*newField)->setText(oldField->text());
        if (scenes().focusedNode() == oldField) scenes().setFocus(*newField);
    }
}
