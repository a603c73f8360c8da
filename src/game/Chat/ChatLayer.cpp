/*
 * Shows one chat channel as a list, polls the server for its lines and sends what the player
 * writes. showChannel starts everything for a channel, and news from the model goes through renew.
 * The list draws only the first shown_ lines of the model, so a few new lines can appear one after
 * another while revealing_ raises that number. say sends the words, and showOwn adds them to the
 * list once they are accepted. Words whose fate is unknown are kept in unsure_ until they turn up
 * among the lines or the channel changes.
 */
#include "game/Chat/ChatLayer.h"

#include <numeric>

#include "data/GameTime.h"
#include "data/Player.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Words.h"
#include "engine/Stage.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Chat/ChatManageBox.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Player/FriendModel.h"
#include "game/Player/Guild.h"
#include "net/Connection.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {

constexpr int lowestLevel = 15, noGuild = 1700002;
constexpr double quiet = 300;        // seconds after which a line tells its time again
constexpr double breath = 0.5;       // between lines that come together,
constexpr int fewEnoughToPause = 8;  // if they are no more than these
constexpr float nearEnd = 40;
constexpr std::pair<const char*, CHAT_TYPE> pages[] = {{"tab1", CHAT_TYPE::world}, {"tab3", CHAT_TYPE::guild}};

// Only a chat with a friend names its partner. For a guild, the type is all that is sent about the
// channel.
List<Value::Entry> asking(const Channel& channel) {
    constexpr const char* never = "1000000000000";  // the server remembers itself what it has told
    List<Value::Entry> values{{"type", int(channel.type)}, {"name", player().name()}, {"lasttime", never}};
    if (channel.type == CHAT_TYPE::friend_) values.push_back({"para", channel.with});
    return values;
}

// 14:05, and the day if it was another one.
std::string timeOf(double moment) {
    const std::tm then = gameTime().local(moment), now = gameTime().local();
    const std::string clock = fmt::format("{:02}:{:02}", then.tm_hour, then.tm_min);
    // The day of the year repeats each year, so the year must match as well.
    const bool today = then.tm_yday == now.tm_yday && then.tm_year == now.tm_year;
    // tm_mon counts from 0, so January needs the 1 that is added.
    return today ? clock : tr("@DayAndTime", then.tm_mon + 1, then.tm_mday, clock);
}

std::string headOf(const ChatLine& line) {
    if (line.own) return player().avatar();
    // The picture of another speaker depends only on the sex: 2 gives card 2, and any other value
    // gives card 1.
    return Thing{.kind = ITEM_TYPE::xiake, .id = line.sex == 2 ? 2 : 1, .cls = 0, .costume = 0}.icon();
}

}  // namespace

ChatLayer::ChatLayer(const Options& options)
    : Popup({.layout = options.channel.type == CHAT_TYPE::friend_ ? "friend/friend_chat_bg" : "chat/chat_bg",
             .size = {0, stage().size().height - 190},
             .closers = {"tag_close"},
             .closesOnShade = false}) {
    auto& field = ui.get<TextField>("chatBox");
    field.setLimit(longest);
    field.onDone([this] { say(); });
    writeIn(*this, field);
    onTap("sendBtn", [this] { say(); });
    // A chat with a friend has a layout of its own, with the friend's details in place of the tabs
    // for world and guild.
    if (options.channel.type == CHAT_TYPE::friend_)
        showFriend(options.channel.with);
    else
        tabs(
            {"tab1", "tab3"}, [this](int tab) { return choose(tab); }, options.channel.type == CHAT_TYPE::guild);

    on(Chat::news, [this] { renew(); });
    // Removing lines moves the indices of those after them. shown_ must be set again before the
    // refresh, or rows could ask for lines that are gone.
    on(FriendModel::UPDATE_FRIEND, [this] {
        chat().leaveOutBlocked();
        shown_ = chat().lines().size();
        refresh();
    });
    showChannel(options.channel);
    if (friendModel().outdated())
        send(request::friends, {}, {.keep = [](const Value& reply) { friendModel().load(reply); }, .quiet = true});
}

