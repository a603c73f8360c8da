#include <algorithm>
#include <fstream>
#include <random>

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/TaskScheduler.h"
#include "game/Battle/BattleResultPopup.h"
#include "game/Battle/BattleScene.h"
#include "game/Battle/SkillAnimation.h"
#include "game/Core/Navigator.h"
#include "game/Player/Campaign.h"
#include "net/requests/Campaign.h"
#include "standin/BattleSetup.h"
#include "standin/StandinServers.h"
#include "tests/TestGame.h"
#include "tests/UiStand.h"
#include "ui/NetworkFeedback.h"

namespace {

// A battlefield on which a record is played without pictures, as fast as possible.
struct Ring : Scene {
    explicit Ring(const BattleRecord& record)
        : field(makeChild<BattleField>(size(), BattleField::GroundOptions{"caoyuan"})), play(field) {
        field.setPosition({size().width / 2, size().height / 2});
        for (const Fighter& fighter : record.playerFighters) field.placeCardInCell(1, fighter);
        for (const Fighter& fighter : record.enemies) field.placeCardInCell(2, fighter);
    }
    BattleField& field;
    BattlePlayback play;
};

struct BattlePlaybackTest : testing::Test {
    Ring& enter(const std::string& json) {
        record = BattleRecord(Json::parse(json));
        return game.show<Ring>(record);
    }
    // Returns the seconds until `over`, at most about `most`.
    double pass(const bool& over, double most = 60, double step = 0.05) {
        double time = 0;
        for (; !over && time < most; time += step) {
            taskScheduler().advanceTasks(step, step);
            context().service<DestroyedNodes>().clear();
        }
        return time;
    }
    std::string play(Ring& ring) {
        bool over = false;
        ring.play.start(record, {.onEnd = [&] {
                            EXPECT_FALSE(over) << "The playback must end only once.";
                            over = true;
                        }});
        pass(over);
        EXPECT_TRUE(over);
        bool never = false;
        pass(never, 3);
        return lives(ring);
    }
    static std::string lives(const Ring& ring) {
        std::string told;
        for (const int side : {1, 2})
            for (const BattleCard* card : ring.field.livingAndDeadCards(side))
                told += fmt::format("{}/{}:{} ", side, card->battlePosition.cellNumber, card->health());
        return told;
    }

    TestGame game;
    BattleRecord record;
};

constexpr auto duel =
    R"("f1":[{"id":107,"pos":2,"life":100,"anger":3}],"f2":[{"id":11011,"pos":1,"life":100},{"id":11012,"pos":5,"life":80,"initLife":160}])";

std::string duelWith(const std::string& steps) {
    return fmt::format(R"({{"d":[{{{}}},{}]}})", duel, steps);
}

}  // namespace

TEST_F(BattlePlaybackTest, IncompleteBattleRecordsArePlayedToTheirEnd) {
    const std::string blow = R"({"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[{"s":2,"p":1,"l":60,"d":40,"cnt":3}]})";
    const std::string end = R"({"n":2,"t":9,"win":1})";
    struct {
        const char* what;
        std::string steps;
        const char* lives;
    } const cases[] = {
        {"as it should be", blow + "," + end, "1/2:100 2/1:60 2/5:80 "},
        {"no end", blow, "1/2:100 2/1:60 2/5:80 "},
        {"steps after the end", end + "," + blow, "1/2:100 2/1:100 2/5:80 "},
        {"unknown steps", R"({"n":1,"t":7},{"n":1},)" + blow + "," + end, "1/2:100 2/1:60 2/5:80 "},
        {"an unknown skill", R"({"n":1,"t":3,"s":1,"p":2,"skill":987654,"tr":[{"s":2,"p":1,"l":60,"d":40}]})",
         "1/2:100 2/1:60 2/5:80 "},
        {"nobody acts", R"({"n":1,"t":3,"s":1,"p":4,"skill":101,"tr":[{"s":2,"p":1,"l":60,"d":40}]})",
         "1/2:100 2/1:60 2/5:80 "},
        {"nobody is hit", R"({"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[{"s":2,"p":6,"l":60,"d":40}]})",
         "1/2:100 2/1:100 2/5:80 "},
        {"no target at all", R"({"n":1,"t":3,"s":1,"p":2,"skill":1205})", "1/2:100 2/1:100 2/5:80 "},
        {"less than no life", R"({"n":1,"t":4,"s":2,"p":1,"b":10,"eff":1,"v":[-200],"l":-100})",
         "1/2:100 2/1:0 2/5:80 "},
        {"the dead are healed",
         R"({"n":1,"t":4,"s":2,"p":1,"b":10,"eff":1,"v":[-100],"l":0},{"n":1,"t":4,"s":2,"p":1,"b":9,"eff":1,"v":[50],"l":50})",
         "1/2:100 2/1:0 2/5:80 "},
        {"numbers without measure",
         R"({"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[{"s":2,"p":1,"l":-9223372036854775808,"d":9223372036854775807,"cnt":3,"a":2147483647}],"ta":[{"s":2,"p":5,"a":2147483647}]},)"
         R"({"n":1,"t":3,"s":-2147483648,"p":2,"skill":1205,"tr":[{"s":1,"p":2,"l":100,"h":9223372036854775807,"st":[4],"ms":7}]})",
         "1/2:100 2/1:0 2/5:80 "},
        {"nothing", "{}", "1/2:100 2/1:100 2/5:80 "},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        EXPECT_EQ(play(enter(duelWith(c.steps))), c.lives);
    }
}

