#pragma once
#include "game/Chat/Chat.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// The lines of a channel, the newest at the end, and a field to write one.
class ChatPopup : public Popup {
public:
    struct Options {
        Conversation channel = {};
    };
    explicit ChatPopup(const Options& options);

    static constexpr int maxMessageLength = 40;  // characters

private:
    void showFriend(const std::string& account);
    void showChannel(const Conversation& channel);
    bool chooseTab(int tab);

    void refresh();
    void refetch() override;
    void forgetChannel();
    void showNextMessage();
    void fillMessageRow(Ui& row, int index) const;
    void openSenderMenu(int index);

    void sendMessage();
    void addOwnMessage(const std::string& text);

    RowList<int> messageList_;
    std::size_t shownCount_ = 0;     // of the lines that there are; those that have just come appear one by one
    bool awaitsFirstReply_ = false;  // of the channel that is shown
    TaskHandle revealing_;
    Scope polls_{this};
    std::string lastSentText_;  // that was said on this channel
    struct {
        std::string typed, sent;
    } unconfirmed_;  // without an answer: it may be said all the same
};

void registerChat(class Navigator& navigator);
