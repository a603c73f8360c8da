#pragma once
#include "net/Request.h"

// Friends, chat and mail.
namespace request {
inline constexpr Request friends = asking({"friend", "getFriendList"});
inline constexpr Request recommendedFriends = asking({"friend", "recommendList", {"num", "flag"}});
inline constexpr Request findFriends = asking({"friend", "searchFriend", {"type", "searchNum", "flag", "content"}});
inline constexpr Request askFriend{"friend", "applyFriend", {"content", "account"}};
inline constexpr Request acceptFriend{"friend", "acceptFriend", {"account"}};
inline constexpr Request acceptAllFriends{"friend", "acceptAll"};
inline constexpr Request refuseFriend{"friend", "rejectFriend", {"account"}};
inline constexpr Request refuseAllFriends{"friend", "rejectAll"};
inline constexpr Request removeFriend{"friend", "removeFriend", {"account"}};
inline constexpr Request blockPlayer{"friend", "black", {"type", "facc"}};  // `type`: 1 blocks, 0 lifts it
inline constexpr Request relation = asking({"friend", "relation", {"facc"}});
inline constexpr Request fightFriend{"friend", "battle", {"facc"}};
inline constexpr Request sendEndurance{"friend", "sendNaili", {"account"}};
inline constexpr Request takeEndurance{"friend", "getNaili", {"account"}};
inline constexpr Request takeAllEndurance{"friend", "getNailiAll"};

inline constexpr Request chatLines = asking({"chat", "list", {"para", {"type", AsText}, "name", "lasttime"}});
inline constexpr Request say{"chat", "send", {"recname", {"type", AsText}, "msg", "para1", "para2", "para3"}};
inline constexpr Request unreadLines = asking({"chat", "unread", {{"type", AsText}, "name"}});
inline constexpr Request chatGuildId = asking({"chat", "facId"});
inline constexpr Request friendChats = asking({"friend", "updateChatList"});
inline constexpr Request friendChat = asking({"friend", "updateChatContent", {"account"}});
inline constexpr Request sayToFriend{"friend", "sendChatContent", {"content", "account"}};

// For those who watch over the chat: the words that they do not want to read, and who has written one.
inline constexpr Request watchedWords{"", "", {{"ac", "coverinterface"}, "version"}, {}, Statistics, "adminchat.php"};
inline constexpr Request reportLine{"", "", {{"ac", "jfaddclient"}, "chnid", {"serid", AsText}, "role_name", "content"}, {}, Statistics, "user.php"};

inline constexpr Request mailList = asking({"mail", "mlist", {"type", "mailId"}});
inline constexpr Request sendMail{"mail", "sendFriend", {"recname", "msg"}};
}  // namespace request