void ChatLayer::showFriend(const std::string& account) {
    const Maybe<const Friend> known = friendModel().find(FriendModel::Friends, account);
    // Someone who is not in the list of friends is shown with the values of an empty Friend.
    const Friend one = known ? *known : Friend();
    ui.text("heroName", one.name);
    ui.text("level", levelText(one.level));
    ui.text("zhanli_num", countText(one.power));
    ui.text("charm_num", countText(one.charm));
    ui.icon("headIcon", one.head());
}

// Without a guild the player stays where he is.
bool ChatLayer::choose(int tab) {
    if (pages[tab].second == CHAT_TYPE::world) return showChannel({}), true;
    const auto then = [=, this](const Value& reply) {
        // A missing id is read as "0", which stands for having no guild.
        const std::string guild = reply["guildId"].toString("0");
        if (guild == "0") return toast(errorText(noGuild));
        tabs().mark(tab);
        showChannel({CHAT_TYPE::guild, guild});
    };
    send(request::chatGuildId, {}, {.then = then});
    return false;
}

// Moves the layer to another channel. The model is opened first, because shown_ and the rows are
// taken from its lines, and what was remembered for the channel before is dropped.
void ChatLayer::showChannel(const Channel& channel) {
    player().setBadge(Badge::WorldChat, 0);
    chat().open(channel);
    last_.clear();
    unsure_ = {};
    // A pending timer would otherwise go on raising shown_ for the new channel.
    revealing_.stop();
    shown_ = chat().lines().size();
    // The rows are the indices below shown_, so 3 gives 0, 1 and 2. The function reads shown_ when
    // the list calls it, so a change of shown_ takes effect with the next refresh.
    const auto numbers = [this] {
        List<int> all(shown_);
        std::iota(all.begin(), all.end(), 0);
        return all;
    };
    lines_.open(ui["listView"], {.rows = numbers,
                                 .layout = "chat/line",
                                 .bind = [this](Ui& row, int index) { bindLine(row, index); },
                                 .touch = {{"leftHead", [this](int index) { touchSpeaker(index); }},
                                           {"leftName", [this](int index) { touchSpeaker(index); }}},
                                 .empty = tr("@Silence"),
                                 .gap = 4});
    lines_.refresh(Keep::End);
    // While this is set, renew shows what arrives all at once instead of line by line.
    awaitsFirstReply_ = true;
    ui.show("listView", shown_ > 0);  // whether anybody has spoken is not known yet
    polls_.end();                     // an answer to the one before is kept, but asks for nothing more
    // The channel is copied into the first function, so a late reply is still filed under the
    // channel that it was asked for.
    const Answer answer{.keep = [=](const Value& reply) { chat().load(channel, reply); },
                        .then =
                            [this](const Value&) {
                                player().setBadge(Badge::WorldChat, 0);
                                awaitsFirstReply_ = false;
                                ui.show("listView", true);
                            }};
    // The pause between polls comes from the table, or is 10 seconds if the table gives none.
    poll(polls_, table("data_config_config").one()["kupdatetime"].toDouble(10),
         {request::chatLines, asking(channel), answer}, Begin::Now);
}

void ChatLayer::bindLine(Ui& row, int index) const {
    const auto& all = chat().lines();
    const ChatLine& line = all[std::size_t(index)];
    // The first line tells its time, and so does one more than 300 seconds after the line before.
    // After a line at 1000, one at 1300 stays without a time and one at 1301 shows it.
    const bool tellsTime = index == 0 || line.time - all[std::size_t(index - 1)].time > quiet;
    row.text("timeLabel", tellsTime ? timeOf(line.time) : "");
    row.show("leftLine", !line.own);
    row.show("rightLine", line.own);
    row.text(line.own ? "rightText" : "leftText", line.text);
    row.picture(line.own ? "rightHead" : "leftHead", headOf(line));
    // The name colour and the guild are set only for other speakers, whose lines stand on the
    // left.
    if (line.own) return row.text("rightName", line.name);
    row.text("nameLbl", line.name, line.sex == 2 ? rgb(0x9c2479) : rgb(0x19629a));
    row.text("guildLbl", line.guild.empty() ? "" : "【" + line.guild + "】");
}

