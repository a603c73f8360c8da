#pragma once
#include <functional>

#include "engine/List.h"
#include "net/Sender.h"

// Before something new is shown, whatever it shows is asked for. Goes on once all has been answered; otherwise the
// player has read why, and everything stays as it was, unless `otherwise` changes it. It learns what failed last.
void askFirst(Scope& asking, List<Question> questions, std::function<void(const List<Value>& replies)> then,
              std::function<void(const Refusal& why)> otherwise = {});
