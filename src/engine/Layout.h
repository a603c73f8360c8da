#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/LayoutElement.h"
#include "engine/NamedNodes.h"

struct LayoutOptions {
    // The size of the root node in points. Where a side is 0, the layout file decides.
    Size sizeOverride;
};

// Builds the screen, popup or row that assets/layouts/<layoutName>.xml describes and adds its named nodes to
// `namedNodes`. All sizes are final when this returns; the caller may then move the nodes. The anchor of every node,
// the root included, is its center unless the file says otherwise. If the file is missing or broken, the function
// returns a panel that shows the layout's name. The file format is described in docs/layouts.md.
std::unique_ptr<Node> loadLayout(const std::string& layoutName, NamedNodes& namedNodes,
                                 const LayoutOptions& options = {});

// The factories of the elements that layouts may use, by tag name. Other modules register their own:
//     elementFactories()["icon"] = [](const LayoutElement& e) { return std::make_unique<Icon>(e.number("id")); };
// A node keeps the size that its factory gave it, unless the layout sets another one.
using ElementFactory = std::function<std::unique_ptr<Node>(const LayoutElement&)>;
std::unordered_map<std::string, ElementFactory>& elementFactories();
