#include <gtest/gtest.h>

#include "data/Activities.h"
#include "data/GameTime.h"
#include "data/Notices.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "engine/Clock.h"
#include "engine/Scope.h"
#include "tests/TemporaryFolder.h"

namespace {

constexpr double noon = 1'400'040'000;  // 2014-05-14 12:00 where the tests run

class PlayerTest : public testing::Test {
protected:
    PlayerTest() {
        for (const char* notice :
             {NoticeKey::CommonUpdate_Label_Gold, NoticeKey::CommonUpdate_Label_Silver,
              NoticeKey::CommonUpdate_Label_Tili, NoticeKey::CommonUpdate_Label_Naili, NoticeKey::MainMenuScene_Update,
              NoticeKey::MainMenuScene_challenge, NoticeKey::MAIL_TIP_UPDATE, NoticeKey::UP_FRIEND_ICON_ACT})
            listener.on(notice, [this, notice] { heard += std::string(heard.empty() ? "" : " ") + notice; });
    }

    std::string heardSince() { return std::exchange(heard, ""); }

    const TemporaryFolder own;
    const Context run{Options{.data = own, .offscreen = true, .now = noon}};
    Scope listener;
    std::string heard;
};

constexpr auto loginReply =
    R"({"0": "", "3": 2, "4": "key", "open": {"appstore": 1, "qiandao": 0}, "2": [{"title": "x"}],
    "1": {"id": 77, "name": "阿飞", "level": 20, "exp": 5, "gold": 100, "silver": "3000", "resisVal": 15, "physVal": 40,
          "attack": 1234, "cls": 3, "propLimitAry": [120, 20, 900], "resId": 2, "vip": 1, "createTime": 1399999999123}})";

}  // namespace

TEST_F(PlayerTest, ALoginForgetsEverythingOfTheRoleBefore) {
    struct Feature {
        int progress = 0;
    };
    context().model<Feature>().progress = 5;
    player().session.account = "me";
    player().login(Value::parse(loginReply));
    EXPECT_EQ(context().model<Feature>().progress, 0);
    EXPECT_EQ(player().name(), "阿飞");
    EXPECT_EQ(player().silver(), 3000);
    EXPECT_EQ(player().stamina().now, 40);
    EXPECT_EQ(player().stamina().full, 120);
    EXPECT_EQ(player().energy().full, 20);
    EXPECT_EQ(player().created(), 1399999999);
    EXPECT_EQ(player().avatar(), "mm_icon_female.png");
    EXPECT_EQ(player().celebratedLevel(), 20);
    EXPECT_FALSE(player().inReview());
    EXPECT_EQ(player().feature("qiandao"), 0);
    EXPECT_EQ(player().feature("zhenshen"), 1) << "on unless the server says otherwise";
    EXPECT_EQ(player().feature("kezhan"), 0);

    player().heroes().load(Value::parse(R"([{"_id": 1, "resId": 104}])"));
    player().setBadge(Badge::Pets, 3);
    player().login(Value::parse(R"({"0": "", "3": 1})"));
    EXPECT_EQ(player().name(), "");
    EXPECT_EQ(player().gold() + player().silver() + player().level() + player().badge(Badge::Pets), 0);
    EXPECT_TRUE(player().heroes().all().empty());
    EXPECT_EQ(player().session.account, "me") << "who logged in stays";
}

TEST_F(PlayerTest, ALevelThatWasReachedElsewhereIsNotCelebratedHere) {
    const Value reply = Value::parse(loginReply);
    player().login(reply);
    player().celebrate();
    player().login(reply.with({{"1", reply["1"].with({{"level", 38}})}}));
    EXPECT_EQ(player().celebratedLevel(), 38);
}

TEST_F(PlayerTest, IdsGoBackAsTheyCame) {
    player().heroes().load(Value::parse(R"([{"_id": 88001, "resId": 104}, {"_id": "88002", "resId": 1}])"));
    std::vector<ObjectId> chosen;
    for (const Owned& hero : player().heroes().all()) chosen.push_back(hero.object);
    EXPECT_EQ(Value(chosen).toJson(), R"([88001,"88002"])");
    EXPECT_TRUE(player().heroes().find("88001")) << "as another list may call him";
}

