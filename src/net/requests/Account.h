#pragma once
#include "net/Request.h"

// Login, the role, what the servers remember of the guided start, and what they announce.
namespace request {
inline constexpr Request askVersion{"", "", {{"ac", "dwurl"}, {"buildFlag", 100}, {"channel", ""}, "package", "version", "packType", "packetTag", "os", {"bit64", int(sizeof(void*) / 8)}}, {}, Query, "version.php"};
inline constexpr Request reportUpdate{"", "", {{"ac", "dwsuf"}, {"channel", ""}, "package", "version", "packType", "packetTag", "os"}, {}, Query, "version.php"};
inline constexpr Request signIn = asking({"", "", {{"reqtype", "login"}, "username", "password", "platformID", "deviceinfo"}, {}, Login, "login.php"});
inline constexpr Request signInWithSdk = asking({"", "", {{"reqtype", "login"}, "uid", "token", "loginip", "unmame", "extend", {"productId", "20190813001"}, {"platformID", "com.pak.game.qopli"}, {"deviceinfo", "40vexo"}}, {}, Login, "login.php"});
inline constexpr Request checkAccount = asking({"login", "login", {"platformID", {"chn_flag", ""}, "deviceinfo", "SessionId", "uac", "loginName", {"packetTag", "1"}}, {}, Game, "checkLogin.php"});
inline constexpr Request serverList = asking({"login", "list", {"platformID", {"chn_flag", ""}, "SessionId", {"packetTag", "1"}}, {}, Game, "servers.php"});

inline constexpr Request login = asking({"usr", "login", {"SessionId", "uac", "deviceinfo", "loginName", "platformID", {"chn_flag", ""}}});
inline constexpr Request createRole{"usr", "reg", {"SessionId", "uac", "name", "rid", "deviceinfo", "loginName", "platformID", {"chn_flag", ""}}};
inline constexpr Request enterRole{"usr", "enter", {"rid", "name"}};
inline constexpr Request playerInfo = asking({"usr", "playerInfo"});
inline constexpr Request playerValues = asking({"card", "uinfo", {}, {.gold = "1.gold", .silver = "1.silver"}});
inline constexpr Request noticeBoard = asking({"usr", "getNotice"});
inline constexpr Request heartbeat = asking({"usr", "heart"});
inline constexpr Request changedThings{"usr", "updateItemType"};
inline constexpr Request rankList = asking({"rank", "list", {"type"}});

inline constexpr Request guideStep = asking({"help", "getGuide"});
inline constexpr Request saveGuideStep{"help", "setGuide", {"guide"}};
inline constexpr Request storyStep = asking({"help", "getUserParam", {{"type", "helpStoryStep"}}});
inline constexpr Request saveStoryStep{"help", "setUserParam", {{"type", "helpStoryStep"}, "param"}};

inline constexpr Request newsTemplates = asking({"broad", "list", {}, {}, GameValues});
inline constexpr Request operatorNews = asking({"broad", "marQueeList", {"channelId", "serverId", {"chn_flag", ""}}});
inline constexpr Request sendLog{"help", "clog", {{"type", "client_log"}, "info"}};
}  // namespace request
