#pragma once

// Posted after something was refused or got lost, once the player has read why: with the server's code, an int, or 0.
inline constexpr const char* requestFailedNotice = "net.failed";

// Posted after the end of a request that may have changed something.
inline constexpr const char* changingRequestEndedNotice = "net.done";