TEST_F(PlayerTest, MoneyChangesOnceForAllAndNeverByAMissingAmount) {
    player().setMoney({.gold = 50, .silver = 700});
    EXPECT_EQ(heardSince(), "CommonUpdate_Label_Gold CommonUpdate_Label_Silver");
    const Value reply = Value::parse(R"({"3": "60"})");
    player().setMoney({.gold = reply["3"], .silver = reply["4"]});
    EXPECT_EQ(player().gold(), 60);
    EXPECT_EQ(player().silver(), 700);
    EXPECT_EQ(heardSince(), "CommonUpdate_Label_Gold");
    player().setMoney({.gold = 60});
    EXPECT_EQ(heardSince(), "") << "no change";
    player().setMoney({.silver = player().silver() - 800});
    EXPECT_EQ(player().silver(), 0) << "nobody owes money";

    int seen = 0;
    Scope label;
    label.on(NoticeKey::CommonUpdate_Label_Gold, [&] { seen = int(player().gold() + player().silver()); });
    player().setMoney({.gold = 1, .silver = 2});
    EXPECT_EQ(seen, 3) << "all is stored before anybody is told";
}

TEST_F(PlayerTest, ValuesStayWithinTheirRange) {
    player().set({.level = -5, .cls = 99, .star = 0, .costume = -1});
    EXPECT_EQ(player().level(), 0);
    EXPECT_EQ(player().cls(), 10);
    EXPECT_EQ(player().star(), 1);
    EXPECT_EQ(player().costume(), 0);
    player().set({.stamina = 999, .maxStamina = 120});
    EXPECT_EQ(player().stamina().now, 999) << "pills fill it further";
}

TEST_F(PlayerTest, ALevelThatTheLoginDidNotTellIsNoRise) {
    player().login(Value::parse(R"({"1": {"id": 1, "name": "云中客"}})"));
    player().loadInfo(Value::parse(R"({"0": "", "1": {"level": 38}})"));
    EXPECT_EQ(player().celebratedLevel(), 38);
    EXPECT_EQ(player().giftedLevel(), 38);
    player().set({.level = 39});
    EXPECT_EQ(player().celebratedLevel(), 38);
    player().celebrate();
    EXPECT_EQ(player().celebratedLevel(), 39);
}

TEST_F(PlayerTest, TheHeartbeatBringsWhatItHas) {
    player().loadShortcuts(Value::parse(R"({"bossState": 1, "unionBossState": 2, "yabiao": 2})"));
    heardSince();
    player().loadHeart(Value::parse(R"({"0": "", "3": [50, 20], "4": {"battle": 2, "system": 1},
        "5": {"serverTime": 1400040060000, "friend": 1}})"));
    EXPECT_EQ(heardSince(), "CommonUpdate_Label_Tili CommonUpdate_Label_Naili UP_FRIEND_ICON_ACT mail_tip_update");
    EXPECT_EQ(player().stamina().now, 50);
    EXPECT_EQ(player().badge(Badge::BattleMail), 2);
    EXPECT_NEAR(gameTime().until(noon + 90), 30, 0.001);
    EXPECT_EQ(player().shortcut("bossState"), 1) << "the shortcuts stay";
    EXPECT_EQ(player().shortcut(shortcut::guildBoss), 1);
    EXPECT_EQ(player().shortcut("yabiao"), 2);
    EXPECT_EQ(player().shortcut("LimitShopState"), 0);

    player().loadHeart(
        Value::parse(R"({"0": "down", "3": [1, 1], "4": {"battle": 0}, "5": {"serverTime": 1400040000000}})"));
    EXPECT_EQ(player().stamina().now, 50) << "of a refused one only the time counts";
    EXPECT_NEAR(gameTime().until(noon + 90), 90, 0.001);
    player().loadHeart(Value::parse(R"({"0": "", "5": {"serverTime": "soon"}})"));
    EXPECT_NEAR(gameTime().until(noon + 90), 90, 0.001) << "that is no time";
    player().loadHeart({});
    EXPECT_EQ(player().stamina().now, 50);
}

TEST_F(PlayerTest, TheServersClockIsReadInSecondsAndInMilliseconds) {
    for (const double unit : {1., 1000.}) {
        gameTime().set(0);
        player().loadHeart(Value::object({{"0", ""}, {"5", Value::object({{"serverTime", noon * unit}})}}));
        EXPECT_NEAR(gameTime().until(noon + 90), 90, 0.001) << unit;
        player().loadShortcuts(Value::object({{"sleepState", (noon + 1) * unit}}));
        EXPECT_EQ(player().shortcut(shortcut::inn), 0) << "rested at noon, told in units of 1/" << unit << " s";
    }
}

