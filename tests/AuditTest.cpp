/*
 * Runs random play sessions against the servers that the test itself starts, and prints each
 * broken rule. A session logs in, walks to a screen and touches controls; it takes a Sight and a
 * record of the account around each touch, and the judging methods compare the two sides. They
 * pass what they find to one method, which drops excused and repeated findings and counts the
 * rest. At the end the session goes home and logs in again, to compare what is shown before and
 * after. The tests at the bottom choose accounts, screens, seeds and days, and expect a count of
 * zero.
 */
#include <cstdlib>
#include <iostream>
#include <random>
#include <set>

#include "data/BagItem.h"
#include "data/Player.h"
#include "engine/HttpClient.h"
#include "game/Core/BaseScene.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/Equipment.h"
#include "start/PilotCommands.h"
#include "start/SandboxShop.h"
#include "start/Start.h"
#include "tests/Audit.h"
#include "tests/Sight.h"
#include "tests/TestGame.h"
#include "tests/Ways.h"
#include "ui/Popup.h"

// `make audit` plays on each screen of tests/attack.txt as a curious player would. After each touch it checks that the
// client knows the state of the servers, that money was spent only where a price stood and something was received, that
// used items were named, and that no button was dead or led to a refusal. At the end the other players on this machine
// must be told the same about this one. Even seeds disturb the visit: replies are lost, the window changes, and with
// every other one midnight comes. Soon afterwards all must be right again. Not every account can reach each screen, but
// one of them must. Each finding is printed as one line, with tabs between its picture, the rule, the cause, details,
// and the way there.
namespace {

// A finding that breaks a rule, and why it is right all the same.
struct Excuse {
    // The rule must match exactly, while the cause needs only to begin with this text. The reason
    // is for readers of the table.
    std::string_view rule, cause, why;
};
constexpr Excuse excuses[] = {
    {"books", "声望", "pages that show it ask for it when they open, as after a fight"},
    {"dead button", "allBtn", "all are chosen"},
    {"dead button", "less", "there is no less"},
    {"dead button", "member_btn", "the player is on that page"},
    {"dead button", "minus", "there is no less"},
    {"dead button", "plus", "there is no more"},
    {"no mark", "tag_bangpai", "others have applied meanwhile"},
    {"no mark", "tag_friend", "friends have written meanwhile"},
    {"no mark", "tag_liaotian", "others have written meanwhile"},
    {"no mark", "tag_mail0", "letters come with the next beat of the heart"},
    {"no mark", "tag_zaixian", "its time has come meanwhile"},
    {"no price", "contribution by answer3", "all of it, as the question says"},
    {"no price", "physVal by answer3", "as often as the button before the question says"},
    {"no price", "physVal by grade", "as often as the button says"},
    {"no price", "resisVal by answer3", "it stands on the screen that has led to the question"},
    {"no price", "resisVal by tenBtn", "it stands there until the player has won"},
    {"no price", "silver by answer3", "it stands beside the button that has led to the question"},
    {"no price", "silver by soul", "steps are sent together"},
    {"no price", "silver by xi_lian_10_btn", "it names the most that it may take"},
    {"no price", "soul by soul", "steps are sent together"},
    {"old news", "0/rank_lbl", "others have struck harder meanwhile"},
    {"old news", "board0/", "the way to the screen may cost something, or bring it"},
    {"old news", "top_frame0/", "the way to the screen may cost something, or bring it"},
    {"old news", "roundPlate0/", "a fight goes on"},
    {"old news", "speedBtn", "this device remembers it"},
    {"old news", "tag_mail_bottom", "it is folded away"},
    {"outdated screen", "fight0/blood_lbl", "the others strike every few seconds"},
    {"not named", "kind 11 by answer3", "all gifts, as the question says"},
    {"not named", "kind 1 by confirSellBtn", "the player has chosen them by their stars"},
    {"not named", "kind 8 by confirSellBtn", "the same"},
    {"not named", "kind 8 by answer3", "the same, and a question named the others"},
    {"refused", ". 0 练习环境", "the sandbox has a limit of its own"},
    {"refused", "activity.investPlanBuy 1", "only servers know whether the player has paid enough"},
    {"refused", "activity.mazeDig", "only servers judge whether the player has enough"},
    {"refused", "activity.mazeRefresh", "only servers judge whether the player has enough"},
    {"refused", "battle.cdClear 0 体力不足", "only servers judge whether the player has enough"},
    {"refused", "card.shenReset 0 尚未", "only servers know whether there is anything to reset"},
    {"refused", "cross.buyBattleNumber 0 正在结算", "only servers know whether it still goes"},
    {"refused", "cross.crossBattleInfoShow 0 这场", "the plan shows when it begins"},
    {"refused", "cross.crossReset 0 刷新冷却中", "only servers know when it is time"},
    {"refused", "detainDart.refreshDart 3400006", "only servers know whether it still goes"},
    {"refused", "detainDart.robDart 100006", "only servers judge whether the player has enough"},
    {"refused", "equip.prop 0 洗炼", "only servers judge whether the player has enough"},
    {"refused", "friend.search", "nobody has that name"},
    {"refused", "gong.propUp 0 所需材料", "only servers judge whether the player has enough"},
    {"refused", "mall.buy", "only servers judge whether the player has enough"},
    {"refused", "revelry.halfBuy", "only servers know whether it still goes"},
    {"refused", "shop.buy", "only servers judge whether the player has enough"},
    {"refused", "tournament.check 0 比武已结束", "only servers know whether it still goes"},
    {"refused", "union.applyUnion 0 离开", "only servers know when the player has left"},
    {"refused", "union.getReward 0 入帮满",
     "only servers know when the player has joined, and the gift says how long it takes"},
    {"refused", "union.unionWorkShopProduct", "only servers judge whether the player has enough"},
    {"refused", "yuan.exchangeExp", "only servers judge whether the player has enough"},
    {"refused", "yuan.useItem", "only servers judge whether the player has enough"},
    {"standstill", "nowTimeLabel", "it is midnight"},
    {"standstill", "time_label 00:00:00", "the gift can be taken"},
};

// One visit to a screen, or some weeks with daily visits to several screens.
struct Case {
    // A visit works on its own copy of the case, and replaces this target when it goes elsewhere.
    Target target;
    std::string account;
    // With more than one day, each day is a new visit to the same servers, so the account keeps
    // what happened on the days before.
    int days = 1;
};
// GoogleTest finds this function by the type of its argument and uses it to print the parameter of
// a test.
void PrintTo(const Case& one, std::ostream* out) {
    *out << one.account << ' ' << one.target.name;
}

// One login on one day, from the start of the game to the comparison at the end. The constructor
// leaves the player at home; after it, call either `play` or `stuckAt`, since both walk to the
// screen themselves.
class Visit {
public:
    // The servers must outlive the visit, which keeps a reference to them. The random numbers
    // depend on the seed, the day, the account and the screen, so a run with the same values draws
    // the same numbers, while two screens under one seed draw different ones.
    Visit(StandinServers& servers, const Case& where, unsigned seed, int day = 0)
        : servers_(servers),
          case_(where),
          seed_(seed),
          day_(day),
          disturbed_(seed % 2 == 0),
          game_({.serverUrlOverride = servers_.url(),
                 .randomSeed = seed,
                 .startUnixSecondsOverride = begin(where, seed) + day * 86400.}),
          chance_(seed * 7919u + unsigned(day) * 104'729u +
                  unsigned(std::hash<std::string>()(where.account + where.target.name))) {
        game_.misses("");
        addPilotCommands(game_.pilot, case_.account);
        game_.pilot.addCommand("account", [this](Pilot&, std::string_view change) { servers_.withAccount(change); });
        setPlatform(std::make_unique<SandboxShop>());
        // The account is changed before the game starts and logs in, so that the client loads the
        // changed values. This happens on day 0 only; otherwise each day of a long case would undo
        // the one before.
        if (day == 0) servers_.withAccount([this](Account& account) { prepare(account); }, case_.account);
        // This applies to days 6, 13 and 20 of a case with 21 days, so a case with a single day
        // keeps its bags as they are.
        if (day % 7 == 6) servers_.withAccount([this](Account& account) { fillBags(account); }, case_.account);
        startGame();
        playToHomeScreen(game_.pilot, case_.account);
        getHome(game_.pilot, 40);
    }

