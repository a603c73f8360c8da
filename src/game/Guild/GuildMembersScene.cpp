/*
 * Presents either the members or the applicants of the guild in one scrolling list and sends the
 * answers to applications. Each page is fetched before it is shown: a tab or the navigator makes
 * the request, and showPage turns the reply into rows. applicants_ holds the reply's order, and
 * shownRecords_ holds what the rows read, sorted if need be. An answered applicant is removed from
 * both without a new fetch, whereas a failed answer fetches the applicants again. Times are
 * measured against the server's clock from the latest reply and don't advance in between.
 */
#include "game/Guild/GuildMembersScene.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/MemberPopup.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Guild.h"
#include "game/Player/GuildTexts.h"
#include "net/requests/Guild.h"
#include "ui/Badges.h"
#include "ui/ItemIcon.h"

namespace {

// A member counts as online for so many seconds after the last heartbeat.
constexpr int daySeconds = 86400, onlineSeconds = 540;

// The limit is inclusive: a heartbeat 540 seconds old still counts as online, one 541 seconds old
// doesn't. Sorting, text and colour all use this test, so they agree.
bool isOnline(const Json& member, double serverSeconds) {
    return serverSeconds - unixSecondsFrom(member["hertLastTime"]) <= onlineSeconds;
}

// Someone offline for less than a day gets the plain offline text without a number. From one day
// on the number is capped: with a maxDays of 7, 3 days (259200 seconds) shows 3, while 10 days
// shows 7 with the other opening text.
std::string presenceText(const Json& member, double serverSeconds) {
    if (isOnline(member, serverSeconds)) return tr("@OnTime");
    const int maxDays = guildSettings()["guild_online_day_max"].toInt();
    const int days = int((serverSeconds - unixSecondsFrom(member["hertLastTime"])) / daySeconds);
    if (days <= 0) return tr("@OffTime");
    return tr(days > maxDays ? "@OfflineDaysOver" : "@OffTime") + std::to_string(std::min(days, maxDays)) +
           tr("@OfflineForDays");
}

// Counts whole periods of 24 hours, not calendar days.
int daysSince(const Json& time, double serverSeconds) {
    // Rounding down also holds for a time after serverSeconds, which gives -1 instead of 0. The
    // callers test for more than 0 or for at most 0, so both read as today.
    return int(std::floor((serverSeconds - unixSecondsFrom(time)) / daySeconds));
}

std::string donationText(const Json& member, double serverSeconds) {
    enum { GaveNone, Gave };
    // The fallback -1 is neither GaveNone nor Gave, so a record without this field gets an empty
    // text instead of a claim that nothing was given.
    const int today = member["todayIsCon"].toInt(-1);
    if (today == Gave)
        return tr("@TodayTR") + member["costMoney"].toString() + " " +
               tr(member["conType"].toInt() ? "@Goldlabel" : "@SilverLabel");
    if (today != GaveNone || !member.has("lastContributionTime")) return "";
    const int days = daysSince(member["lastContributionTime"], serverSeconds);
    return days > 0 ? std::to_string(days) + tr("@NoTRdays") : tr("@TodayNotTR");
}

// Sorts online members first, then the player, then by post and rank.
List<Json> sortedMembers(const Json& list, double serverSeconds) {
    List<Json> all(list.begin(), list.end());
    // std::greater puts true before false and larger numbers first, comparing the tuple from left
    // to right: an online member with a low post number still comes before an offline one with a
    // high number. Records that tie keep the order of the reply.
    std::ranges::stable_sort(all, std::greater(), [=](const Json& member) {
        return std::tuple(isOnline(member, serverSeconds), isOwnMemberRecord(member), member["jopType"].toInt(),
                          member["rank"].toInt());
    });
    return all;
}

Item portraitOf(const Json& member) {
    Item portrait = Item::hero(member["resId"].toInt(), member["rolecls"].toInt());
    if (portrait.isAnyPlayersCharacter()) portrait.nameOverride = member["roleName"].toString();
    return portrait;
}

Request pageRequest(GuildMembersScene::Page page) {
    return page == GuildMembersScene::Members
               ? requestUpdatingOwnPost(request::guildMembers)
               : requestUpdatingOwnPost(request::guildApplicants, {{"unionId", ownGuild().id()}});
}

}  // namespace

std::string deputyLeaderName(const List<Json>& members) {
    for (const Json& member : members)
        if (GuildPost(member["jopType"].toInt()) == GuildPost::Deputy) return member["roleName"].toString();
    return {};
}