TEST_F(PlayerTest, RestIsGivenOnceAtNoonAndOnceInTheEvening) {
    constexpr double hour = 3600;
    const struct {
        double now, last;  // hours from the noon of the same day
        int state;
    } cases[] = {
        {0.5, -17, 1},    // yesterday evening
        {0.5, 0.2, 0},    // just now
        {6.5, 1, 1},      // at noon
        {6.5, 6.1, 0},    // this evening
        {3, -48, 0},      // closed
        {8, -48, 0},      // closed again
        {1.99, -24, 1},   // yesterday at noon
        {-0.01, -24, 0},  // not yet
    };
    for (const auto& c : cases) {
        gameTime().set(noon + c.now * hour);
        const auto last = (long long)((noon + c.last * hour) * 1000);
        player().loadShortcuts(Value::object({{"sleepState", last}}));
        EXPECT_EQ(player().shortcut(shortcut::inn), c.state) << c.now << ' ' << c.last;
    }
    gameTime().set(noon + hour);
    player().loadShortcuts(Value::parse(R"({"sleepState": 0})"));
    EXPECT_EQ(player().shortcut(shortcut::inn), 1) << "never taken";
}

TEST_F(PlayerTest, BadgesComeInOneListAndGoOneByOne) {
    player().loadBadges(
        Value::parse(R"([1, 0, 0, 2, [1, 3], [0, 4], [1, 5], 0, [1, 0], 6, 7, 8, 9, [0, 0], 10, 2, [1, 1],
        [{"t": 3, "n": 2}], 11])"));
    EXPECT_EQ(player().badge(Badge::SignIn), 2);
    EXPECT_EQ(player().badge(Badge::OpeningGift), 3);
    EXPECT_TRUE(player().shown(Badge::OpeningGift));
    EXPECT_FALSE(player().shown(Badge::LevelGift));
    EXPECT_FALSE(player().shown(Badge::GrowthRoad));
    EXPECT_TRUE(player().shown(Badge::OpeningCarnival)) << "an entry without a count";
    EXPECT_EQ(player().badge(Badge::TrueBodyDungeon), 2);
    EXPECT_EQ(player().badge(Badge::Manuals), 11);
    EXPECT_EQ(player().carnivalShops()[0]["n"].toInt(), 2);

    player().setBadge(Badge::RewardCentre, 0);
    player().setBadge(Badge::OpeningGift, -2);
    EXPECT_FALSE(player().shown(Badge::RewardCentre));
    EXPECT_TRUE(player().shown(Badge::OpeningGift));
    EXPECT_EQ(player().badge(Badge::OpeningGift), 0);

    player().loadBadges({});
    EXPECT_EQ(player().badge(Badge::SignIn), 2) << "no list, no news";
    player().loadBadges(Value::parse("[5]"));
    EXPECT_EQ(player().badge(Badge::SignIn), 0);
    EXPECT_EQ(player().badge(Badge::Equipment), 7) << "kept when the list is short";
    EXPECT_FALSE(player().shown(Badge::OpeningGift));
}

TEST_F(PlayerTest, AnyOpenDungeonWithTriesLeftIsAChallenge) {
    player().set({.level = 100});
    EXPECT_FALSE(player().hasChallenge());
    for (const Badge dungeon : {Badge::EliteDungeon, Badge::ActivityDungeon, Badge::TrueBodyDungeon}) {
        player().setBadge(dungeon, 1);
        EXPECT_TRUE(player().hasChallenge());
        player().set({.level = 1});
        EXPECT_FALSE(player().hasChallenge()) << "still closed";
        player().set({.level = 100});
        player().setBadge(dungeon, 0);
    }
}