TEST(BattleRecord, TalentsSkillsAndBuffsOfABattleRecordAreOrdered) {
    const TestGame game;
    const auto talentThat = [](int shows) {
        return table("data_talent_talent")
            .firstWhere([&](const Json& row) { return row["show"].toInt() == shows; })["id"]
            .toString();
    };
    const std::string talents = fmt::format(
        R"({{"sid":{},"prop":[],"skill":[]}},{{"sid":{},"prop":[{{"s":1,"p":2,"idx":21,"val":5}}],"skill":[]}},)"
        R"({{"sid":{},"prop":[],"skill":[]}},{{"sid":{},"prop":[],"skill":[]}})",
        talentThat(2), talentThat(1), talentThat(0), talentThat(3));
    const BattleRecord record(Json::parse(duelWith(fmt::format(
        R"({{"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[],"tal":[{}],"buff":[{{"s":2,"p":1,"b":1}}],"fb":[{{"s":2,"p":1,"skill":99,"tr":[]}}]}},)"
        R"({{"n":2,"t":4,"s":2,"p":1,"b":12,"eff":1,"k":[21,79],"v":[-5,-1],"l":95}})",
        talents))));
    std::string order;
    for (const BattleRecord::Turn& turn : record.turns)
        for (const Beat& beat : turn.beats) order += "TPSBt"[beat.index()];
    EXPECT_EQ(order, "TPSBTSTPt") << "expected: talent with its change, skill, buff, talent, counterattack, talent; "
                                     "loss of rage, tick of the buff";
}

TEST(BattleRecord, SurplusFightersAndHitsOfABattleRecordAreDropped) {
    const auto many = [](const std::string& one) {
        std::string all = one;
        for (int i = 0; i < 3000; ++i) all += "," + one;
        return all;
    };
    const TestGame game;
    const BattleRecord record(
        Json::parse(fmt::format(R"({{"d":[{{"f1":[{}],"f2":[]}},{{"t":3,"s":1,"p":2,"skill":105,"tr":[{}]}}]}})",
                                many(R"({"id":107,"pos":2,"life":1})"), many(R"({"s":2,"p":1,"d":5})"))));
    EXPECT_EQ(record.playerFighters.size(), 1u);
    EXPECT_LT(std::get<SkillBeat>(record.turns.at(0).beats.at(0)).hits.size(), 100u)
        << "Each hit is a number that rises on the screen.";
}

TEST_F(BattlePlaybackTest, RageBuffsAndHitsAreShownAsRecorded) {
    Ring& ring = enter(
        duelWith(R"({"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[{"s":2,"p":1,"l":60,"d":40,"a":1,"sa":4,"st":[2,3]}],)"
                 R"("ta":[{"s":2,"p":1,"a":2},{"s":2,"p":5,"a":1}],"buff":[{"s":2,"p":1,"b":1},{"s":2,"p":1,"b":8}]},)"
                 R"({"n":1,"t":4,"s":2,"p":1,"b":1,"eff":0,"l":60})"));
    play(ring);
    EXPECT_EQ(ring.field.timeScale(), 1) << "Time must run again after a critical hit.";
    EXPECT_EQ(ring.field.livingOrDeadCard({1, 2})->rage(), 4);
    EXPECT_EQ(ring.field.livingOrDeadCard({2, 1})->rage(), 3)
        << "It must have its own rage after the hit, plus the change.";
    EXPECT_EQ(ring.field.livingOrDeadCard({2, 5})->rage(), 1)
        << "It was not hit, so it must have its old rage, plus the change.";
    EXPECT_FALSE(ring.field.livingOrDeadCard({2, 1})->animatedCard().attachmentNode("body", 5).children().empty())
        << "Two buffs look alike, and one of them must be left.";
}

TEST_F(BattlePlaybackTest, RageThatLaterHitsIncludeIsCountedOnce) {
    Ring& ring = enter(duelWith(R"({"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[{"s":1,"p":2,"l":100,"a":1,"sa":1},)"
                                R"({"s":2,"p":1,"l":60,"d":40,"a":0,"sa":2}],"ta":[{"s":1,"p":2,"a":1}]})"));
    play(ring);
    EXPECT_EQ(ring.field.livingOrDeadCard({1, 2})->rage(), 2);
}

