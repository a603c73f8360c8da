#pragma once
#include <optional>
#include <string>

#include "engine/HttpClient.h"
#include "engine/List.h"
#include "net/Sender.h"

// How requests and replies travel, and what a reply means.

inline constexpr struct {
    double timeoutSeconds;
    int maxTries;
} retryLimits[] = {{100, 2}, {100, 2}, {10, 3}, {10, 3}, {10, 1}, {10, 3}};  // by road

std::string statisticsServerAddress();  // "" in builds without one; its requests then end as without a network

std::string requestName(const RequestType& type);  // for the log
std::optional<RequestError> rangeError(const RequestType& type, const List<Json::Entry>& values);
HttpRequest encodeRequest(const RequestType& type, const List<Json::Entry>& values);

// The servers' word without its envelope, and what it tells of the player's money. Or why there is none.
struct DecodedReply {
    Json content;
    std::optional<RequestError> error;
    Json remainingGold = {}, remainingSilver = {};
};
DecodedReply decodeReply(const HttpReply& httpReply, const HttpRequest& httpRequest, const RequestType& type);
RequestError transportError(const HttpReply& httpReply, const HttpRequest& httpRequest, bool isReadOnly = false);
bool endsSession(const RequestError& error);

// A page of the login server or a whole address, to be asked where this run sends everything. "": it is no address.
std::string resolveUrl(std::string reference);
std::string resolveUrl(const std::string& base, const std::string& reference);
bool isHttps(const std::string& address);
// Where a redirect leads; "" where others could listen to what was secret until then.
std::string redirectTarget(const std::string& from, const std::string& reference);
// The complete address of a page or file to which the version server leads; "" where it has none, and where an https
// server leads to http.
std::string offeredUrl(const std::string& reference);
std::string withHttpScheme(const std::string& address);  // http, unless it names another one