    // The tests start the servers with this same time, so that both clocks agree on day 0. Seed 1
    // begins 5 hours after the date of the test game, and seed 5 begins 1 hour after it, as 25 %
    // 24 is 1. Seeds 2, 6, 10 and so on begin shortly before midnight instead.
    static double begin(const Case& where, unsigned seed) {
        const double hour = seed % 4 == 2 ? shortlyBeforeMidnight : TestGame::date + seed * 5 % 24 * 3600.;
        return hour + where.target.day * 86400.;  // The hour depends on the seed.
    }

    // An empty result means that each step of the way succeeded.
    std::string stuckAt() {  // Returns where the way to the screen ended too early.
        go();
        return way_;
    }

    // Each round first puts the visit back on track, then may disturb it, and then touches one
    // control. A logout on a screen behind the login ends the visit at once, without the checks of
    // `leave`.
    void play(int touches) {
        constexpr int screensADay = 4;
        go();
        for (int i = 1; i <= touches; ++i) {
            if (isLoggedOut() && !outside_) return comeAgain(case_.account);  // The player has logged out.
            // A login from a screen before the login has left the place that this case is about,
            // so the way is taken again.
            if (outside_ && !isLoggedOut()) go();
            // With 40 touches the divisor is 11, so the screen changes at touches 1, 12, 23 and
            // 34, which makes four screens a day.
            if (case_.days > 1 && i % (touches / screensADay + 1) == 1) goElsewhere();
            // More than 12 touches in a row away from the first screen, or without anything to
            // touch, send the player back to it.
            if (strayed_ > 12) go();
            if (disturbed_ && i % 5 == 0) disturb(i / 5);
            if (i % 50 == 1) awaitClock();
            touch();
        }
        // A disturbance that has not yet struck is dropped here, so that it cannot hit the checks
        // that follow.
        servers_.setRequestHandler(nullptr);
        if (outside_) comeAgain(case_.account);
        leave();
    }

