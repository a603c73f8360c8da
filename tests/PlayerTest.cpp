/*
 * Feeds replies in the servers' JSON format to player() and checks the stored values, the notices
 * sent and the events that count as waiting. The fixture starts a Context whose clock begins at a
 * fixed noon and records every notice it listens for in one string. Time arrives through
 * heartbeats in serverClock(), against which the inn's opening hours are judged. Several tests
 * deliver partial, refused or late replies, since the data must survive them: missing values stay
 * as they are, and an answer to an older request must not undo newer data.
 */
#include <gtest/gtest.h>

#include "data/Activities.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Tables.h"
#include "engine/Clock.h"
#include "engine/Scope.h"
#include "tests/TemporaryFolder.h"

namespace {

// This is 04:00 UTC, so the expected times hold only in a zone eight hours ahead of it.
constexpr double noon = 1'400'040'000;  // 2014-05-14 12:00 in the tests' time zone

class PlayerTest : public testing::Test {
protected:
    PlayerTest() {
        // Each notice adds its own key to the string, separated by spaces, so the checks cover the
        // order and the number of notices as well as their kind.
        for (const char* notice : {NoticeKey::goldChanged, NoticeKey::silverChanged, NoticeKey::staminaChanged,
                                   NoticeKey::energyChanged, NoticeKey::playerChanged, NoticeKey::dungeonTriesChanged,
                                   NoticeKey::unreadMailChanged, NoticeKey::friendBadgeChanged})
            listener.onNotice(notice, [this, notice] { heard += std::string(heard.empty() ? "" : " ") + notice; });
    }

    // Empties the record, so each check sees only the notices sent since the one before.
    std::string heardSince() { return std::exchange(heard, ""); }

    // The order of these members matters: the folder must exist before the Context that uses it,
    // and the listener is destroyed before the Context ends.
    const TemporaryFolder own;
    const Context run{LaunchOptions{.dataFolder = own, .isOffscreen = true, .startUnixSecondsOverride = noon}};
    Scope listener;
    std::string heard;
};

// Numbers come both plain and as text, such as the silver. The first two values of propLimitAry
// are the soft limits of stamina and energy, and physVal is the current stamina.
constexpr auto loginReply =
    R"({"0": "", "3": 2, "4": "key", "open": {"appstore": 1, "qiandao": 0}, "2": [{"title": "x"}],
    "1": {"id": 77, "name": "阿飞", "level": 20, "exp": 5, "gold": 100, "silver": "3000", "resisVal": 15, "physVal": 40,
          "attack": 1234, "cls": 3, "propLimitAry": [120, 20, 900], "resId": 2, "vip": 1, "createTime": 1399999999123}})";

}  // namespace

TEST_F(PlayerTest, LoggingInReplacesAllDataOfThePreviousRole) {
    // A type known only to this test shows that logging in drops every model, not just a fixed
    // list of them.
    struct Feature {
        int progress = 0;
    };
    context().model<Feature>().progress = 5;
    player().loginDetails.account = "me";
    player().clearModelsAndLoadRole(Json::parse(loginReply));
    EXPECT_EQ(context().model<Feature>().progress, 0);
    EXPECT_EQ(player().name(), "阿飞");
    EXPECT_EQ(player().silver(), 3000);
    EXPECT_EQ(player().stamina().current, 40);
    EXPECT_EQ(player().stamina().softMax, 120);
    EXPECT_EQ(player().energy().softMax, 20);
    EXPECT_EQ(player().avatarPictureName(), "mm_icon_female.png");
    EXPECT_EQ(player().announcedLevel(), 20);
    EXPECT_FALSE(player().isInStoreReview());
    EXPECT_EQ(player().serverSwitchOrDefault("qiandao"), 0);
    // Neither this switch nor the next is in the reply, so each shows its own default: 1 here and
    // 0 there.
    EXPECT_EQ(player().serverSwitchOrDefault("zhenshen"), 1) << "this switch is on unless the server says otherwise";
    EXPECT_EQ(player().serverSwitchOrDefault("kezhan"), 0);

    player().heroes().load(Json::parse(R"([{"_id": 1, "resId": 104}])"));
    player().setBadgeCount(Badge::Pets, 3);
    // This reply has no role at all, so nothing of the previous role may shine through.
    player().clearModelsAndLoadRole(Json::parse(R"({"0": "", "3": 1})"));
    EXPECT_EQ(player().name(), "");
    // None of these values can be negative, so the sum is 0 only if each of them is.
    EXPECT_EQ(player().gold() + player().silver() + player().level() + player().badgeCount(Badge::Pets), 0);
    EXPECT_TRUE(player().heroes().all().empty());
    EXPECT_EQ(player().loginDetails.account, "me") << "the login details stay";
}

