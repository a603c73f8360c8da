#pragma once
#include <string>
#include <system_error>

#include "engine/Value.h"

// A file of JSON that must not get lost. Beside it lies what it said one change before: that counts where the file is
// damaged, which is then set aside with ".broken" behind its name.
struct Kept {
    Value all;              // an object, or nothing: there is none
    bool damaged = false;   // so it is older than it should be, or gone
    std::error_code error;  // it cannot be read now, which says nothing against it: then nothing may be written, either
};
Kept readKept(const std::string& path);
std::error_code writeKept(const std::string& path, std::string json, bool sealed = true);  // by a digest at its end
