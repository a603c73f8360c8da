#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Node.h"

// What is on the screen now, and what a finger would reach there.
struct Sight {
    struct Look {
        std::string words, all;  // all that the eye can tell
        bool operator==(const Look&) const = default;
    };
    std::map<const Node*, Look> looks;
    std::map<const Node*, std::string> places;  // in the tree, of all words, red marks and chosen tabs
    std::vector<Ref<Node>> takers;

    Sight();
    bool tells(long long number) const;  // also in short: 1.2万

private:
    void see(Node& node, const std::string& place);
};

std::string nameOf(const Node& node);  // or that of what it lies on
