#include "engine/List.h"

#include <stdexcept>

#include "engine/Log.h"

void throwMissing(const std::type_info& type) {
    throw std::out_of_range(fmt::format("there is no such {}", typeName(type)));
}

void logMissingEntry(const std::type_info& entryType) {
    logMissing("a list has no such {}", typeName(entryType));
}
