#include "game/Chat/ChatPopup.h"

#include <numeric>

#include "data/ForbiddenWords.h"
#include "data/GameTime.h"
#include "data/ItemStack.h"
#include "data/Player.h"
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
#include "net/Connection.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {

constexpr int lowestLevel = 15, noGuild = 1700002;
// A message shows its time if it was sent this many seconds after the one before.
constexpr double quiet = 300;
// Messages that arrive together appear one by one in this interval, in seconds, unless there are too many of them.
constexpr double breath = 0.5;
constexpr int fewEnoughToPause = 8;
constexpr float nearEnd = 40;
constexpr std::pair<const char*, ChatKind> pages[] = {{"tab1", ChatKind::World}, {"tab3", ChatKind::Guild}};

List<Json::Entry> asking(const Conversation& channel) {
    // The servers keep track of what they have sent, and ignore this time.
    constexpr const char* never = "1000000000000";
    List<Json::Entry> values{{"type", int(channel.type)}, {"name", player().name()}, {"lasttime", never}};
    if (channel.type == ChatKind::Friend) values.push_back({"para", channel.partnerId});
    return values;
}

// The result is a time such as 14:05, with the date if the message is not from today.
std::string timeOf(double moment) {
    const std::tm then = gameTime().localTime(moment), now = gameTime().localTime();
    const std::string clock = fmt::format("{:02}:{:02}", then.tm_hour, then.tm_min);
    const bool today = then.tm_yday == now.tm_yday && then.tm_year == now.tm_year;
    return today ? clock : tr("@DayAndTime", then.tm_mon + 1, then.tm_mday, clock);
}

std::string headOf(const ChatMessage& line) {
    if (line.isOwn) return player().avatarPictureName();
    return Item{.kind = ItemKind::Hero, .id = line.sex == 2 ? 2 : 1, .rank = 0, .costumeId = 0}.iconName();
}

}  // namespace

ChatPopup::ChatPopup(const Options& options)
    : Popup({.layout = options.channel.type == ChatKind::Friend ? "friend/friend_chat_bg" : "chat/chat_bg",
             .panelSize = {0, scenes().sizeForNewScene().height - 190},
             .closeButtonNames = {"tag_close"},
             .closesOnTapBeside = false}) {
    auto& field = ui.get<TextField>("chatBox");
    field.setMaxLength(maxMessageLength);
    field.onSubmit([this] { sendMessage(); });
    focusOnDesktop(*this, field);
    onTap("sendBtn", [this] { sendMessage(); });
    if (options.channel.type == ChatKind::Friend)
        showFriend(options.channel.partnerId);
    else
        tabs(
            {"tab1", "tab3"}, [this](int tab) { return chooseTab(tab); }, options.channel.type == ChatKind::Guild);

    onNotice(Chat::newMessagesNotice, [this] { refetch(); });
    onNotice(FriendModel::UPDATE_FRIEND, [this] {
        chat().removeBlockedPlayers();
        shownCount_ = chat().messages().size();
        refresh();
    });
    showChannel(options.channel);
    if (friendModel().isOutdated())
        send(request::friendList, {},
             {.updateModels = [](const Json& reply) { friendModel().load(reply); }, .isBackground = true});
}

void ChatPopup::showFriend(const std::string& account) {
    const CheckedPointer<const Friend> known = friendModel().find(FriendModel::Friends, account);
    const Friend one = known ? *known : Friend();
    ui.setText("heroName", one.name);
    ui.setText("level", levelText(one.level));
    ui.setText("zhanli_num", countText(one.power));
    ui.setText("charm_num", countText(one.charm));
    ui.setIcon("headIcon", one.figure());
}

// The tab of the guild chat opens only after the server has confirmed that the player is in a guild.
bool ChatPopup::chooseTab(int tab) {
    if (pages[tab].second == ChatKind::World) return showChannel({}), true;
    const auto then = [=, this](const Json& reply) {
        const std::string guild = reply["guildId"].toString("0");
        if (guild == "0") return showToast(errorText(noGuild));
        tabs().markSelected(tab);
        showChannel({ChatKind::Guild, guild});
    };
    send(request::chatGuildId, {}, {.then = then});
    return false;
}

