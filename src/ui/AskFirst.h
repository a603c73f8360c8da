#pragma once
#include <functional>

#include "engine/List.h"
#include "net/Sender.h"

// A question whose answer is welcome, but not needed: what asks it first opens also if the answer is refused or late.
Question optional(Question question);

// Before something new is shown, whatever it shows is asked for. Goes on once all that is needed has been answered;
// otherwise the player has read why, and everything stays as it was, unless `otherwise` changes it. It learns what
// failed last. The reply to an optional question may be empty.
void askFirst(Scope& asking, List<Question> questions, std::function<void(const List<Value>& replies)> then,
              std::function<void(const Refusal& why)> otherwise = {});
