#include "game/Chat/ChatPopup.h"

#include <numeric>

#include "data/ForbiddenWords.h"
#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Chat/ChatPlayerPopup.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Player/FriendModel.h"
#include "game/Player/Guild.h"
#include "game/Player/GuildTexts.h"
#include "net/ConnectionDetails.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {

constexpr int minLevel = 15;
// A message shows its time if it was sent this many seconds after the one before.
constexpr double timeLabelGapSeconds = 300;
// Messages that arrive together appear one by one in this interval, in seconds, unless there are too many of them.
constexpr double revealIntervalSeconds = 0.5;
constexpr int maxRevealedOneByOne = 8;
constexpr float endTolerance = 40;
constexpr std::pair<const char*, ChatKind> chatTabs[] = {{"tab1", ChatKind::World}, {"tab3", ChatKind::Guild}};

List<Json::Entry> pollValues(const ChatChannelKey& channel) {
    // The servers keep track of what they have sent, and ignore this time.
    constexpr const char* ignoredTime = "1000000000000";
    List<Json::Entry> values{{"type", int(channel.type)}, {"name", player().name()}, {"lasttime", ignoredTime}};
    if (channel.type == ChatKind::Friend) values.push_back({"para", channel.guildIdOrFriendAccount});
    return values;
}

// The result is a time such as 14:05, with the date if the message is not from today.
std::string timeText(double sentAt) {
    const std::tm sentTime = serverClock().timeInPhoneZone(sentAt), now = serverClock().timeInPhoneZone();
    const std::string clock = fmt::format("{:02}:{:02}", sentTime.tm_hour, sentTime.tm_min);
    const bool today = sentTime.tm_yday == now.tm_yday && sentTime.tm_year == now.tm_year;
    return today ? clock : tr("@DayAndTime", sentTime.tm_mon + 1, sentTime.tm_mday, clock);
}

std::string avatarPictureOf(const ChatMessage& message) {
    if (message.isOwn) return player().avatarPictureName();
    return Item{.kind = ItemKind::Hero, .id = message.sex == 2 ? 2 : 1, .rank = 0, .costumeId = 0}.iconName();
}

// A sender with an invisible name could pass for the game itself, if the guild has a name like "系统".
std::string visibleSenderName(const ChatMessage& message) {
    const std::u32string characters = utf8::toCodePoints(message.name);
    const auto isHardlyVisible = [](char32_t c) { return utf8::isSpaceOrInvisible(c) || utf8::isCombiningMark(c); };
    return !characters.empty() && std::ranges::all_of(characters, isHardlyVisible) ? "？" : message.name;
}

}  // namespace

ChatPopup::ChatPopup(const ChatChannelKey& channel)
    : Popup({.layout = channel.type == ChatKind::Friend ? "friend/friend_chat_bg" : "chat/chat_bg",
             .panelSize = {0, scenes().sizeForNewScene().height - 190},
             .closeButtonNames = {"tag_close"},
             .closesOnTapOutside = false}) {
    auto& field = ui.get<TextField>("chatBox");
    field.setMaxLength(maxMessageCharacters);
    field.onSubmit([this] { sendTypedMessage(); });
    focusOnDesktop(*this, field);
    onTap("sendBtn", [this] { sendTypedMessage(); });
    if (channel.type == ChatKind::Friend)
        fillFriendHeader(channel.guildIdOrFriendAccount);
    else
        setUpTabs(
            {"tab1", "tab3"}, [this](int tab) { return chooseTabNowOrAfterReply(tab); },
            channel.type == ChatKind::Guild);

    onNotice(Chat::newChannelMessagesNotice, [this] { showNewMessages(); });
    onNotice(FriendModel::changedNotice, [this] {
        chat().removeMessagesOfBlockedPlayers();
        shownMessageCount_ = chat().channelMessages().size();
        refresh();
    });
    openAndPollChannel(channel);
    if (friendModel().isOutdated())
        send(request::friendList, {},
             {.updateModels = [](const Json& reply) { friendModel().load(reply); }, .isBackground = true});
}

void ChatPopup::fillFriendHeader(const std::string& account) {
    const CheckedPointer<const ListedPlayer> found = friendModel().find(FriendModel::Friends, account);
    const ListedPlayer partner = found ? *found : ListedPlayer();
    ui.setText("heroName", partner.name);
    ui.setText("level", levelText(partner.level));
    ui.setText("zhanli_num", abbreviateAboveFiveDigits(partner.power));
    ui.setText("charm_num", abbreviateAboveFiveDigits(partner.charm));
    ui.setIcon("headIcon", partner.characterItem());
}

// The tab of the guild chat opens only after the server has confirmed that the player is in a guild.
bool ChatPopup::chooseTabNowOrAfterReply(int tabIndex) {
    if (chatTabs[tabIndex].second == ChatKind::World) {
        openAndPollChannel({});
        return true;
    }
    const auto then = [=, this](const Json& reply) {
        const std::string guild = reply["guildId"].toString("0");
        if (guild == "0") return showToast(errorText(noGuildError));
        tabs().selectWithoutHandler(tabIndex);
        openAndPollChannel({ChatKind::Guild, guild});
    };
    send(request::chatGuildId, {}, {.then = then});
    return false;
}