void ChatPopup::showChannel(const Conversation& channel) {
    player().setBadgeCount(Badge::WorldChat, 0);
    chat().openChannel(channel);
    lastSentText_.clear();
    unconfirmed_ = {};
    revealing_.stop();
    shownCount_ = chat().messages().size();
    const auto numbers = [this] {
        List<int> all(shownCount_);
        std::iota(all.begin(), all.end(), 0);
        return all;
    };
    messageList_.attachTo(ui["listView"], {.records = numbers,
                                           .layout = "chat/line",
                                           .fillRow = [this](Ui& row, int index) { fillMessageRow(row, index); },
                                           .onPartTap = {{"leftHead", [this](int index) { openSenderMenu(index); }},
                                                         {"leftName", [this](int index) { openSenderMenu(index); }}},
                                           .emptyText = tr("@Silence"),
                                           .gap = 4});
    messageList_.refresh(ScrollReset::ToEnd);
    awaitsFirstReply_ = true;
    // The text for an empty channel would be premature before the first reply.
    ui.setVisible("listView", shownCount_ > 0);
    // A reply to a request for the previous channel is still saved to its history.
    polls_.cancelAll();
    const ReplyHandlers answer{.updateModels = [=](const Json& reply) { chat().load(channel, reply); },
                               .then =
                                   [this](const Json&) {
                                       player().setBadgeCount(Badge::WorldChat, 0);
                                       awaitsFirstReply_ = false;
                                       ui.setVisible("listView", true);
                                   }};
    poll(polls_, table("data_config_config").onlyRow()["kupdatetime"].toDouble(10),
         {request::chatLines, asking(channel), answer}, FirstPoll::Immediately);
}

void ChatPopup::fillMessageRow(Ui& row, int index) const {
    const auto& all = chat().messages();
    const ChatMessage& line = all[std::size_t(index)];
    const bool tellsTime = index == 0 || line.sentAt - all[std::size_t(index - 1)].sentAt > quiet;
    row.setText("timeLabel", tellsTime ? timeOf(line.sentAt) : "");
    row.setVisible("leftLine", !line.isOwn);
    row.setVisible("rightLine", line.isOwn);
    row.setText(line.isOwn ? "rightText" : "leftText", line.text);
    row.setPicture(line.isOwn ? "rightHead" : "leftHead", headOf(line));
    if (line.isOwn) return row.setText("rightName", line.name);
    row.setText("nameLbl", line.name, line.sex == 2 ? rgb(0x9c2479) : rgb(0x19629a));
    row.setText("guildLbl", line.guildName.empty() ? "" : "【" + line.guildName + "】");
}

void ChatPopup::openSenderMenu(int index) {
    const ChatMessage& line = chat().messages()[std::size_t(index)];
    // In the chat with a friend, the channel has the account as the list of friends knows it.
    const Conversation& channel = chat().channel();
    open<ChatPlayerPopup>(
        {.account = channel.type == ChatKind::Friend ? channel.partnerId : line.account, .name = line.name});
}

// New messages scroll into view only if the player was already at the end of the list.
void ChatPopup::refresh() {
    ListView& list = messageList_.listView();
    const bool isAtEnd = list.offset().y >= list.maxOffset().y - nearEnd;
    messageList_.refresh(ScrollReset::None);
    if (isAtEnd) list.setOffset(list.maxOffset(), true);
}

void ChatPopup::refetch() {
    const std::size_t count = chat().messages().size();
    for (std::size_t i = shownCount_; i < count; ++i)
        if (const ChatMessage& line = chat().messages()[i]; line.isOwn && line.text == unconfirmed_.sent)
            forgetChannel();
    // Messages of the first reply were sent before the player opened the channel, so they appear at once.
    if (awaitsFirstReply_) {
        shownCount_ = count;
        return messageList_.refresh(ScrollReset::ToEnd);
    }
    if (count - shownCount_ > fewEnoughToPause) shownCount_ = count;
    refresh();
    if (shownCount_ < count && !revealing_.isRunning()) revealing_ = runAfter(breath, [this] { showNextMessage(); });
}

