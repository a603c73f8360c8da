#pragma once
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// The forms in which servers and files wrap their data.

std::string deflate(std::string_view data);  // a zlib stream
std::optional<std::string> inflate(std::string_view zlibData,
                                   std::size_t limit = 4 << 20);  // nothing: broken, or longer
std::string md5(std::string_view data);                           // 32 small hexadecimal digits
std::string percentEncoded(std::string_view text);                // for a value in an address
