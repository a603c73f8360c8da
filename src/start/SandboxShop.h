#pragma once
#include "game/Core/Platform.h"

// The shop of a phone as a desktop with stand-in servers has it: a box in which the player pays, cancels, fails, or
// pays without anybody hearing of it for a while.
class SandboxShop : public Platform {
public:
    void startPayment(const Json& order) override;
};
