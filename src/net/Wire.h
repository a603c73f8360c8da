#pragma once
#include <optional>
#include <string>

#include "engine/Http.h"
#include "engine/List.h"
#include "net/Sender.h"

// How requests and replies travel, and what a reply means.

inline constexpr struct {
    double seconds;
    int tries;
} patience[] = {{100, 2}, {100, 2}, {10, 3}, {10, 3}, {10, 1}, {10, 3}};  // by road

std::string statisticsServer();  // "" in builds without one; its requests then end as without a network

std::string nameOf(const Request& request);  // for the log
std::optional<Refusal> misplaced(const Request& request, const List<Value::Entry>& values);
HttpRequest packed(const Request& request, const List<Value::Entry>& values);

// The servers' word without its envelope, and what it tells of the player's money. Or why there is none.
struct Reply {
    Value value;
    std::optional<Refusal> refusal;
    Value gold = {}, silver = {};
};
Reply unpacked(const HttpReply& reply, const HttpRequest& asked, const Request& request);
Refusal refusalOf(const HttpReply& reply, const HttpRequest& asked, bool onlyAsks = false);
bool endsSession(const Refusal& refusal);

// A page of the login server or a whole address, to be asked where this run sends everything. "": it is no address.
std::string locate(std::string reference);
std::string locate(const std::string& base, const std::string& reference);
bool isHttps(const std::string& address);
// Where a redirect leads; "" where others could listen to what was secret until then.
std::string redirected(const std::string& from, const std::string& reference);
// The complete address of a page or file to which the version server leads; "" where it has none, and where an https
// server leads to http.
std::string offered(const std::string& reference);
std::string withScheme(const std::string& address);  // http, unless it names another one
