#pragma once

// Posted after a request has failed and the player has read why. The argument is the server's error code, or 0.
inline constexpr const char* requestFailedNotice = "net.failed";

// Posted after the end of each request that may have changed something.
inline constexpr const char* changingRequestEndedNotice = "net.done";
