/*
 * Wraps a value's JSON text and its digest in an outer JSON object behind a fixed prefix, and
 * unwraps it only if both still fit.
 */
#include "data/FileWithDigest.h"

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace {

constexpr std::string_view prefix = "=QP=";

std::string digest(const std::string& content) {
    // Changing this suffix makes files that were written before count as damaged.
    return md5Hex(content + "qingzhucunjianx");
}

}  // namespace

bool writeWithDigest(std::string_view fileName, const Json& value) {
    // The text itself is stored as a string, so the digest is checked against the same characters,
    // whatever order or spacing a new conversion would give.
    const std::string content = value.toJson();
    return files().writeToDataFolder(
        fileName, std::string(prefix) + Json::object({{"h", digest(content)}, {"s", content}}).toJson());
}

Json readIfDigestMatches(std::string_view fileName) {
    const auto text = files().readFromDataFolder(fileName);
    // A missing file is normal and gives null without a warning.
    if (!text) return {};
    const Json contentAndDigest =
        text->starts_with(prefix) ? Json::parse(std::string_view(*text).substr(prefix.size())) : Json();
    const std::string content = contentAndDigest["s"].toString();
    if (!content.empty() && contentAndDigest["h"].toString() == digest(content)) return Json::parse(content);
    logWarning("{}: wrong digest, the file is ignored", fileName);
    return {};
}