// The message has reached the server after all, so it is removed from the text field.
void ChatPopup::forgetChannel() {
    auto& field = ui.get<TextField>("chatBox");
    if (field.text() == unconfirmed_.typed) field.setText("");
    unconfirmed_ = {};
}

void ChatPopup::showNextMessage() {
    const std::size_t count = chat().messages().size();
    shownCount_ = std::min(shownCount_ + 1, count);
    refresh();
    if (shownCount_ < count) revealing_ = runAfter(breath, [this] { showNextMessage(); });
}

// The text field is cleared at once. If the message is refused, the text returns to the field.
void ChatPopup::sendMessage() {
    auto& field = ui.get<TextField>("chatBox");
    // The server sends messages back as a single line, and they are compared with this text.
    const std::string text = utf8::toSingleLine(field.text());
    if (text.empty()) return showToast(tr("@InputIsNull"));
    if (player().level() < lowestLevel) return showToast(tr("@LevelNotEnough15"));
    if (utf8::characterCount(text) > maxMessageLength) {
        field.setText(utf8::firstCharacters(text, maxMessageLength));
        return showToast(tr("@ContentIsLong"));
    }
    focusOnDesktop(*this, field);
    const bool watched = hasWatchedWord(text);
    const std::string shown = watched ? text : withWordsMasked(text, chat().forbiddenWords());
    field.setText("");
    // A repeated message is shown to the player but not sent.
    if (text == lastSentText_) return addOwnMessage(shown);
    if (watched) {
        // Messages with watched words are reported to the operators, and other players do not see them.
        ::send(polls_, request::reportChatLine,
               {{"chnid", player().session.zoneId},
                {"serid", connection().gameServerIndex},
                {"role_name", player().name()},
                {"content", text}},
               {.isBackground = true});
        lastSentText_ = text;
        return addOwnMessage(shown);
    }
    const Conversation channel = chat().channel();
    const auto refuse = [=, &field](const std::string& why) {
        if (!why.empty()) showToast(why);
        if (field.text().empty() && chat().channel() == channel) field.setText(text);
    };
    const auto reasonOf = [](const Json& reply) {
        constexpr const char* reasons[] = {"@SpeakFast", "@SpeakMonthCard", "@forbidden", "@SpeakLevel"};
        const int no = reply["errCode"].toInt();
        return no > 0 && no <= int(std::size(reasons)) ? tr(reasons[no - 1]) : std::string();
    };
    const auto then = [=, this, before = chat().confirmedCount(shown)](const Json& reply) {
        if (reply["errCode"].toInt() > 0) return refuse(reasonOf(reply));
        if (chat().channel() != channel) return;
        lastSentText_ = text;
        // The message may have arrived with the other messages before this reply.
        if (chat().confirmedCount(shown) == before) addOwnMessage(shown);
    };
    const auto failed = [=, this](const RequestError& refusal) {
        if (refusal.kind != RequestError::Rejected) unconfirmed_ = {text, shown};
        const std::string why = reasonOf(refusal.reply);
        refuse(why.empty() ? refusal.message : why);
    };
    send(request::sendChatLine,
         {{"type", int(channel.type)},
          {"msg", shown},
          {"recname", channel.type == ChatKind::Friend ? channel.partnerId : ""},
          {"para1", ""},
          {"para2", ""},
          {"para3", ""}},
         {.then = then, .onFailure = failed, .isBackground = true});
}

void ChatPopup::addOwnMessage(const std::string& text) {
    chat().addOwnMessage(text);
    revealing_.stop();
    shownCount_ = chat().messages().size();
    ui.setVisible("listView", true);
    messageList_.refresh(ScrollReset::ToEnd);
}

void registerChat(Navigator& navigator) {
    const auto add = [&](PopupId kind, ChatKind type) {
        const auto build = [type](const Json&, const List<Json>& replies) {
            const Conversation channel{type, type == ChatKind::Guild ? ownGuild().id().text() : ""};
            chat().load(channel, replies[0]);
            return std::make_unique<ChatPopup>(ChatPopup::Options{channel});
        };
        navigator.add(kind, {.build = build});
    };
    add(PopupId::Chat, ChatKind::World);
    add(PopupId::GuildChat, ChatKind::Guild);
}
