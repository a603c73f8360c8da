#include <algorithm>
#include <fstream>
#include <random>

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Sound.h"
#include "engine/Tasks.h"
#include "game/Battle/BattleHost.h"
#include "game/Battle/BattleResult.h"
#include "game/Battle/SkillShow.h"
#include "game/Core/Navigator.h"
#include "game/Player/Campaign.h"
#include "net/requests/Campaign.h"
#include "standin/Fight.h"
#include "standin/Standin.h"
#include "tests/TestGame.h"
#include "tests/UiStand.h"
#include "ui/WaitFace.h"

namespace {

// The field of a battle, and its record played there without pictures, as fast as it goes.
struct Ring : Scene {
    explicit Ring(const BattleRecord& record)
        : field(make<BattleField>(size(), BattleField::Ground{"caoyuan"})), play(field) {
        field.setPosition({size().width / 2, size().height / 2});
        for (const Fighter& fighter : record.own) field.enter(1, fighter);
        for (const Fighter& fighter : record.enemies) field.enter(2, fighter);
    }
    BattleField& field;
    BattlePlay play;
};

struct RingTest : testing::Test {
    Ring& enter(const std::string& json) {
        record = BattleRecord(Value::parse(json));
        return game.show<Ring>(record);
    }
    // Returns the seconds until `over`, or until there has been enough.
    double pass(const bool& over, double most = 60, double step = 0.05) {
        double time = 0;
        for (; !over && time < most; time += step) {
            tasks().step(step, step);
            context().service<Graveyard>().clear();
        }
        return time;
    }
    std::string play(Ring& ring) {
        bool over = false;
        ring.play.start(record, {.done = [&] {
                            EXPECT_FALSE(over) << "it ends once";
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
            for (const BattleCard* card : ring.field.cards(side))
                told += fmt::format("{}/{}:{} ", side, card->spot.place, card->lifeLeft());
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

TEST_F(RingTest, ARecordIsPlayedWhateverItLacks) {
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

TEST(BattleRecord, PutsWhatHappensInItsOrder) {
    const TestGame game;
    const auto talentThat = [](int shows) {
        return table("data_talent_talent")
            .first([&](const Value& row) { return row["show"].toInt() == shows; })["id"]
            .toString();
    };
    const std::string talents = fmt::format(
        R"({{"sid":{},"prop":[],"skill":[]}},{{"sid":{},"prop":[{{"s":1,"p":2,"idx":21,"val":5}}],"skill":[]}},)"
        R"({{"sid":{},"prop":[],"skill":[]}},{{"sid":{},"prop":[],"skill":[]}})",
        talentThat(2), talentThat(1), talentThat(0), talentThat(3));
    const BattleRecord record(Value::parse(duelWith(fmt::format(
        R"({{"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[],"tal":[{}],"buff":[{{"s":2,"p":1,"b":1}}],"fb":[{{"s":2,"p":1,"skill":99,"tr":[]}}]}},)"
        R"({{"n":2,"t":4,"s":2,"p":1,"b":12,"eff":1,"k":[21,79],"v":[-5,-1],"l":95}})",
        talents))));
    std::string order;
    for (const BattleRecord::Turn& turn : record.turns)
        for (const Beat& beat : turn.beats) order += "TPSBt"[beat.index()];
    EXPECT_EQ(order, "TPSBTSTPt")
        << "talent with its change, skill, buff, talent, answer, talent; a loss of anger, the tick";
}

TEST(BattleRecord, HoldsNoMoreThanAFieldCanShow) {
    const auto many = [](const std::string& one) {
        std::string all = one;
        for (int i = 0; i < 3000; ++i) all += "," + one;
        return all;
    };
    const TestGame game;
    const BattleRecord record(
        Value::parse(fmt::format(R"({{"d":[{{"f1":[{}],"f2":[]}},{{"t":3,"s":1,"p":2,"skill":105,"tr":[{}]}}]}})",
                                 many(R"({"id":107,"pos":2,"life":1})"), many(R"({"s":2,"p":1,"d":5})"))));
    EXPECT_EQ(record.own.size(), 1u);
    EXPECT_LT(std::get<SkillBeat>(record.turns.at(0).beats.at(0)).blows.size(), 100u) << "each is a number that rises";
}

TEST_F(RingTest, AngerBuffsAndBlowsShowAsTheRecordSays) {
    Ring& ring = enter(
        duelWith(R"({"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[{"s":2,"p":1,"l":60,"d":40,"a":1,"sa":4,"st":[2,3]}],)"
                 R"("ta":[{"s":2,"p":1,"a":2},{"s":2,"p":5,"a":1}],"buff":[{"s":2,"p":1,"b":1},{"s":2,"p":1,"b":8}]},)"
                 R"({"n":1,"t":4,"s":2,"p":1,"b":1,"eff":0,"l":60})"));
    play(ring);
    EXPECT_EQ(ring.field.speed(), 1) << "a critical blow has stopped time, and it runs again";
    EXPECT_EQ(ring.field.card({1, 2})->anger(), 4);
    EXPECT_EQ(ring.field.card({2, 1})->anger(), 3) << "its own after the blow, and the change";
    EXPECT_EQ(ring.field.card({2, 5})->anger(), 1) << "no target: what it had, and the change";
    EXPECT_FALSE(ring.field.card({2, 1})->figure().part("body", 5).children().empty())
        << "two buffs look alike, and one is left";
}

TEST_F(RingTest, AChangeOfAngerThatLaterBlowsTellAlreadyCountsOnce) {
    Ring& ring = enter(duelWith(R"({"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[{"s":1,"p":2,"l":100,"a":1,"sa":1},)"
                                R"({"s":2,"p":1,"l":60,"d":40,"a":0,"sa":2}],"ta":[{"s":1,"p":2,"a":1}]})"));
    play(ring);
    EXPECT_EQ(ring.field.card({1, 2})->anger(), 2);
}

TEST_F(RingTest, EachChangeOfACardCanBeRead) {
    const Value talent = table("data_talent_talent").first([](const Value& row) { return row["show"].toInt() == 1; });
    Ring& ring = enter(duelWith(fmt::format(
        R"({{"n":1,"t":3,"s":1,"p":2,"skill":101,"tr":[],"tal":[{{"sid":{},"skill":[],"prop":[)"
        R"({{"s":1,"p":2,"idx":79,"val":1}},{{"s":1,"p":2,"idx":22,"val":5}},{{"s":1,"p":2,"idx":23,"val":-5}}]}}]}})",
        talent["id"].toString())));
    bool over = false;
    ring.play.start(record, {.done = [&] { over = true; }});
    for (std::size_t most = 0; !over; most = 0) {
        pass(over, 0.1);
        for (const auto& mark : ring.field.above().children()) most += dynamic_cast<const Text*>(mark.get()) != nullptr;
        ASSERT_LE(most, 1u) << "they lie over each other";
    }
}

TEST_F(RingTest, AnUnknownSkillShowsWhatItDoes) {
    Ring& ring =
        enter(duelWith(R"({"n":1,"t":3,"s":1,"p":2,"skill":987654,"tr":[{"s":2,"p":1,"l":60,"d":40,"a":3}]})"));
    bool over = false;
    ring.play.start(record, {.done = [&] { over = true; }});
    pass(over, 0.1);
    EXPECT_TRUE(game.sees("-40"));
    EXPECT_EQ(ring.field.card({2, 1})->anger(), 3);
}

TEST_F(RingTest, ASkipLeavesTheFieldAsTheRecordEnds) {
    // In the middle of an attack of two, with everything in the air.
    Fight made{.seed = 3, .own = {104, 0, 0, 111, 0, 0}};
    for (bool found = false; !found; ++made.seed) {
        record = BattleRecord(Value::parse(fought(made).record));
        found = std::ranges::any_of(record.turns, [](const auto& turn) {
            return std::ranges::any_of(turn.beats, [](const Beat& beat) {
                return std::holds_alternative<SkillBeat>(beat) && std::get<SkillBeat>(beat).skill == 1301;
            });
        });
    }
    for (const double when : {0.0, 0.3, 2.7, 9.1, 33.3}) {
        Ring& ring = game.show<Ring>(record);
        int ends = 0;
        long long damage = 0, whole = 0;
        for (const auto& turn : record.turns)
            for (const Beat& beat : turn.beats)
                if (const auto* skill = std::get_if<SkillBeat>(&beat)) whole += skill->damage(2);
        ring.play.start(record, {.damage = [&](long long more) { damage += more; }, .done = [&] { ++ends; }});
        const bool never = false;
        pass(never, when);
        ring.play.skip();
        ring.play.skip();
        pass(never, 6);
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(damage, whole);
        for (const auto& [spot, life] : record.lastLife) {
            const BattleCard* card = ring.field.card(spot);
            EXPECT_EQ(card->lifeLeft(), life);
            EXPECT_EQ(card->visible(), life > 0);
            EXPECT_EQ(card->position(), ring.field.place(spot));
        }
        EXPECT_TRUE(ring.field.above().children().empty()) << "nothing is left in the air";
    }
}

TEST_F(RingTest, EverySkillLandsItsBlowsAndTakesNoMoreThanASecondAtTheHighestSpeed) {
    for (const Value& skill : table("data_battleskill_battleskill").rows())
        for (const int side : {1, 2}) {
            SCOPED_TRACE(fmt::format("{} of side {}", skill["id"].toString(), side));
            Ring& ring = enter(fmt::format(
                R"({{"d":[{{"f1":[{0}],"f2":[{0}]}}]}})",
                R"({"id":104,"pos":2,"life":100},{"id":111,"pos":4,"life":100},{"id":111,"pos":6,"life":100})"));
            ring.field.setPace(BattleHost::fastest * 0.9f);
            bool over = false;
            const int other = 3 - side;
            playSkill(ring.field,
                      {.actor = {side, 4},
                       .skill = skill["id"].toInt(),
                       .blows = {{.spot = {other, 4}, .life = 70, .damage = 30, .hits = 3},
                                 {.spot = {other, 6}, .life = 0, .damage = 100}}},
                      [&] { over = true; });
            double time = 0;
            bool seen = false, inPicture = true;
            while (!over && time < 5) {
                time += pass(over, 0.01, 1 / 60.0);
                seen |= !over && ring.field.card({other, 4})->lifeLeft() < 100;
                const float back = ring.field.card({side, 4})->position().y;
                inPicture &= side == 1 ? back > 0 : back < ring.field.size().height;
            }
            EXPECT_TRUE(inPicture) << "he leaves it behind his own back";
            EXPECT_TRUE(seen) << "no effect lands the blows";
            const bool together = skill["arr_funcs"][0][0].toInt() == 5;  // two heroes meet first
            EXPECT_LE(time, together ? 1.2 : 1);
            EXPECT_EQ(ring.field.card({other, 4})->lifeLeft(), 70);
            EXPECT_FALSE(ring.field.card({other, 6})->alive());
        }
}

// Battles as their modes start them, with servers that answer.
struct HostTest : testing::Test {
    HostTest() {
        setNetFace(std::make_unique<WaitFace>([] {}));
        player().set({.level = 40});
        game.show<Scene>();
    }
    ~HostTest() override { setNetFace(std::make_unique<NetFace>()); }

    BattleHost& fight(Battle battle) {
        battle.end = [this](BattleHost& host, const Value& reply) {
            ++ends;
            won = host.won();
            last = reply;
        };
        auto scene = std::make_unique<BattleHost>(std::move(battle));
        BattleHost& host = *scene;
        stage().push(*stage().scene(), std::move(scene), 0);
        game.frames(2);
        return host;
    }
    void until(const int& count, int wanted, double most = 200) {
        for (double time = 0; count < wanted && time < most; time += 0.5) game.seconds(0.5);
        ASSERT_EQ(count, wanted);
    }
    Battle stageFight() {
        return {.stage = 110102, .ask = [](int wave) {
                    return Question{request::fightStage, {{"id", 110102}, {"type", wave}}};
                }};
    }
    static std::string shortFight(const std::string& more) {
        return battleReply({.seed = 5, .rounds = 2, .own = withPower({0, 107}, 1e6), .enemies = {0, 11011}}, more);
    }

    Standin servers{""};
    TestGame game{{.servers = servers.url()}};
    int ends = 0;
    bool won = false;
    Value last;
};

TEST_F(HostTest, ALongFightChangesToATuneThatSoundsDifferent) {
    servers.answer("battle.pve", "#refuse 99999 军粮未到");               // so that it lasts
    constexpr int stages[][2] = {{110101, 1}, {110102, 2}, {110204, 4}};  // and the number of its tune
    for (const auto [stage, tune] : stages) {
        Battle battle = stageFight();
        battle.stage = stage;
        fight(std::move(battle));
        EXPECT_EQ(sound().currentMusic(), fmt::format("sound/pve0{}", tune));
        game.seconds(61);
        // Tunes with even numbers are one and the same.
        EXPECT_EQ(sound().currentMusic(), tune % 2 ? "sound/pve02" : "sound/pve01") << stage;
        game.seconds(60);
        EXPECT_EQ(sound().currentMusic(), fmt::format("sound/pve0{}", tune));
    }
}

TEST_F(HostTest, AFailedRequestHasAWayBackAndAWayOn) {
    servers.answer("battle.pve", "#refuse 99999 军粮未到");
    sound().music("title_day");
    fight(stageFight());
    EXPECT_NE(sound().currentMusic(), "title_day");
    game.pilot.until("军粮未到", 5);
    game.tap(tr("@BattleAgain"));
    game.seconds(1);
    game.pilot.until("军粮未到", 5);
    EXPECT_EQ(servers.requests().size(), 2u);
    servers.clear();
    servers.answer("battle.pve", R"({"0":"","2":[]})");
    game.tap(tr("@BattleAgain"));
    game.pilot.until(tr("@netUnsure"), 5);
    servers.clear();
    servers.answer("battle.pve", shortFight(R"("3":[])"));
    game.tap(tr("@BattleAgain"));
    until(ends, 1);
    EXPECT_TRUE(won);

    servers.answer("battle.pve", "#refuse 99999 军粮未到");
    fight(stageFight());
    game.pilot.until(tr("@BattleLeave"), 5);
    game.tap(tr("@BattleLeave"));
    game.seconds(1);
    EXPECT_EQ(sound().currentMusic(), "title_day");
    EXPECT_EQ(ends, 1) << "it was left, not fought";

    servers.clear();
    servers.answer("battle.pve", "#refuse 10000");
    fight(stageFight());
    game.seconds(2);
    EXPECT_FALSE(game.sees(tr("@BattleLeave"))) << "there is nothing to read";
    EXPECT_EQ(sound().currentMusic(), "title_day");
}

TEST_F(HostTest, OnesOwnSideLandsWhileTheServerIsAsked) {
    servers.answer("battle.pve", "#delay 1\n" + shortFight(R"("3":[])"));
    Battle battle = stageFight();
    battle.own = {{.card = 107, .place = 2}, {.card = 104, .place = 5}};
    fight(std::move(battle));
    const char* const zhaoYun = "card?quality=6&glyph=云";
    game.seconds(0.7);
    EXPECT_TRUE(game.sees(zhaoYun));
    EXPECT_FALSE(game.sees("1/30"));
    game.pilot.until("1/30", 20);
    EXPECT_TRUE(game.sees(zhaoYun));
    game.drag({320, 480}, {320, 480});  // a touch tells who they are
    EXPECT_FALSE(game.sees("关羽")) << "he is not among those who really fight";
    until(ends, 1);
}

TEST_F(HostTest, WavesComeUntilTheServerSaysThatItWasTheLast) {
    for (int wave = 1; wave <= 3; ++wave)
        servers.answer(fmt::format("actbattle.elitePve@npc={}", wave),
                       shortFight(fmt::format(R"("5":[0,0,{}])", wave % 3)));
    std::string rounds;
    BattleHost& host = fight({.kind = BattleKind::JINGYING_FUBEN,
                              .stage = 1,
                              .ask =
                                  [](int wave) {
                                      return Question{request::fightElite, {{"id", 1}, {"npc", wave}}};
                                  },
                              .round = [&](int round) { rounds += std::to_string(round); }});
    until(ends, 1);
    EXPECT_EQ(servers.requests().size(), 3u);
    EXPECT_EQ(rounds, "111");
    game.seconds(5);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(host.ui["skipBtn"].visible());
}

TEST_F(HostTest, TheSpeedStaysWithTheBattles) {
    const Value reply = Value::parse(battleReply({.seed = 3}));
    BattleHost* host = &fight({.kind = BattleKind::ARENA_FUBEN, .reply = reply});
    game.tap("speedBtn").seconds(0.5).tap("speedBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("×3"));
    EXPECT_EQ(host->speedInAll(), 1) << "only what fights is faster";
    host->leave();
    game.seconds(0.5);
    fight({.kind = BattleKind::ARENA_FUBEN, .reply = reply});
    EXPECT_TRUE(game.sees("×3"));
    game.tap("speedBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("×1"));
}

TEST_F(HostTest, TwoPlayersStandThereByTheirOwnNames) {
    player().set({.name = "云中客"});
    const std::string reply = battleReply({.seed = 3, .own = {0, 1}, .enemies = {0, 1}});
    fight({.kind = BattleKind::ARENA_FUBEN, .reply = Value::parse(reply), .opponent = "燕北侠"});
    game.seconds(3);
    EXPECT_FALSE(game.sees("燕北侠") || game.sees("云中客"));
    game.drag({320, 480}, {320, 480});
    EXPECT_TRUE(game.sees("燕北侠") && game.sees("云中客")) << "a touch shows all names,";
    fight({.kind = BattleKind::ARENA_FUBEN, .reply = Value::parse(reply), .opponent = "燕北侠"});
    game.seconds(3);
    EXPECT_TRUE(game.sees("燕北侠")) << "also in the next battle,";
    game.tap("燕北侠").frames(2);
    EXPECT_FALSE(game.sees("燕北侠") || game.sees("云中客")) << "until the next touch";
}

TEST_F(HostTest, WhoMaySkip) {
    const std::string reply = battleReply({.seed = 3});
    struct {
        BattleKind kind;
        int level, stage;
        bool skips, shown, allowed;
    } const cases[] = {
        {BattleKind::NORMAL_FUBEN, 1, 110102, false, true, false},
        {BattleKind::NORMAL_FUBEN, 1, 110102, true, true, true},
        {BattleKind::NORMAL_FUBEN, 99, 110102, false, true, true},
        {BattleKind::HUODONG_FUBEN, 1, 1, false, true, true},
        {BattleKind::HUODONG_FUBEN, 1, 2, false, true, false},
        {BattleKind::ARENA_FUBEN, 1, 0, false, true, true},
        {BattleKind::FRIEND_PK, 99, 0, false, false, false},
        {BattleKind::DRAMA_FUBEN, 99, 0, false, false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("kind {}, level {}, stage {}", int(c.kind), c.level, c.stage));
        player().set({.level = c.level});
        ends = 0;
        BattleHost& host = fight({.kind = c.kind, .stage = c.stage, .reply = Value::parse(reply), .skips = c.skips});
        game.seconds(4);  // the entrance
        EXPECT_EQ(game.sees("skipBtn"), c.shown);
        EXPECT_EQ(game.sees("lockNote"), c.shown && !c.allowed) << "the button says from which level on";
        if (c.shown) game.tap("skipBtn").seconds(3);
        EXPECT_EQ(ends, int(c.allowed));
        host.leave();
        game.seconds(0.5);
    }
}

TEST_F(HostTest, StoriesAreToldAtTheirMomentsUntilThePlayerHasEnough) {
    std::string told;
    int skipAt = 100;
    battleStories().tell = [&](Widget& over, const Value& pages, const std::function<void(bool)>& done) {
        told += pages[0].toString() + " ";
        over.after(0.1, [done, skips = --skipAt == 0] { done(skips); });
    };
    const std::string reply = battleReply({.seed = 21, .rounds = 1, .own = {104, 107, 111, 109, 0, 112}});
    const auto play = [&](Battle battle) {
        told.clear();
        ends = 0;
        battle.reply = Value::parse(reply);
        BattleHost& host = fight(battle);
        until(ends, 1, 900);
        host.leave();
        game.seconds(0.5);
        return told;
    };
    EXPECT_EQ(play({.kind = BattleKind::DRAMA_FUBEN}), "11 17 18 19 20 21 22 23 24 ");
    EXPECT_EQ(play({.stage = 110101, .isNew = true}), "4 5 10 ");
    EXPECT_EQ(play({.stage = 110101}), "") << "won before";
    skipAt = 2;
    EXPECT_EQ(play({.stage = 110101, .isNew = true}), "4 5 ");
    EXPECT_EQ(play({.stage = 110101, .isNew = true}), "4 5 10 ") << "skipped in that battle alone";
}

TEST_F(HostTest, AStageIsFoughtShownAndLeftForItsField) {
    servers.answer("battle.pve", shortFight(R"("3":[{"id":4012,"n":2,"t":7}],"4":[{"id":2,"n":135}],"5":41,"6":7)"));
    servers.answer("usr.playerInfo", R"({"0":"","1":{},"2":[],"3":1})");
    servers.answer("fmt.list", R"({"0":"","1":[{"_id":"1","resId":104,"cls":7,"pos":1,"base":[900]}],"2":[[]]})");
    player().set({.stamina = 50});
    campaign().loadField(1101, Value::parse(R"({"1":{"110102":{"cnt":3,"star":0},"110103":{"cnt":0,"star":0}}})"));
    navigator().changeState(
        GAME_STATE::STATE_NORMAL_BATTLE,
        Value::parse(R"({"levelData":{"id":110102},"grade":1,"star":1,"needPower":5,"isPassed":true})"));
    game.pilot.until("确定", 60);
    EXPECT_EQ(player().stamina().now, 45);
    EXPECT_EQ(player().level(), 41);
    EXPECT_EQ(campaign().field(1101)->stages.at(110102).stars, 1);
    EXPECT_GT(campaign().field(1101)->stages.at(110103).tries, 0) << "the next one is open";
    game.seconds(2);
    EXPECT_TRUE(game.sees("energyGainLabel")) << "the new level is celebrated over it";
    EXPECT_TRUE(game.sees("2-东汉长枪兵"));
    EXPECT_TRUE(game.sees("+135"));
    EXPECT_TRUE(game.sees("LV.41"));
    EXPECT_EQ(servers.requests()[0].a, "list") << "whoever has grown since stands there as he is now";
    EXPECT_EQ(servers.requests()[1].values["id"].toInt(), 110102);
    const auto leave = [&] {  // past the new level, and what it opens
        for (int i = 0; i < 9 && game.sees("确定"); ++i) game.tap("确定").seconds(1);
    };
    servers.answer("battle.world", "#cut");
    leave();
    EXPECT_NE(navigator().currentState(), GAME_STATE::STATE_SUBMAP) << "the way back can be tried again";
    servers.answer("battle.world", R"({"0":"","1":11,"2":1101,"3":110103})");
    leave();
    EXPECT_EQ(navigator().currentState(), GAME_STATE::STATE_SUBMAP);
}

TEST_F(HostTest, AChestThatAFightHasOpenedIsShownBeforeTheNewFeatures) {
    servers.answer("battle.pve", shortFight(R"("3":[],"4":[],"5":12,"6":7)"));
    servers.answer("usr.playerInfo", R"({"0":"","1":{},"2":[],"3":1})");
    player().set({.level = 11, .stamina = 50});
    player().celebrate();
    campaign().loadField(1101, Value::parse(R"({"1":{"110102":{"cnt":3,"star":0}},"2":{"stars":2,"box":[1,1,1]}})"));
    navigator().changeState(
        GAME_STATE::STATE_NORMAL_BATTLE,
        Value::parse(R"({"levelData":{"id":110102},"grade":1,"star":0,"needPower":5,"isPassed":true})"));
    game.pilot.until("energyGainLabel", 60);
    game.tap("confirmBtn").seconds(0.5).tap("confirmBtn").seconds(1);
    EXPECT_TRUE(game.sees("rewardBtn")) << game.pilot.screen();
    EXPECT_FALSE(game.sees("新功能开启"));
    game.tap("closeBtn").seconds(1);
    EXPECT_TRUE(game.sees("新功能开启")) << game.pilot.screen();
}

// Skipped, hurried, left, covered or resized at any moment, with records that nobody should send.
TEST_F(HostTest, EndsOnceAndPutsTheMusicBackWhateverHappens) {
    constexpr std::pair<int, int> windows[] = {{640, 960}, {640, 1386}, {768, 1024}, {1200, 300}};
    constexpr BattleKind kinds[] = {BattleKind::ARENA_FUBEN, BattleKind::DRAMA_FUBEN, BattleKind::WORLDBOSS_FUBEN};
    constexpr const char* oddities[] = {"null",   "-1", "9223372036854775807", "1e300", "[]",
                                        R"("x")", "0",  "2147483647"};
    for (unsigned seed = 1; seed <= 16; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 chance(seed);
        const auto any = [&](std::size_t count) { return std::size_t(chance() % count); };
        std::string reply = battleReply({.seed = seed, .rounds = 2});
        for (std::size_t i = any(30) * (seed % 2); i > 0; --i) {
            const std::size_t from = reply.find(':', any(reply.size())) + 1,
                              to = reply.find_first_not_of("-0123456789", from);
            if (from > 0 && to > from) reply.replace(from, to - from, oddities[any(std::size(oddities))]);
        }
        ends = 0;
        sound().music("title_day");
        Ref<BattleHost> host(fight({.kind = kinds[seed % 3], .reply = Value::parse(reply)}));
        const bool fought = Value::parse(reply)["2"][0]["d"][0]["f2"].size() > 0;
        const std::size_t leaves = seed % 4 ? 0 : any(900);
        for (std::size_t i = 1; host && !ends && i < 9000; ++i) {
            tasks().step(0.05, 0.05);
            if (i == leaves) host->leave();
            if (any(50) > 0) continue;
            if (const std::size_t what = any(9); what < 4)
                app().resize(windows[what].first, windows[what].second);
            else if (what == 4)
                host->key(Key::Back);
            else if (what < 7)
                host->ui.get<Button>("speedBtn").press();
            else
                stage().push(*stage().scene(), std::make_unique<Scene>(), 0), game.frames(2),
                    stage().pop(stage().scene(), 0);
            game.frames(1);
        }
        EXPECT_TRUE(ends == 1 || !host || !fought);
        if (host) host->leave();
        game.seconds(3);
        EXPECT_FALSE(host);
        EXPECT_LE(ends, 1);
        EXPECT_EQ(sound().currentMusic(), "title_day");
    }
    game.misses("there is no card ");
}

// The promise to whoever watches: any battle comes to its end, tells the truth, and no moment of it drags.
struct ManyBattles : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(AThousand, ManyBattles, testing::Range(0, 1000, 50));

TEST_P(ManyBattles, PlayToTheirEnd) {
    const TestGame game;
    for (unsigned seed = unsigned(GetParam()) + 1; seed <= unsigned(GetParam()) + 50; ++seed) {
        SCOPED_TRACE(seed);
        Fight fight{.seed = seed, .rounds = int(seed % 30) + 1};
        fight.own = withPower(fight.own, double(powerOf(fight.enemies)) * (1 + seed % 3 * 0.5));
        const BattleRecord record(Value::parse(fought(fight).record));
        auto scene = std::make_unique<Ring>(record);
        Ring& ring = *scene;
        stage().replace(std::move(scene), 0);
        stage().settle();
        ring.field.setPace(BattleHost::fastest);

        bool over = false;
        double time = 0;
        ring.play.start(record, {.done = [&] { over = true; }});
        for (; !over && time < 3000; time += 0.2) {
            tasks().step(0.2, 0.2);
            context().service<Graveyard>().clear();
        }
        ASSERT_TRUE(over);
        for (const auto& [spot, life] : record.lastLife)
            ASSERT_EQ(ring.field.card(spot)->lifeLeft(), life) << "side " << spot.side << ", place " << spot.place;
    }
}

TEST(BattleResultTest, IsAsHighAsWhatWasWon) {
    TestGame game;
    Stand& stand = game.show<Stand>();
    const auto heightWith = [&](std::size_t things) {
        const std::vector<Reward> won(things, Reward{Thing::item(4007), 1});
        return stand.open<BattleResult>({.won = true, .things = won}).panel().size().height;
    };
    EXPECT_GT(heightWith(5), heightWith(4) + 100) << "a second line";
}

TEST(BattleResultTest, ADefeatLeadsOnlyToWhatIsOpen) {
    TestGame game;
    const auto ways = [&](int level) {
        player().set({.level = level});
        Stand& stand = game.show<Stand>();
        stand.open<BattleResult>({.won = false});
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

TEST(BattleResultTest, TheRewardsOfAFirstWinAreLabelled) {
    for (const bool isFirst : {true, false}) {
        TestGame game;
        Stand& stand = game.show<Stand>();
        stand.open<BattleResult>({.won = true, .things = {Reward{Thing::item(4007), 1}}, .firstWin = isFirst});
        game.seconds(0.5);
        EXPECT_EQ(game.sees("首胜奖励"), isFirst);
    }
}

// Not a check: writes what the stand-in servers answer to fights.
TEST(Battle, DISABLED_WriteStandinReplies) {
    const TestGame game;
    const std::string gains =
        R"("3": [{"id": 212, "n": 3, "t": 12}, {"id": 4012, "n": 1, "t": 7}], "4": [{"id": 2, "n": 320}, {"id": 7, "n": 60}, {"id": 6, "n": 25}])";
    const std::vector<Warrior> heroes = {107, 104, 111, 136, 109, 112}, newcomers = {1, 3, 7};
    const double usual = double(powerOf(newcomers));
    const auto write = [](const std::string& name, bool won, Fight battle, const std::string& more) {
        for (;; ++battle.seed) {
            const std::string reply = battleReply(battle, more);
            const BattleRecord record(Value::parse(reply)["2"][0]);
            if (record.won != won || record.turns.size() < 12) continue;
            std::ofstream("standin/replies/" + name + ".json") << reply << '\n';
            return;
        }
    };
    write("battle.pve@id=110101", true,
          {.seed = 200, .own = newcomers, .enemies = withPower({0, 11012, 0, 11011, 0, 11011}, usual / 2)},
          gains + R"(, "5": 2, "6": 8)");
    write("battle.pve@id=2", false,
          {.seed = 300, .own = newcomers, .enemies = withPower({61025, 61024, 61023, 61022, 61021, 61020}, usual * 2)},
          R"("3": [], "4": [])");
    write("battle.pve@id=1", true,
          {.seed = 400,
           .own = {104, 107, 111, 109, 0, 112},
           .enemies = withPower({61022, 61024, 61022, 61023, 61025, 61014}, double(powerOf(heroes)) * 0.8)},
          gains);
    for (int wave = 1; wave <= 3; ++wave)
        write(fmt::format("actbattle.elitePve@npc={}", wave), true, {.seed = 500u + unsigned(wave) * 40, .own = heroes},
              (wave < 3 ? "" : gains + ", ") + fmt::format(R"("5": [0, 0, {}])", wave < 3 ? wave : 0));
}
