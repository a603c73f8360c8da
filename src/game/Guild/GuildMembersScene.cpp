#include "game/Guild/GuildMembersScene.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/MemberPopup.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Badges.h"
#include "ui/ItemIcon.h"

namespace {

// A member counts as online for so many seconds after the last heartbeat.
constexpr int daySeconds = 86400, online = 540;
enum Answer { Accept, Refuse };

bool isOnline(const Json& one, double now) {
    return now - unixSecondsFrom(one["hertLastTime"]) <= online;
}

std::string presence(const Json& one, double now) {
    if (isOnline(one, now)) return tr("@OnTime");
    const int most = table("data_config_union_config_union").onlyRow()["guild_online_day_max"].toInt();
    const int days = int((now - unixSecondsFrom(one["hertLastTime"])) / daySeconds);
    if (days <= 0) return tr("@OffTime");
    return tr(days > most ? "@OfflineDaysOver" : "@OffTime") + std::to_string(std::min(days, most)) +
           tr("@OfflineForDays");
}

// Counts whole periods of 24 hours, not calendar days.
int daysSince(const Json& moment, double now) {
    return int(std::floor((now - unixSecondsFrom(moment)) / daySeconds));
}

std::string gifts(const Json& one, double now) {
    enum { GaveNone, Gave };
    const int today = one["todayIsCon"].toInt(-1);
    if (today == Gave)
        return tr("@TodayTR") + one["costMoney"].toString() + " " +
               tr(one["conType"].toInt() ? "@Goldlabel" : "@SilverLabel");
    if (today != GaveNone || !one.has("lastContributionTime")) return "";
    const int days = daysSince(one["lastContributionTime"], now);
    return days > 0 ? std::to_string(days) + tr("@NoTRdays") : tr("@TodayNotTR");
}

// Sorts online members first, then the player, then by post and rank.
List<Json> inOrder(const Json& list, double now) {
    List<Json> all(list.begin(), list.end());
    std::ranges::stable_sort(all, std::greater(), [=](const Json& one) {
        return std::tuple(isOnline(one, now), isSelf(one), one["jopType"].toInt(), one["rank"].toInt());
    });
    return all;
}

Item faceOf(const Json& one) {
    Item face = Item::hero(one["resId"].toInt(), one["rolecls"].toInt());
    if (face.isPlayerCharacter()) face.nameOverride = one["roleName"].toString();
    return face;
}

Request questionFor(GuildMembersScene::Page page) {
    return page == GuildMembersScene::Members ? guildRequest(request::guildMembers)
                                              : guildRequest(request::guildApplicants, {{"unionId", ownGuild().id()}});
}

}  // namespace

std::string deputyLeaderName(const List<Json>& members) {
    for (const Json& one : members)
        if (GuildPost(one["jopType"].toInt()) == GuildPost::Deputy) return one["roleName"].toString();
    return {};
}

GuildMembersScene::GuildMembersScene(Page page, const Json& reply) : GuildScene({.contentLayout = "guild/members"}) {
    setTabTitles(ui, {tr("@GuildMembers"), tr("@GuildApplicants")});
    tabs({"tab1", "tab2"}, [this](int tab) { return fetchPage(::GuildMembersScene::Page(tab + 1)), false; });
    const auto showTabs = [this] { ui.setVisible("tab2", ownGuild().canAnswerApplicants()); };
    onNotice(guildChanged, showTabs);
    showTabs();
    bindBadges(*this, ui, {{"tab2", {Badge::GuildApplications}, BadgeStyle::Number}});
    onTap("reject_total_btn", [this] { declineAllApplications(); });
    onTap("sort_time_btn", [this] { sortApplicants(true); });
    onTap("sort_normal_btn", [this] { sortApplicants(false); });
    showMembers(page, reply);
}

// The page is shown when its data has arrived.
void GuildMembersScene::fetchPage(Page page, ScrollReset scrollTo) {
    Request question = questionFor(page);
    question.handlers.then = [=, this](const Json& reply) { showMembers(page, reply, scrollTo); };
    if (page == Applicants)
        // The player may have lost the post that allows seeing applicants. The members' reply says so.
        question.handlers.onFailure = [this](const RequestError&) { fetchPage(Members); };
    sendAll(*this, {question});
}

// Without `byTime` the applicants stay in the server's order.
void GuildMembersScene::sortApplicants(bool byTime) {
    shownRecords_ = applicants_;
    if (byTime) {
        std::ranges::reverse(shownRecords_);
        std::ranges::stable_sort(shownRecords_, std::greater(),
                                 [](const Json& one) { return one["createTime"].toDouble(); });
    }
    ui.setVisible("sort_time_btn", !byTime);
    ui.setVisible("sort_normal_btn", byTime);
    refresh(ScrollReset::ToStart);
}

void GuildMembersScene::refresh(ScrollReset scrollTo) {
    ui.setEnabled("reject_total_btn", !shownRecords_.empty());
    rows_.refresh(scrollTo);
}

