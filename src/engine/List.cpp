#include "engine/List.h"

#include <stdexcept>

#include "engine/Log.h"

void failMissing(const std::type_info& what) {
    throw std::out_of_range(fmt::format("there is no such {}", typeName(what)));
}

void tellMissing(const std::type_info& entry) {
    logMissing("a list has no such {}", typeName(entry));
}