TEST_F(PlayerTest, LevelsReachedElsewhereAreNotAnnounced) {
    const Json reply = Json::parse(loginReply);
    player().clearModelsAndLoadRole(reply);
    player().markLevelAnnouncedAndGainsIncluded();
    // The same reply with a higher level stands for a role that advanced on another device. The
    // login takes 38 as already announced, although this session knew only 20.
    player().clearModelsAndLoadRole(reply.with({{"1", reply["1"].with({{"level", 38}})}}));
    EXPECT_EQ(player().announcedLevel(), 38);
}

TEST_F(PlayerTest, InstanceIdsAreSentInTheFormInWhichTheyCame) {
    // One id is a number and the other a text. Both must keep their form when they are sent back.
    player().heroes().load(Json::parse(R"([{"_id": 88001, "resId": 104}, {"_id": "88002", "resId": 1}])"));
    std::vector<InstanceId> chosen;
    for (const OwnedItem& hero : player().heroes().all()) chosen.push_back(hero.instanceId);
    EXPECT_EQ(Json(chosen).toJson(), R"([88001,"88002"])");
    EXPECT_TRUE(player().heroes().find("88001")) << "the id is also found as a text, as other lists write it";
}

TEST_F(PlayerTest, MoneyChangesNotifyOnceAndIgnoreMissingAmounts) {
    // Amounts that are not named stay unset, which differs from setting them to 0.
    player().updateMoney({.gold = 50, .silver = 700});
    EXPECT_EQ(heardSince(), "CommonUpdate_Label_Gold CommonUpdate_Label_Silver");
    const Json reply = Json::parse(R"({"3": "60"})");
    // The reply has no "4", so the silver stays 700 and causes no notice, while the gold is read
    // from a text.
    player().updateMoney({.gold = reply["3"], .silver = reply["4"]});
    EXPECT_EQ(player().gold(), 60);
    EXPECT_EQ(player().silver(), 700);
    EXPECT_EQ(heardSince(), "CommonUpdate_Label_Gold");
    player().updateMoney({.gold = 60});
    EXPECT_EQ(heardSince(), "") << "the same amount notifies nobody";
    // 700 - 800 would be -100, which is stored as 0.
    player().updateMoney({.silver = player().silver() - 800});
    EXPECT_EQ(player().silver(), 0) << "amounts never fall below zero";

    int seen = 0;
    Scope label;
    label.onNotice(NoticeKey::goldChanged, [&] { seen = int(player().gold() + player().silver()); });
    // The listener for gold adds up both amounts. If the silver were stored only after that
    // notice, it would see 1 + 0 instead of 3.
    player().updateMoney({.gold = 1, .silver = 2});
    EXPECT_EQ(seen, 3) << "all amounts are stored before anybody is notified";
}

TEST_F(PlayerTest, PlayerStatsStayWithinTheirRange) {
    // Each value lies outside its range and is moved to the nearest limit: the level to 0, the
    // rank to 10, the quality to 1 and the costume to 0.
    player().updateStats({.level = -5, .characterRank = 99, .characterQuality = 0, .costumeId = -1});
    EXPECT_EQ(player().level(), 0);
    EXPECT_EQ(player().characterRank(), 10);
    EXPECT_EQ(player().characterQuality(), 1);
    EXPECT_EQ(player().costumeId(), 0);
    player().updateStats({.stamina = 999, .maxStamina = 120});
    EXPECT_EQ(player().stamina().current, 999) << "stamina may exceed its maximum";
}

