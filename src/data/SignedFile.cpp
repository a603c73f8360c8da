/*
 * Writes a value's JSON as a string into a second JSON object that also holds its digest, with a
 * mark in front, and parses it again only after both have been checked.
 */
#include "data/SignedFile.h"

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace {

constexpr std::string_view mark = "=QP=";

std::string digest(const std::string& state) {
    return md5Hex(state + "qingzhucunjianx");
}

}  // namespace

bool writeSignedFile(std::string_view fileName, const Json& value) {
    const std::string state = value.toJson();
    return files().write(fileName, std::string(mark) + Json::object({{"h", digest(state)}, {"s", state}}).toJson());
}

Json readSignedFile(std::string_view fileName) {
    // A file that isn't there gives an empty result without a warning, unlike one that fails the
    // check.
    const auto text = files().readWritten(fileName);
    if (!text) return {};
    const Json sealed = text->starts_with(mark) ? Json::parse(std::string_view(*text).substr(mark.size())) : Json();
    const std::string state = sealed["s"].toString();
    if (!state.empty() && sealed["h"].toString() == digest(state)) return Json::parse(state);
    logWarning("{} was changed and is left out", fileName);
    return {};
}
