#pragma once
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

std::string zlibCompress(std::string_view data);
// Returns nothing for broken data, and for data that would become longer than `maxBytes`.
std::optional<std::string> zlibDecompress(std::string_view zlibData, std::size_t maxBytes = 4 << 20);
// The digits are lowercase.
std::string md5Hex(std::string_view data);
std::string sha256Hex(std::string_view data);
std::string percentEncoded(std::string_view text);  // The result can be a value in the query of a URL.