TEST_F(PlayerTest, ALevelMissingFromTheLoginIsNotAnnouncedAsALevelUp) {
    player().clearModelsAndLoadRole(Json::parse(R"({"1": {"id": 1, "name": "云中客"}})"));
    // The level first becomes known here, after the login. It is taken as the starting point,
    // otherwise the player would be congratulated on reaching 38.
    player().loadPlayerInfo(Json::parse(R"({"0": "", "1": {"level": 38}})"));
    EXPECT_EQ(player().announcedLevel(), 38);
    EXPECT_EQ(player().gainsIncludedUpToLevel(), 38);
    // From now on a higher level is a real advance: the announced level stays behind until it is
    // marked.
    player().updateStats({.level = 39});
    EXPECT_EQ(player().announcedLevel(), 38);
    player().markLevelAnnouncedAndGainsIncluded();
    EXPECT_EQ(player().announcedLevel(), 39);
}

TEST_F(PlayerTest, HeartbeatsUpdateOnlyTheValuesThatTheyContain) {
    player().loadShortcutStatuses(Json::parse(R"({"bossState": 1, "unionBossState": 2, "yabiao": 2})"));
    // Discards the notices caused so far, so the next check covers the heartbeat alone.
    heardSince();
    // The server time is 60 seconds after noon, so a moment 90 seconds after noon is 30 seconds
    // away. "3" holds stamina and energy, in this order.
    player().loadHeartbeat(Json::parse(R"({"0": "", "3": [50, 20], "4": {"battle": 2, "system": 1},
        "5": {"serverTime": 1400040060000, "friend": 1}})"));
    EXPECT_EQ(heardSince(), "CommonUpdate_Label_Tili CommonUpdate_Label_Naili UP_FRIEND_ICON_ACT mail_tip_update");
    EXPECT_EQ(player().stamina().current, 50);
    EXPECT_EQ(player().badgeCount(Badge::BattleMail), 2);
    EXPECT_NEAR(serverClock().secondsUntil(noon + 90), 30, 0.001);
    EXPECT_TRUE(player().hasWaitingEvent("bossState")) << "heartbeats leave the shortcuts unchanged";
    EXPECT_TRUE(player().hasWaitingEvent(shortcut::guildBossStatusKey));
    // The meaning of a status depends on its key: a 1 waits under bossState, but a 2 does not
    // under yabiao.
    EXPECT_FALSE(player().hasWaitingEvent("yabiao"));
    EXPECT_FALSE(player().hasWaitingEvent("LimitShopState"));

    // A text under "0" marks a refusal, so the stamina of 1 is ignored. The clock is still set,
    // here back to noon, which makes the wait 90 seconds again.
    player().loadHeartbeat(
        Json::parse(R"({"0": "down", "3": [1, 1], "4": {"battle": 0}, "5": {"serverTime": 1400040000000}})"));
    EXPECT_EQ(player().stamina().current, 50) << "only the time of a refused heartbeat counts";
    EXPECT_NEAR(serverClock().secondsUntil(noon + 90), 90, 0.001);
    player().loadHeartbeat(Json::parse(R"({"0": "", "5": {"serverTime": "soon"}})"));
    EXPECT_NEAR(serverClock().secondsUntil(noon + 90), 90, 0.001) << "an invalid time is ignored";
    player().loadHeartbeat({});
    EXPECT_EQ(player().stamina().current, 50);
}

TEST_F(PlayerTest, TheServerTimeIsReadInSecondsAndInMilliseconds) {
    for (const double unit : {1., 1000.}) {
        // Resets the clock, so the second round cannot pass with the time left by the first.
        serverClock().setServerTime(0);
        player().loadHeartbeat(Json::object({{"0", ""}, {"5", Json::object({{"serverTime", noon * unit}})}}));
        EXPECT_NEAR(serverClock().secondsUntil(noon + 90), 90, 0.001) << unit;
        // The rest took place one second after noon. If seconds were mistaken for milliseconds, it
        // would seem to lie in January 1970 and the inn would wrongly offer another rest.
        player().loadShortcutStatuses(Json::object({{"sleepState", (noon + 1) * unit}}));
        EXPECT_FALSE(player().hasWaitingEvent(shortcut::innStatusKey))
            << "the player rested at noon; the time came in units of 1/" << unit << " s";
    }
}

