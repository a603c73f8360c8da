#pragma once
#include <functional>

#include "engine/List.h"
#include "net/Sender.h"

// Questions whose answers are welcome, but not needed: what asks them first opens also if an answer is refused or late.
// Where nothing else is asked they are waited for, and the player stays where he was if the network is lost.
Request asOptional(Request request);
List<Request> asOptional(List<Request> questions);

// Before something new is shown, whatever it shows is asked for. Goes on once all that is needed has been answered;
// otherwise the player has read why, and everything stays as it was, unless `otherwise` changes it. It learns what
// failed last. The reply to an optional question may be empty.
void prefetch(Scope& owner, List<Request> requests, std::function<void(const List<Json>& replies)> then,
              std::function<void(const RequestError& why)> onFailure = {});
