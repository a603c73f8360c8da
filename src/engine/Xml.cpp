/*
 * Loads a text into a pugixml tree, then walks the finished tree to measure its depth, so that a
 * caller gets either a document of limited depth or a reason with a byte position.
 */
#include "engine/Xml.h"

#include <algorithm>

namespace {

constexpr int maxDepth = 64;

// Returns the first node that is nested more deeply than `maxLevel`. The function is not recursive, because it protects
// recursive ones.
pugi::xml_node findNodeBelow(const pugi::xml_node& root, int maxLevel) {
    // The document itself is level 0 and its root element level 1, so with a limit of 64 the first
    // node found on level 65 is returned.
    int level = 0;
    for (pugi::xml_node node = root; node;) {
        if (level > maxLevel) return node;
        if (const pugi::xml_node child = node.first_child()) {
            node = child;
            ++level;
            continue;
        }
        while (node != root && !node.next_sibling()) {
            node = node.parent();
            --level;
        }
        if (node == root) break;
        node = node.next_sibling();
    }
    return {};
}

}  // namespace

std::optional<XmlError> parseXml(std::string_view text, pugi::xml_document& document) {
    const pugi::xml_parse_result result =
        document.load_buffer(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    // pugixml gives -1 for an offset that it does not know, which becomes 0 here; one past the end
    // becomes the size of the text.
    const auto offset = [&](std::ptrdiff_t rawOffset) {
        return std::min(std::size_t(std::max<std::ptrdiff_t>(0, rawOffset)), text.size());
    };
    if (!result) return XmlError{result.description(), offset(result.offset)};
    if (!document.document_element()) return XmlError{"the document is empty"};
    if (const pugi::xml_node node = findNodeBelow(document, maxDepth))
        return XmlError{"nested too deeply", offset(node.offset_debug())};
    return {};
}