    static constexpr const char* newcomer = "aqing";
    static constexpr double soundAfter = 30;  // Seconds after which the effects of a disturbance must be over.
    static constexpr double shortlyBeforeMidnight = 1'400'083'155;
    // Excused findings are not in this set, and a finding that is repeated within the visit counts
    // once.
    int found() const { return int(told_.size()); }

private:
    // The riches come last, so with seed 3 they also replace the modest sums of the newcomer.
    void prepare(Account& account) const {
        if (case_.account == newcomer) settleIn(account);
        if (seed_ % 4 == 3) account["gold"] = account["silver"] = 50'000'000;
    }

    // Makes the account four days old.
    static void settleIn(Account& account) {
        account["name"] = "阿青";
        account["new"] = 0;
        account["guide"] = 999999999;
        account["helpStoryStep"] = Json::parse("[16, 1606, 160601]");
        // Three days before today makes today the fourth day, in line with `daysPlayed` below. The
        // value is in milliseconds, and the cast comes before the multiplication to keep it in
        // whole numbers.
        account["createTime"] = (long long)(TestGame::date - 3 * 86400) * 1000;
        account["daysPlayed"] = 4;
        account.raiseLevel(24);
        account["gold"] = 600;
        account["silver"] = 150000;
    }

    // Fills the bags with random items to the last slot.
    void fillBags(Account& account) {
        // Items are drawn from the whole table, and those that belong in another bag are skipped.
        // The limit of 1000 draws for each bag ends the loop even if hardly any item fits, in
        // which case the bag may stay partly empty.
        const Json items = designTable("data_item_item").rows();
        for (const BagKind bag : {BagKind::Equipment, BagKind::Book, BagKind::Prop})
            for (int i = 0; i < 1000 && usedSlots(account.itemsIn(bag)) < account.capacityReply(bag)["places"].toInt();
                 ++i) {
                const Json item = items[std::ptrdiff_t(chance_() % items.listSize())];
                if (bagKindFor(ItemKind(item["type"].toInt())) == bag)
                    account.addRewards(itemRecord(item["type"], item["id"], 1));
            }
    }

    // Keeps the game running frame by frame until the time is over. Waiting in any other way would
    // stop the client, and with it its animations and replies.
    void pass(double seconds) {
        for (const double end = theClock().realSecondsSinceStart() + seconds; theClock().realSecondsSinceStart() < end;)
            if (!app().runFrame()) throw Pilot::Failure("the program was closed");
    }

    // Loses, refuses, damages or delays the next reply, or resizes the window.
    void disturb(int time) {
        // With 40 touches, `time` runs from 1 to 8. Times 4 and 8 resize the window to 768 x 1024
        // and 640 x 960; the others pick a trouble by the remainder of 5, so time 1 cuts a reply
        // and time 5 loses one.
        constexpr const char* troubles[] = {"#lost", "#cut", "#refuse 100005", "#delay 1.5", "#garbage"};
        constexpr std::pair<int, int> windows[] = {{640, 1386}, {768, 1024}, {640, 960}};
        if (time % 4 == 0) return game_.pilot.resizeWindow(windows[time / 4 % 3].first, windows[time / 4 % 3].second);
        const char* const trouble = troubles[std::size_t(time) % std::size(troubles)];
        way_ += fmt::format("({}) ", trouble);
        servers_.setRequestHandler([trouble, over = false](const StandinServers::Request& request) mutable {
            // Strikes one request and then lets all others through. Requests without a module,
            // those of `usr` except `playerInfo`, and `unread` pass unharmed and do not use up the
            // trouble.
            const bool now = !over && !request.module.empty() &&
                             (request.module != "usr" || request.action == "playerInfo") && request.action != "unread";
            over = over || now;
            return now ? std::optional<std::string>(trouble) : std::nullopt;
        });
    }

