#pragma once
#include <deque>
#include <string>
#include <vector>

#include "data/ChatKind.h"
#include "data/Json.h"
#include "engine/Context.h"

// Identifies a chat channel: the world's, that of the player's guild, or the one with a friend.
struct ChatChannelKey {
    ChatKind type = ChatKind::World;
    // The id of the guild, or the account of the friend.
    std::string guildIdOrFriendAccount = {};

    // The name of the file that keeps the latest messages.
    std::string historyFileName() const;
    friend bool operator==(const ChatChannelKey&, const ChatChannelKey&) = default;
};

struct ChatMessage {
    explicit ChatMessage(const Json& record);
    // Creates a message that the player has just written.
    ChatMessage(std::string newText, double nowUnixSeconds);

    std::string account, name, guildName, text;
    // The value is 1 for male and 2 for female characters.
    int sex = 1;
    // The time is in seconds since 1970.
    double sentAtUnixSeconds = 0;
    bool isOwn = false;
    // The server has sent the message back.
    bool isConfirmedByServer = true;

    // Two messages with the same key are the same message.
    std::string duplicateKey() const;
};

// The messages of the channel that the player is reading. Each reply is saved to the history of its own channel, even
// if the player has switched to another one before it arrives. Messages that a server sends twice are shown once.
class Chat {
public:
    // This notice is posted when the channel has new messages.
    static constexpr const char* newChannelMessagesNotice = "chat.news";

    // At first, the channel has the messages of its history file.
    void switchChannelAndReadHistoryFile(const ChatChannelKey& channel);
    const ChatChannelKey& channel() const { return channel_; }
    const std::deque<ChatMessage>& channelMessages() const { return channelMessages_; }

    // Adds the new messages from a reply to chat/list, and saves them.
    void loadAndSaveNewMessages(const ChatChannelKey& channel, const Json& reply);
    // The server sends these words with the messages.
    const Json& extraWordsToMask() const { return extraWordsToMask_; }

    // Adds a message of the player, which the server has not confirmed yet.
    void addUnconfirmedOwnMessage(const std::string& text);
    // Counts the player's messages with this text that the server has confirmed.
    int confirmedOwnMessageCount(const std::string& text) const;
    void removeMessagesOfBlockedPlayers();

private:
    void addOrConfirmMessage(ChatMessage message);

    ChatChannelKey channel_;
    std::deque<ChatMessage> channelMessages_;
    Json extraWordsToMask_;
};

inline Chat& chat() {
    return context().model<Chat>();
}
