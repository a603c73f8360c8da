/*
 * Logs reads beyond a list's end, once per entry type.
 */
#include "engine/List.h"

#include "engine/Log.h"

void logMissingEntry(const std::type_info& entryType) {
    logDefect("a list was read beyond its end: List<{}>", typeName(entryType));
}
