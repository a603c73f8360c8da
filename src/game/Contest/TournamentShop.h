#pragma once
#include <memory>

#include "engine/Node.h"

// The page of the martial contest on which honour is exchanged for things.
std::unique_ptr<Node> tournamentShop(Size size);
