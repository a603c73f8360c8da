/*
 * Lists guilds in pages, searches them by name, and lets a player without a guild apply to one or
 * take the application back. The first reply and the replies to later searches pass through the
 * same loading function, which keeps the entries, the button for more and the scroll position in
 * step. The row list reads those entries whenever it is refreshed, so handlers change the stored
 * entry first and refresh afterwards. While a player without a guild has applications open, a
 * regular background request finds out whether one was accepted and then opens the guild's screen.
 */
#include "game/Guild/GuildListScene.h"

#include "data/ItemStack.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Navigator.h"
#include "game/Guild/FoundGuildPopup.h"
#include "game/Player/Guild.h"
#include "game/Player/GuildTexts.h"
#include "net/requests/Guild.h"
#include "ui/RankingPopup.h"
#include "ui/Toast.h"

namespace {

constexpr int noSearchTextError = 2900009, nothingFoundText = 2900038, guildFullError = 2900001,
              tooManyApplicationsError = 2900002;
constexpr int appliedMessage = 2900036, withdrawnMessage = 2900075;
constexpr double pollIntervalSeconds = 15;
// These numbers are sent as the request's "type": Apply is 0 and Withdraw is 1. Reordering them
// would swap the two actions on the server.
enum ApplicationAction { Apply, Withdraw };

std::string leaderText(const Json& guild) {
    // An endless name would wrap, and push the texts above and below it out of their row.
    constexpr std::size_t maxShownLength = 10;
    const std::string fullName = guild["leaderName"].toString();
    // Only the name is cut, after 10 characters; the level behind it remains visible. The ranking
    // popup uses this text too.
    return fmt::format("{}{} {}", tr("@GuildLead"), utf8::firstCharacters(fullName, maxShownLength),
                       levelText(guild["leaderLevel"].toInt()));
}

RankingPopup::Options rankingOptions() {
    const auto readEntries = [](const Json& reply) {
        List<RankingPopup::Entry> entries;
        for (const Json& record : reply["unionList"])
            entries.push_back(
                {.position = int(entries.size()) + 1,
                 .name = record["name"].toString(),
                 .level = record["level"].toInt(),
                 .details = {leaderText(record) + "　",
                             {abbreviateAboveFiveDigits(record["sumAttack"].toLong()), paletteColor("gold")}}});
        return entries;
    };
    const auto ownPositionText = [](const Json& reply) -> RichString {
        // The field reads the other way round from its name: 1 means that the player has no guild,
        // and the rank and power in the reply are then not shown.
        const bool hasNoGuild = reply["isInUnion"].toInt() == 1;
        const AdaptiveColor color = paletteColor("good");
        return {tr("@GuildRank"),
                {hasNoGuild ? tr("@NoGuild") : reply["myrank"].toString(), color},
                "　　" + tr("@Power") + " ",
                {hasNoGuild ? tr("@NotHave") : abbreviateAboveFiveDigits(reply["mysumAttack"].toLong()), color}};
    };
    return {.title = tr("@GuildRanks"),
            .request = Request{request::guildRanking},
            .readEntries = readEntries,
            .ownPositionText = ownPositionText};
}

}  // namespace

// Membership is read once and kept for the life of the screen. The poll at the end deals with a
// player who joins later by opening another screen.
GuildListScene::GuildListScene(const Json& reply)
    : BaseGuildScene({.contentLayout = "guild/list"}), isMember_(ownGuild().isMember()) {
    ownApplicationCount_ = reply["applyNum"].toInt();
    onTap("createGuildBtn", [this] { open<FoundGuildPopup>(); });
    onTap("rankBtn", [this] { findOrOpen<RankingPopup>(rankingOptions()); });
    onTap("searchBtn", [this] {
        const std::string name = ui.get<TextField>("nameField").text();
        name.empty() ? showToast(errorText(noSearchTextError)) : search(name, 0);
    });
    // Continues the search whose results are on screen, starting after the entries already held.
    // Text typed since then has no effect until the search button is tapped.
    onTap("getMore_tag", [this] { search(searchText_, guilds_.size()); });
    ui.setVisible("createGuildBtn", !isMember_);
    rows_.attachTo(ui["listView"],
                   {.records = [this] { return guilds_; },
                    .layout = "guild/list_row",
                    .fillRow = [this](Ui& row, const Entry& guild) { fillRow(row, guild); },
                    .onPartTap = {{"applyBtn", [this](const Entry& guild) { toggleApplication(guild); }}},
                    .emptyText = errorText(nothingFoundText)});
    // Comes after the rows are attached, because showing the reply refreshes them.
    loadAndShow(reply);
    // A member's own row takes its declaration from the local guild, so a change there has to
    // redraw the rows.
    onNotice(guildChangedNotice, [this] { rows_.refresh(); });
    if (!isMember_) runEvery(pollIntervalSeconds, [this] { enterGuildIfAccepted(); });
}

void GuildListScene::goBack() {
    navigator().goToScreen(isMember_ ? ScreenId::GuildScreen : ScreenId::HomeScreen);
}

// A guild may have accepted the player's application meanwhile.
void GuildListScene::enterGuildIfAccepted() {
    // Without an open application there is nothing to wait for, and the poll sends nothing.
    if (ownApplicationCount_ == 0) return;
    Request request = ownGuildRequest();
    request.handlers.then = [](const Json&) {
        // The handler ignores the reply itself and looks at the local guild. If the player still
        // is no member, the screen stays as it is until the next poll.
        if (!ownGuild().isMember()) return;
        showToast(tr("@GuildTookYou", ownGuild().name()));
        navigator().openNewScreen(ScreenId::GuildScreen);
    };
    request.handlers.isBackground = true;
    sendAll(*this, {request});
}

