/*
 * Shows the guild's members or its applicants in one list and lets applicants be accepted or
 * refused. A reply goes through showMembers, which keeps the applicants as they came, fills
 * people_ with what the rows show, and opens or refreshes the list. Tabs, failed answers and
 * changes made in a member's box ask the server again, while successful answers change both lists
 * on the spot. Ages and presence are reckoned against now_, the server's time in the last reply,
 * so they stand still until the next one.
 */
#include "game/Guild/GuildMembers.h"

#include "data/Player.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/MemberBox.h"
#include "game/LineUp/OtherLineUp.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Badges.h"
#include "ui/ItemIcon.h"

namespace {

constexpr int daySeconds = 86400, online = 540;  // since somebody's last sign of life
// These numbers go to the server as the answer's type, 0 to accept and 1 to refuse, so their order
// must stay.
enum Answer { Accept, Refuse };

bool isOnline(const Value& one, double now) {
    return now - dateOf(one["hertLastTime"]) <= online;
}

// The days are capped at the table's limit, and the opening words change beyond it. With a limit
// of 7, somebody away for 200000 seconds shows 2 days (200000 / 86400 = 2.3, cut to 2), and
// somebody away for 9 days shows 7 with the words for longer. Past the online limit but short of
// one day, no number is shown.
std::string presence(const Value& one, double now) {
    if (isOnline(one, now)) return tr("@OnTime");
    const int most = table("data_config_union_config_union").one()["guild_online_day_max"].toInt();
    const int days = int((now - dateOf(one["hertLastTime"])) / daySeconds);
    if (days <= 0) return tr("@OffTime");
    return tr(days > most ? "@OfflineDaysOver" : "@OffTime") + std::to_string(std::min(days, most)) +
           tr("@OfflineForDays");
}

// Whole ones, each as long as a day.
int daysSince(const Value& moment, double now) {
    return int(std::floor((now - dateOf(moment)) / daySeconds));
}

// The flag for today decides first. Without it the -1 matches neither value and the text stays
// empty, as it does for somebody who gave nothing today and has no recorded last gift. A last gift
// 100000 seconds ago gives 1 day; one 80000 seconds ago gives 0 and so the words for not yet
// today.
std::string gifts(const Value& one, double now) {
    enum { GaveNone, Gave };
    const int today = one["todayIsCon"].toInt(-1);
    if (today == Gave)
        return tr("@TodayTR") + one["costMoney"].toString() + " " +
               tr(one["conType"].toInt() ? "@Goldlabel" : "@SilverLabel");
    if (today != GaveNone || !one.has("lastContributionTime")) return "";
    const int days = daysSince(one["lastContributionTime"], now);
    return days > 0 ? std::to_string(days) + tr("@NoTRdays") : tr("@TodayNotTR");
}

// The player himself, then by post and rank, and whoever is there before all others.
List<Value> inOrder(const Value& list, double now) {
    List<Value> all(list.begin(), list.end());
    // The tuple is compared from left to right and the greater value goes first, so true comes
    // before false. Equal ones keep the server's order because the sort is stable.
    std::ranges::stable_sort(all, std::greater(), [=](const Value& one) {
        return std::tuple(isOnline(one, now), isSelf(one), one["jopType"].toInt(), one["rank"].toInt());
    });
    return all;
}

Thing faceOf(const Value& one) {
    Thing face = Thing::hero(one["resId"].toInt(), one["rolecls"].toInt());
    if (face.isOwnFigure()) face.called = one["roleName"].toString();
    return face;
}

Question questionFor(GuildMembers::Page page) {
    return page == GuildMembers::Members ? askGuild(request::guildMembers)
                                         : askGuild(request::guildApplicants, {{"unionId", ownGuild().id()}});
}

}  // namespace

std::string nameOfDeputy(const List<Value>& members) {
    for (const Value& one : members)
        if (GUILD_JOB_TYPE(one["jopType"].toInt()) == GUILD_JOB_TYPE::assistant) return one["roleName"].toString();
    return {};
}