    // Starts from home unless the player is logged out, and takes the steps of the way. It also
    // forgets the earlier way, so a finding names only the touches since the last arrival.
    void go() {
        strayed_ = 0;
        way_.clear();
        if (!isHome() && !isLoggedOut()) navigator().openNewScreen(ScreenId::HomeScreen), pass(1);
        for (const std::string& step : case_.target.way) {
            try {
                game_.pilot.runCommand(step);
            } catch (const Pilot::Failure&) {
                // The first step that fails is noted, and the next one is still tried; a second
                // failure ends the way. The note names the first of them.
                if (!way_.empty()) break;
                way_ = "(no further than " + step + ") ";
            }
        }
        pass(1);
        // Later checks take the screen reached here as the one under test, even if the way ended
        // early.
        begins_ = navigator().currentScreenId();
        outside_ = isLoggedOut();
    }

    void goElsewhere() {
        // The list is made once and shared by all visits of the program.
        static const std::vector<Target> all = targets();
        if (isLoggedOut()) comeAgain(case_.account);
        case_.target = all[chance_() % all.size()];
        go();
    }

    std::map<std::string, std::string> record() {
        std::map<std::string, std::string> all;
        servers_.withAccount([&](Account& account) { all = recordOf(account); }, case_.account);
        return all;
    }

    // Reports a finding unless the table excuses it or this visit has already told the same rule
    // and cause. `more` does not take part in that comparison, so changing amounts do not produce
    // new lines.
    void tell(const std::string& rule, const std::string& cause, const std::string& more = {}) {
        const auto excused = [&](const Excuse& one) { return one.rule == rule && cause.starts_with(one.cause); };
        if (std::ranges::any_of(excuses, excused) || !told_.insert(rule + cause).second) return;
        const std::string picture =
            fmt::format("shots/audit/{}-{}-{}.png", case_.account, case_.target.name, told_.size());
        app().saveScreenshot(picture);
        // The closing quote belongs to this text, because the day must stand outside the test
        // filter: "ONLY='*yunzhong_heroes': " for one day, but "ONLY='*yunzhong_weeks': day 3,
        // heroes: " for weeks.
        const std::string where =
            case_.days > 1 ? fmt::format("weeks': day {}, {}", day_, case_.target.name) : case_.target.name + "'";
        std::string line = fmt::format("{}\t{}\t{}\t{}\tSEED={} ONLY='*{}_{}: {}", picture, rule, cause, more, seed_,
                                       case_.account, where, way_);
        // A line break from a text on the screen would split the finding into two lines.
        std::ranges::replace(line, '\n', ' ');
        std::cout << line << std::endl;
    }

    // Chooses the control that was tried least. Exits come last.
    Node* choose(Sight& sight) {
        constexpr std::string_view out[] = {"closeBtn",     "backBtn",   "returnBtn",   "close_btn", "shopBtn",
                                            "mainSceneBtn", "battleBtn", "activityBtn", "bagBtn",    "formSettingBtn"};
        Node* best = nullptr;
        double least = 1e9;
        for (const WeakRef<Node>& taker : sight.takers) {
            const auto* control = dynamic_cast<const Control*>(taker.get());
            if (control && !control->isEnabledAndUnblocked()) continue;
            const std::string name = nameOf(*taker);
            const bool leads = std::ranges::find(out, name) != std::end(out);
            // The lowest sum wins. An untried control scores less than 1.5, an untried exit at
            // least 1.5 and anything else that takes touches at least 2, so untried controls come
            // first. The random part mixes the order among those that are close. Controls of the
            // same name share their count, also across screens.
            const double later = leads ? 1.5 : control ? 0 : 2;
            const double tried = tried_[name] + later + std::uniform_real_distribution<double>(0, 1.5)(chance_);
            if (tried < least) least = tried, best = taker.get();
        }
        return best;
    }

    // Waits until countdowns end that do so within minutes.
    void awaitClock() {
        constexpr double patience = 300;
        double least = patience;
        for (const auto& [node, look] : Sight().looks) {
            int hours = 0, minutes = 0, seconds = 0;
            const std::size_t at = look.words.find(':');
            if (at == look.words.npos || at < 2) continue;
            if (std::sscanf(look.words.c_str() + at - 2, "%2d:%2d:%2d", &hours, &minutes, &seconds) == 3)
                least = std::min(least, hours * 3600. + minutes * 60 + seconds);
        }
        if (least == patience) return;
        way_ += fmt::format("(waits {} s) ", least);
        // The 12 seconds beyond the end are longer than the 5 that a countdown may stand at zero
        // in an undisturbed visit, so one that gets stuck is noticed here.
        for (double waited = 0; waited < least + 12; waited += 3) pass(3), judgeClocks(Sight());
        judgeBooks(servers_.receivedRequests().size());
    }