void ChatPopup::openAndPollChannel(const ChatChannelKey& channel) {
    player().setBadgeCount(Badge::WorldChat, 0);
    chat().switchChannelAndReadHistoryFile(channel);
    lastSentTextOnChannel_.clear();
    possiblySentTextInField_ = {};
    nextMessageRevealTimer_.stop();
    shownMessageCount_ = chat().channelMessages().size();
    const auto messageIndices = [this] {
        List<int> all(shownMessageCount_);
        std::iota(all.begin(), all.end(), 0);
        return all;
    };
    messageList_.attachTo(ui["listView"], {.records = messageIndices,
                                           .layout = "chat/line",
                                           .fillRow = [this](Ui& row, int index) { fillMessageRow(row, index); },
                                           .onPartTap = {{"leftHead", [this](int index) { openSenderMenu(index); }},
                                                         {"leftName", [this](int index) { openSenderMenu(index); }}},
                                           .emptyText = tr("@Silence"),
                                           .gap = 4});
    messageList_.refresh(ScrollReset::ToEnd);
    awaitsFirstReply_ = true;
    // The text for an empty channel would be premature before the first reply.
    ui.setVisible("listView", shownMessageCount_ > 0);
    // A reply to a request for the previous channel is still saved to its history.
    pollScope_.cancelAll();
    const ReplyHandlers handlers{
        .updateModels = [=](const Json& reply) { chat().loadAndSaveNewMessages(channel, reply); },
        .then =
            [this](const Json&) {
                player().setBadgeCount(Badge::WorldChat, 0);
                awaitsFirstReply_ = false;
                ui.setVisible("listView", true);
            }};
    poll(pollScope_, table("data_config_config").onlyRow()["kupdatetime"].toDouble(10),
         {request::chatLines, pollValues(channel), handlers}, FirstPoll::Immediately);
}

void ChatPopup::fillMessageRow(Ui& row, int messageIndex) const {
    const auto& messages = chat().channelMessages();
    const ChatMessage& message = messages[std::size_t(messageIndex)];
    const bool showsTime =
        messageIndex == 0 ||
        message.sentAtUnixSeconds - messages[std::size_t(messageIndex - 1)].sentAtUnixSeconds > timeLabelGapSeconds;
    row.setText("timeLabel", showsTime ? timeText(message.sentAtUnixSeconds) : "");
    row.setVisible("leftLine", !message.isOwn);
    row.setVisible("rightLine", message.isOwn);
    row.setText(message.isOwn ? "rightText" : "leftText", message.text);
    row.setPicture(message.isOwn ? "rightHead" : "leftHead", avatarPictureOf(message));
    if (message.isOwn) return row.setText("rightName", message.name);
    row.setText("nameLbl", visibleSenderName(message), message.sex == 2 ? rgb(0x9c2479) : rgb(0x19629a));
    row.setText("guildLbl", message.guildName.empty() ? "" : "【" + message.guildName + "】");
}

void ChatPopup::openSenderMenu(int messageIndex) {
    const ChatMessage& message = chat().channelMessages()[std::size_t(messageIndex)];
    // In the chat with a friend, the channel has the account as the list of friends knows it.
    const ChatChannelKey& channel = chat().channel();
    open<ChatPlayerPopup>(ChatPlayerPopup::Author{
        .account = channel.type == ChatKind::Friend ? channel.guildIdOrFriendAccount : message.account,
        .name = message.name});
}

// New messages scroll into view only if the player was already at the end of the list.
void ChatPopup::refresh() {
    ListView& list = messageList_.listView();
    const bool isAtEnd = list.offset().y >= list.maxOffset().y - endTolerance;
    messageList_.refresh(ScrollReset::None);
    if (isAtEnd) list.setOffset(list.maxOffset(), ScrollMotion::Animated);
}

void ChatPopup::showNewMessages() {
    const std::size_t count = chat().channelMessages().size();
    for (std::size_t i = shownMessageCount_; i < count; ++i)
        if (const ChatMessage& message = chat().channelMessages()[i];
            message.isOwn && message.text == possiblySentTextInField_.sentText)
            clearDeliveredTextFromField();
    // Messages of the first reply were sent before the player opened the channel, so they appear at once.
    if (awaitsFirstReply_) {
        shownMessageCount_ = count;
        return messageList_.refresh(ScrollReset::ToEnd);
    }
    if (count - shownMessageCount_ > maxRevealedOneByOne) shownMessageCount_ = count;
    refresh();
    if (shownMessageCount_ < count && !nextMessageRevealTimer_.isRunning())
        nextMessageRevealTimer_ = runAfter(revealIntervalSeconds, [this] { revealMessagesOneByOne(); });
}

