/*
 * Takes down what a player can see and touch in the top scene, and finds texts that went stale.
 * The constructor picks the topmost popup and walks the node tree once; the queries then work on
 * the recorded words, looks and places. restingSince() reduces two sights of the same scene to the
 * texts that stand still, and outdated() compares such texts from a kept display with those of two
 * fresh ones.
 */
#include "tests/Sight.h"

#include <algorithm>

#include "data/ItemStack.h"
#include "engine/Control.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "ui/Popup.h"

namespace {

// The first node at that point that does not merely observe touches takes the touch, so the given
// node is reached only if it is that one.
bool reaches(const Node& node, ScenePoint at) {
    for (const WeakRef<Node>& taker : scenes().touchableNodesAt(at))
        if (!taker->observesTouches()) return taker.get() == &node;
    return false;
}

// Returns whether the text contains the number by itself, not as a part of another one.
bool says(std::string text, const std::string& number) {
    std::erase(text, ',');
    const auto digit = [&](std::size_t i) { return i < text.size() && text[i] >= '0' && text[i] <= '9'; };
    // The search goes on after a hit inside a longer number: for 12 in "112 12", the hit at 1
    // follows a digit and fails, the one at 4 counts.
    for (std::size_t at = text.find(number); at != text.npos; at = text.find(number, at + 1))
        if (!(at > 0 && digit(at - 1)) && !digit(at + number.size())) return true;
    return false;
}

std::string withoutNumbers(std::string text) {  // Times such as 12:30 stay unchanged.
    if (text.find(':') == text.npos) std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });
    return text;
}

std::string shortOf(const std::string& place) {
    // Keeps the last two parts: "home/list0/gold0" becomes "list0/gold0". With fewer slashes,
    // rfind returns npos, and npos + 1 is 0, so the whole place remains.
    return place.substr(place.rfind('/', place.rfind('/') - 1) + 1);
}

}  // namespace

Sight::Sight() {
    for (const auto& child : scenes().topScene()->children())
        if (dynamic_cast<const Popup*>(child.get()) && child->isVisible())
            popup_ = child.get();  // The last popup is on top.
    // Must come after the loop, because see() uses popup_ to decide what is readable.
    see(*scenes().topScene(), "");
}

bool Sight::tells(long long number) const {
    return std::ranges::any_of(places, [&](const auto& one) {
        const std::string& words = looks.at(one.first).words;
        // Texts beneath an open popup do not count. The number may be written in full or in either
        // abbreviated form.
        return readable.contains(one.first) &&
               (says(words, std::to_string(number)) || says(words, abbreviateAboveFiveDigits(number)) ||
                says(words, abbreviateAboveFourDigits(number)));
    });
}

bool Sight::tellsMore(long long number) const {
    return std::ranges::any_of(places, [&](const auto& one) {
        std::string words = looks.at(one.first).words;
        std::erase(words, ',');
        // Looks for "at most" and the first digit from 1 to 9 after it. If the words are missing,
        // the second search starts at npos and finds nothing either.
        const std::size_t most = words.find("至多"), digit = words.find_first_of("123456789", most);
        // Fifteen characters always fit a long long, so stoll cannot overflow; it stops at the
        // first character that is no digit. "至多1,200" thus satisfies 1000 but not 1300.
        return most != words.npos && digit != words.npos && std::stoll(words.substr(digit, 15)) >= number;
    });
}

bool Sight::tells(const Item& thing) const {
    const std::string name = thing.name(), picture = thing.iconName();
    return std::ranges::any_of(looks, [&](const auto& one) {
        const std::string& all = one.second.all;
        // An empty picture name would be found in every text, so it is ruled out first.
        return all.find(name) != all.npos || (!picture.empty() && all.find(picture) != all.npos);
    });
}

Sight::Texts Sight::restingSince(const Sight& earlier) const {
    Texts all;
    for (const auto& [node, place] : places) {
        const Look& look = looks.at(node);
        // Nodes are matched by address, so both sights must come from the same living scene. A
        // text that moved, faded or changed in between is dropped; marks, which have no words, are
        // kept regardless.
        const auto then = earlier.looks.find(node);
        if (look.words.empty() || (then != earlier.looks.end() && then->second == look)) all[place] = look.words;
    }
    return all;
}

