#pragma once
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "data/Item.h"
#include "engine/Node.h"

// What is on the screen now, and what a finger would reach there.
struct Sight {
    using Texts = std::map<std::string, std::string>;  // by where they stand

    struct Look {
        std::string words, all;  // all that the eye can tell
        bool operator==(const Look&) const = default;
    };
    std::map<const Node*, Look> looks;
    std::map<const Node*, std::string> places;  // in the tree, of all words, red marks and chosen tabs
    std::vector<WeakRef<Node>> takers;
    std::set<const Node*> readable;  // what no popup covers

    Sight();
    bool tells(long long number) const;              // also in short: 1.2万
    bool tellsMore(long long number) const;          // "at most" so many
    bool tells(const Item& thing) const;             // by its name or its picture
    Texts restingSince(const Sight& earlier) const;  // but for what moves; marks and chosen tabs have no text

private:
    void see(Node& node, const std::string& place);

    const Node* popup_ = nullptr;  // on top
};

std::string nameOf(const Node& node);  // or that of what it lies on

// What was kept was wrong: the same screen opened anew showed the same things with other numbers, twice.
struct Outdated {
    std::string where, how;
};
std::vector<Outdated> outdated(const Sight::Texts& kept, const Sight::Texts& fresh, const Sight::Texts& again);