TEST_F(PlayerTest, OwnThingsLiveOnceByTheirObjectId) {
    Belongings& heroes = player().heroes();
    heroes.load(Value::parse(
        R"([{"_id": "a", "resId": 104, "cls": 2, "level": 30, "lock": 1, "x": 5}, {"_id": 2, "resId": 1}])"));
    EXPECT_EQ(heroes.find("a")->name(), "关羽");
    EXPECT_TRUE(heroes.find("a")->locked);
    EXPECT_EQ(heroes.find("2")->id, 1);
    EXPECT_EQ(heroes.find("b"), nullptr);

    heroes.update(Value::parse(R"({"_id": "a", "level": 31})"));
    EXPECT_EQ(heroes.find("a")->level, 31);
    EXPECT_EQ(heroes.find("a")->cls, 2) << "what was not sent stays";
    EXPECT_EQ(heroes.find("a")->record["x"].toInt(), 5);
    heroes.update(Value::parse(R"([{"_id": "b", "resId": 107}])"));
    player().lose(ITEM_TYPE::xiake, std::vector<Value>{"a", 2});
    EXPECT_EQ(heroes.all().size(), 1u);
    EXPECT_EQ(heroes.all()[0].id, 107);

    player().loadEquipment(
        Value::parse(R"([{"_id": 1, "resId": 1001, "type": 1, "pos": 1}, {"_id": 2, "resId": 1203, "type": 2},
        {"_id": 3, "resId": 1201, "type": 2, "pos": 1}])"));
    EXPECT_EQ(player().equipment().all().size(), 1u);
    EXPECT_EQ(player().costumes().all().size(), 2u);
    EXPECT_EQ(player().costume(), 1201) << "the worn one";
}

TEST_F(PlayerTest, AnOlderAnswerDoesNotUndoWhatALaterOneTold) {
    Belongings& heroes = player().heroes();
    heroes.load(Value::parse(R"([{"_id": "a", "resId": 104, "cls": 2}])"));
    const long first = questions().next(), second = questions().next();
    const auto told = [&](long question, int cls) {
        const Questions::Answering answering(question);
        heroes.update(Value::object({{"_id", "a"}, {"cls", cls}}));
    };
    told(second, 4);
    EXPECT_FALSE(heroes.outdated());
    told(first, 3);
    EXPECT_EQ(heroes.find("a")->cls, 4);
    EXPECT_TRUE(heroes.outdated()) << "and is asked for";
}

TEST_F(PlayerTest, AnOlderAnswerOverwritesNothing) {
    Belongings& heroes = player().heroes();
    const long asked = questions().next();
    heroes.load(Value::parse(R"([{"_id": "a", "level": 31}])"));
    const Questions::Answering late(asked);
    heroes.update(Value::parse(R"({"_id": "a", "level": 30})"));
    EXPECT_EQ(heroes.find("a")->level, 31);
    EXPECT_TRUE(heroes.outdated()) << "which of them holds the servers will tell";
}

TEST_F(PlayerTest, ManualsHaveAnotherKeyForTheirNumber) {
    Belongings& manuals = player().manuals();
    manuals.load(Value::parse(R"([{"id": 71, "resId": 1}, {"id": 72, "resId": 2}])"));
    manuals.update(Value::parse(R"({"id": 72, "floor": 3})"));
    ASSERT_TRUE(manuals.find("72"));
    EXPECT_EQ(manuals.find("72")->record["floor"].toInt(), 3);
    EXPECT_TRUE(manuals.find("71")->record["floor"].isNull());
}

TEST_F(PlayerTest, TheOwnAccountIsKnownHoweverItIsSpelt) {
    player().session.account = "Wolf7";
    for (const char* spelling : {"Wolf7", "wolf7", "WOLF7"}) EXPECT_TRUE(player().isSelf(spelling));
    for (const char* other : {"wolf", "wolf77", ""}) EXPECT_FALSE(player().isSelf(other));
    player().session.accountEnd = "_s3";
    for (const char* spelling : {"Wolf7", "wolf7_s3"}) EXPECT_TRUE(player().isSelf(spelling));
    for (const char* other : {"wolf_s3", "wolf7_s4", "_s3", ""}) EXPECT_FALSE(player().isSelf(other));
}

TEST_F(PlayerTest, ARoleIsKnownByItsNumber) {
    player().session.account = "Wolf7";
    player().login(Value::parse(R"({"1": {"id": 90071992547409931}})"));
    EXPECT_TRUE(player().isSelf("", "90071992547409931"));
    EXPECT_FALSE(player().isSelf("wolf7", 90071992547409932)) << "another one of the same account";
}
