#pragma once
#include "standin/Account.h"

// The answers of all features, which Modules.inc names. Only whoever looks for an answer reads this: features know
// nothing of each other, and none is built anew when another one comes.
namespace modules {
#define MODULE(name) extern const Answers name;
#include "standin/Modules.inc"
#undef MODULE
}  // namespace modules