void ChatLayer::touchSpeaker(int index) {
    const ChatLine& line = chat().lines()[std::size_t(index)];
    const Channel& channel = chat().channel();  // which knows a friend as the list of friends does
    open<ChatManageBox>(
        {.account = channel.type == CHAT_TYPE::friend_ ? channel.with : line.account, .name = line.name});
}

// Whoever has scrolled up to read stays there. Others see the new lines come up.
void ChatLayer::refresh() {
    ListView& list = lines_.view();
    // This must be measured before the refresh, because new rows move the end. The last 40 units
    // count as the end, so with a furthest offset of 500, a player at 460 still follows the new
    // lines.
    const bool isAtEnd = list.offset().y >= list.furthest().y - nearEnd;
    lines_.refresh(Keep::Place);
    if (isAtEnd) list.setOffset(list.furthest(), true);
}

// Runs when the channel has new lines and decides whether they appear together or one by one.
void ChatLayer::renew() {
    const std::size_t count = chat().lines().size();
    // Only lines that are not shown yet are searched. An own line with the text that was sent
    // proves that the uncertain message did arrive.
    for (std::size_t i = shown_; i < count; ++i)
        if (const ChatLine& line = chat().lines()[i]; line.own && line.text == unsure_.sent) forget();
    if (awaitsFirstReply_) {  // these lines were said before the player came
        shown_ = count;
        return lines_.refresh(Keep::End);
    }
    // Nine or more new lines appear together. If there are fewer lines than shown_, the unsigned
    // difference wraps to a huge number, so shown_ is corrected here as well.
    if (count - shown_ > fewEnoughToPause) shown_ = count;
    refresh();
    // A timer that is already going will reach the new lines too. Three lines that find none
    // appear after about 0.5, 1 and 1.5 seconds.
    if (shown_ < count && !revealing_.going()) revealing_ = after(breath, [this] { revealNext(); });
}

// The words that came back into the field were said after all.
void ChatLayer::forget() {
    auto& field = ui.get<TextField>("chatBox");
    // The field is cleared only if it still holds the returned words. Anything typed since then
    // stays.
    if (field.text() == unsure_.typed) field.setText("");
    unsure_ = {};
}

void ChatLayer::revealNext() {
    const std::size_t count = chat().lines().size();
    // Lines may have been removed during the pause, so the number is kept within what the model
    // has.
    shown_ = std::min(shown_ + 1, count);
    refresh();
    if (shown_ < count) revealing_ = after(breath, [this] { revealNext(); });
}

