// Reads replies of the servers, and the tables of an update.
#include "engine/AssetJson.h"
#include "engine/Codec.h"
#include "fuzz/Fuzz.h"
#include "net/Wire.h"
#include "net/requests/Account.h"

namespace {

// Reads every value, as screens do.
void readAll(const Json& value, int depth = 0) {
    constexpr int deepest = 6, widest = 50;
    (void)(value.toInt() + value.toDouble() + value.toBool());
    (void)value.toString();
    if (depth == deepest) return;
    int count = 0;
    for (const auto& [key, part] : value.entries()) {
        (void)value[key.toString()];
        readAll(part, depth + 1);
        if (++count == widest) return;
    }
}

void answer(std::string body, const Request& request) {
    const HttpReply reply{.end = HttpReply::End::Completed, .sent = true, .status = 200, .body = std::move(body)};
    const Reply told = unpacked(reply, HttpRequest{.url = "http://127.0.0.1/"}, request);
    for (const Json& part : {told.value, told.gold, told.silver}) readAll(part);
}

}  // namespace

void fuzz(std::string_view input) {
    const Json value = Json::parse(input);
    readAll(value);
    if (value.isValid() && !Json::parse(value.toJson()).isValid())
        std::abort();  // It could not be saved and loaded again.
    (void)assetJsonError(value);
    readAll(Json::parseLines(input, "table", [](const std::string&) {}));

    answer(std::string(input), request::login);
    answer(deflate(input), request::heartbeat);
    answer(std::string(input), request::checkVersion);
}
