#pragma once
#include <deque>
#include <string>
#include <vector>

#include "data/ChatKind.h"
#include "data/Json.h"
#include "engine/Context.h"

// Where one writes: to everybody, to the own guild, or to a friend.
struct Conversation {
    ChatKind type = ChatKind::World;
    std::string partnerId = {};  // the guild's number, or the friend's account

    std::string historyFile() const;  // in which its last lines survive
    friend bool operator==(const Conversation&, const Conversation&) = default;
};

struct ChatMessage {
    explicit ChatMessage(const Json& record);
    ChatMessage(std::string text, double sentAt);  // of the player, who has just written it

    std::string account, name, guildName, text;
    int sex = 1;
    double sentAt = 0;  // seconds since 1970
    bool isOwn = false;
    bool isConfirmed = true;  // the server has told it, too

    std::string duplicateKey() const;
};

// The channel that is read now. Every answer is kept in the history of the channel that was asked for, whatever the
// player reads by then, so that no line is lost when he turns away; and one that comes again counts once.
class Chat {
public:
    static constexpr const char* newMessagesNotice = "chat.news";  // a notice: there are more lines

    void openChannel(const Conversation& channel);  // with what its history has
    const Conversation& channel() const { return channel_; }
    const std::deque<ChatMessage>& messages() const { return messages_; }

    void load(const Conversation& channel, const Json& reply);      // of chat/list
    const Json& forbiddenWords() const { return forbiddenWords_; }  // words that came with it

    void addOwnMessage(const std::string& text);        // the player's own line, at once
    int confirmedCount(const std::string& text) const;  // from him, by what the server has told
    void removeBlockedPlayers();  // nobody hears those whom he has blocked, and their lines go, too

private:
    void addMessage(ChatMessage message);

    Conversation channel_;
    std::deque<ChatMessage> messages_;
    Json forbiddenWords_;
};

inline Chat& chat() {
    return context().model<Chat>();
}
