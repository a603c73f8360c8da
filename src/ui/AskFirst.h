#pragma once
#include <functional>

#include "engine/List.h"
#include "net/Sender.h"

// Questions whose answers are welcome, but not needed: what asks them first opens also if an answer is refused or late.
// Where nothing else is asked they are waited for, and the player stays where he was if the network is lost.
Question optional(Question question);
List<Question> optional(List<Question> questions);

// Before something new is shown, whatever it shows is asked for. Goes on once all that is needed has been answered;
// otherwise the player has read why, and everything stays as it was, unless `otherwise` changes it. It learns what
// failed last. The reply to an optional question may be empty.
void askFirst(Scope& asking, List<Question> questions, std::function<void(const List<Value>& replies)> then,
              std::function<void(const Refusal& why)> otherwise = {});
