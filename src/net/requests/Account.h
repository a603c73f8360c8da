/*
 * Tells `encodeRequest` what to send for each request, and `decodeReply` how to read the reply.
 * Values that callers give replace the defaults listed with the keys. Requests in `readOnly` only
 * fetch or verify something, so a failure of one isn't reported to the player as having an unsure
 * outcome. Without a protocol or page, a request goes to the game server.
 */
#pragma once
#include "net/RequestType.h"

// Login, the player's role, progress of the beginner's guide, and announcements.
namespace request {
// For "bit64", the pointer size divided by 8 gives 1 in a 64-bit program (8 / 8) and 0 in a 32-bit
// one (4 / 8).
inline constexpr RequestType checkVersion{"", "", {{"ac", "dwurl"}, {"buildFlag", 100}, {"channel", ""}, "package", "version", "packType", "packetTag", "os", {"bit64", int(sizeof(void*) / 8)}}, {}, Query, "version.php"};
inline constexpr RequestType reportUpdate{"", "", {{"ac", "dwsuf"}, {"channel", ""}, "package", "version", "packType", "packetTag", "os"}, {}, Query, "version.php"};
inline constexpr RequestType logInAccount = readOnly({"", "", {{"reqtype", "login"}, "username", "password", "platformID", "deviceinfo"}, {}, Login, "login.php"});
inline constexpr RequestType logInSdkAccount = readOnly({"", "", {{"reqtype", "login"}, "uid", "token", "loginip", "unmame", "extend", {"productId", "20190813001"}, {"platformID", "com.pak.game.qopli"}, {"deviceinfo", "40vexo"}}, {}, Login, "login.php"});
// With a page but the game protocol, this gets the body of a game request without the session key,
// and each "errCode" other than 0 is an error.
inline constexpr RequestType checkAccount = readOnly({"login", "login", {"platformID", {"chn_flag", ""}, "deviceinfo", "SessionId", "uac", "loginName", {"packetTag", "1"}}, {}, Game, "checkLogin.php"});
inline constexpr RequestType serverList = readOnly({"login", "list", {"platformID", {"chn_flag", ""}, "SessionId", {"packetTag", "1"}}, {}, Game, "servers.php"});

inline constexpr RequestType logInToGameServer = readOnly({"usr", "login", {"SessionId", "uac", "deviceinfo", "loginName", "platformID", {"chn_flag", ""}}});
inline constexpr RequestType createRole{"usr", "reg", {"SessionId", "uac", "name", "rid", "deviceinfo", "loginName", "platformID", {"chn_flag", ""}}};
inline constexpr RequestType playerInfo = readOnly({"usr", "playerInfo"});
inline constexpr RequestType playerAttributes = readOnly({"card", "uinfo", {}, {.gold = "1.gold", .silver = "1.silver"}});
inline constexpr RequestType announcements = readOnly({"usr", "getNotice"});
inline constexpr RequestType heartbeat = readOnly({"usr", "heart"});
inline constexpr RequestType rankings = readOnly({"rank", "list", {"type"}});

inline constexpr RequestType savedGuideStep = readOnly({"help", "getGuide"});
inline constexpr RequestType saveGuideStep{"help", "setGuide", {"guide"}};
inline constexpr RequestType savedStoryStep = readOnly({"help", "getUserParam", {{"type", "helpStoryStep"}}});
inline constexpr RequestType saveStoryStep{"help", "setUserParam", {{"type", "helpStoryStep"}, "param"}};

// The key "0" is content in this reply, so `rejectionIn` doesn't take a text there for an error.
inline constexpr RequestType newsTemplates = readOnly({"broad", "list", {}, {}, GameZeroIsValue});
inline constexpr RequestType operatorNews = readOnly({"broad", "marQueeList", {"channelId", "serverId", {"chn_flag", ""}}});
}  // namespace request