void GuildListScene::loadAndShow(const Json& reply, std::size_t firstIndex) {
    // The index alone tells the two cases apart: 0 starts a new list, anything higher appends. The
    // constructor relies on the default of 0.
    const bool isNextPage = firstIndex > 0;
    const int matchingGuildCount = reply["totalNum"].toInt();
    if (!isNextPage) guilds_.clear();
    List<Entry> page;
    for (const Json& record : reply["unionList"]) page.push_back({record, record["apply"].toBool()});
    // Sorts the page by rank before it is appended. Entries of earlier pages are not moved, and
    // equal ranks keep the order in which they came.
    std::ranges::stable_sort(page, {}, [](const Entry& guild) { return guild.record["rank"].toInt(); });
    const int previousCount = int(guilds_.size());
    guilds_.insert(guilds_.end(), page.begin(), page.end());
    // The comparison is made with signed numbers, so a negative total hides the button. With 30
    // guilds held and a total of 45 it stays; at 45 it goes.
    ui.setVisible("getMore_tag", int(guilds_.size()) < matchingGuildCount);
    rows_.refresh(isNextPage ? ScrollReset::None : ScrollReset::ToStart);
    // A new list already starts at the top, and an empty page adds no row to scroll to.
    if (!isNextPage || page.empty()) return;
    // Scrolling back up from the end puts the last old row at the top.
    rows_.scrollToRow(int(guilds_.size()) - 1, ScrollMotion::Instant);
    // If 20 rows were there and 10 came, the jump goes to row 29 and then back to row 19, so the
    // player reads on from the last row already seen.
    rows_.scrollToRow(previousCount - 1, ScrollMotion::Instant);
}

// A `firstIndex` above 0 appends the next page of the same search.
void GuildListScene::search(const std::string& name, std::size_t firstIndex) {
    const auto then = [=, this](const Json& reply) {
        // Stored together with the results, not when the request is sent. If the request fails,
        // the old text still matches the old rows.
        searchText_ = name;
        loadAndShow(reply, firstIndex);
    };
    Request request = requestUpdatingOwnPost(
        request::findGuilds,
        {{"unionName", name}, {"start", firstIndex}, {"total", guildSettings()["guild_return_num"]}});
    request.handlers.then = then;
    sendAll(*this, {request});
}

void GuildListScene::fillRow(Ui& row, const Entry& guild) const {
    const Json& record = guild.record;
    const bool isOwnGuild = isMember_ && ownGuild().id() == record["id"];  // The player may just have changed the text.
    const std::string declaration = isOwnGuild ? ownGuild().publicDeclaration() : record["unionOutdes"].toString();
    // A text beyond the allowed length would cover the neighbouring rows.
    const std::string shownDeclaration(
        utf8::firstCharacters(declaration, std::size_t(guildSettings()["guild_manifesto_max_length"].toInt())));
    const int rank = record["rank"].toInt();
    // There is a label for each number of digits, the third taking everything from 100 up. The two
    // that do not fit are set to an empty text, so rank 7 appears in "rank1" alone and no older
    // number remains beside it.
    for (const auto& [label, shown] :
         {std::pair("rank1", rank < 10), {"rank2", rank >= 10 && rank < 100}, {"rank3", rank >= 100}})
        row.setText(label, shown ? std::to_string(rank) : "");
    row.setText("nameLabel", record["name"].toString());
    row.setText("levelLabel", levelText(record["level"].toInt()));
    row.setText("leaderLabel", leaderText(record));
    row.setText("membersLabel", fmt::format("{}/{}", record["nowRoleNum"].toInt(), record["roleNum"].toInt()));
    row.setText("powerLabel", abbreviateAboveFiveDigits(record["sumAttack"].toLong()));
    row.setText("wordsLabel",
                tr("@GuildAnoncement") + "：" +
                    (shownDeclaration.empty() ? guildSettings()["guild_note_msg"].toString() : shownDeclaration));
    row.setVisible("applyBtn", !isMember_);
    row.setText("applyBtn", tr(guild.hasApplied ? "@Withdraw" : "@ApplyToGuild"));
}

void GuildListScene::toggleApplication(const Entry& guild) {
    // Only a new application is checked against the player's maximum and the guild's free places.
    // A withdrawal skips both checks.
    if (!guild.hasApplied) {
        if (ownApplicationCount_ >= guildSettings()["apply_max_num"].toInt())
            return showToast(errorText(tooManyApplicationsError));
        if (guild.record["nowRoleNum"].toInt() >= guild.record["roleNum"].toInt())
            return showToast(errorText(guildFullError));
    }
    // The capture copies the entry, although the parameter is a reference. The handler needs this:
    // the loop flips the stored entry, while the count and the message after it must still see the
    // state before the tap.
    const auto then = [=, this, id = InstanceId(guild.record["id"])](const Json&) {
        // Entries are matched by id rather than by position, because another search may have
        // replaced the list while the request was under way.
        for (Entry& other : guilds_)
            if (id == other.record["id"]) other.hasApplied = !guild.hasApplied;
        ownApplicationCount_ += guild.hasApplied ? -1 : 1;
        showToast(errorText(guild.hasApplied ? withdrawnMessage : appliedMessage));
        rows_.refresh();
    };
    // If the reply is lost, it is unknown whether the server changed the application. The local
    // mark and count are then left alone and the guild's screen is opened anew.
    send(request::changeGuildApplication,
         {{"uid", guild.record["id"]}, {"type", guild.hasApplied ? int(Withdraw) : int(Apply)}},
         {.then = then, .onLostReply = [] { navigator().openNewScreen(ScreenId::GuildScreen); }});
}
