/*
 * Collects the registered names in one set, which checkedName searches. The set holds views, so
 * registered text must live as long as the program, as literals do.
 */
#include "standin/StoredName.h"

#include <stdexcept>
#include <unordered_set>

// Created on the first call, so registrations in other files may run before this file's own
// statics exist.
static std::unordered_set<std::string_view>& names() {
    static std::unordered_set<std::string_view> all;
    return all;
}

StoredNamesRegistration::StoredNamesRegistration(std::initializer_list<std::string_view> newNames) {
    names().insert(newNames);
}

std::string_view StoredName::checkedName(std::string_view text) {
    if (!names().contains(text.substr(0, text.find_first_of("0123456789."))))
        throw std::invalid_argument(fmt::format("no feature stores \"{}\"", text));
    return text;
}