    // Presses one control and compares the time before with the time after. Two looks before the
    // press show what moves by itself, so that such movement is not taken for an answer. Three
    // looks after it catch a brief reaction as well as a lasting one. The record and the number of
    // requests are taken before the press, since all that comes later counts as its effect.
    void touch() {
        const Sight first;
        pass(0.25);
        Sight sight;
        Node* const chosen = scenes().isScreenInputBlocked() ? nullptr : choose(sight);
        if (!chosen) {
            game_.pilot.pressBack();
            pass(1);
            // The count starts anew as soon as something can be touched, so only a long blockade
            // without a break is reported.
            if (scenes().isScreenInputBlocked() && ++covered_ > 30)
                tell("standstill", "covered", "the screen takes no touches");
            ++strayed_;
            return;
        }
        covered_ = 0;
        // The name is copied now because the press may destroy the control; for the same reason
        // the control itself is held by a weak reference.
        const std::string name = nameOf(*chosen);
        ++tried_[name];
        way_ += name + " ";
        if (way_.size() > 300) way_.erase(0, way_.size() - 300);
        const auto before = record();
        const std::size_t asked = servers_.receivedRequests().size();
        const auto* button = dynamic_cast<const Button*>(chosen);
        // A button called "tap" may be a mere picture.
        const bool promises = button && !button->isSelected() && button->name() != "tap";

        const ScenePoint at = chosen->sceneCenter();
        const WeakRef<Node> pressed(chosen);
        scenes().dispatchTouch(Touch::Phase::Began, at);
        pass(0.04);
        scenes().dispatchTouch(Touch::Phase::Ended, at);
        pass(0.1);
        // The pressed control is left out, since a button that merely shows that it is pressed has
        // not answered.
        const bool answersAtOnce = !rests(first, sight, Sight(), pressed.get());  // A repeated message only pulses.
        pass(0.25);
        const Sight soon;
        pass(0.6);
        const Sight after;
        // A field that waits for text gets a number, so that later touches can confirm an input.
        if (scenes().focusedNode()) scenes().dispatchTextInput("5"), pass(0.1);
        if (isLoggedOut() && !outside_) return;
        strayed_ = navigator().currentScreenId() == begins_ ? 0 : strayed_ + 1;
        judgeClocks(after);
        if (disturbed_) return;  // Disturbed visits are judged at their end.

        judgeAnswers(asked, sight, after);
        judgeMoney(AccountChange(before, record()), sight, name);
        // A button is dead only if it sent no request and the screen looked unchanged at each of
        // the three moments.
        if (promises && servers_.receivedRequests().size() == asked && !answersAtOnce && rests(first, sight, soon) &&
            rests(first, sight, after))
            tell("dead button", fmt::format("{} in state {}", name, int(begins_)));
        if (outside_) return;  // Another account may have logged in.
        judgeBooks(asked);
        // Opening the screen again takes time and leaves the current page, so this is done after
        // about one in three touches that sent a request.
        if (servers_.receivedRequests().size() > asked && std::uniform_int_distribution(1, 3)(chance_) == 1)
            judgeScreen();
    }

    // Goes through the requests since the touch. A refusal is reported with the words that are new
    // on the screen, which show what the player was told about it.
    void judgeAnswers(std::size_t asked, const Sight& before, const Sight& after) {
        const auto requests = servers_.receivedRequests();
        for (std::size_t i = asked; i < requests.size(); ++i) {
            const auto& one = requests[i];
            const std::string request = one.module + "." + one.action;
            if (!one.isAnswered) tell("no answer", request);
            if (one.refusal.empty()) continue;
            std::string said;
            for (const auto& [node, look] : after.looks)
                if (!look.words.empty() && !before.looks.contains(node)) said += look.words + " ";
            tell("refused", request + " " + one.refusal, said.substr(0, 200));
        }
    }

