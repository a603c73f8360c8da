#pragma once
#include <optional>
#include <pugixml.hpp>
#include <string>
#include <string_view>

struct XmlError {
    std::string reason;
    std::size_t byteOffset = 0;
};

// Parses untrusted XML and returns nothing if it is valid. The text is read as UTF-8, whatever encoding it declares, so
// that offsets refer to the original bytes. Deeply nested documents are rejected, since recursive functions that
// process them could overflow the stack.
std::optional<XmlError> parseXml(std::string_view text, pugi::xml_document& document);
