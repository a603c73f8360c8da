#pragma once
#include "game/Chat/Chat.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// The lines of a channel, the newest at the end, and a field to write one.
class ChatLayer : public Popup {
public:
    struct Options {
        Channel channel = {};
    };
    explicit ChatLayer(const Options& options);

    static constexpr int longest = 40;  // characters

private:
    void showFriend(const std::string& account);
    void showChannel(const Channel& channel);
    bool choose(int tab);

    void refresh();
    void renew() override;
    void forget();
    void revealNext();
    void bindLine(Ui& row, int index) const;
    void touchSpeaker(int index);

    void say();
    void showOwn(const std::string& text);

    RowList<int> lines_;
    std::size_t shown_ = 0;          // of the lines that there are; those that have just come appear one by one
    bool awaitsFirstReply_ = false;  // of the channel that is shown
    Running revealing_;
    Scope polls_{this};
    std::string last_;  // that was said on this channel
    struct {
        std::string typed, sent;
    } unsure_;  // without an answer: it may be said all the same
};

void addChat(class Navigator& navigator);