GuildMembers::GuildMembers(Page page, const Value& reply) : GuildScene({.content = "guild/members"}) {
    nameTabs(ui, {tr("@GuildMembers"), tr("@GuildApplicants")});
    // Tabs count from 0 and pages from 1, hence the + 1. Returning false leaves the tab unmarked;
    // showMembers marks it once the reply is there, so a failed request doesn't leave the wrong
    // tab lit.
    tabs({"tab1", "tab2"}, [this](int tab) { return ask(::GuildMembers::Page(tab + 1)), false; });
    const auto showTabs = [this] { ui.show("tab2", ownGuild().answersApplicants()); };
    on(guildChanged, showTabs);
    showTabs();
    showBadges(*this, ui, {{"tab2", {Badge::GuildApplications}, BadgeLook::Number}});
    onTap("reject_total_btn", [this] { refuseAll(); });
    onTap("sort_time_btn", [this] { sort(true); });
    onTap("sort_normal_btn", [this] { sort(false); });
    showMembers(page, reply);
}

// Each page is asked for anew, and is turned to once it is there.
void GuildMembers::ask(Page page, Keep place) {
    Question question = questionFor(page);
    question.answer.then = [=, this](const Value& reply) { showMembers(page, reply, place); };
    // Only the applicants' page has this way out. The members' request gets no such handler, so a
    // failure there can't ask again and again.
    if (page == Applicants) question.answer.failed = [this](const Refusal&) { ask(Members); };  // who tell his post
    sendAll(*this, {question});
}

// As they came, or the newest first.
void GuildMembers::sort(bool byTime) {
    people_ = applicants_;
    if (byTime) {
        // Reversing first settles ties: of applicants with the same time, the one who came later
        // in the reply goes first. A(10), B(20), C(20) becomes C, B, A; sorting alone would give
        // B, C, A.
        std::ranges::reverse(people_);
        std::ranges::stable_sort(people_, std::greater(),
                                 [](const Value& one) { return one["createTime"].toDouble(); });
    }
    ui.show("sort_time_btn", !byTime);
    ui.show("sort_normal_btn", byTime);
    refresh(Keep::Top);
}

void GuildMembers::refresh(Keep place) {
    ui.enable("reject_total_btn", !people_.empty());
    rows_.refresh(place);
}

void GuildMembers::showMembers(Page page, const Value& reply, Keep place) {
    // The exchange stands first so that page_ is updated even when the place is not kept. At the
    // first call page_ may already equal the page by its default; it is Keep::Top that makes the
    // list get opened then.
    const bool stays = std::exchange(page_, page) == page && place == Keep::Place;
    tabs().mark(page - 1);
    now_ = dateOf(reply["nowTime"]);
    const Value applicants = reply["applyList"];
    applicants_.assign(applicants.begin(), applicants.end());
    people_ = page == Members ? inOrder(reply["roleUnionList"], now_) : applicants_;
    if (page == Applicants) player().setBadge(Badge::GuildApplications, int(applicants_.size()));
    ui.show("tag_verify_node", page == Applicants);
    // The list already reads people_ through its callback, so a refresh is enough to show the new
    // rows, and the scroll place is kept.
    if (stays) return refresh();
    const auto look = [this](const Value& one) {
        if (!isSelf(one)) showLineUp(*this, one["roleAcc"].toString());
    };
    const auto changed = [this](Keep where) { ask(Members, where); };
    if (page == Members)
        rows_.open(ui["listView"],
                   {.rows = [this] { return people_; },
                    .layout = "guild/member_row",
                    .bind = [this](Ui& row, const Value& one) { bindMember(row, one); },
                    .touch = {{"player_icon", look}, {"job_btn", [=, this](const Value& one) {
                                                          open<MemberBox>({.member = one,
                                                                           .deputyName = nameOfDeputy(people_),
                                                                           .changed = changed});
                                                      }}}});
    else
        rows_.open(ui["listView"], {.rows = [this] { return people_; },
                                    .layout = "guild/applicant_row",
                                    .bind = [this](Ui& row, const Value& one) { bindApplicant(row, one); },
                                    .touch = {{"player_icon", look},
                                              {"accept_btn", [this](const Value& one) { answer(one, true); }},
                                              {"reject_btn", [this](const Value& one) { answer(one, false); }}},
                                    .empty = tr("@NobodyApplies")});
    // Sets the two sort buttons and refills people_ from applicants_, so a newly opened page
    // starts in the order of the reply.
    if (page == Applicants) sort(false);
}