GuildMembersScene::GuildMembersScene(Page page, const Json& reply)
    : BaseGuildScene({.contentLayout = "guild/members"}) {
    showTitledTabs(ui, {tr("@GuildMembers"), tr("@GuildApplicants")});
    setUpTabs({"tab1", "tab2"}, [this](int tabIndex) {
        fetchThenShowPage(Page(tabIndex + 1));
        return false;  // The tab is marked when the page has arrived.
    });
    // Called once here for the state at opening and again after each guild notice, because a
    // change of post can grant or remove the applicants' tab.
    const auto showTabs = [this] { ui.setVisible("tab2", ownGuild().canAnswerApplicants()); };
    onNotice(guildChangedNotice, showTabs);
    showTabs();
    bindBadges(*this, ui, {{"tab2", {Badge::GuildApplications}, BadgeStyle::Number}});
    onTap("reject_total_btn", [this] { declineAllApplications(); });
    onTap("sort_time_btn", [this] { sortApplicants(ApplicantOrder::NewestFirst); });
    onTap("sort_normal_btn", [this] { sortApplicants(ApplicantOrder::AsReceived); });
    showPage(page, reply);
}

void GuildMembersScene::fetchThenShowPage(Page page, ScrollReset scrollReset) {
    Request request = pageRequest(page);
    request.handlers.then = [=, this](const Json& reply) { showPage(page, reply, scrollReset); };
    if (page == Applicants)
        // The player may have lost the post that allows seeing applicants. The members' reply says so.
        request.handlers.onFailure = [this](const RequestError& error) {
            // Other kinds of error leave the present page as it is. The members' request gets no
            // failure handler here, so falling back can't go in circles.
            if (error.kind == RequestError::Rejected) fetchThenShowPage(Members);
        };
    sendAll(*this, {request});
}

void GuildMembersScene::sortApplicants(ApplicantOrder order) {
    const bool isNewestFirst = order == ApplicantOrder::NewestFirst;
    shownRecords_ = applicants_;
    if (isNewestFirst) {
        // The reversal decides ties, as the stable sort keeps equal times in the order it finds
        // them. Received as A(5), B(9), C(9), the list ends as C, B, A; without the reversal it
        // would be B, C, A.
        std::ranges::reverse(shownRecords_);
        std::ranges::stable_sort(shownRecords_, std::greater(),
                                 [](const Json& applicant) { return applicant["createTime"].toDouble(); });
    }
    ui.setVisible("sort_time_btn", !isNewestFirst);
    ui.setVisible("sort_normal_btn", isNewestFirst);
    refresh(ScrollReset::ToStart);
}

void GuildMembersScene::refresh(ScrollReset scrollReset) {
    ui.setEnabled("reject_total_btn", !shownRecords_.empty());
    memberOrApplicantRows_.refresh(scrollReset);
}

void GuildMembersScene::showPage(Page page, const Json& reply, ScrollReset scrollReset) {
    // page_ has to change on each call, so the exchange comes before the && and can't be skipped.
    // The list is kept only if the page stays the same and no scroll reset is wanted; the
    // constructor's call has the default ToStart, so it goes on to attach the rows.
    const bool staysInPlace = std::exchange(page_, page) == page && scrollReset == ScrollReset::None;
    tabs().selectWithoutHandler(page - 1);
    listSentAtUnixSeconds_ = unixSecondsFrom(reply["nowTime"]);
    const Json applicants = reply["applyList"];
    applicants_.assign(applicants.begin(), applicants.end());
    shownRecords_ = page == Members ? sortedMembers(reply["roleUnionList"], listSentAtUnixSeconds_) : applicants_;
    if (page == Applicants) player().setBadgeCount(Badge::GuildApplications, int(applicants_.size()));
    ui.setVisible("tag_verify_node", page == Applicants);
    // The rows read shownRecords_ through a callback, so replaced records show after a refresh
    // without attaching again.
    if (staysInPlace) return refresh();
    const auto showLineUp = [this](const Json& member) {
        if (!isOwnMemberRecord(member)) openOtherLineUp(*this, member["roleAcc"].toString());
    };
    // Lets the popup choose whether the list keeps its place after a change: None on the same page
    // leads to the short path above.
    const auto refetchMembers = [this](ScrollReset newScrollReset) { fetchThenShowPage(Members, newScrollReset); };
    if (page == Members)
        memberOrApplicantRows_.attachTo(
            ui["listView"], {.records = [this] { return shownRecords_; },
                             .layout = "guild/member_row",
                             .fillRow = [this](Ui& row, const Json& member) { fillMemberRow(row, member); },
                             .onPartTap = {{"player_icon", showLineUp},
                                           {"job_btn", [=, this](const Json& member) {
                                                open<MemberPopup>({.memberRecord = member,
                                                                   .deputyName = deputyLeaderName(shownRecords_),
                                                                   .onChanged = refetchMembers});
                                            }}}});
    else
        memberOrApplicantRows_.attachTo(
            ui["listView"],
            {.records = [this] { return shownRecords_; },
             .layout = "guild/applicant_row",
             .fillRow = [this](Ui& row, const Json& applicant) { fillApplicantRow(row, applicant); },
             .onPartTap = {{"player_icon", showLineUp},
                           {"accept_btn", [this](const Json& applicant) { answerApplication(applicant, Accept); }},
                           {"reject_btn", [this](const Json& applicant) { answerApplication(applicant, Decline); }}},
             .emptyText = tr("@NobodyApplies")});
    if (page == Applicants) sortApplicants(ApplicantOrder::AsReceived);
}

