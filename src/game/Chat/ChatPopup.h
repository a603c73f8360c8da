#pragma once
#include "game/Chat/Chat.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Shows the messages of a channel, with the newest at the end, and a field to write one.
class ChatPopup : public Popup {
public:
    explicit ChatPopup(const ChatChannelKey& channel);

    // The length is counted in characters.
    static constexpr int maxMessageCharacters = 40;

private:
    void fillFriendHeader(const std::string& account);
    void openAndPollChannel(const ChatChannelKey& channel);
    bool chooseTabNowOrAfterReply(int tabIndex);

    void refresh();
    void showNewMessages();
    void clearDeliveredTextFromField();
    void revealMessagesOneByOne();
    void fillMessageRow(Ui& row, int messageIndex) const;
    void openSenderMenu(int messageIndex);

    void sendTypedMessage();
    void showUnconfirmedOwnMessage(const std::string& text);

    RowList<int> messageList_;
    // This many messages are visible. Those that have just arrived appear one by one.
    std::size_t shownMessageCount_ = 0;
    // The shown channel has not received a reply yet.
    bool awaitsFirstReply_ = false;
    TaskHandle nextMessageRevealTimer_;
    Scope pollScope_{this};
    std::string lastSentTextOnChannel_;
    struct {
        std::string typedText, sentText;
    } possiblySentTextInField_;
};

void registerChat(class Navigator& navigator);
