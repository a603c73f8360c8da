/*
 * Shows guilds page by page, lets the player search them by name, and lets one without a guild
 * apply or withdraw. Replies to searches go through one loading step that either replaces the rows
 * or appends to them, and the row list draws from that same store. The count of open applications
 * limits new ones and also decides whether the regular question about having been accepted is
 * worth sending. Whether the player is a member is fixed at construction and settles which buttons
 * appear and where the way back leads.
 */
#include "game/Guild/GuildList.h"

#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Navigator.h"
#include "game/Guild/FoundingBox.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/RankingBox.h"
#include "ui/Toast.h"

namespace {

constexpr int nothingTyped = 2900009, nobodyFound = 2900038, isFull = 2900001, tooMany = 2900002;
constexpr int applied = 2900036, withdrawn = 2900075;
constexpr double untilAnswered = 15;
// The values go to the server as the "type" of the request, 0 to apply and 1 to withdraw, so the
// order must not change.
enum Kind { Apply, Withdraw };

Value rules() {
    return table("data_config_union_config_union").one();
}

std::string leaderOf(const Value& guild) {
    return fmt::format("{}{} {}", tr("@GuildLead"), guild["leaderName"].toString(),
                       levelText(guild["leaderLevel"].toInt()));
}

RankingBox::Options ranks() {
    const auto read = [](const Value& reply) {
        List<RankingBox::Place> places;
        for (const Value& one : reply["unionList"])
            places.push_back(
                {.rank = int(places.size()) + 1,
                 .name = one["name"].toString(),
                 .level = one["level"].toInt(),
                 .facts = {leaderOf(one) + "　", {countText(one["sumAttack"].toLong()), palette("gold")}}});
        return places;
    };
    const auto own = [](const Value& reply) -> Words {
        // Despite the field's name, the value 1 is treated as having no guild. Both the rank and
        // the power are then replaced by words.
        const bool none = reply["isInUnion"].toInt() == 1;
        const Ink green = palette("good");
        return {tr("@GuildRank"),
                {none ? tr("@NoGuild") : reply["myrank"].toString(), green},
                "　　" + tr("@Power") + " ",
                {none ? tr("@NotHave") : countText(reply["mysumAttack"].toLong()), green}};
    };
    return {.title = tr("@GuildRanks"), .ask = Question{request::guildRanks}, .read = read, .own = own};
}

}  // namespace

GuildList::GuildList(bool member, const Value& reply) : GuildScene({.content = "guild/list"}), member_(member) {
    applications_ = reply["applyNum"].toInt();
    onTap("createGuildBtn", [this] { open<FoundingBox>(); });
    onTap("rankBtn", [this] { openOnce<RankingBox>(ranks()); });
    onTap("searchBtn", [this] {
        const std::string name = ui.get<TextField>("nameField").text();
        name.empty() ? toast(errorText(nothingTyped)) : search(name, 0);
    });
    // The number of guilds already held is the start of the next page. The name comes from the
    // last answered search, not from the text field, which may have been edited since.
    onTap("getMore_tag", [this] { search(searched_, guilds_.size()); });
    ui.show("createGuildBtn", !member);
    rows_.open(ui["listView"], {.rows = [this] { return guilds_; },
                                .layout = "guild/list_row",
                                .bind = [this](Ui& row, const Entry& guild) { bind(row, guild); },
                                .touch = {{"applyBtn", [this](const Entry& guild) { apply(guild); }}},
                                .empty = errorText(nobodyFound)});
    // The row list has to be opened first, because loading refreshes it.
    load(reply, false);
    on(guildChanged, [this] { rows_.refresh(); });
    if (!member) every(untilAnswered, [this] { lookWhetherTaken(); });
}

void GuildList::back() {
    navigator().changeState(member_ ? GAME_STATE::STATE_GUILD : GAME_STATE::STATE_MAIN_MENU);
}

// One of those to whom he has applied may have said yes.
void GuildList::lookWhetherTaken() {
    // With no open application nobody can say yes, so the server is not asked.
    if (applications_ == 0) return;
    Question question = askForGuild();
    question.answer.then = [](const Value&) {
        // The answer is used only if it made the player a member; otherwise the list stays and the
        // next round asks again.
        if (!ownGuild().member()) return;
        toast(tr("@GuildTookYou", ownGuild().name()));
        navigator().setState(GAME_STATE::STATE_GUILD);
    };
    question.answer.quiet = true;
    sendAll(*this, {question});
}