TEST_F(PlayerTest, TheInnOffersRestOnceAtNoonAndOnceInTheEvening) {
    constexpr double hour = 3600;
    // For example, 0.5 and -17 mean 12:30 today and 19:00 yesterday, so a rest is due. 1.99 is
    // shortly before 14:00, when the inn is still open, and -0.01 is 36 seconds before noon.
    const struct {
        double now, last;  // hours from noon of the same day
        bool canRest;
    } cases[] = {
        {0.5, -17, true},     // rested yesterday evening
        {0.5, 0.2, false},    // rested just now
        {6.5, 1, true},       // rested at noon
        {6.5, 6.1, false},    // rested this evening
        {3, -48, false},      // closed
        {8, -48, false},      // closed
        {1.99, -24, true},    // rested yesterday at noon
        {-0.01, -24, false},  // The inn is not open yet.
    };
    for (const auto& c : cases) {
        serverClock().setServerTime(noon + c.now * hour);
        // The status carries the time of the last rest in milliseconds: 0.2 hours after noon
        // becomes 1400040720000.
        const auto last = (long long)((noon + c.last * hour) * 1000);
        player().loadShortcutStatuses(Json::object({{"sleepState", last}}));
        EXPECT_EQ(player().hasWaitingEvent(shortcut::innStatusKey), c.canRest) << c.now << ' ' << c.last;
    }
    serverClock().setServerTime(noon + hour);
    player().loadShortcutStatuses(Json::parse(R"({"sleepState": 0})"));
    EXPECT_TRUE(player().hasWaitingEvent(shortcut::innStatusKey)) << "a player who never rested may rest now";
}

TEST_F(PlayerTest, BadgesLoadAsAListAndChangeOneByOne) {
    // The position in the list selects the badge. A plain number is a count, while a pair tells
    // first whether the offer is open and then its count: [1, 3] is open with three, [0, 4] is
    // closed despite its count, and [1, 0] is open without one.
    player().loadBadges(
        Json::parse(R"([1, 0, 0, 2, [1, 3], [0, 4], [1, 5], 0, [1, 0], 6, 7, 8, 9, [0, 0], 10, 2, [1, 1],
        [{"t": 3, "n": 2}], 11])"));
    EXPECT_EQ(player().badgeCount(Badge::SignIn), 2);
    EXPECT_EQ(player().badgeCount(Badge::OpeningGift), 3);
    EXPECT_TRUE(player().hasOpenOffer(Badge::OpeningGift));
    EXPECT_FALSE(player().hasOpenOffer(Badge::LevelGift));
    EXPECT_FALSE(player().hasOpenOffer(Badge::GrowthRoad));
    EXPECT_TRUE(player().hasOpenOffer(Badge::OpeningCarnival)) << "The offer stays even without a count.";
    EXPECT_EQ(player().badgeCount(Badge::TrueBodyDungeon), 2);
    EXPECT_EQ(player().badgeCount(Badge::Manuals), 11);
    EXPECT_EQ(player().carnivalShopRecords()[0]["n"].toInt(), 2);

    // The two kinds react differently to a count of 0: this offer ends with its count, while the
    // opening gift has a state of its own and stays open. Negative counts are stored as 0.
    player().setBadgeCount(Badge::RewardCentre, 0);
    player().setBadgeCount(Badge::OpeningGift, -2);
    EXPECT_FALSE(player().hasOpenOffer(Badge::RewardCentre));
    EXPECT_TRUE(player().hasOpenOffer(Badge::OpeningGift));
    EXPECT_EQ(player().badgeCount(Badge::OpeningGift), 0);

    player().loadBadges({});
    EXPECT_EQ(player().badgeCount(Badge::SignIn), 2) << "a missing list changes nothing";
    // A list that is too short is not ignored as a whole: the sign-in count falls to 0 and the
    // opening gift closes, while the equipment badge keeps its 7.
    player().loadBadges(Json::parse("[5]"));
    EXPECT_EQ(player().badgeCount(Badge::SignIn), 0);
    EXPECT_EQ(player().badgeCount(Badge::Equipment), 7) << "badges beyond the end of a short list stay";
    EXPECT_FALSE(player().hasOpenOffer(Badge::OpeningGift));
}

