/*
 * Stores a value as JSON text inside an outer object, next to a digest of that text and behind a
 * fixed mark, and gives it back only if mark and digest fit.
 */
#include "data/Signed.h"

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace {

constexpr std::string_view mark = "=QP=";

std::string digest(const std::string& state) {
    return md5(state + "qingzhucunjianx");
}

}  // namespace

bool writeSigned(std::string_view file, const Value& value) {
    const std::string state = value.toJson();
    return files().write(file, std::string(mark) + Value::object({{"h", digest(state)}, {"s", state}}).toJson());
}

Value readSigned(std::string_view file) {
    const auto text = files().readOwn(file);
    if (!text) return {};
    const Value sealed = text->starts_with(mark) ? Value::parse(std::string_view(*text).substr(mark.size())) : Value();
    const std::string state = sealed["s"].toString();
    // The digest covers the stored text itself, so the check doesn't depend on how the value would
    // be written again.
    if (!state.empty() && sealed["h"].toString() == digest(state)) return Value::parse(state);
    logWarning("{} was changed and is left out", file);
    return {};
}