    // Prices and names must have stood on the screen before the touch; a message afterwards comes
    // too late. Any gain at all counts as something received, whatever it is worth.
    void judgeMoney(const AccountChange& change, const Sight& before, const std::string& name) {
        for (const auto& [money, fell] : change.paid) {
            const std::string what = fmt::format("{} by {}", money, name);
            if (!before.tells(fell) && !before.tellsMore(fell)) tell("no price", what, std::to_string(fell));
            if (!change.hasGains) tell("paid for nothing", what, std::to_string(fell));
        }
        for (const Item& thing : change.used)
            if (!before.tells(thing))
                tell("not named", fmt::format("kind {} by {}", int(thing.kind), name), thing.name());
        // Without this condition on money, a touch that took both money and items for nothing
        // would be told twice.
        if (change.paid.empty() && !change.used.empty() && !change.hasGains) tell("lost for nothing", name);
    }

    // Returns whether all that stood still before looks the same, and nothing is new.
    static bool rests(const Sight& first, const Sight& before, const Sight& after, const Node* except = nullptr) {
        for (const auto& [node, look] : after.looks) {
            if (except && node->isSelfOrDescendantOf(*except)) continue;
            // Only what looked the same in both earlier looks can break the rest. A number that
            // was already running may go on, and a node that appeared between those two looks may
            // still change.
            const auto then = before.looks.find(node), earlier = first.looks.find(node);
            if (then == before.looks.end()) return false;
            if (earlier != first.looks.end() && earlier->second == then->second && look != then->second) return false;
        }
        // No node is new at this point, so an equal number means that none has vanished either.
        return after.looks.size() == before.looks.size();
    }

    // Compares the client with the servers once no request is under way, as a reply that is still
    // to come may settle the difference. Requests from index `asked` on are named as the possible
    // cause; passing the current number names none.
    void judgeBooks(std::size_t asked) {
        if (httpClient().hasPendingRequests()) return;
        std::map<std::string, std::string> now;
        servers_.withAccount([&](Account& account) { now = differences(account); }, case_.account);
        std::string sent;
        const auto requests = servers_.receivedRequests();
        for (std::size_t i = asked; i < requests.size(); ++i)
            sent += requests[i].module + "." + requests[i].action + " ";
        // Only differences that were not there at the last comparison are told, so the requests
        // named with one lie between the two.
        for (const auto& [what, how] : now)
            if (!differed_.contains(what)) tell("books", what, how + " after " + sent);
        differed_ = std::move(now);
    }

    // Players on this machine must be told the same about each other.
    void judgeOthers() {
        Differences all;
        servers_.withAccount(
            [&](Account& account) {
                for (const char* other : {"yunzhong", "gaoshan", newcomer})
                    if (other != account.name) all.merge(contradictions(account, account.accounts().account(other)));
            },
            case_.account);
        for (const auto& [what, how] : all) tell("contradiction", what, how);
    }

    // Remembers since when each countdown has stood at zero, and reports those that stay there too
    // long. It must be called repeatedly, because one call alone only starts the measurement.
    void judgeClocks(const Sight& sight) {
        std::map<const Node*, double> zeros;
        for (const auto& [node, look] : sight.looks) {
            // The space before "00:00" matters: "Ends in 00:00" is over, but "12:00:00" still has
            // twelve hours to go.
            if (look.words.find("00:00:00") == look.words.npos && look.words != "00:00" &&
                !look.words.ends_with(" 00:00"))
                continue;
            // A countdown counts as covered if the front node at its centre neither contains it
            // nor lies within its parent.
            const auto over = scenes().touchableNodesAt(node->sceneCenter());  // Covered countdowns stand still.
            if (!over.empty() && !node->isSelfOrDescendantOf(*over.front()) &&
                !over.front()->isSelfOrDescendantOf(*node->parent()))
                continue;
            const auto since = zeros_.find(node);
            zeros[node] = since == zeros_.end() ? theClock().realSecondsSinceStart() : since->second;
            if (theClock().realSecondsSinceStart() - zeros[node] > (disturbed_ ? soundAfter : 5))
                tell("standstill", nameOf(*node) + " " + look.words);
        }
        // Countdowns that have moved on or vanished are forgotten here, so their time starts anew
        // if they return to zero.
        zeros_ = std::move(zeros);
    }

    using Texts = Sight::Texts;

    // Looks twice and keeps the texts that rest in between, since running ones would differ in
    // every comparison. The prefix keeps places on two screens apart.
    Texts readable(const std::string& screen) {
        const Sight first;
        pass(0.3);
        Texts all;
        for (const auto& [place, text] : Sight().restingSince(first)) all[screen + place] = text;
        return all;
    }
    Texts shownAtHome() {
        if (isLoggedOut()) comeAgain(case_.account);
        if (!isHome()) navigator().openNewScreen(ScreenId::HomeScreen), pass(1);  // This presses no control.
        getHome(game_.pilot, 60);
        pass(3);  // Requests in the background need time.
        return readable("home/");
    }
    Texts shownThere() {  // The way there may cost or give something.
        go();
        // If the way failed, the texts would be those of some other screen, so none are returned.
        return way_.empty() ? readable("there/") : Texts();
    }

