/*
 * Describes the requests for friends, chat and mail. Offers of friendship and gifts of energy can
 * be handled one at a time, with an `account`, or all at once, by an action without parameters.
 * The two requests for moderators have no target strings and go through ChatModeration to a named
 * script.
 */
#pragma once
#include "net/RequestType.h"

// Friends, chat and mail.
namespace request {
inline constexpr RequestType friendList = readOnly({"friend", "getFriendList"});
inline constexpr RequestType recommendedFriends = readOnly({"friend", "recommendList", {"num", "flag"}});
inline constexpr RequestType findPlayers = readOnly({"friend", "searchFriend", {"type", "searchNum", "flag", "content"}});
inline constexpr RequestType requestFriendship{"friend", "applyFriend", {"content", "account"}};
inline constexpr RequestType acceptFriendship{"friend", "acceptFriend", {"account"}};
inline constexpr RequestType acceptAllFriendships{"friend", "acceptAll"};
inline constexpr RequestType refuseFriendship{"friend", "rejectFriend", {"account"}};
inline constexpr RequestType refuseAllFriendships{"friend", "rejectAll"};
inline constexpr RequestType removeFriend{"friend", "removeFriend", {"account"}};
// `type` is 1 to block a player and 0 to unblock.
inline constexpr RequestType setPlayerBlocked{"friend", "black", {"type", "facc"}};
// The other player is `facc` here, in setPlayerBlocked and in fightFriend, but `account` in the
// friendship and energy requests, so the name has to fit the action.
inline constexpr RequestType friendRelation = readOnly({"friend", "relation", {"facc"}});
inline constexpr RequestType fightFriend{"friend", "battle", {"facc"}};
inline constexpr RequestType sendEnergy{"friend", "sendNaili", {"account"}};
inline constexpr RequestType claimEnergy{"friend", "getNaili", {"account"}};
inline constexpr RequestType claimAllEnergy{"friend", "getNailiAll"};

inline constexpr RequestType chatLines = readOnly({"chat", "list", {"para", {"type", AsText}, "name", "lasttime"}});
inline constexpr RequestType sendChatLine{"chat", "send", {"recname", {"type", AsText}, "msg", "para1", "para2", "para3"}};
// The statuses come from the action "unread" of "chat", with `type` sent as text as in chatLines
// and sendChatLine.
inline constexpr RequestType homeShortcutStatuses = readOnly({"chat", "unread", {{"type", AsText}, "name"}});
inline constexpr RequestType chatGuildId = readOnly({"chat", "facId"});
// Belongs to the target "friend" and not "chat", and it is a lookup in spite of the word "update"
// in its action.
inline constexpr RequestType friendChats = readOnly({"friend", "updateChatList"});

// For chat moderators: the list of watched words, and reports about players who have written one.
inline constexpr RequestType watchedWords{"", "", {{"ac", "coverinterface"}, "version"}, {}, ChatModeration, "adminchat.php"};
// The value of `ac` tells the script what to do, since the target strings are empty. Unlike
// watchedWords this is not wrapped in readOnly, because it files a report.
inline constexpr RequestType reportChatLine{"", "", {{"ac", "jfaddclient"}, "chnid", {"serid", AsText}, "role_name", "content"}, {}, ChatModeration, "user.php"};

inline constexpr RequestType mailList = readOnly({"mail", "mlist", {"type", "mailId"}});
}  // namespace request