TEST_F(PlayerTest, DungeonTriesCountOnlyForOpenDungeons) {
    // A level high enough to open all three dungeons, so at first only the missing tries decide.
    player().updateStats({.level = 100});
    EXPECT_FALSE(player().hasTriesInAnyDungeon());
    for (const Badge dungeon : {Badge::EliteDungeon, Badge::ActivityDungeon, Badge::TrueBodyDungeon}) {
        player().setBadgeCount(dungeon, 1);
        EXPECT_TRUE(player().hasTriesInAnyDungeon());
        player().updateStats({.level = 1});
        EXPECT_FALSE(player().hasTriesInAnyDungeon()) << "tries of a locked dungeon do not count";
        player().updateStats({.level = 100});
        // Takes the try away again, so the next round depends on its own dungeon alone.
        player().setBadgeCount(dungeon, 0);
    }
}

TEST_F(PlayerTest, OwnedItemsAreStoredOnceByTheirInstanceId) {
    OwnedItems& heroes = player().heroes();
    // The ids are a text and a number, but find() takes text for both, so 2 is found as "2".
    heroes.load(Json::parse(
        R"([{"_id": "a", "resId": 104, "cls": 2, "level": 30, "lock": 1, "x": 5}, {"_id": 2, "resId": 1}])"));
    EXPECT_EQ(heroes.find("a")->name(), "关羽");
    EXPECT_TRUE(heroes.find("a")->isLockedByPlayer);
    EXPECT_EQ(heroes.find("2")->id, 1);
    EXPECT_EQ(heroes.find("b"), nullptr);

    // An update with a known id changes that item and does not add a second one.
    heroes.addOrUpdate(Json::parse(R"({"_id": "a", "level": 31})"));
    EXPECT_EQ(heroes.find("a")->level, 31);
    EXPECT_EQ(heroes.find("a")->rank, 2) << "values missing from the update stay";
    EXPECT_EQ(heroes.find("a")->record["x"].toInt(), 5);
    heroes.addOrUpdate(Json::parse(R"([{"_id": "b", "resId": 107}])"));
    // Ids of both forms may be mixed in one removal, which leaves only "b".
    player().removeOwnedItems(ItemKind::Hero, std::vector<Json>{"a", 2});
    EXPECT_EQ(heroes.all().size(), 1u);
    EXPECT_EQ(heroes.all()[0].id, 107);

    // One list feeds two collections, divided by "type". The costume that is worn is the one with
    // a "pos", which is 1201 although 1203 comes first.
    player().loadEquipmentAndCostumes(
        Json::parse(R"([{"_id": 1, "resId": 1001, "type": 1, "pos": 1}, {"_id": 2, "resId": 1203, "type": 2},
        {"_id": 3, "resId": 1201, "type": 2, "pos": 1}])"));
    EXPECT_EQ(player().equipment().all().size(), 1u);
    EXPECT_EQ(player().costumes().all().size(), 2u);
    EXPECT_EQ(player().costumeId(), 1201) << "the worn costume counts";
}

TEST_F(PlayerTest, OlderRepliesDoNotUndoLaterUpdates) {
    OwnedItems& heroes = player().heroes();
    heroes.load(Json::parse(R"([{"_id": "a", "resId": 104, "cls": 2}])"));
    // Numbers are handed out in the order of asking, which lets the answers be ranked later,
    // whatever order they arrive in.
    const long first = requestCounter().takeNextNumber(), second = requestCounter().takeNextNumber();
    const auto told = [&](long question, int cls) {
        // For as long as this object lives, updates count as the answer to that question.
        const RequestCounter::ReplyInProgress answering(question);
        heroes.addOrUpdate(Json::object({{"_id", "a"}, {"cls", cls}}));
    };
    told(second, 4);
    EXPECT_FALSE(heroes.isOutdated());
    // The older answer arrives last. Its rank of 3 is dropped and the 4 stays, but the list is
    // marked for fetching.
    told(first, 3);
    EXPECT_EQ(heroes.find("a")->rank, 4);
    EXPECT_TRUE(heroes.isOutdated()) << "the list is outdated, so that it is fetched again";
}