// The field is free for the next words while these are on their way. They come back if they were not taken.
void ChatLayer::say() {
    auto& field = ui.get<TextField>("chatBox");
    const std::string text = utf8::onOneLine(field.text());  // as it comes back
    if (text.empty()) return toast(tr("@InputIsNull"));
    if (player().level() < lowestLevel) return toast(tr("@LevelNotEnough15"));
    // The shortened text stays in the field and is not sent, so the player can check it and send
    // it again.
    if (utf8::count(text) > longest) {
        field.setText(utf8::cut(text, longest));
        return toast(tr("@ContentIsLong"));
    }
    writeIn(*this, field);  // whoever says one thing says another
    const bool watched = isWatched(text);
    const std::string shown = watched ? text : masked(text, chat().blocked());
    field.setText("");
    // last_ holds the last text that got through in this channel. A repetition is added to the
    // player's own list and not sent.
    if (text == last_) return showOwn(shown);  // nobody needs to read it twice
    if (watched) {                             // only its writer sees it, and those who watch
        ::send(polls_, request::reportLine,
               {{"chnid", player().session.zone},
                {"serid", connection().server},
                {"role_name", player().name()},
                {"content", text}},
               {.quiet = true});
        // No reply is awaited here, so the text is remembered at once. For other messages this
        // happens only after the server has accepted them.
        last_ = text;
        return showOwn(shown);
    }
    const Channel channel = chat().channel();
    const auto refuse = [=, &field](const std::string& why) {
        if (!why.empty()) toast(why);
        // The words go back only into an empty field of the same channel, so they neither
        // overwrite something newer nor end up in another chat.
        if (field.text().empty() && chat().channel() == channel) field.setText(text);
    };
    const auto reasonOf = [](const Value& reply) {
        constexpr const char* reasons[] = {"@SpeakFast", "@SpeakMonthCard", "@forbidden", "@SpeakLevel"};
        const int no = reply["errCode"].toInt();
        // The codes count from 1, so 1 gives "@SpeakFast" and 4 gives "@SpeakLevel". For 0 or 5
        // the result is empty, and the caller decides what to show.
        return no > 0 && no <= int(std::size(reasons)) ? tr(reasons[no - 1]) : std::string();
    };
    // The count is taken before the request leaves. If a poll brings the message before this
    // reply, the count has risen, and adding the message again would show it twice.
    const auto then = [=, this, before = chat().timesHeard(shown)](const Value& reply) {
        if (reply["errCode"].toInt() > 0) return refuse(reasonOf(reply));
        if (chat().channel() != channel) return;
        last_ = text;
        if (chat().timesHeard(shown) == before) showOwn(shown);  // the next lines may have been quicker
    };
    const auto failed = [=, this](const Refusal& refusal) {
        // Unless the server refused, the message may have been taken although no answer came. Both
        // the typed and the sent text are kept, so that renew can recognise the line and clear the
        // field.
        if (refusal.why != Refusal::Refused) unsure_ = {text, shown};
        const std::string why = reasonOf(refusal.reply);
        refuse(why.empty() ? refusal.text : why);
    };
    // The masked text is what is sent, so the line that comes back is compared with it and not
    // with the typed words.
    send(request::say,
         {{"type", int(channel.type)},
          {"msg", shown},
          {"recname", channel.type == CHAT_TYPE::friend_ ? channel.with : ""},
          {"para1", ""},
          {"para2", ""},
          {"para3", ""}},
         {.then = then, .failed = failed, .quiet = true});
}

void ChatLayer::showOwn(const std::string& text) {
    chat().say(text);
    // The player's own line is the last one, so lines still waiting to be revealed are shown along
    // with it, and their timer is stopped.
    revealing_.stop();
    shown_ = chat().lines().size();
    // The list may still be hidden if the channel was empty and its first reply has not come.
    ui.show("listView", true);
    lines_.refresh(Keep::End);
}

void addChat(Navigator& navigator) {
    // Registers one kind of chat. The type is copied into the build function, which runs long
    // after this call has ended.
    const auto add = [&](RewardLayerMgrType kind, CHAT_TYPE type) {
        const auto build = [type](const Value&, const List<Value>& replies) {
            // Only a guild needs an id here. The world is identified by its type alone, and chats
            // with friends are not registered in this function.
            const Channel channel{type, type == CHAT_TYPE::guild ? ownGuild().id().text() : ""};
            chat().load(channel, replies[0]);
            return std::make_unique<ChatLayer>(ChatLayer::Options{channel});
        };
        navigator.add(kind, {.build = build});
    };
    add(RewardLayerMgrType::chat, CHAT_TYPE::world);
    add(RewardLayerMgrType::chatGuild, CHAT_TYPE::guild);
}