void GuildMembersScene::fillMemberRow(Ui& row, const Json& member) const {
    row.setIcon("player_icon", portraitOf(member));
    row.setText("nameLabel", member["roleName"].toString());
    row.setText("levelLabel", levelText(member["roleLevel"].toInt()));
    row.setText("jobLabel", nameOf(GuildPost(member["jopType"].toInt())));
    row.setText("powerLabel", abbreviateAboveFiveDigits(member["attack"].toLong()));
    row.setText("arenaLabel", tr("@ArenaPlace", member["rank"].toInt()));
    row.setText("givenLabel", tr("@GivenInAll", member["totalContribute"].toLong()));
    row.setText("foughtLabel", tr("@GuildTodayPVPtimes") + std::to_string(member["defenseNum"].toInt()));
    const bool isOwn = isOwnMemberRecord(member);
    row.setText("ownLabel", isOwn ? tr("@ToBeSpent", member["lastContribute"].toLong()) : "");
    row.setText("todayLabel", donationText(member, listSentAtUnixSeconds_));
    row.setText("online_lbl", presenceText(member, listSentAtUnixSeconds_),
                paletteColor(isOnline(member, listSentAtUnixSeconds_) ? "good" : "grey"));
}

void GuildMembersScene::fillApplicantRow(Ui& row, const Json& applicant) const {
    const int days = daysSince(applicant["createTime"], listSentAtUnixSeconds_);
    row.setIcon("player_icon", portraitOf(applicant));
    row.setText("nameLabel", applicant["roleName"].toString());
    row.setText("levelLabel", levelText(applicant["roleLevel"].toInt()));
    row.setText("powerLabel", abbreviateAboveFiveDigits(applicant["attack"].toLong()));
    row.setText("arenaLabel", tr("@ArenaPlace", applicant["rank"].toInt()));
    row.setText("timeLabel", days <= 0 ? tr("@JinDay") : std::to_string(days) + tr("@DaysBefore"));
    row.setText("online_lbl", presenceText(applicant, listSentAtUnixSeconds_),
                paletteColor(isOnline(applicant, listSentAtUnixSeconds_) ? "good" : "grey"));
}

void GuildMembersScene::answerApplication(const Json& applicant, Answer answer) {
    // Captures only the answer and nothing of the scene. The badge stops at 0, in case its count
    // was already lower than the list.
    const auto updateModels = [answer](const Json&) {
        if (answer == Accept) ownGuild().applyUpdate({.memberCount = ownGuild().memberCount() + 1});
        player().setBadgeCount(Badge::GuildApplications,
                               std::max(0, player().badgeCount(Badge::GuildApplications) - 1));
    };
    // The id is copied as text, so the comparison doesn't depend on a record that is being erased.
    // Removing the applicant from applicants_ too keeps the next sort from bringing the record
    // back.
    const auto then = [this, id = applicant["roleId"].toString()](const Json&) {
        const auto isAnswered = [&](const Json& other) { return other["roleId"].toString() == id; };
        std::erase_if(shownRecords_, isAnswered);
        std::erase_if(applicants_, isAnswered);
        refresh();
    };
    send(request::answerApplicant,
         {{"unionId", ownGuild().id()}, {"applyRoleId", applicant["roleId"]}, {"type", int(answer)}},
         {.updateModels = updateModels, .then = then, .onFailure = [this](const RequestError&) {
              fetchThenShowPage(Applicants);
          }});
}

// Success empties both lists, so sorting afterwards finds nothing to restore, and the badge goes
// to 0. A failure fetches the applicants anew, since the lists here may no longer match the
// server's.
void GuildMembersScene::declineAllApplications() {
    send(request::refuseAllApplicants, {},
         {.updateModels = [](const Json&) { player().setBadgeCount(Badge::GuildApplications, 0); },
          .then =
              [this](const Json&) {
                  shownRecords_.clear();
                  applicants_.clear();
                  refresh();
              },
          .onFailure = [this](const RequestError&) { fetchThenShowPage(Applicants); }});
}

void registerGuildMembers(Navigator& navigator) {
    for (const auto& [screenId, defaultPage] : {std::pair(ScreenId::GuildMembersScreen, GuildMembersScene::Members),
                                                {ScreenId::GuildApplicantsScreen, GuildMembersScene::Applicants}}) {
        // The argument can override the screen's default page: 2 gives Applicants on either
        // screen, any other number gives Members, and the default applies when there is no number.
        const auto pageOf = [defaultPage](const Json& argument) {
            return argument.toInt(defaultPage) == GuildMembersScene::Applicants ? GuildMembersScene::Applicants
                                                                                : GuildMembersScene::Members;
        };
        // The page is worked out from the same argument for the request and for the scene, so
        // replies[0] fits the page it is shown on.
        navigator.add(screenId,
                      {.requests = [=](const Json& argument) { return List<Request>{pageRequest(pageOf(argument))}; },
                       .build =
                           [=](const Json& argument, const List<Json>& replies) {
                               return std::make_unique<GuildMembersScene>(pageOf(argument), replies[0]);
                           }});
    }
}
