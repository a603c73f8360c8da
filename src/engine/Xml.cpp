#include "engine/Xml.h"

#include <algorithm>

namespace {

constexpr int deepestLevel = 64;

// Without calling itself, since it is to protect those who do.
pugi::xml_node firstBelow(const pugi::xml_node& root, int deepest) {
    int level = 0;
    for (pugi::xml_node node = root; node;) {
        if (level > deepest) return node;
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

std::optional<XmlError> readXml(std::string_view text, pugi::xml_document& document) {
    const pugi::xml_parse_result read =
        document.load_buffer(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    const auto offset = [&](std::ptrdiff_t place) {
        return std::min(std::size_t(std::max<std::ptrdiff_t>(0, place)), text.size());
    };
    if (!read) return XmlError{read.description(), offset(read.offset)};
    if (!document.document_element()) return XmlError{"nothing in it"};
    if (const pugi::xml_node node = firstBelow(document, deepestLevel))
        return XmlError{"nested too deeply", offset(node.offset_debug())};
    return {};
}