    // `kept` is what the player had before, while the other two were read from newly opened
    // screens. The result "no mark" becomes a rule of its own, to which its own excuses apply.
    void tellOutdated(const std::string& rule, const Texts& kept, const Texts& fresh, const Texts& again) {
        for (const auto& [where, how] : outdated(kept, fresh, again))
            tell(how == "no mark" ? how : rule, fmt::format("{} in {}", where, int(begins_)), how);
    }

    // A screen must show what it would show if it were opened now.
    void judgeScreen() {
        const ScreenId state = navigator().currentScreenId();
        const auto& all = scenes().topScene()->children();
        const auto popup = [](const auto& child) { return dynamic_cast<const Popup*>(child.get()) != nullptr; };
        if (scenes().sceneCount() > 1 || scenes().isScreenInputBlocked() || std::ranges::any_of(all, popup)) return;
        if (state != begins_ || game_.pilot.isVisible("speedBtn")) return;  // A battle would begin anew.
        if (Sight().takers.size() < 2) return;                              // A wheel is turning.
        const auto* const screen = dynamic_cast<const BaseScene*>(scenes().topScene());
        // The spot is read when the lambda is made, as the first opening replaces the screen that
        // knows it.
        const auto open = [&, spot = screen ? screen->locationInScreen() : Json()] {
            navigator().openNewScreen(state, spot);
            pass(1);
            return readable("");
        };
        // The order matters: the old texts must be read before `open` replaces the screen.
        const Texts kept = readable(""), fresh = open();
        const auto isOther = [&](const auto& one) { return one.second.empty() && !kept.contains(one.first); };
        if (kept == fresh || std::ranges::any_of(fresh, isOther)) return;  // The new screen shows another page.
        tellOutdated("outdated screen", kept, fresh, open());
    }

    // Ends any disturbance first, since a lost reply could make the new login fail. Callers must
    // set `case_.account` to the same account, because the checks read the servers by that name.
    void comeAgain(const std::string& account) {
        servers_.setRequestHandler(nullptr);
        logOut();
        pass(1);
        if (game_.pilot.isVisible("answer3")) game_.pilot.tap("answer3");  // The last error message is still open.
        playToHomeScreen(game_.pilot, account);
        pass(1);
    }

    // Goes home, and checks that a new login shows the same.
    void leave() {
        if (!getHome(game_.pilot))
            return tell("standstill", "home is unreachable", game_.pilot.screenDescription().substr(0, 300));
        if (isLoggedOut()) return;
        // Seven waits of 5 seconds exceed the time after which a disturbance must be over, so what
        // is still wrong afterwards counts.
        for (double waited = 0; waited < soundAfter + 5; waited += 5) pass(5), judgeClocks(Sight());
        if (player().hasOutdatedStats()) tell("books", "outdated player data is not requested");
        if (disturbed_) {
            judgeBooks(servers_.receivedRequests().size());
            // Another player logs in between, which shows whether data of one account stays in the
            // client for the next. `case_.account` changes along with it, so that the books of the
            // right account are compared.
            const std::string own = std::exchange(case_.account, case_.account == "gaoshan" ? "yunzhong" : "gaoshan");
            comeAgain(case_.account);
            judgeBooks(servers_.receivedRequests().size());
            comeAgain(case_.account = own);
            judgeBooks(servers_.receivedRequests().size());
        }
        judgeOthers();
        // All texts are read before the new login, which loads the data afresh. What differs
        // afterwards was outdated in the client or has changed meanwhile, and the third login
        // helps to tell these apart.
        const Texts keptThere = shownThere(), keptHome = shownAtHome();
        comeAgain(case_.account);
        const Texts freshHome = shownAtHome(), freshThere = shownThere();
        if (keptHome == freshHome && keptThere == freshThere) return;
        comeAgain(case_.account);
        const Texts againHome = shownAtHome(), againThere = shownThere();
        tellOutdated("old news", keptHome, freshHome, againHome);
        tellOutdated("old news", keptThere, freshThere, againThere);
    }

