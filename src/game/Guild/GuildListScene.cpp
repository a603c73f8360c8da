#include "game/Guild/GuildListScene.h"

#include "data/ItemStack.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Navigator.h"
#include "game/Guild/FoundGuildPopup.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/RankingPopup.h"
#include "ui/Toast.h"

namespace {

constexpr int nothingTyped = 2900009, nobodyFound = 2900038, isFull = 2900001, tooMany = 2900002;
constexpr int applied = 2900036, withdrawn = 2900075;
constexpr double untilAnswered = 15;
enum Kind { Apply, Withdraw };

Json rules() {
    return table("data_config_union_config_union").onlyRow();
}

std::string leaderOf(const Json& guild) {
    return fmt::format("{}{} {}", tr("@GuildLead"), guild["leaderName"].toString(),
                       levelText(guild["leaderLevel"].toInt()));
}

RankingPopup::Options ranks() {
    const auto read = [](const Json& reply) {
        List<RankingPopup::Entry> places;
        for (const Json& one : reply["unionList"])
            places.push_back(
                {.position = int(places.size()) + 1,
                 .name = one["name"].toString(),
                 .level = one["level"].toInt(),
                 .details = {leaderOf(one) + "　", {countText(one["sumAttack"].toLong()), paletteColor("gold")}}});
        return places;
    };
    const auto own = [](const Json& reply) -> RichString {
        const bool none = reply["isInUnion"].toInt() == 1;
        const AdaptiveColor green = paletteColor("good");
        return {tr("@GuildRank"),
                {none ? tr("@NoGuild") : reply["myrank"].toString(), green},
                "　　" + tr("@Power") + " ",
                {none ? tr("@NotHave") : countText(reply["mysumAttack"].toLong()), green}};
    };
    return {.title = tr("@GuildRanks"),
            .request = Request{request::guildRanking},
            .readEntries = read,
            .ownPositionText = own};
}

}  // namespace

GuildListScene::GuildListScene(bool member, const Json& reply)
    : GuildScene({.contentLayout = "guild/list"}), isMember_(member) {
    applicationCount_ = reply["applyNum"].toInt();
    onTap("createGuildBtn", [this] { open<FoundGuildPopup>(); });
    onTap("rankBtn", [this] { openOnce<RankingPopup>(ranks()); });
    onTap("searchBtn", [this] {
        const std::string name = ui.get<TextField>("nameField").text();
        name.empty() ? showToast(errorText(nothingTyped)) : search(name, 0);
    });
    onTap("getMore_tag", [this] { search(searchText_, guilds_.size()); });
    ui.setVisible("createGuildBtn", !member);
    rows_.attachTo(ui["listView"],
                   {.records = [this] { return guilds_; },
                    .layout = "guild/list_row",
                    .fillRow = [this](Ui& row, const Entry& guild) { fillRow(row, guild); },
                    .onPartTap = {{"applyBtn", [this](const Entry& guild) { toggleApplication(guild); }}},
                    .emptyText = errorText(nobodyFound)});
    load(reply, false);
    onNotice(guildChanged, [this] { rows_.refresh(); });
    if (!member) runEvery(untilAnswered, [this] { pollMembership(); });
}

void GuildListScene::goBack() {
    navigator().goToScreen(isMember_ ? ScreenId::GuildScreen : ScreenId::HomeScreen);
}

// A guild may have accepted the player's application meanwhile.
void GuildListScene::pollMembership() {
    if (applicationCount_ == 0) return;
    Request question = ownGuildRequest();
    question.handlers.then = [](const Json&) {
        if (!ownGuild().isMember()) return;
        showToast(tr("@GuildTookYou", ownGuild().name()));
        navigator().openNewScreen(ScreenId::GuildScreen);
    };
    question.handlers.isBackground = true;
    sendAll(*this, {question});
}

