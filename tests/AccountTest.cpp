/*
 * Runs the servers inside the test process, sends them requests over HTTP as a client would, and
 * checks the replies, the accounts and the save files. The fixture keeps the save file in a
 * temporary folder; `ask` sends one request and waits for its reply, while withAccount reaches
 * into an account directly. A restart comes in two kinds: setting `servers` to null ends the old
 * servers, which save at exit, whereas moving them into a local variable keeps them alive, so that
 * the next start finds just what was saved before. Tests about dates pass a time to `start` or
 * call setMachineDate.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <numeric>
#include <regex>

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/HttpClient.h"
#include "standin/Account.h"
#include "standin/BattleSetup.h"
#include "standin/Books.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/MonthCard.h"
#include "standin/Payments.h"
#include "standin/StandinServers.h"
#include "tests/TemporaryFolder.h"

// Tests the accounts that the stand-in servers keep.
class AccountTest : public testing::Test {
protected:
    // The members declared at the end of the class are already built when this body runs, and
    // googletest makes a new fixture for each test, so each test begins with a new folder.
    AccountTest() { start(); }

    // make_unique builds the new servers before the assignment destroys the old ones. Tests that
    // need the old ones gone first, such as those that edit the save file, set `servers` to null
    // themselves.
    void start(double now = 0) {
        servers = std::make_unique<StandinServers>("standin", "assets", now);
        servers->loadAndKeepAccounts(folder / "accounts.json");
    }
    // The servers must end first, because they save at exit and would write the files again. The
    // backup goes as well, so that nothing of an earlier case comes back. Removing a file that
    // does not exist is no error.
    void forget() {
        servers = nullptr;
        for (const char* old : {"accounts.json", "accounts.json.before"}) std::filesystem::remove(folder / old);
    }
    // Sends a request such as "packet.use", {{"id", 4007}}.
    Json ask(const std::string& request, std::vector<Json::Entry> values = {}, const char* account = "yunzhong") {
        // The part before the point becomes "m" and the rest becomes "a": "packet.use" gives
        // "packet" and "use".
        const std::size_t point = request.find('.');
        values.insert(values.end(),
                      {{"m", request.substr(0, point)}, {"a", request.substr(point + 1)}, {"acc", account}});
        std::string reply;
        // The callback writes to `reply` by reference, so the loop below has to finish all
        // requests before this function returns.
        const auto ticket = httpClient().send(
            {.url = servers->url() + "/game",
             .postBody = Json::object({{"Body", Json::object(values)}}).toJson(),
             .totalTimeoutSeconds = 600},  // Months without a visit take long to simulate on a busy PC.
            [&](const HttpReply& got) {
                // A request that does not complete leaves `reply` empty, and a body that cannot be
                // decompressed becomes "?". Neither is JSON, so a caller can recognise both with
                // isWellFormed().
                EXPECT_NE(got.outcome, HttpReply::Outcome::TimedOut) << request;
                if (got.outcome == HttpReply::Outcome::Completed) reply = zlibDecompress(got.body).value_or("?");
            });
        while (httpClient().hasPendingRequests()) httpClient().poll(0.1);
        return Json::parse(reply);
    }
    // Returns the remaining seconds until the online gift after a login at `date`.
    long long comeBack(double date) {
        start(date);
        ask("usr.login");
        return ask("gift.onLineCheck")["3"].toLong();
    }
    // Reads the account directly and sends no request, so that counting is not itself an action of
    // the player.
    long long count(int item) {
        long long held = 0;
        servers->withAccount([&](Account& account) { held = account.itemCount(item); });
        return held;
    }

    // The order of these members matters. `run` uses the folder, and as members are destroyed in
    // reverse, the servers go first and can still save into a folder that exists.
    const TemporaryFolder folder;
    const Context run{LaunchOptions{.dataFolder = folder, .isOffscreen = true}};
    std::unique_ptr<StandinServers> servers;
};

// Otherwise the first upgrade would change or weaken the item.
TEST_F(AccountTest, PresetBooksAndSpiritsHaveTheValuesOfTheirLevel) {
    Accounts players("standin/accounts");
    for (const char* name : {"yunzhong", "gaoshan", "suifeng"}) {
        Account& account = players.account(name);
        // With an empty bag the loop over the spirits would check nothing and the test would pass.
        ASSERT_GT(account.itemsIn(BagKind::Spirit).listSize(), 0u);
        for (const Json& book : account.itemsIn(BagKind::Book))
            EXPECT_EQ(book["baseRate"].toJson(), Json(bookRates(book)).toJson()) << name << ' ' << book;
        for (const Json& spirit : account.itemsIn(BagKind::Spirit)) {
            const Json row = designTable("data_item_item").find(spirit["resId"]);
            // Index i must mean the same property in the item and in its row. A base of 100 with
            // an addition of 12 must be 160 at level 5.
            for (int i = 0; i < int(row["arr_nature"].listSize()); ++i)
                EXPECT_EQ(spirit["props"][i]["val"].toInt(),
                          row["arr_value"][i].toInt() + row["arr_addition"][i].toInt() * spirit["level"].toInt())
                    << name << ' ' << spirit;
        }
    }
}

// Power that lies in few heroes is harder to beat than it looks.
TEST_F(AccountTest, PresetLineUpsHaveLessThanHalfTheirPowerInTwoHeroes) {
    Accounts players("standin/accounts");
    for (const char* name : {"yunzhong", "gaoshan", "suifeng", "tiewuhen"}) {
        std::vector<long long> powers;
        // Fighters without a positive hero id are left out, so that the number below counts
        // heroes.
        for (const BattleFighter& one : lineUpFighters(players.account(name)))
            if (one.heroId > 0) powers.push_back(one.values.power());
        // This must be an ASSERT: it stops the test before the two strongest are read from a list
        // that may be too short.
        ASSERT_EQ(powers.size(), 6u) << name;
        std::ranges::sort(powers, std::greater());
        // The start value 0ll makes the sum a long long; with a plain 0 it would be cut to int at
        // each step. The half is rounded down, so with a sum of 101 the two may have at most 49.
        EXPECT_LT(powers[0] + powers[1], std::accumulate(powers.begin(), powers.end(), 0ll) / 2) << name;
    }
}

// Makes changes of several kinds, restarts from what was saved after the last request, and
// compares both the single values and the whole record.
TEST_F(AccountTest, ChangesSurviveARestart) {
    const int stamina = ask("usr.playerInfo")["1"]["physVal"][0].toInt();
    // Each piece gives 25 stamina, so three give the 75 that the restarted servers must still
    // know. The preset account holds 99 pieces, which leaves 96.
    EXPECT_EQ(ask("packet.use", {{"id", 4007}, {"num", 3}})["2"][0]["n"].toInt(), 75);
    const Json opened = ask("packet.use", {{"id", 4002}, {"num", 1}});
    ask("packet.use", {{"id", 4204}, {"num", 1}, {"name", 2021}});
    const long long silver = ask("packet.sell", {{"ids", "162"}})["2"].toLong();
    Json before;
    // This change comes from no request, and the record is taken right after it. The next request
    // must not lose it.
    servers->withAccount([&](Account& account) {
        account.pay("soul", 5);
        before = account.record();
    });
    const long long gold = ask("packet.extend", {{"type", 7}})["3"].toLong();

    const auto killed = std::move(servers);  // The old servers live on, so they do not save at exit.
    start();
    EXPECT_EQ(ask("usr.playerInfo")["1"]["physVal"][0].toInt(), stamina + 75);
    EXPECT_EQ(count(4007), 96);
    EXPECT_EQ(count(4003), 1) << "One of two keys must be left.";
    EXPECT_EQ(count(162), 0);
    EXPECT_EQ(ask("packet.list", {{"t", 7}})["3"].toInt(), 90);
    const Json books = ask("packet.list", {{"t", "4"}})["1"];
    EXPECT_EQ(books[std::ptrdiff_t(books.listSize()) - 1]["resId"].toInt(), 2021)
        << "The last book must be the one from the box.";
    const Json role = ask("usr.login")["1"];
    // Selling must have brought silver compared with the amount reported after the chest was
    // opened.
    EXPECT_GT(silver, opened["4"].toLong());
    EXPECT_EQ(role["gold"].toLong(), gold);
    EXPECT_EQ(role["silver"].toLong(), silver);
    servers->withAccount([&](Account& account) {
        // Gold and the room of the bag changed after `before` was taken, because the bag was
        // extended later; both are checked on their own above. The other names skipped here are
        // not expected to stay equal over a restart.
        for (const auto& [key, value] : before.entries()) {
            const std::string name = key.toString();
            if (name == "gold" || name == "room7" || name == "servers" || name == "seen" || name.ends_with("At"))
                continue;
            EXPECT_EQ(account.record()[name].toJson(), value.toJson()) << name;
        }
    });
}

TEST_F(AccountTest, OnlineTimeCountsUntilTheGameIsClosed) {
    constexpr double now = 1'400'040'000;
    // The first session lasts 100 seconds, which shorten the wait. The second runs from 4000 to
    // 8000 without a sign of life and must shorten it no further, so the result stays at whole -
    // 100.
    const long long whole = comeBack(now);
    servers->endPlayerSession(now + 100);
    EXPECT_EQ(comeBack(now + 4000), whole - 100);
    servers->endPlayerSession(now + 8000);  // The machine was asleep, so no heartbeat came.
    EXPECT_EQ(comeBack(now + 9000), whole - 100);
}

// Even short absences must not count.
TEST_F(AccountTest, AbsenceDoesNotCountAsOnlineTime) {
    constexpr double now = 1'400'040'000;
    // Fetches what the game asks for on its title screen, with its date in the "Now" header. The
    // reply does not matter here, just that the servers see the request.
    const auto title = [&](double date) {
        const auto ticket =
            httpClient().send({.url = servers->url() + "/version.php", .headers = {{"Now", fmt::format("{}", date)}}},
                              [](const auto&) {});
        while (httpClient().hasPendingRequests()) httpClient().poll(0.1);
    };
    const long long whole = comeBack(now);
    servers->endPlayerSession(now + 50);
    EXPECT_EQ(comeBack(now + 290), whole - 50) << "The time while the game was closed must not count.";
    // This request ends the session that began at 290, after 50 seconds. With the 50 of the first
    // session that makes 100; the time from 340 to 500 adds nothing.
    title(now + 340);
    title(now + 400);  // The player tries again.
    servers->endPlayerSession(now + 500);
    EXPECT_EQ(comeBack(now + 600), whole - 100) << "The time on the title screen must not count.";
}

TEST_F(AccountTest, ADamagedSaveFileIsSetAsideAndReplacedByItsBackup) {
    const std::string file = folder / "accounts.json";
    // Stops the servers before it touches the file, as their save at exit would undo the damage.
    // `text` keeps the damaged content, which must turn up unchanged in the .broken file after the
    // start.
    const auto damage = [&](const std::function<void(std::string&)>& how) {
        servers = nullptr;
        std::string text = Files::readFileAt(file).value_or("");
        how(text);
        // The stream is a temporary, so it is closed at the end of this statement and the file is
        // complete before the servers read it.
        std::ofstream(file) << text;
        start();
        EXPECT_EQ(Files::readFileAt(file + ".broken"), text);
        // Taking the message also clears it, which the second call shows.
        EXPECT_NE(servers->takeSaveFileProblem(), "") << "The player must be told of the problem.";
        EXPECT_EQ(servers->takeSaveFileProblem(), "") << "The player must be told only once.";
    };
    // An empty file, one without its last or first character, one with a digit of the gold cut
    // out, and one cut in half. The changed number shows that parsing the file is not enough to
    // notice damage.
    const std::function<void(std::string&)> cases[] = {
        [](std::string& text) { text.clear(); },
        [](std::string& text) { text.pop_back(); },
        [](std::string& text) { text.erase(0, 1); },
        [](std::string& text) { text.erase(text.find("\"gold\":") + 7, 1); },  // This is still valid JSON.
        [](std::string& text) { text.resize(text.size() / 2); },
    };
    // The backup is one action behind. Two uses bring 99 down to 97, the backup still has 98, and
    // that is what `left` becomes; the next case goes from 98 to 96 and returns to 97.
    for (int left = 99; const auto& how : cases) {
        for (int i = 0; i < 2; ++i) ask("packet.use", {{"id", 4007}, {"num", 1}});
        damage(how);
        EXPECT_EQ(count(4007), left -= 1) << "Only the last action may be lost.";
    }
    // The request between the two removals may lead to a new backup, so the backup is removed once
    // more.
    std::filesystem::remove(file + ".before");
    ask("usr.playerInfo");
    std::filesystem::remove(file + ".before");
    damage([](std::string& text) { text.clear(); });
    EXPECT_EQ(count(4007), 99) << "Without a backup the account must begin anew.";

    // Two actions again, so that the file has 97 and the backup 98.
    ask("packet.use", {{"id", 4007}, {"num", 1}});
    ask("packet.use", {{"id", 4007}, {"num", 1}});
    std::filesystem::remove(file + ".broken");
    // The folder has another one inside, because an empty folder could simply be removed; a file
    // cannot be renamed onto a folder either.
    std::filesystem::create_directories(file + ".broken/full");
    damage([](std::string& text) { text.clear(); });
    EXPECT_EQ(count(4007), 98) << "A folder in place of the .broken file must not prevent the recovery.";
}

// This happens when the disk fails for a moment, or after a start with another user's rights.
TEST_F(AccountTest, AnUnreadableSaveFileIsLeftUntouched) {
    const std::string file = folder / "accounts.json";
    ask("packet.use", {{"id", 4007}, {"num", 1}});
    ask("packet.use", {{"id", 4007}, {"num", 1}});
    servers = nullptr;
    // Taken after the servers have ended, so that their last save is included.
    const auto before = Files::readFileAt(file + ".before");
    std::filesystem::rename(file, folder / "meanwhile");
    // The link points to itself, so each attempt to open it fails although something of that name
    // exists. Unlike file permissions, this also works when the tests run as root.
    std::filesystem::create_symlink("accounts.json", file);
    // `start` is not used here because it drops the error that loadAndKeepAccounts returns.
    servers = std::make_unique<StandinServers>();
    EXPECT_EQ(servers->loadAndKeepAccounts(file), std::errc::too_many_symbolic_link_levels);
    // The servers must still answer, but neither this request nor their end may write over the
    // file or its backup.
    ask("packet.use", {{"id", 4007}, {"num", 1}});
    servers = nullptr;
    // A save would have put an ordinary file in place of the link.
    EXPECT_TRUE(std::filesystem::is_symlink(file));
    EXPECT_EQ(Files::readFileAt(file + ".before"), before);
    std::filesystem::rename(folder / "meanwhile", file);
    start();
    // The two uses before the trouble count, the third does not: 99 - 2.
    EXPECT_EQ(count(4007), 97);
}

TEST_F(AccountTest, ChangesThatCannotBeSavedAreSavedLater) {
    // A folder of this name keeps the servers from writing their new save file, while the existing
    // one stays readable.
    const std::string inTheWay = folder / "accounts.json.part";
    ask("packet.use", {{"id", 4007}, {"num", 1}});
    EXPECT_EQ(servers->reasonNotSaved(), "");
    std::filesystem::create_directory(inTheWay);
    // The second round shows that the problem is still reported when it goes on, not just at its
    // first occurrence.
    for (int times = 0; times < 2; ++times) {
        ask("packet.use", {{"id", 4007}, {"num", 1}});
        EXPECT_NE(servers->reasonNotSaved(), "");
    }
    std::filesystem::remove(inTheWay);
    // A request that merely reads must be enough to save what is still waiting.
    ask("usr.playerInfo");
    EXPECT_EQ(servers->reasonNotSaved(), "");
    // The old servers stay alive here, so the count below can only come from the save made by that
    // last request: 99 - 1 - 2.
    const auto killed = std::move(servers);
    start();
    EXPECT_EQ(count(4007), 96);
}

TEST_F(AccountTest, ADeletedSaveFolderIsRecreatedWithAllAccounts) {
    const std::string file = folder / "data/accounts.json";
    // Makes the running servers use a file in a folder that does not exist yet.
    servers->loadAndKeepAccounts(file);
    ask("packet.use", {{"id", 4007}, {"num", 1}});
    ask("packet.use", {{"id", 4007}, {"num", 2}}, "gaoshan");
    std::filesystem::remove_all(folder / "data");
    // A request of a third account causes the save. It must write all accounts, not just the one
    // that asked, as the files of the others are gone.
    ask("usr.heart", {}, "xin");
    const auto killed = std::move(servers);
    servers = std::make_unique<StandinServers>();
    servers->loadAndKeepAccounts(file);
    EXPECT_EQ(count(4007), 98);
}

// The clock is wrong during a short session: back by hours over midnight, by weeks, at the epoch, years ahead, or in
// another time zone. Then it is right again.
TEST_F(AccountTest, ATemporarilyWrongClockBlocksNothingAndGivesNothingTwice) {
    constexpr double hour = 3600, day = 24 * hour, now = 1'400'000'000 + 5 * hour;  // This is soon after midnight.
    const std::string home = std::getenv("TZ"), abroad = "EST5";
    // The old servers end while the old zone still holds. tzset then makes the C library read TZ
    // again before the new ones start.
    const auto at = [&](double time, const std::string& zone) {
        servers = nullptr;
        setenv("TZ", zone.c_str(), 1);
        tzset();
        start(time);
    };
    // Asks which day is due and signs in for it. The reply has an "err" if this was refused, for
    // example because the day was already signed.
    const auto signIn = [&] { return !ask("gift.signGet", {{"day", ask("gift.signCheck")["1"]}}).has("err"); };
    const auto energy = [&] { return ask("usr.playerInfo")["1"]["resisVal"][0].toInt(); };
    const auto cardDays = [&] {
        long long days = 0;
        servers->withAccount([&](Account& account) { days = remainingMonthCardDays(account); });
        return days;
    };
    const auto prizes = [&] { return ask("gift.cList")["1"].listSize(); };
    // An empty zone stands for the one at home. With `early` above 0, the servers may take the
    // wrong date for a new day, and the checks below allow for that.
    struct Case {
        double wrong;
        std::string zone = "";
        int early = 0;  // Days that may begin too early, each with its reward.
    };
    for (const auto& [wrong, zone, early] :
         {Case{now - 8 * hour}, Case{now, abroad}, Case{now - 15.4 * day, "", 1}, Case{hour, "", 1},
          Case{now + 7300 * day, "", 1}, Case{now + 365 * day, "", 1}, Case{now + 70 * day, "", 1}}) {
        SCOPED_TRACE(wrong);
        forget();
        at(now, home);
        EXPECT_TRUE(signIn());
        std::string order;
        // Sets up what a wrong clock could spoil: a month card, little energy that should refill
        // with time, and an order whose payment arrives late.
        servers->withAccount([&](Account& account) {
            deliverPurchase(account, "1_11");
            account["resisVal"] = 5;
            order = handleAsTransaction(account, "generateOrder.php",
                                        Json::object({{"account", "yunzhong"}, {"payitem", 1}}))["rtnObj"]["orderId"]
                        .toString();
            handleAsTransaction(account, "shopSays", Json::object({{"order", order}, {"outcome", "late"}}));
        });
        const long long card = cardDays();
        const std::size_t won = prizes();
        ask("usr.playerInfo");

        // Two sessions with the wrong clock, an hour apart, since a fault may show only when a
        // wrong date follows another.
        for (int twice = 0; twice < 2; ++twice) {
            at(wrong + twice * hour, zone.empty() ? home : zone);
            EXPECT_GE(energy(), 5);
            EXPECT_GE(cardDays(), card - early);
            // Today's sign-in is already used, so a second must be refused. With `early` above 0
            // the condition ends before signIn is called, which leaves the sign-in of the next day
            // free for the check further down.
            EXPECT_TRUE(early > 0 || !signIn());
            setMachineDate(wrong + twice * hour + 60);
            EXPECT_EQ(ask("iap.status", {{"payId", order}})["result"].toInt(), 2)
                << "The late payment must have arrived.";
        }
        at(now + 2 * hour, home);
        EXPECT_TRUE(early > 0 || !signIn());
        const int before = energy();
        // One hour must bring at least 10 energy, or fill it up to 60: from 5 to 15, but from 55
        // just to 60. A clock that ran ahead must not stop this.
        setMachineDate(now + 3 * hour);
        EXPECT_GE(energy(), std::min(before + 10, 60));
        // The next real day must count as a new one. The card may have lost this day and the early
        // one: of 30 days at least 28 must be left if `early` is 1.
        at(now + day + 2 * hour, home);
        EXPECT_TRUE(signIn());
        EXPECT_GE(cardDays(), card - early - 1);
        EXPECT_GE(prizes(), won);
    }
    setMachineDate(0);
}

// Each visit is some minutes later than that of the day before.
TEST_F(AccountTest, DaysStillPassAfterAClockThatOnceRanAhead) {
    constexpr double day = 24 * 3600, now = 1'400'000'000;
    const auto signsIn = [&](double time) {
        servers = nullptr;
        start(time);
        return !ask("gift.signGet", {{"day", ask("gift.signCheck")["1"]}}).has("err");
    };
    for (const double once : {now + 20 * day, now + 100 * day, now + 740 * day}) {
        forget();
        // The results of these two calls are ignored. What matters is that the servers have seen a
        // date far ahead and then the right one.
        signsIn(once);
        signsIn(now);
        // The visits move on by ten minutes a day: the one for 45 comes 45 days and 7.5 hours
        // after `now`. Each falls on a new day and must allow a sign-in.
        for (const double later : {1, 2, 3, 17, 45})
            EXPECT_TRUE(signsIn(now + later * (day + 600))) << once << " " << later;
    }
    setMachineDate(0);
}

// The player returns after three months, buys the month card, and plays daily until the calendar has caught up.
TEST_F(AccountTest, MonthCardsLastWhileTheCalendarCatchesUp) {
    constexpr double day = 24 * 3600, now = 1'400'000'000;
    forget();
    start(now);
    ask("usr.playerInfo");
    std::size_t prizes = 0;
    for (int played = 0; played < 10; ++played) {
        servers = nullptr;
        // The first visit comes after 90 days away, the last one on day 99.
        start(now + (90 + played) * day);
        if (played == 0) servers->withAccount([](Account& account) { deliverPurchase(account, "1_11"); });
        // Rewards that wait are not collected here, so their number may grow but never shrink.
        const std::size_t waiting = ask("gift.cList")["1"].listSize();
        EXPECT_GE(waiting, prizes) << played;
        prizes = waiting;
        // One day of the card is used for each day played: 30 on the day of purchase, 21 on the
        // tenth.
        servers->withAccount([&](Account& account) { EXPECT_EQ(remainingMonthCardDays(account), 30 - played); });
    }
    EXPECT_GT(prizes, 0u);
    EXPECT_EQ(currentDay(), dayOfMs((long long)now * 1000) + 99);
    int gifts = 0;
    // Type 9 marks the rewards of the month card. From the purchase to the last visit nine new
    // days begin, so there may be at most nine.
    for (const Json& one : ask("gift.cList")["1"]) gifts += one["type"].toInt() == 9;
    EXPECT_LE(gifts, 9) << "The month card must not give more rewards than it has days.";
    setMachineDate(0);
}

// After a weekend or two months without a visit the servers must know the right day.
TEST_F(AccountTest, AnAbsenceIsNotTakenForAWrongClock) {
    constexpr double day = 24 * 3600, now = 1'400'000'000;
    // `came` is the time of the visit in days after the first one; 81.1 is a second visit on day
    // 81.
    struct {
        double came;
        int passed;  // The days since the first visit, as the servers count them.
    } constexpr visits[] = {{0, 0},
                            {1, 1},
                            {4, 4},
                            {5, 5},
                            {8, 8},
                            {14, 14},
                            {15, 15},
                            {21, 21},
                            {81, 81},
                            {81.1, 81},
                            {82, 82},
                            {200, 83},
                            // Absences of 118 days are not believed at once.
                            {201, 84},
                            {204, 85},
                            {207, 86},
                            {208, 208},
                            {220, 220}};
    forget();
    // After day 82 the player comes on day 200. The servers go on by one day for each visit, from
    // 83 to 86, and accept the calendar at the visit on day 208. The shorter absence of 60 days
    // before day 81 is believed at once.
    for (const auto& [came, passed] : visits) {
        servers = nullptr;
        start(now + came * day);
        ask("usr.playerInfo");
        EXPECT_EQ(currentDay(), dayOfMs((long long)now * 1000) + passed) << came;
    }
    setMachineDate(0);
}

// No absence explains these dates. The last start of each case and those of the days after it have the right date.
TEST_F(AccountTest, AWrongDateCostsAtMostOneDay) {
    // Chosen so that now + emptyBattery * day is 32'400, nine hours after the epoch, as on a
    // machine whose clock has lost its time.
    constexpr double day = 24 * 3600, now = 1'400'000'000, emptyBattery = (32'400 - now) / day;
    // Each number is the date of a start, in days after the first start at `now`.
    const std::vector<double> cases[] = {{365, 1},
                                         {300, 300.502, 1},
                                         {365, 366, 367, 3},
                                         {365, 366, 367, 368, 369, 370, 6},
                                         {70, 1},
                                         {3, 111, 5, 6, 7},  // The first date was right, too.
                                         {2, 1},
                                         {300, 100, 500, 150, 1},
                                         {100, 200, 300, 400, 1, 2, 4},  // More days are made up for after a day off.
                                         {emptyBattery, 1},
                                         {emptyBattery, 1, 132, 2},
                                         {1, emptyBattery, 2, emptyBattery, 3},
                                         {-20, 140, -300, 1}};
    for (const std::vector<double>& dates : cases) {
        SCOPED_TRACE(testing::PrintToString(dates));
        forget();
        start(now);
        std::size_t won = 0;
        servers->withAccount([](Account& account) { deliverPurchase(account, "1_11"); });
        won = ask("gift.cList")["1"].listSize();
        // Restarts with the given date and checks that no waiting reward has vanished, whatever
        // the date was.
        const auto begin = [&](double date) {
            servers = nullptr;
            start(now + date * day);
            EXPECT_GE(ask("gift.cList")["1"].listSize(), won) << date;
        };
        for (const double date : dates) begin(date);
        // Round 0 looks at the state right after the last start of the case; the others each begin
        // one day later.
        for (const int later : {0, 1, 2, 3}) {
            if (later > 0) begin(dates.back() + later);
            // For a case that ends with 2, the round with `later` 3 gives 5 days. The card must
            // then have at least 24 of its 30 days, and the servers may be at most one day ahead.
            const int passed = int(dates.back()) + later;
            servers->withAccount([&](Account& account) {
                EXPECT_GE(remainingMonthCardDays(account), 30 - passed - 1) << later;
                EXPECT_LE(remainingMonthCardDays(account), 30) << later;
            });
            EXPECT_LE(currentDay(), dayOfMs((long long)now * 1000) + passed + 1) << later;
        }
    }
    setMachineDate(0);
}

// checkedName throws for a name that is not registered, so a misspelt key in a preset account
// fails here.
TEST_F(AccountTest, PresetAccountsUseOnlyKnownKeys) {
    for (const auto& file : std::filesystem::directory_iterator("standin/accounts"))
        for (const auto& [key, value] : Json::parse(Files::readFileAt(file.path().string()).value_or("")).entries())
            EXPECT_NO_THROW(StoredName::checkedName(key.toString())) << file.path() << ": " << key;
}

TEST_F(AccountTest, PresetHeroesHaveTheStarsAndTalentsOfTheirRank) {
    Accounts players("standin/accounts");
    for (const auto& file : std::filesystem::directory_iterator("standin/accounts"))
        for (const Json& hero : players.account(file.path().stem().string()).itemsIn(BagKind::Hero)) {
            // The table lists the stars for each class, so "cls" serves as the index.
            const Json stars = designTable("data_card_card").find(hero["resId"])["star"];
            EXPECT_EQ(hero["star"].toInt(), stars[hero["cls"].toInt()].toInt()) << file.path() << hero["_id"];
            for (int place = 0; place < int(hero["shenIDAry"].listSize()); ++place) {
                // Goes from the talent to its line and from there to the condition of its first
                // level. If that is class 2, a hero of class 1 must have level 0 in this talent
                // and one of class 2 a level above 0.
                const Json line = designTable("data_talent_talent").find(hero["shenIDAry"][place])["shentong"];
                const Json first = designTable("data_shentong_shentong").find(line)["arr_cond"][0];
                EXPECT_EQ(hero["shenLvAry"][place].toInt() > 0, first.toInt() <= hero["cls"].toInt())
                    << file.path() << hero["_id"] << place;
            }
        }
}

TEST_F(AccountTest, PetsOfOldSaveFilesAreKept) {
    // Otherwise the servers would save at exit and overwrite the file written below.
    servers = nullptr;
    // The old numbers from the 5000s become new ones 5001 higher, such as 5016 to 10017. The count
    // of 5001 and the gift with "t" 7 look like old pet numbers but mean something else, so they
    // must stay as they are.
    std::ofstream(folder / "accounts.json") << R"({"yunzhong": {"bag12": [{"_id": "pet1", "resId": 5016, "star": 6}],
        "bag13": [{"itemId": 5001, "itemCnt": 20}], "bag7": [{"itemId": 4007, "itemCnt": 5001}],
        "gifts": [{"t": 14, "id": 5002, "n": 1}, {"t": 7, "id": 5002, "n": 1}]}})";
    start();
    servers->withAccount([](Account& account) {
        EXPECT_EQ(account.findItem(BagKind::Pet, "pet1")["resId"].toInt(), 10017);
        EXPECT_EQ(account.itemCount(10002), 20);
        EXPECT_EQ(account.itemCount(4007), 5001);
        EXPECT_EQ(account["gifts"][0]["id"].toInt(), 10003);
        EXPECT_EQ(account["gifts"][1]["id"].toInt(), 5002);
    });
}

// Otherwise a lost reply would hide for good what the player gained.
TEST_F(AccountTest, ReadOnlyRequestsGiveNothing) {
    // Work whose end lies long in the past, so that its earnings are ready to be handed out.
    const Json over = Json::object({{"quality", 1}, {"kind", 1}, {"line", 2}, {"at", 1}, {"until", 1}});
    // Puts the counts of some items and the contents of four bags into one text, so that a single
    // comparison shows a gain.
    const auto owned = [](Account& account) {
        std::string all;
        for (const int item : {1, 2, 5, 8}) all += fmt::format("{} ", account.itemCount(item));
        for (const BagKind bag : {BagKind::Prop, BagKind::Gift, BagKind::Soul, BagKind::Equipment})
            all += account.itemsIn(bag).toJson();
        return all;
    };
    // Takes part in a boss fight first, so that requests about it could have something to give.
    servers->withAccount([](Account& account) { account["bossAwake"] = 1; });
    ask("bossbattle.pve");
    int lines = 0, brought = 0;
    // The requests are read from the source of the game, so new ones are tested without a list
    // here. The first pattern finds the calls with module and action, the second takes pairs of
    // key and value from the rest of the line.
    const std::regex line(R"x((readOnly|readOnlyCollectingEarnings)\(\{"(\w+)", "(\w+)"(.*))x"),
        usual(R"x(\{"(\w+)", "?(\w+)"?\})x");
    for (const auto& file : std::filesystem::directory_iterator("src/net/requests")) {
        std::ifstream source(file.path());
        std::smatch found;
        for (std::string text; std::getline(source, text);) {
            if (!std::regex_search(text, found, line)) continue;
            const std::string request = found[2].str() + "." + found[3].str(), keys = found[4];
            // Quotes around the value are optional in the pattern. A number is sent as text, and a
            // variable is sent by its name, as its content cannot be seen in the source.
            std::vector<Json::Entry> values;
            for (std::sregex_iterator key(keys.begin(), keys.end(), usual), end; key != end; ++key)
                values.push_back({(*key)[1].str(), (*key)[2].str()});
            std::string before, after;
            // Set up again before each request, because the one before may have collected the
            // earnings. The life of the boss is 0, so its fight is won.
            servers->withAccount([&](Account& account) {
                for (const StoredName work : {StoredName("escort"), StoredName("guildWork"), StoredName("patrol")})
                    account[work] = over;
                account.accounts().shared().storedValueFor("boss", "world.life") = 0;
                before = owned(account);
            });
            ask(request, values);
            servers->withAccount([&](Account& account) { after = owned(account); });
            EXPECT_TRUE(before == after || found[1] == "readOnlyCollectingEarnings") << request;
            brought += before != after;
            ++lines;
        }
    }
    // If the patterns no longer fitted the source, the loop would send nothing and pass. The
    // second number shows in the same way that the prepared earnings can really be collected.
    EXPECT_GT(lines, 100);
    EXPECT_GE(brought, 5);
}

TEST_F(AccountTest, DaysEndAtThePlayersLocalMidnight) {
    const std::string zone = std::getenv("TZ") ? std::getenv("TZ") : "";
    // In this notation the sign is reversed: CST-8 is eight hours ahead of UTC.
    setenv("TZ", "CST-8", 1);
    tzset();
    constexpr double midnight = 1'400'083'200;  // This is midnight in Shanghai.
    setMachineDate(midnight - 1);
    EXPECT_EQ(secondOfDay(), 86399);
    servers->withAccount([&](Account& account) {
        // The value of today must vanish at midnight, while the deeds are counted both by day and
        // in total: 2 before and 1 after give 1 for today and 3 in all.
        account.todaysValue("escort") = 2;
        account.recordDeed("escort", 2);
        EXPECT_EQ(account.todaysValue("escort").toInt(), 2);
        setMachineDate(midnight);
        EXPECT_TRUE(account.todaysValue("escort").isNull());
        account.recordDeed("escort", 1);
        EXPECT_EQ(account.todaysDeedCount("escort"), 1);
        EXPECT_EQ(account.deedCount("escort"), 3);
    });
    setMachineDate(0);
    // Puts back the zone from before, as the environment belongs to the whole process and later
    // tests would keep this one.
    setenv("TZ", zone.c_str(), 1);
    tzset();
}

TEST_F(AccountTest, RefusedRequestsChangeNothing) {
    // Too little gold to extend the bag, which gives the first case its refusal. `before` is taken
    // after this change.
    servers->withAccount([](Account& account) { account["gold"] = 5; });
    Json before, after;
    servers->withAccount([&](Account& account) { before = account.record(); });
    // In the sale of "162,99999" the first item exists and the second does not. The whole request
    // must be refused, with the first item kept.
    struct {
        const char* request;
        std::vector<Json::Entry> values;
        int code;
    } const cases[] = {
        {"packet.extend", {{"type", 7}}, 400004},           {"packet.use", {{"id", 4007}, {"num", 100}}, 300001},
        {"packet.use", {{"id", 4002}, {"num", 3}}, 300001},  // There are only two keys for three chests.
        {"packet.use", {{"id", 107}, {"num", 80}}, 300001},  // Only 64 of 80 souls are there.
        {"packet.sell", {{"ids", "162,99999"}}, 300001},    {"gong.sell", {{"cids", "nobody's"}}, 300001},
    };
    for (const auto& c : cases) {
        const Json reply = ask(c.request, c.values);
        EXPECT_EQ(reply["errCode"].toInt(), c.code) << c.request << ' ' << reply;
    }
    servers->withAccount([&](Account& account) { after = account.record(); });
    EXPECT_EQ(before.toJson(), after.toJson());
}

TEST_F(AccountTest, RequestsAreCarriedOutEvenIfTheirReplyIsLost) {
    // The servers carry out the request once but lose the reply, so `ask` gets nothing that it
    // could parse.
    servers->setReply("packet.use", "#once\n#lost");
    EXPECT_FALSE(ask("packet.use", {{"id", 4007}, {"num", 1}}).isWellFormed());
    EXPECT_EQ(count(4007), 98);
}

TEST_F(AccountTest, ExperienceRaisesSeveralLevelsAtOnceUpToTheHighest) {
    servers->withAccount(
        [](Account& account) {
            // One gain passes many levels, and what is left over stays as experience towards the
            // next. The second gain is far larger than needed and must stop at 150.
            account.addExperience(22'000);
            EXPECT_EQ(account["level"].toInt(), 23);
            EXPECT_EQ(account["exp"].toLong(), 2566);
            account.addExperience(1'000'000'000);
            EXPECT_EQ(account["level"].toInt(), 150);
        },
        "xin");
}

TEST_F(AccountTest, AccountsAreIndependentOfEachOther) {
    EXPECT_EQ(ask("usr.login", {}, "xin")["3"].toInt(), 1) << "A new account must begin with the opening.";
    EXPECT_EQ(ask("usr.reg", {{"uac", "xin"}, {"name", "小满"}, {"rid", 1}}, "xin")["0"].toString(), "");
    EXPECT_EQ(ask("usr.login", {}, "xin")["1"]["name"].toString(), "小满");
    EXPECT_EQ(ask("help.setGuide", {{"guide", 700}}, "xin")["0"].toString(), "");
    EXPECT_EQ(ask("help.getGuide", {}, "xin")["1"].toInt(), 700);
    // The preset account is further on in the guide than 700, so this shows that the step was
    // stored for the newcomer alone.
    EXPECT_GT(ask("help.getGuide")["1"].toInt(), 700);

    // With "acc2" an account asks for the line-up of another one and must see the hero under the
    // new name.
    EXPECT_EQ(ask("fmt.list", {{"acc2", "xin"}})["1"][0]["name"].toString(), "小满");
    const Json own = ask("fmt.list");
    EXPECT_EQ(own["1"].listSize(), 6u);
    EXPECT_EQ(own["2"][1][0]["objId"].toString(), "equip3");
    EXPECT_EQ(own["2"][2][0]["resId"].toInt(), 2011) << "The item must be a book.";
    EXPECT_EQ(own["1"][1]["shenIDAry"][0].toInt(), 10261) << "The id must be that of a talent, not of its group.";
}

// Wins every stage in turn until the next world opens, and looks at the progress again after a restart.
TEST_F(AccountTest, ANewcomerCanReachTheNextWorld) {
    const auto send = [&](const std::string& request, std::vector<Json::Entry> values = {}) {
        return ask(request, std::move(values), "xinren");
    };
    // Gives the newcomer so much level, stamina and power that no stage is refused or lost for
    // lack of them.
    servers->withAccount([](Account& account) {
        account.accounts().account("xinren").raiseLevel(60);
        account.accounts().account("xinren")["physVal"] = 100000;
        scaleLineUpToPower(account.accounts().account("xinren"), 400'000);
    });
    // The reply names the world under "1" and the next stage under "3". The loop ends once the
    // world is no longer 11.
    for (Json world = send("battle.world"); world["1"].toInt() == 11; world = send("battle.world")) {
        SCOPED_TRACE(world["3"].toString());
        // The grades of a stage are won in order, from 1 up to its number of stars, before the
        // next stage is due.
        for (int grade = 1; grade <= designTable("data_battle_battle").find(world["3"])["star"].toInt(); ++grade)
            ASSERT_EQ(send("battle.pve", {{"id", world["3"]}, {"type", grade}})["0"].toString(), "");
        // This must be an ASSERT. If the stage did not change, the loop would fight it again
        // without end.
        ASSERT_NE(send("battle.world")["3"].toInt(), world["3"].toInt()) << "The stage was lost.";
    }
    // With every grade won, the stars of the field must equal the full number in its table.
    const Json first = designTable("data_field_field").find(1101);
    EXPECT_EQ(send("battle.field", {{"id", 1101}})["2"]["stars"].toInt(), first["star"].toInt());
    EXPECT_EQ(send("battle.award", {{"id", 1101}, {"t", 3}})["3"].toInt(), 8 * 3 - 1)
        << "The other chests must be left.";
    EXPECT_NE(send("battle.award", {{"id", 1101}, {"t", 3}})["0"].toString(), "") << "A chest must open only once.";

    EXPECT_EQ(send("battle.pves", {{"id", "110106"}, {"type", "3"}, {"n", "10"}})["2"].listSize(), 10u);
    EXPECT_NE(send("battle.pves", {{"id", "110106"}, {"type", "3"}, {"n", "10"}})["0"].toString(), "")
        << "The stage must be on cooldown.";
    const auto killed = std::move(servers);  // The old servers live on, so they do not save at exit.
    start();
    EXPECT_EQ(send("battle.world")["2"].toInt(), 1201);
    // The three grades won in the loop and the ten fights in a row are taken from the 99 tries,
    // which leaves 86.
    EXPECT_EQ(send("battle.field", {{"id", 1101}})["1"]["110106"]["cnt"].toInt(), 99 - 3 - 10);
    EXPECT_EQ(send("battle.field", {{"id", 1101}})["2"]["box"].toJson(), "[2,2,3]");
}