    // The servers belong to the test and keep the accounts from one visit to the next.
    StandinServers& servers_;
    Case case_;
    unsigned seed_;
    int day_;
    bool disturbed_;  // This is true for even seeds.
    TestGame game_;
    std::mt19937 chance_;
    // Touches by the name of the control, kept for the whole visit.
    std::map<std::string, int> tried_;
    // Rule and cause of each finding, joined. Its size also numbers the pictures.
    std::set<std::string> told_;
    // The differences found by the last comparison of the books.
    std::map<std::string, std::string> differed_;
    // The time at which each countdown was first seen at zero. The nodes serve as keys only and
    // are not accessed through this map, as they may be gone.
    std::map<const Node*, double> zeros_;
    // The steps since the last arrival, limited to about the last 300 bytes. Right after `go`, any
    // content means that a step failed.
    std::string way_;
    ScreenId begins_{};
    bool outside_ = false;  // The way leads to a screen before the login.
    // Touches in a row away from the first screen, and attempts in a row while the screen was
    // blocked.
    int strayed_ = 0, covered_ = 0;
};

constexpr const char* accounts[] = {"yunzhong", "gaoshan", Visit::newcomer};

std::vector<Case> cases() {
    std::vector<Case> all;
    for (const char* account : accounts)
        for (const Target& target : targets()) all.push_back({target, account});
    // The target "weeks" has no way of its own, so such a visit starts at home and picks its first
    // screen at the first touch.
    for (const char* account : accounts) all.push_back({{.name = "weeks"}, account, 21});
    return all;
}

// Reads a number from the environment. A value that is not a number gives 0, not the default; SEED
// would then be even and disturb the visit.
int wished(const char* name, int otherwise) {
    const char* const told = std::getenv(name);
    return told ? std::atoi(told) : otherwise;
}

// A selection that is quick enough for every day.
std::vector<Case> fewCases() {
    // Ten screens for two of the accounts. The long cases drop out as well, because "weeks" is not
    // in this list.
    constexpr std::string_view few[] = {"home",       "heroes", "hero_feeding", "pets",      "lineup_pet",
                                        "recruiting", "signin", "level_gift",   "draw_fish", "escort"};
    std::vector<Case> all = cases();
    std::erase_if(all, [&](const Case& one) {
        return one.account == "gaoshan" || std::ranges::find(few, one.target.name) == std::end(few);
    });
    return all;
}

class Audit : public testing::TestWithParam<Case> {};
class AuditedWay : public testing::TestWithParam<Target> {};

// These names are what the ONLY filter of a printed finding refers to, such as "yunzhong_heroes".
std::string nameOfCase(const testing::TestParamInfo<Case>& one) {
    return one.param.account + "_" + one.param.target.name;
}

}  // namespace

TEST_P(Audit, ScreenKeepsAllRulesDuringRandomPlay) {
    const auto seed = unsigned(wished("SEED", 1));
    // The servers are made once for all days, as the account has to carry its state from one visit
    // to the next.
    StandinServers servers("standin", "assets", Visit::begin(GetParam(), seed));
    int found = 0;
    for (int day = 0; day < GetParam().days; ++day) {
        // The visit stands outside the `try` block, so that its findings are still counted after a
        // failure has ended the play. Such a failure is printed but is not itself a finding, and
        // the next day goes on.
        Visit visit(servers, GetParam(), seed, day);
        try {
            visit.play(wished("TOUCHES", 40));
        } catch (const Pilot::Failure& failure) {
            std::cout << "ended: " << std::string(failure.what()).substr(0, 300) << std::endl;
        }
        found += visit.found();
    }
    EXPECT_EQ(found, 0);
}

// Passes with the first account that completes the way. Seed 1 means no disturbance and no extra
// riches, and new servers for each attempt keep one account's steps from helping the next.
TEST_P(AuditedWay, ScreenCanBeReachedByAnAccount) {
    std::string stuck;
    for (const char* account : accounts) {
        const Case where{GetParam(), account};
        StandinServers servers("standin", "assets", Visit::begin(where, 1));
        const std::string at = Visit(servers, where, 1).stuckAt();
        if (at.empty()) return;
        stuck += fmt::format("{} {}", account, at);
    }
    std::cout << fmt::format("\tno way\t{}\t{}\ttests/attack.txt", GetParam().name, stuck) << std::endl;
    FAIL();
}

// GoogleTest skips names that begin with DISABLED_ unless it is told to run them too, so these
// long suites need an explicit request, while "Briefly" runs with the ordinary tests.
INSTANTIATE_TEST_SUITE_P(DISABLED_Everywhere, AuditedWay, testing::ValuesIn(targets()),
                         [](const testing::TestParamInfo<Target>& one) { return one.param.name; });
INSTANTIATE_TEST_SUITE_P(DISABLED_Everywhere, Audit, testing::ValuesIn(cases()), nameOfCase);
INSTANTIATE_TEST_SUITE_P(Briefly, Audit, testing::ValuesIn(fewCases()), nameOfCase);