void GuildListScene::load(const Json& reply, bool isNextPage) {
    totalCount_ = std::size_t(std::max(0, reply["totalNum"].toInt()));
    if (!isNextPage) guilds_.clear();
    List<Entry> page;
    for (const Json& one : reply["unionList"]) page.push_back({one, one["apply"].toBool()});
    std::ranges::stable_sort(page, {}, [](const Entry& one) { return one.record["rank"].toInt(); });
    const int before = int(guilds_.size());
    guilds_.insert(guilds_.end(), page.begin(), page.end());
    ui.setVisible("getMore_tag", guilds_.size() < totalCount_);
    rows_.refresh(isNextPage ? ScrollReset::None : ScrollReset::ToStart);
    if (!isNextPage || page.empty()) return;
    rows_.scrollToRow(int(guilds_.size()) - 1,
                      false);  // Scrolling back up from the end puts the last old row at the top.
    rows_.scrollToRow(before - 1, false);
}

// A `firstIndex` above 0 appends the next page of the same search.
void GuildListScene::search(const std::string& name, std::size_t firstIndex) {
    const auto then = [=, this](const Json& reply) {
        searchText_ = name;
        load(reply, firstIndex > 0);
    };
    Request question = guildRequest(
        request::findGuilds, {{"unionName", name}, {"start", firstIndex}, {"total", rules()["guild_return_num"]}});
    question.handlers.then = then;
    sendAll(*this, {question});
}

void GuildListScene::fillRow(Ui& row, const Entry& guild) const {
    const Json& told = guild.record;
    const bool own = isMember_ && ownGuild().id() == told["id"];  // The player may just have changed the text.
    const std::string declaration = own ? ownGuild().declaration() : told["unionOutdes"].toString();
    // A text beyond the allowed length would cover the neighbouring rows.
    const std::string words(
        utf8::firstCharacters(declaration, std::size_t(rules()["guild_manifesto_max_length"].toInt())));
    const int rank = told["rank"].toInt();
    for (const auto& [label, shown] :
         {std::pair("rank1", rank < 10), {"rank2", rank >= 10 && rank < 100}, {"rank3", rank >= 100}})
        row.setText(label, shown ? std::to_string(rank) : "");
    row.setText("nameLabel", told["name"].toString());
    row.setText("levelLabel", levelText(told["level"].toInt()));
    row.setText("leaderLabel", leaderOf(told));
    row.setText("membersLabel", fmt::format("{}/{}", told["nowRoleNum"].toInt(), told["roleNum"].toInt()));
    row.setText("powerLabel", countText(told["sumAttack"].toLong()));
    row.setText("wordsLabel",
                tr("@GuildAnoncement") + "：" + (words.empty() ? rules()["guild_note_msg"].toString() : words));
    row.setVisible("applyBtn", !isMember_);
    row.setText("applyBtn", tr(guild.hasApplied ? "@Withdraw" : "@ApplyToGuild"));
}

void GuildListScene::toggleApplication(const Entry& guild) {
    if (!guild.hasApplied) {
        if (applicationCount_ >= rules()["apply_max_num"].toInt()) return showToast(errorText(tooMany));
        if (guild.record["nowRoleNum"].toInt() >= guild.record["roleNum"].toInt()) return showToast(errorText(isFull));
    }
    const auto then = [=, this, id = InstanceId(guild.record["id"])](const Json&) {
        for (Entry& one : guilds_)
            if (id == one.record["id"]) one.hasApplied = !guild.hasApplied;
        applicationCount_ += guild.hasApplied ? -1 : 1;
        showToast(errorText(guild.hasApplied ? withdrawn : applied));
        rows_.refresh();
    };
    send(request::joinGuild, {{"uid", guild.record["id"]}, {"type", guild.hasApplied ? int(Withdraw) : int(Apply)}},
         {.then = then, .onLostReply = [] { navigator().openNewScreen(ScreenId::GuildScreen); }});
}
