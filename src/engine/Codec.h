#pragma once
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// The forms in which servers and files wrap their data.

std::string zlibCompress(std::string_view data);  // a zlib stream
std::optional<std::string> zlibDecompress(std::string_view zlibData,
                                          std::size_t maxBytes = 4 << 20);  // nothing: broken, or longer
std::string md5Hex(std::string_view data);                                  // 32 small hexadecimal digits
std::string percentEncoded(std::string_view text);                          // for a value in an address