void GuildMembersScene::showMembers(Page page, const Json& reply, ScrollReset scrollTo) {
    const bool stays = std::exchange(page_, page) == page && scrollTo == ScrollReset::None;
    tabs().markSelected(page - 1);
    serverSeconds_ = unixSecondsFrom(reply["nowTime"]);
    const Json applicants = reply["applyList"];
    applicants_.assign(applicants.begin(), applicants.end());
    shownRecords_ = page == Members ? inOrder(reply["roleUnionList"], serverSeconds_) : applicants_;
    if (page == Applicants) player().setBadgeCount(Badge::GuildApplications, int(applicants_.size()));
    ui.setVisible("tag_verify_node", page == Applicants);
    if (stays) return refresh();
    const auto look = [this](const Json& one) {
        if (!isSelf(one)) openOtherLineUp(*this, one["roleAcc"].toString());
    };
    const auto changed = [this](ScrollReset where) { fetchPage(Members, where); };
    if (page == Members)
        rows_.attachTo(
            ui["listView"],
            {.records = [this] { return shownRecords_; },
             .layout = "guild/member_row",
             .fillRow = [this](Ui& row, const Json& one) { fillMemberRow(row, one); },
             .onPartTap = {{"player_icon", look}, {"job_btn", [=, this](const Json& one) {
                                                       open<MemberPopup>({.member = one,
                                                                          .deputyName = deputyLeaderName(shownRecords_),
                                                                          .onChanged = changed});
                                                   }}}});
    else
        rows_.attachTo(ui["listView"],
                       {.records = [this] { return shownRecords_; },
                        .layout = "guild/applicant_row",
                        .fillRow = [this](Ui& row, const Json& one) { fillApplicantRow(row, one); },
                        .onPartTap = {{"player_icon", look},
                                      {"accept_btn", [this](const Json& one) { answerApplication(one, true); }},
                                      {"reject_btn", [this](const Json& one) { answerApplication(one, false); }}},
                        .emptyText = tr("@NobodyApplies")});
    if (page == Applicants) sortApplicants(false);
}

void GuildMembersScene::fillMemberRow(Ui& row, const Json& one) const {
    row.setIcon("player_icon", faceOf(one));
    row.setText("nameLabel", one["roleName"].toString());
    row.setText("levelLabel", levelText(one["roleLevel"].toInt()));
    row.setText("jobLabel", nameOf(GuildPost(one["jopType"].toInt())));
    row.setText("powerLabel", countText(one["attack"].toLong()));
    row.setText("arenaLabel", tr("@ArenaPlace", one["rank"].toInt()));
    row.setText("givenLabel", tr("@GivenInAll", one["totalContribute"].toLong()));
    row.setText("foughtLabel", tr("@GuildTodayPVPtimes") + std::to_string(one["defenseNum"].toInt()));
    const bool self = isSelf(one);
    row.setText("ownLabel", self ? tr("@ToBeSpent", one["lastContribute"].toLong()) : "");
    row.setText("todayLabel", gifts(one, serverSeconds_));
    row.setText("online_lbl", presence(one, serverSeconds_),
                paletteColor(isOnline(one, serverSeconds_) ? "good" : "grey"));
}

void GuildMembersScene::fillApplicantRow(Ui& row, const Json& one) const {
    const int days = daysSince(one["createTime"], serverSeconds_);
    row.setIcon("player_icon", faceOf(one));
    row.setText("nameLabel", one["roleName"].toString());
    row.setText("levelLabel", levelText(one["roleLevel"].toInt()));
    row.setText("powerLabel", countText(one["attack"].toLong()));
    row.setText("arenaLabel", tr("@ArenaPlace", one["rank"].toInt()));
    row.setText("timeLabel", days <= 0 ? tr("@JinDay") : std::to_string(days) + tr("@DaysBefore"));
    row.setText("online_lbl", presence(one, serverSeconds_),
                paletteColor(isOnline(one, serverSeconds_) ? "good" : "grey"));
}

void GuildMembersScene::answerApplication(const Json& one, bool isAccepted) {
    const auto keep = [isAccepted](const Json&) {
        if (isAccepted) ownGuild().update({.memberCount = ownGuild().memberCount() + 1});
        player().setBadgeCount(Badge::GuildApplications,
                               std::max(0, player().badgeCount(Badge::GuildApplications) - 1));
    };
    const auto then = [this, id = one["roleId"].toString()](const Json&) {
        const auto isHe = [&](const Json& other) { return other["roleId"].toString() == id; };
        std::erase_if(shownRecords_, isHe);
        std::erase_if(applicants_, isHe);
        refresh();
    };
    send(request::answerApplicant,
         {{"unionId", ownGuild().id()},
          {"applyRoleId", one["roleId"]},
          {"type", isAccepted ? int(Accept) : int(Refuse)}},
         {.updateModels = keep, .then = then, .onFailure = [this](const RequestError&) { fetchPage(Applicants); }});
}

void GuildMembersScene::declineAllApplications() {
    send(request::refuseAllApplicants, {},
         {.updateModels = [](const Json&) { player().setBadgeCount(Badge::GuildApplications, 0); },
          .then =
              [this](const Json&) {
                  shownRecords_.clear();
                  applicants_.clear();
                  refresh();
              },
          .onFailure = [this](const RequestError&) { fetchPage(Applicants); }});
}

void registerGuildMembers(Navigator& navigator) {
    for (const auto& [state, first] : {std::pair(ScreenId::GuildMembersScreen, GuildMembersScene::Members),
                                       {ScreenId::GuildApplicantsScreen, GuildMembersScene::Applicants}}) {
        const auto pageOf = [first](const Json& spot) {
            return spot.toInt(first) == GuildMembersScene::Applicants ? GuildMembersScene::Applicants
                                                                      : GuildMembersScene::Members;
        };
        navigator.add(state, {.requests = [=](const Json& spot) { return List<Request>{questionFor(pageOf(spot))}; },
                              .build =
                                  [=](const Json& spot, const List<Json>& replies) {
                                      return std::make_unique<GuildMembersScene>(pageOf(spot), replies[0]);
                                  }});
    }
}
