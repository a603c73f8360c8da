/*
 * Throws std::out_of_range with the name of the type that was sought.
 */
#include "engine/CheckedPointer.h"

#include <stdexcept>

#include "engine/Log.h"

void throwMissingObject(const std::type_info& type) {
    throw std::out_of_range(fmt::format("missing entry of type {}", typeName(type)));
}