TEST_F(BattlePlaybackTest, TextsOfSeveralChangesDoNotOverlap) {
    const Json talent =
        table("data_talent_talent").firstWhere([](const Json& row) { return row["show"].toInt() == 1; });
    Ring& ring = enter(duelWith(fmt::format(
        R"({{"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[],"tal":[{{"sid":{},"skill":[],"prop":[)"
        R"({{"s":1,"p":2,"idx":79,"val":1}},{{"s":1,"p":2,"idx":22,"val":5}},{{"s":1,"p":2,"idx":23,"val":-5}}]}}]}})",
        talent["id"].toString())));
    bool over = false;
    ring.play.start(record, {.onEnd = [&] { over = true; }});
    for (std::size_t most = 0; !over; most = 0) {
        pass(over, 0.1);
        for (const auto& mark : ring.field.layerAboveCards().children())
            most += dynamic_cast<const Text*>(mark.get()) != nullptr;
        ASSERT_LE(most, 1u) << "The texts overlap.";
    }
}

TEST_F(BattlePlaybackTest, AnUnknownSkillStillShowsItsDamage) {
    Ring& ring =
        enter(duelWith(R"({"n":1,"t":3,"s":1,"p":2,"skill":987654,"tr":[{"s":2,"p":1,"l":60,"d":40,"a":3}]})"));
    bool over = false;
    ring.play.start(record, {.onEnd = [&] { over = true; }});
    pass(over, 0.1);
    EXPECT_TRUE(game.sees("-40"));
    EXPECT_EQ(ring.field.livingOrDeadCard({2, 1})->rage(), 3);
}

TEST_F(BattlePlaybackTest, SkippingABattleShowsItsFinalState) {
    // Finds a battle with a joint attack of two heroes.
    BattleSetup made{.seed = 3, .ownFighters = {104, 0, 0, 111, 0, 0}};
    for (bool found = false; !found; ++made.seed) {
        record = BattleRecord(Json::parse(simulateBattle(made).record));
        found = std::ranges::any_of(record.turns, [](const auto& turn) {
            return std::ranges::any_of(turn.beats, [](const Beat& beat) {
                return std::holds_alternative<SkillBeat>(beat) && std::get<SkillBeat>(beat).skillId == 1301;
            });
        });
    }
    for (const double when : {0.0, 0.3, 2.7, 9.1, 33.3}) {
        Ring& ring = game.show<Ring>(record);
        int ends = 0;
        long long damage = 0, whole = 0;
        for (const auto& turn : record.turns)
            for (const Beat& beat : turn.beats)
                if (const auto* skill = std::get_if<SkillBeat>(&beat)) whole += skill->totalDamage(2);
        ring.play.start(record,
                        {.onSkillDamageToEnemies = [&](long long more) { damage += more; }, .onEnd = [&] { ++ends; }});
        const bool never = false;
        pass(never, when);
        ring.play.skipToEnd();
        ring.play.skipToEnd();
        pass(never, 6);
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(damage, whole);
        for (const auto& [spot, life] : record.finalHealth) {
            const BattleCard* card = ring.field.livingOrDeadCard(spot);
            EXPECT_EQ(card->health(), life);
            EXPECT_EQ(card->isVisible(), life > 0);
            EXPECT_EQ(card->position(), ring.field.cellCenter(spot));
        }
        EXPECT_TRUE(ring.field.layerAboveCards().children().empty()) << "No effect may be left.";
    }
}

TEST_F(BattlePlaybackTest, EverySkillHitsInTimeAtTheHighestSpeed) {
    for (const Json& skill : table("data_battleskill_battleskill").rows())
        for (const int side : {1, 2}) {
            SCOPED_TRACE(fmt::format("{} of side {}", skill["id"].toString(), side));
            Ring& ring = enter(fmt::format(
                R"({{"d":[{{"f1":[{0}],"f2":[{0}]}}]}})",
                R"({"id":104,"pos":2,"life":100},{"id":111,"pos":4,"life":100},{"id":111,"pos":6,"life":100})"));
            ring.field.setSpeed(BattleScene::maxSpeed * 0.9f);
            bool over = false;
            const int other = 3 - side;
            playSkillAndApplyHits(ring.field,
                                  {.actor = {side, 4},
                                   .skillId = skill["id"].toInt(),
                                   .hits = {{.target = {other, 4}, .healthAfter = 70, .damage = 30, .hitCount = 3},
                                            {.target = {other, 6}, .healthAfter = 0, .damage = 100}}},
                                  [&] { over = true; });
            double time = 0;
            bool seen = false, inPicture = true;
            while (!over && time < 5) {
                time += pass(over, 0.01, 1 / 60.0);
                seen |= !over && ring.field.livingOrDeadCard({other, 4})->health() < 100;
                const float back = ring.field.livingOrDeadCard({side, 4})->position().y;
                inPicture &= side == 1 ? back > 0 : back < ring.field.size().height;
            }
            EXPECT_TRUE(inPicture) << "The attacker leaves the field behind his own side.";
            EXPECT_TRUE(seen) << "No effect shows the hits.";
            const bool together = skill["arr_funcs"][0][0].toInt() == 5;  // The two heroes meet first.
            EXPECT_LE(time, together ? 1.2 : 1);
            EXPECT_EQ(ring.field.livingOrDeadCard({other, 4})->health(), 70);
            EXPECT_FALSE(ring.field.livingOrDeadCard({other, 6})->isAlive());
        }
}

// Starts battles as the game's modes do, with stand-in servers.
struct BattleSceneTest : testing::Test {
    BattleSceneTest() {
        setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));
        player().updateStats({.level = 40});
        game.show<Scene>();
    }
    ~BattleSceneTest() override { setRequestFeedback(std::make_unique<RequestFeedback>()); }

    BattleScene& fight(BattleOptions battle) {
        battle.showResult = [this](BattleScene& host, const Json& reply) {
            ++ends;
            won = host.isWon();
            last = reply;
        };
        auto scene = std::make_unique<BattleScene>(std::move(battle));
        BattleScene& host = *scene;
        scenes().push(*scenes().topScene(), std::move(scene), 0);
        game.frames(2);
        return host;
    }
    void until(const int& count, int wanted, double most = 200) {
        for (double time = 0; count < wanted && time < most; time += 0.5) game.seconds(0.5);
        ASSERT_EQ(count, wanted);
    }
    BattleOptions stageFight() {
        return {.stageOrDungeonId = 110102, .requestForEachWave = [](int wave) {
                    return Request{request::fightStage, {{"id", 110102}, {"type", wave}}};
                }};
    }
    static std::string shortFight(const std::string& more) {
        return battleReply(
            {.seed = 5, .maxRounds = 2, .ownFighters = scaledToPower({0, 107}, 1e6), .enemies = {0, 11011}}, more);
    }

    StandinServers servers{""};
    TestGame game{{.serverUrlOverride = servers.url()}};
    int ends = 0;
    bool won = false;
    Json last;
};

TEST_F(BattleSceneTest, LongBattlesChangeTheirMusic) {
    servers.setReply("battle.pve", "#refuse 99999 军粮未到");             // The refusal makes the battle wait.
    constexpr int stages[][2] = {{110101, 1}, {110102, 2}, {110204, 4}};  // The second number is that of the music.
    for (const auto [stage, tune] : stages) {
        BattleOptions battle = stageFight();
        battle.stageOrDungeonId = stage;
        fight(std::move(battle));
        EXPECT_EQ(audio().requestedMusicName(), fmt::format("sound/pve0{}", tune));
        game.seconds(61);
        // Music with even numbers is the same.
        EXPECT_EQ(audio().requestedMusicName(), tune % 2 ? "sound/pve02" : "sound/pve01") << stage;
        game.seconds(60);
        EXPECT_EQ(audio().requestedMusicName(), fmt::format("sound/pve0{}", tune));
    }
}

TEST_F(BattleSceneTest, AFailedBattleRequestCanBeRepeatedOrLeft) {
    servers.setReply("battle.pve", "#refuse 99999 军粮未到");
    audio().playMusic("title_day");
    fight(stageFight());
    EXPECT_NE(audio().requestedMusicName(), "title_day");
    game.pilot.waitUntilVisible("军粮未到", 5);
    game.tap(tr("@BattleAgain"));
    game.seconds(1);
    game.pilot.waitUntilVisible("军粮未到", 5);
    EXPECT_EQ(servers.receivedRequests().size(), 2u);
    servers.reset();
    servers.setReply("battle.pve", R"({"0":"","2":[]})");
    game.tap(tr("@BattleAgain"));
    game.pilot.waitUntilVisible(tr("@netUnsure"), 5);
    servers.reset();
    servers.setReply("battle.pve", shortFight(R"("3":[])"));
    game.tap(tr("@BattleAgain"));
    until(ends, 1);
    EXPECT_TRUE(won);

    servers.setReply("battle.pve", "#refuse 99999 军粮未到");
    fight(stageFight());
    game.pilot.waitUntilVisible(tr("@BattleLeave"), 5);
    game.tap(tr("@BattleLeave"));
    game.seconds(1);
    EXPECT_EQ(audio().requestedMusicName(), "title_day");
    EXPECT_EQ(ends, 1) << "The battle was left, not fought.";

    servers.reset();
    servers.setReply("battle.pve", "#refuse 10000");
    fight(stageFight());
    game.seconds(2);
    EXPECT_FALSE(game.sees(tr("@BattleLeave"))) << "There is no message to read.";
    EXPECT_EQ(audio().requestedMusicName(), "title_day");
}

TEST_F(BattleSceneTest, TheOwnHeroesAppearWhileTheBattleIsLoading) {
    servers.setReply("battle.pve", "#delay 1\n" + shortFight(R"("3":[])"));
    BattleOptions battle = stageFight();
    battle.playerFightersIfKnown = {{.heroId = 107, .cellNumber = 2}, {.heroId = 104, .cellNumber = 5}};
    fight(std::move(battle));
    const char* const zhaoYun = "card?quality=6&glyph=云";
    game.seconds(0.7);
    EXPECT_TRUE(game.sees(zhaoYun));
    EXPECT_TRUE(game.reads("roundLabel", "0/30"));
    game.pilot.waitUntilVisible("1/30", 20);
    EXPECT_TRUE(game.sees(zhaoYun));
    game.drag({320, 480}, {320, 480});  // A touch shows the names.
    game.pilot.waitUntilVisible("赵云", 5);
    EXPECT_FALSE(game.sees(Item::hero(104).name())) << "He must not be among the heroes who really fight.";
    until(ends, 1);
}

TEST_F(BattleSceneTest, WavesFollowUntilTheServerReportsTheLastOne) {
    for (int wave = 1; wave <= 3; ++wave)
        servers.setReply(fmt::format("actbattle.elitePve@npc={}", wave),
                         shortFight(fmt::format(R"("5":[0,0,{}])", wave % 3)));
    std::string rounds;
    BattleScene& host = fight({.kind = BattleKind::EliteDungeonBattle,
                               .stageOrDungeonId = 1,
                               .requestForEachWave =
                                   [](int wave) {
                                       return Request{request::fightEliteDungeon, {{"id", 1}, {"npc", wave}}};
                                   },
                               .onRoundStart = [&](int round) { rounds += std::to_string(round); }});
    until(ends, 1);
    EXPECT_EQ(servers.receivedRequests().size(), 3u);
    EXPECT_EQ(rounds, "111");
    game.seconds(5);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(host.ui["skipBtn"].isVisible());
}

TEST_F(BattleSceneTest, TheBattleSpeedIsKeptForTheNextBattle) {
    const Json reply = Json::parse(battleReply({.seed = 3}));
    BattleScene* host = &fight({.kind = BattleKind::ContestBattle, .firstWaveReply = reply});
    game.tap("speedBtn").seconds(0.5).tap("speedBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("×3"));
    EXPECT_EQ(host->totalTimeScale(), 1) << "Only the battlefield may be faster.";
    host->leaveBattle();
    game.seconds(0.5);
    fight({.kind = BattleKind::ContestBattle, .firstWaveReply = reply});
    EXPECT_TRUE(game.sees("×3"));
    game.tap("speedBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("×1"));
}

TEST_F(BattleSceneTest, PlayersInABattleAreShownWithTheirOwnNames) {
    player().updateStats({.name = "云中客"});
    const std::string reply = battleReply({.seed = 3, .ownFighters = {0, 1}, .enemies = {0, 1}});
    fight({.kind = BattleKind::ContestBattle, .firstWaveReply = Json::parse(reply), .opponentPlayerName = "燕北侠"});
    game.seconds(3);
    EXPECT_FALSE(game.sees("燕北侠") || game.sees("云中客"));
    game.drag({320, 480}, {320, 480});
    EXPECT_TRUE(game.sees("燕北侠") && game.sees("云中客")) << "A touch must show all names.";
    fight({.kind = BattleKind::ContestBattle, .firstWaveReply = Json::parse(reply), .opponentPlayerName = "燕北侠"});
    game.seconds(3);
    EXPECT_TRUE(game.sees("燕北侠")) << "The names must stay in the next battle.";
    game.tap("燕北侠").frames(2);
    EXPECT_FALSE(game.sees("燕北侠") || game.sees("云中客")) << "The next touch must hide the names.";
}

TEST_F(BattleSceneTest, SkippingABattleDependsOnItsKindLevelAndStage) {
    const std::string reply = battleReply({.seed = 3});
    struct {
        BattleKind kind;
        int level, stage;
        bool skips, shown, allowed;
    } const cases[] = {
        {BattleKind::CampaignBattle, 1, 110102, false, true, false},
        {BattleKind::CampaignBattle, 1, 110102, true, true, true},
        {BattleKind::CampaignBattle, 99, 110102, false, true, true},
        {BattleKind::ActivityDungeonBattle, 1, 1, false, true, true},
        {BattleKind::ActivityDungeonBattle, 1, 2, false, true, false},
        {BattleKind::ContestBattle, 1, 0, false, true, true},
        {BattleKind::FriendBattle, 99, 0, false, false, false},
        {BattleKind::StoryBattle, 99, 0, false, false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("kind {}, level {}, stage {}", int(c.kind), c.level, c.stage));
        player().updateStats({.level = c.level});
        ends = 0;
        BattleScene& host = fight({.kind = c.kind,
                                   .stageOrDungeonId = c.stage,
                                   .firstWaveReply = Json::parse(reply),
                                   .canSkipAtAnyLevel = c.skips});
        game.seconds(4);  // The entrance takes this long.
        EXPECT_EQ(game.sees("skipBtn"), c.shown);
        EXPECT_EQ(game.sees("lockNote"), c.shown && !c.allowed)
            << "A locked button must say from which level on it works.";
        if (c.shown) game.tap("skipBtn").seconds(3);
        EXPECT_EQ(ends, int(c.allowed));
        host.leaveBattle();
        game.seconds(0.5);
    }
}

TEST_F(BattleSceneTest, StoriesAppearDuringABattleUntilTheyAreSkipped) {
    std::string told;
    int skipAt = 100;
    storyTeller().showPages = [&](Widget& over, const Json& pages, const std::function<void(bool)>& then) {
        told += pages[0].toString() + " ";
        over.runAfter(0.1, [then, skips = --skipAt == 0] { then(skips); });
    };
    const std::string reply = battleReply({.seed = 21, .maxRounds = 1, .ownFighters = {104, 107, 111, 109, 0, 112}});
    const auto play = [&](BattleOptions battle) {
        told.clear();
        ends = 0;
        battle.firstWaveReply = Json::parse(reply);
        BattleScene& host = fight(battle);
        until(ends, 1, 900);
        host.leaveBattle();
        game.seconds(0.5);
        return told;
    };
    EXPECT_EQ(play({.kind = BattleKind::StoryBattle}), "11 17 18 19 20 21 22 23 24 ");
    EXPECT_EQ(play({.stageOrDungeonId = 110101, .wasStageNeverWon = true}), "4 5 10 ");
    EXPECT_EQ(play({.stageOrDungeonId = 110101}), "") << "Stories must not be repeated after a win.";
    skipAt = 2;
    EXPECT_EQ(play({.stageOrDungeonId = 110101, .wasStageNeverWon = true}), "4 5 ");
    EXPECT_EQ(play({.stageOrDungeonId = 110101, .wasStageNeverWon = true}), "4 5 10 ")
        << "A skip must hold for one battle only.";
}

TEST_F(BattleSceneTest, AWonStageShowsItsRewardsAndLeadsBackToItsChapter) {
    servers.setReply("battle.pve", shortFight(R"("3":[{"id":4012,"n":2,"t":7}],"4":[{"id":2,"n":135}],"5":41,"6":7)"));
    servers.setReply("usr.playerInfo", R"({"0":"","1":{},"2":[],"3":1})");
    servers.setReply("fmt.list", R"({"0":"","1":[{"_id":"1","resId":104,"cls":7,"pos":1,"base":[900]}],"2":[[]]})");
    player().updateStats({.stamina = 50});
    campaign().loadChapter(1101, Json::parse(R"({"1":{"110102":{"cnt":3,"star":0},"110103":{"cnt":0,"star":0}}})"));
    navigator().goToScreen(
        ScreenId::CampaignBattleScreen,
        Json::parse(R"({"levelData":{"id":110102},"grade":1,"star":1,"needPower":5,"isPassed":true})"));
    game.pilot.waitUntilVisible("确定", 60);
    EXPECT_EQ(player().stamina().current, 45);
    EXPECT_EQ(player().level(), 41);
    EXPECT_EQ(campaign().chapter(1101)->stagesById.at(110102).bestStars, 1);
    EXPECT_GT(campaign().chapter(1101)->stagesById.at(110103).remainingTriesToday, 0) << "The next stage must be open.";
    game.seconds(2);
    EXPECT_TRUE(game.sees("energyGainLabel")) << "The new level must be shown over the result.";
    EXPECT_TRUE(game.reads("nameLabel", "2-东汉长枪兵"));
    EXPECT_TRUE(game.reads("coinLabel1", "银币 +135"));
    EXPECT_TRUE(game.reads("levelLabel", "LV.41"));
    EXPECT_EQ(servers.receivedRequests()[0].action, "list") << "The line-up must be requested before the battle.";
    EXPECT_EQ(servers.receivedRequests()[1].values["id"].toInt(), 110102);
    const auto leave = [&] {  // Closes the new level and the features that it opens.
        for (int i = 0; i < 9 && game.sees("确定"); ++i) game.tap("确定").seconds(1);
    };
    servers.setReply("battle.world", "#cut");
    leave();
    EXPECT_NE(navigator().currentScreenId(), ScreenId::ChapterScreen) << "The way back must be repeatable.";
    servers.setReply("battle.world", R"({"0":"","1":11,"2":1101,"3":110103})");
    leave();
    EXPECT_EQ(navigator().currentScreenId(), ScreenId::ChapterScreen);
}

TEST_F(BattleSceneTest, AChestOpenedByABattleIsShownBeforeNewFeatures) {
    servers.setReply("battle.pve", shortFight(R"("3":[],"4":[],"5":12,"6":7)"));
    servers.setReply("usr.playerInfo", R"({"0":"","1":{},"2":[],"3":1})");
    player().updateStats({.level = 11, .stamina = 50});
    player().markLevelAnnouncedAndGainsIncluded();
    campaign().loadChapter(1101, Json::parse(R"({"1":{"110102":{"cnt":3,"star":0}},"2":{"stars":2,"box":[1,1,1]}})"));
    navigator().goToScreen(
        ScreenId::CampaignBattleScreen,
        Json::parse(R"({"levelData":{"id":110102},"grade":1,"star":0,"needPower":5,"isPassed":true})"));
    game.pilot.waitUntilVisible("energyGainLabel", 60);
    game.tap("confirmBtn").seconds(0.5).tap("confirmBtn").seconds(1);
    EXPECT_TRUE(game.sees("rewardBtn")) << game.pilot.screenDescription();
    EXPECT_FALSE(game.sees("新功能开启"));
    game.tap("closeBtn").seconds(1);
    EXPECT_TRUE(game.sees("新功能开启")) << game.pilot.screenDescription();
}

// Skips, speeds up, leaves, covers or resizes battles at random moments, with damaged records.
TEST_F(BattleSceneTest, ADisturbedBattleEndsOnceAndRestoresTheMusic) {
    constexpr std::pair<int, int> windows[] = {{640, 960}, {640, 1386}, {768, 1024}, {1200, 300}};
    constexpr BattleKind kinds[] = {BattleKind::ContestBattle, BattleKind::StoryBattle, BattleKind::WorldBossBattle};
    constexpr const char* oddities[] = {"null",   "-1", "9223372036854775807", "1e300", "[]",
                                        R"("x")", "0",  "2147483647"};
    for (unsigned seed = 1; seed <= 16; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 chance(seed);
        const auto any = [&](std::size_t count) { return std::size_t(chance() % count); };
        std::string reply = battleReply({.seed = seed, .maxRounds = 2});
        for (std::size_t i = any(30) * (seed % 2); i > 0; --i) {
            const std::size_t from = reply.find(':', any(reply.size())) + 1,
                              to = reply.find_first_not_of("-0123456789", from);
            if (from > 0 && to > from) reply.replace(from, to - from, oddities[any(std::size(oddities))]);
        }
        ends = 0;
        audio().playMusic("title_day");
        WeakRef<BattleScene> host(fight({.kind = kinds[seed % 3], .firstWaveReply = Json::parse(reply)}));
        const bool fought = Json::parse(reply)["2"][0]["d"][0]["f2"].listSize() > 0;
        const std::size_t leaves = seed % 4 ? 0 : any(900);
        for (std::size_t i = 1; host && !ends && i < 9000; ++i) {
            taskScheduler().advanceTasks(0.05, 0.05);
            if (i == leaves) host->leaveBattle();
            if (any(50) > 0) continue;
            if (const std::size_t what = any(9); what < 4)
                app().resizeWindow(windows[what].first, windows[what].second);
            else if (what == 4)
                host->handleKey(Key::Back);
            else if (what < 7)
                host->ui.get<Button>("speedBtn").triggerTap();
            else
                scenes().push(*scenes().topScene(), std::make_unique<Scene>(), 0), game.frames(2),
                    scenes().pop(scenes().topScene(), 0);
            game.frames(1);
        }
        EXPECT_TRUE(ends == 1 || !host || !fought);
        if (host) host->leaveBattle();
        game.seconds(3);
        EXPECT_FALSE(host);
        EXPECT_LE(ends, 1);
        EXPECT_EQ(audio().requestedMusicName(), "title_day");
    }
    game.misses("unknown card ");
}

// Plays a thousand random battles at the highest speed.
struct RandomBattles : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(AThousand, RandomBattles, testing::Range(0, 1000, 50));

TEST_P(RandomBattles, RandomBattlesEndWithTheRecordedHealth) {
    const TestGame game;
    for (unsigned seed = unsigned(GetParam()) + 1; seed <= unsigned(GetParam()) + 50; ++seed) {
        SCOPED_TRACE(seed);
        BattleSetup fight{.seed = seed, .maxRounds = int(seed % 30) + 1};
        fight.ownFighters = scaledToPower(fight.ownFighters, double(totalPower(fight.enemies)) * (1 + seed % 3 * 0.5));
        const BattleRecord record(Json::parse(simulateBattle(fight).record));
        auto scene = std::make_unique<Ring>(record);
        Ring& ring = *scene;
        scenes().replaceAll(std::move(scene), 0);
        scenes().applyPendingChangesAndCalls();
        ring.field.setSpeed(BattleScene::maxSpeed);

        bool over = false;
        double time = 0;
        ring.play.start(record, {.onEnd = [&] { over = true; }});
        for (; !over && time < 3000; time += 0.2) {
            taskScheduler().advanceTasks(0.2, 0.2);
            context().service<DestroyedNodes>().clear();
        }
        ASSERT_TRUE(over);
        for (const auto& [spot, life] : record.finalHealth)
            ASSERT_EQ(ring.field.livingOrDeadCard(spot)->health(), life)
                << "side " << spot.sideNumber << ", cell " << spot.cellNumber;
    }
}

TEST(BattleResultTest, TheBattleResultGrowsWithItsRewards) {
    TestGame game;
    Stand& stand = game.show<Stand>();
    const auto heightWith = [&](std::size_t things) {
        const std::vector<ItemStack> won(things, ItemStack{Item::fromItemTable(4007), 1});
        return stand.open<BattleResultPopup>({.isWon = true, .items = won}).panel().size().height;
    };
    EXPECT_GT(heightWith(5), heightWith(4) + 100) << "Five items need a second line.";
}

TEST(BattleResultTest, ADefeatSuggestsOnlyUnlockedScreens) {
    TestGame game;
    const auto ways = [&](int level) {
        player().updateStats({.level = level});
        Stand& stand = game.show<Stand>();
        stand.open<BattleResultPopup>({.isWon = false});
        game.seconds(0.5);
        std::string shown;
        for (const char* way : {"heroesBtn", "lineUpBtn", "fameBtn", "spiritBtn"})
            if (game.sees(way)) shown += std::string(way) + " ";
        return shown;
    };
    EXPECT_EQ(ways(11), "heroesBtn lineUpBtn ");
    EXPECT_EQ(ways(12), "heroesBtn lineUpBtn fameBtn ");
    EXPECT_EQ(ways(22), "heroesBtn lineUpBtn fameBtn spiritBtn ");
}

TEST(BattleResultTest, RewardsOfAFirstWinAreLabelled) {
    for (const bool isFirst : {true, false}) {
        TestGame game;
        Stand& stand = game.show<Stand>();
        stand.open<BattleResultPopup>(
            {.isWon = true, .items = {ItemStack{Item::fromItemTable(4007), 1}}, .isFirstWinOfDifficulty = isFirst});
        game.seconds(0.5);
        EXPECT_EQ(game.sees("首胜奖励"), isFirst);
    }
}

// This is not a check: it writes the replies of the stand-in servers to battles.
TEST(Battle, DISABLED_WriteStandinReplies) {
    const TestGame game;
    const std::string gains =
        R"("3": [{"id": 212, "n": 3, "t": 12}, {"id": 4012, "n": 1, "t": 7}], "4": [{"id": 2, "n": 320}, {"id": 7, "n": 60}, {"id": 6, "n": 25}])";
    const std::vector<BattleFighter> heroes = {107, 104, 111, 136, 109, 112}, newcomers = {1, 3, 7};
    const double usual = double(totalPower(newcomers));
    const auto write = [](const std::string& name, bool won, BattleSetup battle, const std::string& more) {
        for (;; ++battle.seed) {
            const std::string reply = battleReply(battle, more);
            const BattleRecord record(Json::parse(reply)["2"][0]);
            if (record.isWon != won || record.turns.size() < 12) continue;
            std::ofstream("standin/replies/" + name + ".json") << reply << '\n';
            return;
        }
    };
    write("battle.pve@id=110101", true,
          {.seed = 200, .ownFighters = newcomers, .enemies = scaledToPower({0, 11012, 0, 11011, 0, 11011}, usual / 2)},
          gains + R"(, "5": 2, "6": 8)");
    write("battle.pve@id=2", false,
          {.seed = 300,
           .ownFighters = newcomers,
           .enemies = scaledToPower({61025, 61024, 61023, 61022, 61021, 61020}, usual * 2)},
          R"("3": [], "4": [])");
    write("battle.pve@id=1", true,
          {.seed = 400,
           .ownFighters = {104, 107, 111, 109, 0, 112},
           .enemies = scaledToPower({61022, 61024, 61022, 61023, 61025, 61014}, double(totalPower(heroes)) * 0.8)},
          gains);
    for (int wave = 1; wave <= 3; ++wave)
        write(fmt::format("actbattle.elitePve@npc={}", wave), true,
              {.seed = 500u + unsigned(wave) * 40, .ownFighters = heroes},
              (wave < 3 ? "" : gains + ", ") + fmt::format(R"("5": [0, 0, {}])", wave < 3 ? wave : 0));
}
