#include "tests/Sight.h"

#include <algorithm>

#include "data/Reward.h"
#include "engine/Control.h"
#include "engine/Picture.h"
#include "engine/Stage.h"

namespace {

bool reaches(const Node& node, ScreenPoint at) {
    for (const Ref<Node>& taker : stage().under(at))
        if (!taker->looksOn()) return taker.get() == &node;
    return false;
}

// As a number of its own, and not as a part of another one.
bool says(std::string text, const std::string& number) {
    std::erase(text, ',');
    const auto digit = [&](std::size_t i) { return i < text.size() && text[i] >= '0' && text[i] <= '9'; };
    for (std::size_t at = text.find(number); at != text.npos; at = text.find(number, at + 1))
        if (!(at > 0 && digit(at - 1)) && !digit(at + number.size())) return true;
    return false;
}

}  // namespace

Sight::Sight() {
    see(*stage().scene(), "");
}

bool Sight::tells(long long number) const {
    return std::ranges::any_of(places, [&](const auto& one) {
        const std::string& words = looks.at(one.first).words;
        return says(words, std::to_string(number)) || says(words, countText(number));
    });
}

void Sight::see(Node& node, const std::string& place) {
    if (!node.visible() || node.opacity() < 1) return;
    const ScreenPoint at = node.middle();
    const Size room = stage().room();
    const bool within = at.x >= 0 && at.y >= 0 && at.x < room.width && at.y < room.height;
    const auto* picture = dynamic_cast<const Picture*>(&node);
    const std::string words = node.words();
    looks[&node] = {
        words, fmt::format("{} {} {:.0f} {:.0f} {:.1f} {:.1f} {} {}", words, picture ? picture->picture() : "", at.x,
                           at.y, node.scaleX(), node.size().width, node.grey(), node.opacity())};
    const auto* button = dynamic_cast<const Button*>(&node);
    const bool marked = node.name() == "badge" || (button && button->selected());
    if (within && (!words.empty() || marked)) places[&node] = place;
    if (within && node.touchable() && reaches(node, at)) takers.emplace_back(node);
    std::map<std::string, int> namesakes;
    for (const auto& child : node.children())
        see(*child, fmt::format("{}/{}{}", place, child->name(), namesakes[child->name()]++));
}

std::string nameOf(const Node& node) {
    for (const Node* named = &node; named; named = named->parent()) {
        const auto* button = dynamic_cast<const Button*>(named);
        if (named->name() == "tap") return "tap on " + nameOf(*named->parent());
        if (!named->name().empty()) return named->name();
        if (button && !button->title(Button::Up).empty()) return button->title(Button::Up);
    }
    return "?";
}