void GuildList::load(const Value& reply, bool more) {
    // A negative total is raised to 0 before it becomes unsigned. Otherwise -1 would turn into a
    // huge number and the button for more would never go away.
    all_ = std::size_t(std::max(0, reply["totalNum"].toInt()));
    if (!more) guilds_.clear();
    List<Entry> page;
    for (const Value& one : reply["unionList"]) page.push_back({one, one["apply"].toBool()});
    // Only the new page is sorted, so rows already shown keep their places. Guilds of equal rank
    // stay in the order of the reply.
    std::ranges::stable_sort(page, {}, [](const Entry& one) { return one.told["rank"].toInt(); });
    // Taken before the page is appended, to find the old end again. With 20 guilds and a page of
    // 10, row 29 is shown first and then row 19.
    const int before = int(guilds_.size());
    guilds_.insert(guilds_.end(), page.begin(), page.end());
    ui.show("getMore_tag", guilds_.size() < all_);
    rows_.refresh(more ? Keep::Place : Keep::Top);
    if (!more || page.empty()) return;
    rows_.show(int(guilds_.size()) - 1, false);  // so that the last one he knows comes to the top
    rows_.show(before - 1, false);
}

// The next page is one of the same search.
void GuildList::search(const std::string& name, std::size_t from) {
    // The name is remembered only when the answer arrives, so a failed search leaves the next page
    // belonging to the list on screen.
    const auto then = [=, this](const Value& reply) {
        searched_ = name;
        load(reply, from > 0);
    };
    Question question =
        askGuild(request::findGuilds, {{"unionName", name}, {"start", from}, {"total", rules()["guild_return_num"]}});
    question.answer.then = then;
    sendAll(*this, {question});
}

void GuildList::bind(Ui& row, const Entry& guild) const {
    const Value& told = guild.told;
    const bool own = member_ && ownGuild().id() == told["id"];  // its words may have changed here
    const std::string declaration = own ? ownGuild().declaration() : told["unionOutdes"].toString();
    // A longer one than the server should accept would run over the guilds above and below.
    const std::string words(utf8::cut(declaration, std::size_t(rules()["guild_manifesto_max_length"].toInt())));
    const int rank = told["rank"].toInt();
    // One of the three labels gets the rank, according to its number of digits, and the other two
    // are emptied: rank 42 fills only "rank2". Emptying them also clears what an earlier filling
    // of the row may have left.
    for (const auto& [label, shown] :
         {std::pair("rank1", rank < 10), {"rank2", rank >= 10 && rank < 100}, {"rank3", rank >= 100}})
        row.text(label, shown ? std::to_string(rank) : "");
    row.text("nameLabel", told["name"].toString());
    row.text("levelLabel", levelText(told["level"].toInt()));
    row.text("leaderLabel", leaderOf(told));
    row.text("membersLabel", fmt::format("{}/{}", told["nowRoleNum"].toInt(), told["roleNum"].toInt()));
    row.text("powerLabel", countText(told["sumAttack"].toLong()));
    row.text("wordsLabel",
             tr("@GuildAnoncement") + "：" + (words.empty() ? rules()["guild_note_msg"].toString() : words));
    row.show("applyBtn", !member_);
    row.text("applyBtn", tr(guild.applied ? "@Withdraw" : "@ApplyToGuild"));
}

void GuildList::apply(const Entry& guild) {
    // The limits apply to new applications only; withdrawing is possible even when the guild is
    // full or the player has reached the maximum.
    if (!guild.applied) {
        if (applications_ >= rules()["apply_max_num"].toInt()) return toast(errorText(tooMany));
        if (guild.told["nowRoleNum"].toInt() >= guild.told["roleNum"].toInt()) return toast(errorText(isFull));
    }
    // The entry is captured as a copy, so its mark still tells the state before the tap while the
    // stored one is flipped. The stored entry is found by its id, since the list may have been
    // loaded anew before the answer came.
    const auto then = [=, this, id = ObjectId(guild.told["id"])](const Value&) {
        for (Entry& one : guilds_)
            if (id == one.told["id"]) one.applied = !guild.applied;
        applications_ += guild.applied ? -1 : 1;
        toast(errorText(guild.applied ? withdrawn : applied));
        rows_.refresh();
    };
    // The mark and the count change only in the answer's handler. In the doubtful case neither is
    // touched, and the game moves to the guild's state instead.
    send(request::joinGuild, {{"uid", guild.told["id"]}, {"type", guild.applied ? int(Withdraw) : int(Apply)}},
         {.then = then, .doubtful = [] { navigator().setState(GAME_STATE::STATE_GUILD); }});
}