void GuildMembers::bindMember(Ui& row, const Value& one) const {
    row.icon("player_icon", faceOf(one));
    row.text("nameLabel", one["roleName"].toString());
    row.text("levelLabel", levelText(one["roleLevel"].toInt()));
    row.text("jobLabel", nameOf(GUILD_JOB_TYPE(one["jopType"].toInt())));
    row.text("powerLabel", countText(one["attack"].toLong()));
    row.text("arenaLabel", tr("@ArenaPlace", one["rank"].toInt()));
    row.text("givenLabel", tr("@GivenInAll", one["totalContribute"].toLong()));
    row.text("foughtLabel", tr("@GuildTodayPVPtimes") + std::to_string(one["defenseNum"].toInt()));
    const bool self = isSelf(one);
    row.text("ownLabel", self ? tr("@ToBeSpent", one["lastContribute"].toLong()) : "");
    row.text("todayLabel", gifts(one, now_));
    row.text("online_lbl", presence(one, now_), palette(isOnline(one, now_) ? "good" : "grey"));
}

void GuildMembers::bindApplicant(Ui& row, const Value& one) const {
    const int days = daysSince(one["createTime"], now_);
    row.icon("player_icon", faceOf(one));
    row.text("nameLabel", one["roleName"].toString());
    row.text("levelLabel", levelText(one["roleLevel"].toInt()));
    row.text("powerLabel", countText(one["attack"].toLong()));
    row.text("arenaLabel", tr("@ArenaPlace", one["rank"].toInt()));
    row.text("timeLabel", days <= 0 ? tr("@JinDay") : std::to_string(days) + tr("@DaysBefore"));
    row.text("online_lbl", presence(one, now_), palette(isOnline(one, now_) ? "good" : "grey"));
}

void GuildMembers::answer(const Value& one, bool accept) {
    const auto keep = [accept](const Value&) {
        if (accept) ownGuild().set({.members = ownGuild().members() + 1});
        player().setBadge(Badge::GuildApplications, std::max(0, player().badge(Badge::GuildApplications) - 1));
    };
    // The id is copied because the row's record may be gone by the time the reply comes. Both
    // lists lose the applicant; were applicants_ left alone, the next sort would bring him back.
    const auto then = [this, id = one["roleId"].toString()](const Value&) {
        const auto isHe = [&](const Value& other) { return other["roleId"].toString() == id; };
        std::erase_if(people_, isHe);
        std::erase_if(applicants_, isHe);
        refresh();
    };
    send(request::answerApplicant,
         {{"unionId", ownGuild().id()}, {"applyRoleId", one["roleId"]}, {"type", accept ? int(Accept) : int(Refuse)}},
         {.keep = keep, .then = then, .failed = [this](const Refusal&) { ask(Applicants); }});
}

void GuildMembers::refuseAll() {
    send(request::refuseApplicants, {},
         {.keep = [](const Value&) { player().setBadge(Badge::GuildApplications, 0); },
          .then =
              [this](const Value&) {
                  people_.clear();
                  applicants_.clear();
                  refresh();
              },
          .failed = [this](const Refusal&) { ask(Applicants); }});
}

void addGuildMembers(Navigator& navigator) {
    for (const auto& [state, first] : {std::pair(GAME_STATE::STATE_GUILD_ALLMEMBER, GuildMembers::Members),
                                       {GAME_STATE::STATE_GUILD_VERIFY, GuildMembers::Applicants}}) {
        // A spot of 2 opens the applicants from either state, and any other number opens the
        // members; without a number the state's own page counts.
        const auto pageOf = [first](const Value& spot) {
            return spot.toInt(first) == GuildMembers::Applicants ? GuildMembers::Applicants : GuildMembers::Members;
        };
        // Fetch and build work out the page from the same spot, so the reply matches the page it
        // is shown on.
        navigator.add(state, {.fetch = [=](const Value& spot) { return List<Question>{questionFor(pageOf(spot))}; },
                              .build =
                                  [=](const Value& spot, const List<Value>& replies) {
                                      return std::make_unique<GuildMembers>(pageOf(spot), replies[0]);
                                  }});
    }
}
