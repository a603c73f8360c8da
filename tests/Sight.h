#pragma once
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "data/Item.h"
#include "engine/Node.h"

// A snapshot of what a player sees on the screen, and of what a finger can reach there.
struct Sight {
    // The texts by the path of their node, such as "/listView0/nameLabel0".
    using Texts = std::map<std::string, std::string>;

    struct Look {
        // `all` also holds the picture, the position, the size and the colours.
        std::string words, all;
        bool operator==(const Look&) const = default;
    };
    std::map<const Node*, Look> looks;
    // The paths of all texts, badges and selected tabs.
    std::map<const Node*, std::string> places;
    // The nodes that receive a touch at their centre.
    std::vector<WeakRef<Node>> takers;
    // The nodes that no popup covers.
    std::set<const Node*> readable;

    Sight();
    // Returns whether a readable text states the number, in full or abbreviated as in 1.2万.
    bool tells(long long number) const;
    // Returns whether a text states an upper limit, "at most …", of at least this number.
    bool tellsMore(long long number) const;
    // Returns whether the name or the picture of the item is on the screen.
    bool tells(const Item& thing) const;
    // Returns the texts that have not changed or moved since the earlier snapshot. Badges and selected tabs are
    // included with an empty text.
    Texts restingSince(const Sight& earlier) const;

private:
    void see(Node& node, const std::string& place);

    // The topmost popup, or null.
    const Node* popup_ = nullptr;
};

// Returns the name or the title of the node, or else that of its closest ancestor that has one.
std::string nameOf(const Node& node);

// A text or badge that an open screen had failed to update.
struct Outdated {
    std::string where, how;
};
// Compares the texts of an open screen (`kept`) with those of the same screen after it was opened anew, twice. Rows
// whose content differs in more than numbers are left out.
std::vector<Outdated> outdated(const Sight::Texts& kept, const Sight::Texts& fresh, const Sight::Texts& again);
