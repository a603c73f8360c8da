#pragma once

// Posted after a server has refused something, with the code (an int), once the player has read why.
inline constexpr const char* requestRefused = "net.refused";

// Posted after the end of a request that may have changed something.
inline constexpr const char* somethingDone = "net.done";