// The message has reached the server after all, so it is removed from the text field.
void ChatPopup::clearDeliveredTextFromField() {
    auto& field = ui.get<TextField>("chatBox");
    if (field.text() == possiblySentTextInField_.typedText) field.setText("");
    possiblySentTextInField_ = {};
}

void ChatPopup::revealMessagesOneByOne() {
    const std::size_t count = chat().channelMessages().size();
    shownMessageCount_ = std::min(shownMessageCount_ + 1, count);
    refresh();
    if (shownMessageCount_ < count)
        nextMessageRevealTimer_ = runAfter(revealIntervalSeconds, [this] { revealMessagesOneByOne(); });
}

// The text field is cleared at once. If the message is refused, the text returns to the field.
void ChatPopup::sendTypedMessage() {
    auto& field = ui.get<TextField>("chatBox");
    // The server sends messages back as a single line, and they are compared with this text.
    const std::string text = utf8::toSanitizedSingleLine(field.text());
    if (text.empty()) return showToast(tr("@InputIsNull"));
    if (player().level() < minLevel) return showToast(tr("@LevelNotEnough15"));
    if (utf8::characterCount(text) > maxMessageCharacters) {
        field.setText(utf8::firstCharacters(text, maxMessageCharacters));
        return showToast(tr("@ContentIsLong"));
    }
    focusOnDesktop(*this, field);
    const bool isWatched = hasWatchedWord(text);
    const std::string maskedText = isWatched ? text : withBlockedWordsMasked(text, chat().extraWordsToMask());
    field.setText("");
    // A repeated message is shown to the player but not sent.
    if (text == lastSentTextOnChannel_) return showUnconfirmedOwnMessage(maskedText);
    if (isWatched) {
        // Messages with watched words are reported to the operators, and other players do not see them.
        ::send(pollScope_, request::reportChatLine,
               {{"chnid", player().loginDetails.chatZoneId},
                {"serid", connectionDetails().gameServerId},
                {"role_name", player().name()},
                {"content", text}},
               {.isBackground = true});
        lastSentTextOnChannel_ = text;
        return showUnconfirmedOwnMessage(maskedText);
    }
    const ChatChannelKey channel = chat().channel();
    const auto restoreText = [=, &field](const std::string& reason) {
        if (!reason.empty()) showToast(reason);
        if (field.text().empty() && chat().channel() == channel) field.setText(text);
    };
    const auto reasonOf = [](const Json& reply) {
        constexpr const char* reasons[] = {"@SpeakFast", "@SpeakMonthCard", "@forbidden", "@SpeakLevel"};
        const int errorCode = reply["errCode"].toInt();
        return errorCode > 0 && errorCode <= int(std::size(reasons)) ? tr(reasons[errorCode - 1]) : std::string();
    };
    const auto then = [=, this, confirmedBefore = chat().confirmedOwnMessageCount(maskedText)](const Json& reply) {
        if (reply["errCode"].toInt() > 0) return restoreText(reasonOf(reply));
        if (chat().channel() != channel) return;
        lastSentTextOnChannel_ = text;
        // The message may have arrived with the other messages before this reply.
        if (chat().confirmedOwnMessageCount(maskedText) == confirmedBefore) showUnconfirmedOwnMessage(maskedText);
    };
    const auto onFailure = [=, this](const RequestError& error) {
        if (error.kind != RequestError::Rejected) possiblySentTextInField_ = {text, maskedText};
        const std::string reason = reasonOf(error.reply);
        restoreText(reason.empty() ? error.message : reason);
    };
    send(request::sendChatLine,
         {{"type", int(channel.type)},
          {"msg", maskedText},
          {"recname", channel.type == ChatKind::Friend ? channel.guildIdOrFriendAccount : ""},
          {"para1", ""},
          {"para2", ""},
          {"para3", ""}},
         {.then = then, .onFailure = onFailure, .isBackground = true});
}

void ChatPopup::showUnconfirmedOwnMessage(const std::string& text) {
    chat().addUnconfirmedOwnMessage(text);
    nextMessageRevealTimer_.stop();
    shownMessageCount_ = chat().channelMessages().size();
    ui.setVisible("listView", true);
    messageList_.refresh(ScrollReset::ToEnd);
}

void registerChat(Navigator& navigator) {
    const auto add = [&](PopupId kind, ChatKind type) {
        const auto fetch = [type](const Json&) {
            return List<Request>{{request::chatLines, pollValues(ChatChannelKey{type})}};
        };
        const auto build = [type](const Json&, const List<Json>& replies) {
            const ChatChannelKey channel{type, type == ChatKind::Guild ? ownGuild().id().text() : ""};
            chat().loadAndSaveNewMessages(channel, replies[0]);
            return std::make_unique<ChatPopup>(channel);
        };
        navigator.add(kind, {.requests = fetch, .build = build});
    };
    add(PopupId::Chat, ChatKind::World);
    add(PopupId::GuildChat, ChatKind::Guild);
}