TEST_F(PlayerTest, OlderRepliesDoNotOverwriteLaterLists) {
    OwnedItems& heroes = player().heroes();
    // The number is taken before the list is loaded, so the list counts as newer than the answer
    // to this question.
    const long asked = requestCounter().takeNextNumber();
    heroes.load(Json::parse(R"([{"_id": "a", "level": 31}])"));
    // Lives to the end of the test, so the update below is treated as the late answer.
    const RequestCounter::ReplyInProgress late(asked);
    heroes.addOrUpdate(Json::parse(R"({"_id": "a", "level": 30})"));
    EXPECT_EQ(heroes.find("a")->level, 31);
    EXPECT_TRUE(heroes.isOutdated()) << "the list is outdated, because the servers must decide which value holds";
}

TEST_F(PlayerTest, ManualsAreFoundByTheirOwnIdKey) {
    OwnedItems& manuals = player().manuals();
    // Manuals carry their instance id under "id" instead of "_id". The update must find 72 by that
    // key and leave 71 untouched.
    manuals.load(Json::parse(R"([{"id": 71, "resId": 1}, {"id": 72, "resId": 2}])"));
    manuals.addOrUpdate(Json::parse(R"({"id": 72, "floor": 3})"));
    ASSERT_TRUE(manuals.find("72"));
    EXPECT_EQ(manuals.find("72")->record["floor"].toInt(), 3);
    EXPECT_TRUE(manuals.find("71")->record["floor"].isNull());
}

TEST_F(PlayerTest, ThePlayersAccountIsRecognisedInAnySpelling) {
    player().loginDetails.account = "Wolf7";
    for (const char* spelling : {"Wolf7", "wolf7", "WOLF7"}) EXPECT_TRUE(player().isSelf(spelling));
    for (const char* other : {"wolf", "wolf77", ""}) EXPECT_FALSE(player().isSelf(other));
    // With a suffix set, the account is recognised with and without it. The suffix must match
    // completely, and neither the suffix alone nor an empty text is the player.
    player().loginDetails.gameServerAccountSuffix = "_s3";
    for (const char* spelling : {"Wolf7", "wolf7_s3"}) EXPECT_TRUE(player().isSelf(spelling));
    for (const char* other : {"wolf_s3", "wolf7_s4", "_s3", ""}) EXPECT_FALSE(player().isSelf(other));
}

TEST_F(PlayerTest, ThePlayersRoleIsRecognisedByItsId) {
    player().loginDetails.account = "Wolf7";
    // The id is larger than 2^53, so a double cannot hold it. As doubles, this id and the one
    // ending in 932 would both become 90071992547409936, and another player's role would pass as
    // the player's own.
    player().clearModelsAndLoadRole(Json::parse(R"({"1": {"id": 90071992547409931}})"));
    EXPECT_TRUE(player().isSelf("", "90071992547409931"));
    // When an id is given, it decides, even though the account name matches.
    EXPECT_FALSE(player().isSelf("wolf7", 90071992547409932)) << "this is another role of the same account";
}

TEST_F(PlayerTest, ACostumeThatIsNoLongerWornIsForgotten) {
    // The same costume is first worn and then taken off. The second list no longer has a worn
    // costume, so the remembered id must return to 0.
    for (const int slot : {1, 0}) {
        player().loadEquipmentAndCostumes(Json::parse(fmt::format(
            R"([{{"_id": "e1", "resId": 1201, "type": 2, "pos": {}}}, {{"_id": "e2", "resId": 1017}}])", slot)));
        EXPECT_EQ(player().costumeId(), slot ? 1201 : 0);
    }
}