void Sight::see(Node& node, const std::string& place) {
    // Returning here skips the children too, as a hidden parent hides everything below it.
    if (!node.isVisible() || node.opacity255() < 1) return;
    const ScenePoint at = node.sceneCenter();
    const Size room = scenes().topSceneSize();
    const bool within = at.x >= 0 && at.y >= 0 && at.x < room.width && at.y < room.height;
    const auto* picture = dynamic_cast<const Picture*>(&node);
    const std::string words = node.displayedText();
    // Positions are rounded to whole units and scale and width to tenths, so tiny shifts do not
    // count as a change. Nodes outside the screen are recorded here too, but get no place.
    looks[&node] = {words,
                    fmt::format("{} {} {:.0f} {:.0f} {:.1f} {:.1f} {} {}", words, picture ? picture->pictureName() : "",
                                at.x, at.y, node.scaleX(), node.size().width, node.isGreyscale(), node.opacity255())};
    const auto* button = dynamic_cast<const Button*>(&node);
    // A badge or a selected button is recorded even without words; an empty text in places
    // therefore stands for a mark.
    const bool marked = node.name() == "badge" || (button && button->isSelected());
    if (within && (!words.empty() || marked)) places[&node] = place;
    if (!popup_ || node.isSelfOrDescendantOf(*popup_)) readable.insert(&node);
    if (within && node.isTouchable() && reaches(node, at)) takers.emplace_back(node);
    std::map<std::string, int> namesakes;
    // Siblings of one name are numbered, as in "icon0" and "icon1", which keeps places distinct.
    // Invisible ones are counted too, so hiding one does not rename the rest. An unnamed child has
    // just its number.
    for (const auto& child : node.children())
        see(*child, fmt::format("{}/{}{}", place, child->name(), namesakes[child->name()]++));
}

std::string nameOf(const Node& node) {
    for (const Node* named = &node; named; named = named->parent()) {
        const auto* button = dynamic_cast<const Button*>(named);
        // A node called "tap" is described by its parent, so it must have one. Otherwise the
        // nearest ancestor with a name or a button title is used, starting with the node itself.
        if (named->name() == "tap") return "tap on " + nameOf(*named->parent());
        if (!named->name().empty()) return named->name();
        if (button && !button->title(Button::Normal).empty()) return button->title(Button::Normal);
    }
    return "?";
}

// Reports where the kept display differs from the fresh one. The third argument, a second fresh
// display, filters out what changes by itself: kept "Gold 5" against "Gold 8" is reported if again
// also says "Gold 8", but not if it says "Gold 9".
std::vector<Outdated> outdated(const Sight::Texts& kept, const Sight::Texts& fresh, const Sight::Texts& again) {
    const auto rowOf = [&](const std::string& place) {
        constexpr int few = 3;
        std::string row = place;
        const auto within = [&](const auto& one) {  // The words of a rich text count as one text.
            const char first = one.first[one.first.rfind('/') + 1];
            return one.first.starts_with(row) && !(first >= '0' && first <= '9');
        };
        // Cuts the place back part by part until at least three fresh texts lie under it:
        // "home/list0/gold0", then "home/list0/", then "home/". Starting at size - 2 skips the
        // slash at the end, and the loop stops at the latest when nothing is left.
        while (row.size() > 1 && std::ranges::count_if(fresh, within) < few)
            row.erase(row.rfind('/', row.size() - 2) + 1);
        return row;
    };
    std::vector<std::string> others;  // places that now show something else
    for (const auto& [place, text] : fresh) {
        const auto old = kept.find(place), next = again.find(place);
        // Texts that differ only in their digits count as the same here, since those are the very
        // differences to report.
        const bool same =
            old != kept.end() && next != again.end() && withoutNumbers(old->second) == withoutNumbers(text);
        if (!same || next->second != text) others.push_back(place);
    }
    std::vector<Outdated> all;
    for (const auto& [some, rest, what] : {std::tuple(&kept, &fresh, "a mark too many"), {&fresh, &kept, "no mark"}})
        for (const auto& [place, text] : *some)
            if (place.starts_with("home/") && text.empty() && !rest->contains(place) &&
                again.contains(place) == fresh.contains(place))
                all.push_back({shortOf(place), what});
    for (const auto& [place, text] : fresh) {
        const std::string row = rowOf(place);
        const auto within = [&](const std::string& other) { return other.starts_with(row); };
        if (std::ranges::none_of(others, within) && kept.at(place) != text)
            all.push_back({shortOf(place), kept.at(place) + " | " + text});
    }
    return all;
}
