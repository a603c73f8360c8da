#pragma once
#include <optional>
#include <string>

#include "engine/HttpClient.h"
#include "engine/List.h"
#include "net/Sender.h"

// Encodes requests for the servers, and decodes their replies.

// For each `RequestType::Protocol`.
inline constexpr struct {
    double timeoutSeconds;
    int maxTries;
} timeoutsAndTries[] = {{100, 2}, {100, 2}, {10, 3}, {10, 3}, {10, 1}, {10, 3}};

// The address is empty in builds without a chat moderation server. Requests to it then fail as without a network.
std::string chatModerationServerAddress();

std::string requestName(const RequestType& type);  // for the log
// The error if a value lies outside of the range of its key.
std::optional<RequestError> rangeError(const RequestType& type, const List<Json::Entry>& values);
HttpRequest encodeRequest(const RequestType& type, const List<Json::Entry>& values);

// The content of a reply without its envelope, or the error.
struct DecodedReply {
    Json content;
    std::optional<RequestError> error;
    Json remainingGold = {}, remainingSilver = {};  // null if the reply doesn't tell
};
DecodedReply decodeReply(const HttpReply& httpReply, const HttpRequest& httpRequest, const RequestType& type);
RequestError transportError(const HttpReply& httpReply, const HttpRequest& httpRequest, bool isReadOnly = false);
// Whether the player has to log in again.
bool endsSession(const RequestError& error);

// Completes the address of a page on the login server. If the program was started with stand-in servers, all addresses
// lead there. The result is empty if the reference is not an address.
std::string resolveLoginServerUrl(std::string reference);
std::string resolveUrl(const std::string& base, const std::string& reference);
bool isHttps(const std::string& address);
// Where a redirect leads. The result is empty for redirects from https to http.
std::string resolveUnlessLessSecure(const std::string& fromUrl, const std::string& reference);
// Completes an address that the version server sent. The result is empty if the address is invalid, and if it leads
// from https to http.
std::string resolveUrlSentByVersionServer(const std::string& reference);
// Adds "http://" to an address without a scheme.
std::string withHttpScheme(const std::string& address);
