#pragma once

// Posted after a server has refused something, with the code (an int), once the player has read why.
inline constexpr const char* requestRefused = "net.refused";
