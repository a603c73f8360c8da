#pragma once
#include "game/Core/Platform.h"

// Replaces the app store when the game runs on a desktop with stand-in servers. A popup lets the player choose how the
// payment ends: successful, delayed, failed or cancelled.
class SandboxShop : public Platform {
public:
    void startPayment(const Json& order) override;
};
