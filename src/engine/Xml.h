#pragma once
#include <optional>
#include <pugixml.hpp>
#include <string>
#include <string_view>

// Why a text is no XML, and the byte at which that shows.
struct XmlError {
    std::string reason;
    std::size_t byteOffset = 0;
};

// Reads XML that may come from outside. It counts as UTF-8 whatever it says of itself, so that offsets into the text
// hold, and is refused if it is nested so deeply that a function which calls itself for each level would run out of
// stack.
std::optional<XmlError> parseXml(std::string_view text, pugi::xml_document& document);
