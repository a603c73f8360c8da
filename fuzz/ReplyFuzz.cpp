// Reads replies of the servers, and the tables of an update.
#include "engine/AssetJson.h"
#include "engine/Codec.h"
#include "fuzz/Fuzz.h"
#include "net/Wire.h"
#include "net/requests/Account.h"

namespace {

// Reads every value, as screens do.
void readAll(const Json& value, int depth = 0) {
    // Replies can be nested deeply and have huge lists. These limits keep the time for one input
    // bounded, so that slowness in the parser is not confused with slowness of this walk.
    constexpr int maxDepth = 6, maxEntries = 50;
    (void)(value.toInt() + value.toDouble() + value.toBool());
    (void)value.toString();
    // Values at depth 6 are still converted, but their entries are not visited.
    if (depth == maxDepth) return;
    int count = 0;
    for (const auto& [key, part] : value.entries()) {
        (void)value[key.toString()];
        readAll(part, depth + 1);
        if (++count == maxEntries) return;
    }
}

// Wraps the body in a completed reply with status 200, so that decoding is not cut short by a
// transport error, and reads the decoded parts.
void decode(std::string body, const RequestType& type) {
    const HttpReply reply{.outcome = HttpReply::Outcome::Completed,
                          .mayHaveReachedServer = true,
                          .statusCode = 200,
                          .body = std::move(body)};
    const DecodedReply decoded = decodeReply(reply, HttpRequest{.url = "http://127.0.0.1/"}, type);
    for (const Json& part : {decoded.content, decoded.remainingGold, decoded.remainingSilver}) readAll(part);
}

}  // namespace

void fuzz(std::string_view input) {
    const Json value = Json::parse(input);
    readAll(value);
    // Text that was malformed from the start is exempt.
    if (value.isWellFormed() && !Json::parse(value.toJson()).isWellFormed())
        std::abort();  // It could not be saved and loaded again.
    (void)findAssetJsonError(value);
    readAll(Json::parseLines(input, "table", [](const std::string&) {}));

    decode(std::string(input), request::logInAccount);
    // Random bytes are hardly ever valid zlib data, so the input is compressed here.
    decode(zlibCompress(input), request::heartbeat);
    decode(std::string(input), request::checkVersion);
}
