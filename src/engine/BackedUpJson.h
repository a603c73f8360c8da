#pragma once
#include <string>
#include <system_error>

#include "engine/Json.h"

// A file of JSON that must not get lost. Beside it lies what it said one change before: that counts where the file is
// damaged, which is then set aside with ".broken" behind its name.
struct BackedUpJson {
    Json content;             // an object, or nothing: there is none
    bool wasDamaged = false;  // so it is older than it should be, or gone
    std::error_code
        readError;  // it cannot be read now, which says nothing against it: then nothing may be written, either
};
BackedUpJson readBackedUpJson(const std::string& path);
std::error_code writeBackedUpJson(const std::string& path, std::string json,
                                  bool appendsDigest = true);  // by a digest at its end
