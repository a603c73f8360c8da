#pragma once
#include <functional>

#include "engine/List.h"
#include "net/Sender.h"

// Marks a request that may fail: `prefetchOrShowError` then goes on with an empty reply. If all requests are optional,
// it still stops when the connection is lost.
Request asOptional(Request request);
List<Request> asOptional(List<Request> requests);

// Sends the requests that a new screen or popup needs, and calls `then` if all required ones succeed. Otherwise the
// player reads the reason, and `onFailure` receives the last error.
void prefetchOrShowError(Scope& owner, List<Request> requests, std::function<void(const List<Json>& replies)> then,
                         std::function<void(const RequestError& error)> onFailure = {});
