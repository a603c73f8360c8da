#pragma once
#include <deque>
#include <string>
#include <vector>

#include "data/Channels.h"
#include "data/Value.h"
#include "engine/Context.h"

// Where one writes: to everybody, to the own guild, or to a friend.
struct Channel {
    CHAT_TYPE type = CHAT_TYPE::world;
    std::string with = {};  // the guild's number, or the friend's account

    std::string file() const;  // in which its last lines survive
    friend bool operator==(const Channel&, const Channel&) = default;
};

struct ChatLine {
    explicit ChatLine(const Value& told);
    ChatLine(std::string words, double when);  // of the player, who has just written it

    std::string account, name, guild, text;
    int sex = 1;
    double time = 0;  // seconds since 1970
    bool own = false;
    bool known = true;  // the server has told it, too

    std::string identity() const;
};

// The channel that is read now. Every answer is kept in the history of the channel that was asked for, whatever the
// player reads by then, so that no line is lost when he turns away; and one that comes again counts once.
class Chat {
public:
    static constexpr const char* news = "chat.news";  // a notice: there are more lines

    void open(const Channel& channel);  // with what its history has
    const Channel& channel() const { return channel_; }
    const std::deque<ChatLine>& lines() const { return lines_; }

    void load(const Channel& channel, const Value& reply);  // of chat/list
    const Value& blocked() const { return blocked_; }       // words that came with it

    void say(const std::string& text);              // the player's own line, at once
    int timesHeard(const std::string& text) const;  // from him, by what the server has told
    void leaveOutBlocked();                         // nobody hears those whom he has blocked, and their lines go, too

private:
    void take(ChatLine line);

    Channel channel_;
    std::deque<ChatLine> lines_;
    Value blocked_;
};

inline Chat& chat() {
    return context().model<Chat>();
}
