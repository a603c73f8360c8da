#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/LayoutElement.h"
#include "engine/NamedNodes.h"

struct LayoutOptions {
    Size sizeOverride;  // what the whole is fitted to; 0: as the file says
};

// Builds the screen, popup or row that assets/layouts/<file>.xml describes and adds its named nodes to `names`. All
// sizes are final when this returns; positions then belong to the code. Everything stands by its middle unless the file
// says otherwise, the whole too. It never fails: instead of a missing or broken file there is a panel with its name.
// docs/layouts.md shows all that such a file can say.
std::unique_ptr<Node> loadLayout(const std::string& layoutName, NamedNodes& namedNodes,
                                 const LayoutOptions& options = {});

// The elements that layouts may use, by name. A toolkit adds its own:
//     elementFactories()["icon"] = [](const LayoutElement& element) { return
//     std::make_unique<Icon>(element.number("id")); };
// The node's own size is what it takes unless the layout gives it another, by `setSize`.
using ElementFactory = std::function<std::unique_ptr<Node>(const LayoutElement&)>;
std::unordered_map<std::string, ElementFactory>& elementFactories();
