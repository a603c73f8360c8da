/*
 * Drives the hero screens and popups of a simulated game, and also the servers' own hero rules,
 * and compares what is shown, sent and stored. A client test builds a TestGame, may script replies
 * with answer(), opens a popup through the helpers below, taps controls by name or by text and
 * lets game time pass. Results are then read from three places that have to agree: the screen, the
 * client's player() and the account on the server side. A scripted reply has to be in place before
 * the step that sends its request, and time has to pass before its effect is checked. The
 * HeroServers tests skip the screens and call requests directly with ask().
 */
#include "data/ItemOrder.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "engine/SceneManager.h"
#include "engine/Scroller.h"
#include "game/Collection/CollectionAlbum.h"
#include "game/Core/Navigator.h"
#include "game/Hero/HeroAdvancementPopup.h"
#include "game/Hero/HeroFeedingScene.h"
#include "game/Hero/HeroPopup.h"
#include "game/Hero/Heroes.h"
#include "game/Owned/FoodSelection.h"
#include "game/Owned/Growth.h"
#include "game/Player/Campaign.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using enum ScreenId;
using HeroServers = ServerTest;

namespace {

// Gives the player these heroes and no others.
void setHeroes(const std::string& heroes) {
    // The brackets are added here, so callers pass objects separated by commas, and an empty
    // string gives a player without heroes. This changes the client's list and not the account, so
    // a request sent afterwards is still answered from the account's heroes.
    player().heroes().load(Json::parse("[" + heroes + "]"));
}

// Joins the ids without a separator. With ids of one letter, the content and the order of a list
// can then be checked by comparing one short string such as "bcdefa". The branch is chosen at
// compile time: a type without a member instanceId is read through instanceOrItemId.
template <class T>
std::string objects(const std::vector<T>& all) {
    std::string joined;
    for (const T& one : all)
        if constexpr (requires { one.instanceId; })
            joined += one.instanceId.text();
        else
            joined += one.instanceOrItemId.text();
    return joined;
}

// Returns one of several heroes called 廖化.
Json twin(const char* id, int level, int supports = 0) {
    // Twins share resId, star and cls, so they count as the same kind when an advancement uses up
    // a second hero. They differ in what decides whether one may be used up: the level, and a
    // supportPos above 0 for a supporter.
    return Json::object({{"_id", id},
                         {"resId", 146},
                         {"star", 2},
                         {"level", level},
                         {"cls", 0},
                         {"supportPos", supports},
                         {"base", Json::array({9, 9, 9, 9})}});
}

// Opens the details of a hero over the list of heroes.
void openHeroDetails(TestGame& game, const std::string& hero) {
    // Half a second passes before the caller's first tap or check, so that the popup can receive
    // and show its details. A test that scripts the reply to card.msg has to do so before calling
    // this.
    game.open(HeroesScreen);
    openPopup(std::make_unique<HeroPopup>(HeroPopup::Options{.heroInstanceId = hero}));
    game.seconds(0.5);
}

// The popup is attached to the scene on top, so the list of heroes must already be open when it is
// created.
void openFeedingPopup(TestGame& game, const std::string& hero) {
    game.open(HeroesScreen);
    openHeroFeedingScene(*scenes().topScene(), hero);
    game.seconds(0.5);
}

// Opening this popup already sends one card.clsUp, the preview. Tests that count these requests
// start from one, and tests that need a failure of the advancement itself script "clsUp@op=2" so
// that the preview still succeeds.
void openAdvancementPopup(TestGame& game, const std::string& hero) {
    game.open(HeroesScreen);
    openPopup<HeroAdvancementPopup>(hero);
    game.seconds(0.5);
}

}  // namespace

// A skill from a manual replaces one of the hero's own. A partner in the line-up adds a joint attack.
TEST(Hero, TheHeroPageShowsTheSkillsInUseAndJointAttacks) {
    TestGame game;
    // The floor of the manual decides which skill gives way and is also the level shown. Floor 2
    // replaces the 普攻 and reads (2/5), floor 3 replaces the 怒技 and reads (3/5).
    const struct {
        int floor;
        const char *used, *replaced;
    } cases[] = {{2, "【普攻】连环快斩(2/5)", "【普攻】横刀斩"}, {3, "【怒技】桃园之誓(3/5)", "【怒技】温酒斩将"}};
    for (const auto& c : cases) {
        game.answer("card", "msg",
                    fmt::format(R"({{"0": "", "1": {{"_id": "hero7", "resId": 104, "cls": 3, "star": 6}},
                                                   "3": [{{"subpos": 18, "resId": 9003, "floor": {}}}]}})",
                                c.floor));
        openHeroDetails(game, "hero7");
        // The drag scrolls the page towards the skills, and the second afterwards lets it come to
        // rest before the texts are looked for.
        game.drag({320, 300}, {320, 560}).seconds(1);
        for (const char* told : {c.used, c.replaced, "已由秘籍绝学代替", "【合击】桃园结义", "与张飞一同上阵时"})
            EXPECT_TRUE(game.sees(told)) << told;
    }
}

TEST(Hero, TheMostImportantHeroesAreListedFirst) {
    TestGame game;
    // The heroes differ in one advantage at a time, which shows the weight of each. Hero b wins by
    // its resId although it has level 1. Then come c with a place in the line-up, d with a fate
    // and e with another resId, all at level 1 and still ahead of f and a at level 38. Between
    // those two the higher cls of f decides.
    setHeroes(R"({"_id": "a", "resId": 147, "level": 38}, {"_id": "b", "resId": 1, "level": 1},
           {"_id": "c", "resId": 147, "level": 1, "pos": 4}, {"_id": "d", "resId": 147, "level": 1, "relation": [1101]},
           {"_id": "e", "resId": 101, "level": 1}, {"_id": "f", "resId": 147, "level": 38, "cls": 2})");
    EXPECT_EQ(objects(sortedByPriority(player().heroes().all())), "bcdefa");
}

TEST(Hero, TheHeroListKeepsItsPositionWhenThePlayerChangesTabs) {
    TestGame game;
    game.open(HeroesScreen).answered();
    // The second hero in this order stands near the top of the list, so its name tells whether the
    // list is scrolled: it is visible at first and gone after the drag.
    const std::string second = sortedByPriority(player().heroes().all())[1].name();
    ASSERT_TRUE(game.sees(second));
    game.drag({320, 300}, {320, 700}).seconds(1);
    ASSERT_FALSE(game.sees(second));
    game.tap("tab2").seconds(0.5);
    game.tap("tab1").seconds(0.5);
    // This text proves that the rows of the first tab are back. Without it, the check for the
    // missing name would also pass on an empty page.
    EXPECT_TRUE(game.sees("进阶"));
    EXPECT_FALSE(game.sees(second)) << game.pilot.screenDescription();
}

TEST(Hero, TheHeroListStaysAtItsEndWhenThePlayerChangesTabs) {
    TestGame game;
    game.open(HeroesScreen);
    // The scroller is looked up anew at each use, because changing tabs may replace it and a kept
    // pointer would then be invalid.
    const auto list = [&] { return findNode<Scroller>(game.node("listView")); };
    ASSERT_TRUE(list());
    // The offset is far larger than the list needs. The value read back is the one compared later,
    // so the test need not know how long the list is. It must be above zero, or there would be no
    // position to keep.
    list()->setOffset({0, 1e6f});
    const float end = list()->offset().y;
    ASSERT_GT(end, 0);
    game.tap("tab2").seconds(0.5);
    game.tap("tab1").seconds(0.5);
    EXPECT_FLOAT_EQ(list()->offset().y, end);
}

TEST(Hero, OnlyHeroesWhomNobodyNeedsAreSoldOrFed) {
    TestGame game;
    // Hero a has nothing that protects him. The others are locked, advanced, in the line-up, a
    // supporter, used in a battle formation or of another resId, each by one field, so a failure
    // points to the rule that broke. Hero h has just a higher level, which protects nobody.
    setHeroes(
        R"({"_id": "a", "resId": 147}, {"_id": "b", "resId": 147, "lock": 1}, {"_id": "c", "resId": 147, "cls": 1},
           {"_id": "d", "resId": 147, "pos": 2}, {"_id": "e", "resId": 147, "supportPos": 1},
           {"_id": "f", "resId": 147, "battle": [4]}, {"_id": "g", "resId": 101}, {"_id": "h", "resId": 147, "level": 9})");
    // Hero h is left out here because he cannot be his own food. The id x belongs to nobody, so
    // the next line gets h as well. Food is sorted from the weakest up, while the heroes for sale
    // come in the opposite order.
    EXPECT_EQ(objects(heroFoodFor("h")), "a");
    EXPECT_EQ(objects(heroFoodFor("x")), "ah") << "The weakest must come first.";
    EXPECT_EQ(objects(sellableHeroes()), "ha");
}

TEST(Hero, AFedHeroGivesAllExperienceThatWasPutIntoHim) {
    TestGame game;
    // Three parts add up: the value of the hero's own row in the design table, 400 for the levels
    // up to 5, and the 20 already gathered towards the next level.
    setHeroes(R"({"_id": "a", "resId": 135, "star": 3, "level": 5, "curExp": 20})");
    const OwnedItem& hero = player().heroes().all().front();
    EXPECT_EQ(heroExperienceAsFood(hero), hero.row()["exp"].toLong() + 400 + 20);
}

// Both pages of the popup preview their gain in the same place.
TEST(Hero, HeroEssenceTrainsAHeroWhateverIsChosenOnTheOtherPage) {
    TestGame game;
    openFeedingPopup(game, "hero7");
    game.tap("autoBtn").seconds(0.5).tap("tab2").seconds(0.5);
    // The window gets its new size after food was chosen and the other page was opened. The
    // essence button must still work after the popup has adapted to it.
    game.pilot.resizeWindow(640, 1386);
    game.seconds(0.5).tap("soulBtn").answered();
    // With op 2 the training is carried out, while op 1 merely asks for a preview. Checking op
    // makes sure that the tap sent the real request.
    EXPECT_EQ(game.sent("card", "soulUp")["op"].toInt(), 2);
}

// 姜维 is in the line-up and has a fate with 廖化.
TEST(Hero, FeedingTheLastHeroOfAFateNeedsAConfirmation) {
    TestGame game;
    game.open(MailScreen);
    // Hero b carries the fate 1149, and c and d are two copies of the hero it needs. Hero e has no
    // part in it. The level is left out, which is why the question below says LV.0.
    setHeroes(R"({"_id": "a", "resId": 1, "pos": 1}, {"_id": "b", "resId": 128, "pos": 2, "relation": [1149]},
           {"_id": "c", "resId": 146}, {"_id": "d", "resId": 146}, {"_id": "e", "resId": 147})");
    // Three heroes could be food, but two are chosen. The check that follows demands that exactly
    // one of them is e, so the other is either c or d and one copy is left for the fate.
    const auto added = autoSelectSpareFood({}, heroFoodFor("x"), {.experienceOf = heroExperienceAsFood});
    ASSERT_EQ(added.size(), 2u);
    EXPECT_NE(added[0] == "e", added[1] == "e") << "One of the two must be kept.";
    // Takes one letter per hero, so each letter has to be the id of a hero in the list: the result
    // of find() is used without a check.
    const auto named = [](const char* objects) {
        List<OwnedItem> gone;
        for (const char* object = objects; *object; ++object)
            gone.push_back(*player().heroes().find(std::string(1, *object)));
        return lossQuestionIfAny(gone);
    };
    // Giving away c leaves d for the fate, so nothing is asked. Once both copies go, the question
    // has to name the hero and the reason.
    EXPECT_EQ(named("ce"), "");
    EXPECT_NE(named("ced").find("廖化 LV.0与上阵武将有缘分"), std::string::npos) << named("ced");
    // Place 0 takes b out of the line-up. The same three heroes can now go without a question,
    // since a fate counts only for a hero in use.
    player().heroes().addOrUpdate(Json::parse(R"({"_id": "b", "pos": 0})"));
    EXPECT_EQ(named("ced"), "") << "No hero in the line-up has this fate.";
}

TEST(Hero, FeedingOtherHeroesRaisesAHerosLevel) {
    TestGame game;
    openFeedingPopup(game, "hero12");
    // Without food, the button explains what is missing. The food is then chosen in a list opened
    // by food1, and confirming the choice asks for a preview.
    game.tap("feedBtn");
    EXPECT_TRUE(game.sees("请先选择要消耗的武将"));
    game.tap("food1").tap("王二虎").tap("蔡文姬").tap("confirmBtn").seconds(0.5);
    // The hero to be trained comes first in cids, and the food follows in the order of the taps.
    EXPECT_EQ(game.sent("card", "lvUp")["cids"].toString(), "hero12,hero15,hero11")
        << "This request must be the preview.";
    EXPECT_EQ(game.storedItem(BagKind::Hero, "hero12")["level"].toInt(), 1);
    const long long silver = player().silver();
    game.tap("feedBtn").seconds(0.3);
    EXPECT_TRUE(game.sees("蔡文姬 LV.5已经培养过")) << "Trained heroes must be named first.";
    game.tap("取消").seconds(0.3);
    EXPECT_FALSE(game.storedItem(BagKind::Hero, "hero11").isNull());
    // The confirmation sends the real feeding. Four seconds leave time for the reply and for the
    // rise from level 1 to 6 to be shown, after which the account and the client must both hold
    // the new level.
    game.tap("feedBtn").tap("确定").seconds(4);
    EXPECT_EQ(game.storedItem(BagKind::Hero, "hero12")["level"].toInt(), 6);
    EXPECT_EQ(player().heroes().find("hero12")->level, 6);
    // The two heroes cost 720 silver together. The amount was noted after the preview, so this
    // also shows that a preview is free.
    EXPECT_EQ(player().silver(), silver - 720);
    EXPECT_FALSE(player().heroes().find("hero11"));
    game.tap("backBtn").seconds(0.5);
    EXPECT_TRUE(game.reads("curNumLabel", "14")) << "There must be two heroes fewer.";
}

// The heroes were fed, but the reply was lost.
TEST(Hero, AFeedingWithALostReplyIsLookedUp) {
    TestGame game;
    openFeedingPopup(game, "hero12");
    game.tap("food1").tap("王二虎").tap("蔡文姬").tap("confirmBtn").seconds(0.5);
    // The count is taken after the preview of the chosen food, so that the two requests added
    // below are the feeding itself and one preview.
    const int sent = game.timesSent("card", "lvUp");
    // Only requests with op 2 lose their reply. The preview that follows must reach the servers,
    // as it is how the client learns the hero's new level.
    game.answer("card", "lvUp@op=2", "#lost").tap("feedBtn").tap("确定").seconds(3);
    EXPECT_EQ(game.timesSent("card", "lvUp"), sent + 2) << "Only one preview must follow, without the fed heroes.";
    EXPECT_EQ(game.sent("card", "lvUp")["cids"].toString(), "hero12");
    EXPECT_TRUE(game.reads("levelLabel", "LV.6"));
    // The client never saw the price in a reply, so its silver has to be brought back in line with
    // the account.
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
    game.tapAndWait("food1");
    EXPECT_TRUE(game.sees("王二虎")) << "There is another hero of this name.";
    EXPECT_FALSE(game.sees("蔡文姬"));
}

TEST(Hero, HeroesAreNotFedWithoutSilverOrAboveThePlayersLevel) {
    // Field 2 of the preview is compared with the cost. In the first case 499 is one short of 500.
    // In the second, 501 would pay for it, but lv equals curLv at 38, so the hero could not rise
    // and the level limit is reported.
    const struct {
        const char* preview;
        const char* told;
    } cases[] = {
        {R"({"0": "", "2": 499, "1": {"_id": "hero8", "resId": 108, "star": 5, "curLv": 5, "lv": 6, "cost": 500}})",
         "银币不足"},
        {R"({"0": "", "2": 501, "1": {"_id": "hero8", "resId": 108, "star": 5, "curLv": 38, "lv": 38, "cost": 500}})",
         "武将等级不能超过主角等级"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.told);
        TestGame game;
        game.answer("card", "lvUp", c.preview);
        openFeedingPopup(game, "hero8");
        game.tap("food1").tap("王二虎").tap("confirmBtn").seconds(0.5);
        // Both reasons are known from the preview, so the button must answer by itself. The count
        // is taken just before the tap to prove that nothing was sent.
        const int sent = game.timesSent("card", "lvUp");
        game.tap("feedBtn").seconds(0.3);
        EXPECT_TRUE(game.sees(c.told));
        EXPECT_EQ(game.timesSent("card", "lvUp"), sent);
    }
}

TEST(Hero, TheWeakestUnneededHeroesAreChosenAutomatically) {
    TestGame game;
    openFeedingPopup(game, "hero7");
    game.tap("autoBtn").seconds(0.5);
    // Hero7 leads because he is the one being trained. The four after him are the automatic
    // choice, weakest first.
    EXPECT_EQ(game.sent("card", "lvUp")["cids"].toString(), "hero7,hero15,hero14,hero13,hero16")
        << "Other heroes can be fed, but only by hand.";
}

TEST(Hero, FoodForHeroesIsChosenAutomaticallyWhateverItCosts) {
    TestGame game;
    // One silver cannot pay for any of this, yet the choice must be the same as for a rich player.
    // Lack of silver is reported when the player taps the feed button, not while food is chosen.
    game.account("silver", 1);
    openFeedingPopup(game, "hero7");
    game.tap("autoBtn").seconds(0.5);
    EXPECT_EQ(game.sent("card", "lvUp")["cids"].toString(), "hero7,hero15,hero14,hero13,hero16");
    EXPECT_FALSE(game.sees("银币不足")) << "The preview already states the price.";
}

TEST(Hero, TheExperienceFromHeroEssenceIsShown) {
    TestGame game;
    // The essence page asks for its preview when it is opened, so the reply has to be scripted
    // before the tap on tab2. Its exp is the number the label must show.
    game.answer("card", "soulUp", R"({"0": "", "1": {"resId": 108, "star": 5, "lv": 5, "exp": 4321, "hun": [9, 1]}})");
    openFeedingPopup(game, "hero8");
    game.tap("tab2").seconds(0.5);
    EXPECT_TRUE(game.reads("soulGainLabel", "每次强化获得4321经验"));
}

TEST(Hero, HeroEssenceRaisesAHeroLevelByLevel) {
    TestGame game;
    openFeedingPopup(game, "hero12");
    // One tap on soulsBtn carries the hero over several levels, from 1 to 6, and the four seconds
    // cover the steps in between.
    game.tap("tab2").seconds(0.5).tap("soulsBtn").seconds(4);
    EXPECT_EQ(game.storedItem(BagKind::Hero, "hero12")["level"].toInt(), 6);
    // The account is emptied behind the client's back, so the page is left and entered again
    // before the next tap. The level must then stay at 6.
    game.account("soul", 0).tap("tab1").seconds(0.3).tap("tab2").seconds(0.5).tap("soulBtn");
    EXPECT_TRUE(game.sees("英魂不足"));
    EXPECT_EQ(game.storedItem(BagKind::Hero, "hero12")["level"].toInt(), 6);
}

TEST(Hero, TheMainHeroGrowsWithThePlayersLevel) {
    TestGame game;
    // Strength, attack and level are read from the account each time, so this tests the rule of
    // the servers and not what the client displays.
    const auto strength = [&] { return game.storedItem(BagKind::Hero, "hero1")["base"][0].toLong(); };
    const long long power = game.account("attack").toLong(), before = strength();
    const int level = game.account("level").toInt();
    constexpr int experience = 6;
    // The gift is large enough for at least one new level. The hero's first base value and the
    // attack of the line-up must rise with it, although nobody trained him.
    game.give(Json::object({{"t", 7}, {"id", experience}, {"n", 100'000}}));
    EXPECT_GT(game.account("level").toInt(), level);
    EXPECT_GT(strength(), before);
    EXPECT_GT(game.account("attack").toLong(), power);
}

TEST(Hero, MissingRequirementsOfAnAdvancementAreReportedInOrder) {
    // The arguments of format() stand in the order of the text and not of the parameters: the
    // price in field 5 comes before n2, the number of items held. Of these items, n1 asks for 5.
    const auto reply = [](int level, int held, int silver) {
        return fmt::format(
            R"({{"0": "", "1": 1, "2": {{"_id": "hero7", "resId": 104, "cls": 1, "lv": {}, "star": 6, "base": [1, 1, 1, 1]}},
                 "3": {{"resId": 104, "cls": 2, "lv": 30, "base": [2, 2, 2, 2]}}, "5": {},
                 "4": [{{"id": 201, "t": 12, "n1": 5, "n2": {}}}]}})",
            level, silver, held);
    };
    // Each row removes the first obstacle of the row before. At level 19 the level is reported
    // although items and silver are short too. At level 20 with 4 of 5 items, the items come
    // before the silver. With 5 items, 1000 is one more than the player's 999, and a price of
    // exactly 999 is accepted.
    const struct {
        std::string reply;
        const char* told;
    } cases[] = {
        {reply(19, 4, 1000), "武将需要达到20级才能进阶"},
        {reply(20, 4, 1000), "进阶材料不足"},
        {reply(20, 5, 1000), "银币不足"},
        {reply(20, 5, 999), nullptr},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.told ? c.told : "it may");
        TestGame game;
        game.answer("card", "clsUp", c.reply);
        openAdvancementPopup(game, "hero7");
        // The silver is set once the popup is open and before the tap, so it is the value that the
        // price is compared with.
        player().updateMoney({.silver = 999});
        // The comparison of addresses is true for the first case alone, the one with level 19.
        EXPECT_EQ(game.sees("需LV.20"), &c == cases) << "The missing level must be shown before a tap.";
        game.tap("advanceBtn").seconds(0.2);
        // One request is the preview. A second one may follow only in the case without a message,
        // since missing requirements are found without asking the servers.
        EXPECT_EQ(game.timesSent("card", "clsUp"), c.told ? 1 : 2);
        EXPECT_TRUE(!c.told || game.sees(c.told));
    }
}

TEST(Hero, AnAdvancementIsShownAndStrengthensTheLineUp) {
    TestGame game;
    openAdvancementPopup(game, "hero7");
    const long long power = player().power(), silver = player().silver();
    // Loading an empty bag makes it count as up to date. Without this step, an outdated bag after
    // the advancement would prove nothing.
    player().loadBag(ItemKind::Prop, {});
    EXPECT_FALSE(player().bagItems(BagKind::Prop).isOutdated());
    game.tap("advanceBtn").seconds(2);
    EXPECT_TRUE(player().bagItems(BagKind::Prop).isOutdated()) << "Some items were used up.";
    EXPECT_TRUE(game.sees("获得1点神通点"));
    game.tap("轻触继续").seconds(0.5);
    EXPECT_EQ(game.storedItem(BagKind::Hero, "hero7")["cls"].toInt(), 2);
    EXPECT_EQ(player().heroes().find("hero7")->rank, 2);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
    EXPECT_LT(player().silver(), silver);
    EXPECT_EQ(player().power(), power) << "This hero is not in the line-up.";
    game.tap("advanceBtn");
    EXPECT_TRUE(game.sees("武将需要达到40级才能进阶")) << "The level for the next advancement must be checked.";

    // The second half needs a hero whose strength counts, so the account is left with hero2 alone,
    // in place 1 and at level 60. The gift supplies the items for his advancement.
    game.account("level", 60)
        .account("bag8", Json::parse(R"([{"_id": "hero2", "resId": 107, "pos": 1, "level": 60, "cls": 4,
        "star": 6, "base": [7485, 1299, 387, 361], "shenIDAry": [10261], "shenLvAry": [1]}])"));
    game.give(Json::parse(R"({"t": 12, "id": 205, "n": 10})")).tap("backBtn");
    // The client still holds the earlier heroes. Marking them as outdated makes the next screen
    // ask for the new ones.
    player().heroes().markOutdated();
    openAdvancementPopup(game, "hero2");
    // The old value comes from the account and the new one from the client, so the test fails
    // unless the increase also reaches the client.
    const long long before = game.account("attack").toLong();
    game.tap("advanceBtn").seconds(2);
    EXPECT_GT(player().power(), before) << "This hero is in the line-up.";
}

TEST(Hero, ALostOrRefusedAdvancementCanBeRepeated) {
    // A refusal arrives as a reply and a cut does not, but both must leave the rank and the silver
    // as they were and keep the button usable.
    for (const char* failure : {"#refuse 200018", "#cut"}) {
        SCOPED_TRACE(failure);
        TestGame game;
        openAdvancementPopup(game, "hero7");
        game.answer("card", "clsUp@op=2", failure).tap("advanceBtn").seconds(3);
        EXPECT_EQ(player().heroes().find("hero7")->rank, 1);
        EXPECT_EQ(player().silver(), game.account("silver").toLong());
        // An empty answer removes the script, so that the repeated request is handled by the
        // simulated servers.
        game.answer("card", "clsUp@op=2", "").tap("advanceBtn").seconds(2);
        EXPECT_EQ(player().heroes().find("hero7")->rank, 2);
    }
}

TEST(Hero, ThePreviewOfAnAdvancementIsRequestedUntilItIsKnown) {
    TestGame game;
    game.answer("card", "clsUp", "#cut");
    openAdvancementPopup(game, "hero7");
    // The first preview was cut off. The popup has to ask again by itself within these seven
    // seconds, or the tap would find nothing to confirm.
    game.answer("card", "clsUp", "").seconds(7).tap("advanceBtn").seconds(2);
    EXPECT_EQ(player().heroes().find("hero7")->rank, 2);
    // A refusal is final, unlike a broken connection: the popup must close and not ask again.
    game.answer("card", "clsUp", "#refuse -2");
    openAdvancementPopup(game, "hero7");
    EXPECT_FALSE(game.sees("advanceBtn")) << "A refused preview must not leave an empty popup.";
}

TEST(Hero, HeroesUsedForAnAdvancementAreGone) {
    TestGame game;
    openAdvancementPopup(game, "hero14");
    // The number in front is how many suitable heroes are held, the other how many are needed.
    // Here hero15 is the one that can be used up.
    EXPECT_TRUE(game.sees("1/1")) << "There must be another hero of the same kind.";
    game.tap("advanceBtn");
    EXPECT_TRUE(game.sees("武将需要达到2级才能进阶"));
    game.tap("backBtn");
    openFeedingPopup(game, "hero14");
    // One portion of essence lifts hero14 to the required level 2. The advancement popup is then
    // opened anew so that its preview knows this level.
    game.tap("tab2").seconds(0.5).tap("soulBtn").seconds(4).tap("backBtn").seconds(0.5);
    openAdvancementPopup(game, "hero14");
    game.tap("advanceBtn").seconds(2);
    EXPECT_FALSE(player().heroes().find("hero15"));
    EXPECT_EQ(player().heroes().find("hero14")->rank, 1) << "The chosen hero must have advanced, not the other one.";
}

// The servers choose which hero is used up.
TEST(Hero, UsingUpATrainedHeroNeedsAConfirmation) {
    TestGame game;
    // Besides the rising hero there are two of his kind. The one in supportPos 2 is excluded,
    // which leaves the one with level 44 and makes the question necessary.
    game.account("bag8", Json::array({twin("rises", 10), twin("helps", 1, 2), twin("trained", 44)}));
    openAdvancementPopup(game, "rises");
    EXPECT_TRUE(game.sees("1/1")) << "A supporter must not count.";
    game.tap("advanceBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("廖化 LV.44已经培养过"));
    game.tap("取消").seconds(0.5);
    EXPECT_EQ(game.storedItem(BagKind::Hero, "trained")["level"].toInt(), 44);
    game.tap("advanceBtn").seconds(0.5).tap("确定").seconds(2);
    EXPECT_TRUE(game.storedItem(BagKind::Hero, "trained").isNull());
    EXPECT_EQ(game.storedItem(BagKind::Hero, "rises")["cls"].toInt(), 1);
    EXPECT_EQ(game.storedItem(BagKind::Hero, "helps")["supportPos"].toInt(), 2);
}

TEST(Hero, TheHeroListFollowsALateReply) {
    TestGame game;
    game.account("bag8", Json::array({twin("rises", 10), twin("new", 1)}));
    openAdvancementPopup(game, "rises");
    EXPECT_TRUE(game.reads("curNumLabel", "2"));
    // The popup is closed while its reply is still three seconds away. The heroes used up must
    // nevertheless vanish from the list beneath it, so the count falls from 2 to 1. The last two
    // frames let the list redraw.
    game.answer("card", "clsUp@op=2", "#delay 3").tap("advanceBtn").back().seconds(4).answered().frames(2);
    EXPECT_TRUE(game.reads("curNumLabel", "1"));
}

TEST(Hero, TalentsAreRaisedForPointsAndResetForGold) {
    TestGame game;
    openHeroDetails(game, "hero2");
    // Without points the client answers alone, which the count of zero requests confirms.
    game.tap("upgradeBtn");
    EXPECT_TRUE(game.sees("神通点不足"));
    EXPECT_EQ(game.timesSent("card", "shenUp"), 0);
    const long long before = player().gold();
    game.tap("resetBtn").tapAndWait("确定");
    EXPECT_EQ(game.account("gold").toLong(), before)
        << "The first levels were free, so the servers must refuse to reset them for gold.";
    game.tap("closeBtn");

    // The points are added to the account, so the details have to be opened again to load them.
    game.changeStoredItem(BagKind::Hero, "hero2", {{"shenPt", 3}});
    openHeroDetails(game, "hero2");
    const long long gold = player().gold();
    // The first raise costs one point, 3 to 2, and lifts the talent from level 1 to 2. The reset
    // gives the point back and costs 50 gold.
    game.tap("upgradeBtn").seconds(3.5);
    EXPECT_EQ(game.storedItem(BagKind::Hero, "hero2")["shenLvAry"][0].toInt(), 2);
    EXPECT_TRUE(game.sees("(2/5)"));
    EXPECT_EQ(game.storedItem(BagKind::Hero, "hero2")["shenPt"].toInt(), 2);
    game.tap("resetBtn").tap("确定").seconds(0.5);
    EXPECT_FALSE(game.sees("(2/5)"));
    EXPECT_EQ(game.storedItem(BagKind::Hero, "hero2")["shenPt"].toInt(), 3);
    EXPECT_EQ(player().gold(), gold - 50);
    game.tap("resetBtn");
    EXPECT_TRUE(game.sees("尚未升级神通，无需重置"));

    // The request was carried out although no reply came, so the popup has to find out the new
    // level instead of showing the old one.
    game.answer("card", "shenUp", "#lost").tap("upgradeBtn").seconds(1);
    EXPECT_TRUE(game.sees("(2/5)")) << "The talent was raised although the reply was lost.";
}

TEST(Hero, TalentsWithoutAStatedLevelCountAsLevelOneAndCanBeReset) {
    TestGame game;
    // Two talents are named, but the list of their levels is empty. Reading a level by position
    // must fall back to 1 here, and the reset must still be sent.
    game.answer("card", "msg", R"({"0": "", "1": {"_id": "hero7", "resId": 104, "cls": 3, "shenPt": 0,
                                                  "shenIDAry": [10011, 10021], "shenLvAry": []}})");
    openHeroDetails(game, "hero7");
    EXPECT_TRUE(game.sees("(1/5)"));
    game.tap("resetBtn").tap("确定").answered();
    EXPECT_EQ(game.timesSent("card", "shenReset"), 1);
}

TEST(Hero, AHeroStaysUnlockedOnlyIfTheLockWasRefused) {
    // The three outcomes are a refusal, a success and a lost reply. After a lost reply the lock
    // counts as set.
    for (const char* answer : {"#refuse 200011", R"({"0": ""})", "#lost"}) {
        SCOPED_TRACE(answer);
        TestGame game;
        game.answer("card", "lock", answer);
        openHeroDetails(game, "hero7");
        game.tap("lock_btn").seconds(0.5);
        const bool locked = answer != std::string("#refuse 200011");
        EXPECT_EQ(player().heroes().find("hero7")->isLockedByPlayer, locked);
        // The message appears only after a real success, the one answer that begins with a brace.
        EXPECT_EQ(game.sees("武将已锁定"), *answer == '{');
        game.tap("lock_btn").seconds(0.3);
        // The second tap asks for the opposite of the present state: 0 to unlock after a success
        // or a lost reply, 1 to try again after a refusal.
        EXPECT_EQ(game.sent("card", "lock")["lock"].toInt(), !locked);
    }
}

TEST(Hero, HeroesWithFewStarsCanBeSoldTogether) {
    TestGame game;
    game.open(HeroesScreen);
    // These changes reach the client's list alone. They give two heroes who would otherwise match
    // the star filter a reason to be skipped.
    player().heroes().addOrUpdate(
        Json::parse(R"([{"_id": "hero16", "supportPos": 1}, {"_id": "hero15", "level": 44}])"));
    // 周仓 is selected by hand before the filter adds the others. He is hero13, so his id must open
    // the request: "hero13," is exactly the seven characters compared below.
    game.tap("sellBtn").tap("周仓").tap("sellStarBtn").tap("starBtn1").tap("starBtn2").tap("confirmBtn");
    const long long silver = player().silver();
    game.tap("confirSellBtn").seconds(0.5);
    EXPECT_EQ(game.sent("card", "sell")["cids"].toString().substr(0, 7), "hero13,")
        << "The heroes must be sent in the order of their selection.";
    EXPECT_EQ(player().heroes().all().size(), 14u);
    EXPECT_FALSE(player().heroes().find("hero14"));
    for (const char* missed : {"hero15", "hero16"})
        EXPECT_TRUE(player().heroes().find(missed)) << "Supporters and trained heroes must be selected by hand.";
    EXPECT_GT(player().silver(), silver);
    EXPECT_TRUE(game.sees("夏侯惇"));
    game.open(CollectionScreen);
    EXPECT_EQ(collectionAlbum().collectedOfTotal(CollectionAlbum::Heroes).current, 14)
        << "Sold heroes must stay in the collection.";
}

TEST(Hero, SellingATrainedHeroNeedsAConfirmation) {
    TestGame game;
    game.open(HeroesScreen).tap("sellBtn").tap("孙尚香").tap("confirSellBtn").seconds(0.3);
    EXPECT_TRUE(game.sees("孙尚香 LV.12已经培养过"));
    game.tap("取消").seconds(0.3);
    // Cancelling must not send anything, and the hero stays selected, so the next tap on the sell
    // button asks again.
    EXPECT_EQ(game.timesSent("card", "sell"), 0);
    game.tap("confirSellBtn").tap("确定").answered();
    EXPECT_TRUE(game.storedItem(BagKind::Hero, "hero10").isNull());
}

// 黄忠 is in the line-up and has a fate with 阿鸢.
TEST(Hero, SellingAHeroEndsHisFates) {
    TestGame game;
    // The home screen is opened so that the client knows the line-up's strength including the new
    // fate before the sale.
    game.give(Json::object({{"t", ItemKind::Hero}, {"id", 158}, {"n", 1}})).open(HomeScreen).answered();
    const long long before = player().power();
    game.open(HeroesScreen).tap("sellBtn").tap("阿鸢").tap("confirSellBtn").seconds(0.3);
    EXPECT_TRUE(game.sees("阿鸢 LV.1与上阵武将有缘分"));
    // The strength may arrive with a request that follows the sale, so the test waits for replies
    // twice.
    game.tap("确定").answered().answered();
    EXPECT_LT(player().power(), before);
    EXPECT_EQ(player().power(), game.account("attack").toLong());
}

TEST(Hero, SoulsRecruitTheirHeroOrLeadToTheirStages) {
    TestGame game;
    game.open(HeroesScreen, 2).tap("招募").seconds(4);
    // A recruitment uses up a full set of 80 souls in one request.
    EXPECT_EQ(game.sent("packet", "use")["num"].toString(), "80");
    EXPECT_TRUE(game.sees("吕布") && game.sees("招募成功"));
    game.tap("exitBtn").seconds(0.5).tap("获取途径", "64").seconds(0.5);
    EXPECT_TRUE(game.sees("即可合成"));
}

TEST(Hero, AnEmptyListOfSoulsIsReportedOnlyAfterItsReply) {
    TestGame game;
    // The reply takes two seconds. After one second the list is still unknown and must not be
    // called empty, and after three it may be.
    game.answer("packet", "list@t=5", "#delay 2\n{\"0\": \"\", \"1\": []}").open(HeroesScreen).tap("tab2").seconds(1);
    EXPECT_FALSE(game.sees("这里空空如也"));
    game.seconds(2);
    EXPECT_TRUE(game.sees("这里空空如也"));
}

TEST(Hero, SoulsDoNotLeadToStagesThatWereNotReached) {
    TestGame game;
    game.answer("battle", "world", R"({"0": "", "1": 11, "2": 1101, "3": 110101, "4": {}, "7": {}})");
    game.open(HeroesScreen, 2).tap("获取途径").seconds(0.5);
    EXPECT_TRUE(game.reads("descLabel", "集齐80个即可合成武将"));
    // tap() throws when there is nothing to tap, so the exception shows that no way to the stage
    // is offered.
    EXPECT_THROW(game.tap("goto_btn"), Pilot::Failure);
}

TEST(Hero, AReachedStageOpensInItsChapter) {
    TestGame game;
    // The progress in this reply reaches far enough for the stage, in contrast to the test before,
    // so the button has to exist and lead to the chapter.
    game.answer("battle", "world", R"({"0": "", "1": 16, "2": 1608, "3": 160806, "4": {}, "7": {}})");
    game.open(HeroesScreen, 2).tap("获取途径").seconds(0.5).tap("goto_btn").seconds(0.5);
    EXPECT_EQ(navigator().currentScreenId(), ChapterScreen);
}

// The same rule holds in battles.
TEST(Hero, AStrengthenedCostumeTeachesItsSkills) {
    // Level 9 teaches nothing, level 10 the first skill and level 20 the second as well. The cases
    // lie at these limits to catch a comparison that is off by one.
    const struct {
        int level;
        bool strikes, rages;
    } cases[] = {{9, false, false}, {10, true, false}, {20, true, true}};
    // The names come from the design table, so the test does not depend on their wording.
    const auto skill = [](int id) { return table("data_battleskill_battleskill").find(id)["name"].toString(); };
    for (const auto& [level, strikes, rages] : cases) {
        TestGame game;
        game.account(
            "bag1",
            Json::array({Json::object(
                {{"_id", "coat"}, {"resId", 1220}, {"pos", 1}, {"subpos", 16}, {"type", 2}, {"level", level}})}));
        openHeroDetails(game, "hero1");
        game.answered().drag({320, 300}, {320, 800}).seconds(1);
        EXPECT_EQ(game.sees(skill(105)), strikes) << level;
        EXPECT_EQ(game.sees(skill(1125)), rages) << level;
        // Skill 1124 is shown as long as 1125 is not, so the costume's skill replaces the hero's
        // own and is not added to it.
        EXPECT_EQ(game.sees(skill(1124)), !rages) << level;
    }
}

// A hero who was just recruited is not in the list yet.
TEST(Hero, TheDetailsOfAHeroMissingInTheListAreRequested) {
    TestGame game;
    game.open(HeroesScreen);
    // The client now knows no hero, but the account still has hero7, which is where the details
    // must come from.
    setHeroes("");
    openPopup(std::make_unique<HeroPopup>(
        HeroPopup::Options{.heroInstanceId = "hero7", .openedFrom = HeroDetailsOrigin::Recruiting}));
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("关羽"));
    // Actions that need the hero in the list are hidden in this popup, and its confirm button just
    // closes it.
    EXPECT_FALSE(game.node("qiangHuBtn").isVisible());
    EXPECT_FALSE(game.node("lock_btn").isVisible());
    EXPECT_THROW(game.tap("resetBtn"), Pilot::Failure);
    game.tap("确定").gone("关羽");
}

TEST_F(HeroServers, HeroExperienceIsNeverLost) {
    player["soul"] = player["silver"] = 10'000'000;
    player.changeItem(BagKind::Hero, "hero3", {{"curExp", 500}});
    const int level = player.findItem(BagKind::Hero, "hero3")["level"].toInt();
    // One portion of essence is worth exactly one level, so the 500 points gathered before must be
    // untouched.
    ask("card.soulUp", {{"op", 2}, {"id", "hero3"}, {"n", 1}});
    EXPECT_EQ(player.findItem(BagKind::Hero, "hero3")["level"].toInt(), level + 1);
    EXPECT_EQ(player.findItem(BagKind::Hero, "hero3")["curExp"].toInt(), 500);

    const std::string food = addItem(BagKind::Hero, ItemKind::Hero, 119);
    player.changeItem(BagKind::Hero, food, {{"level", 38}});
    // The preview with op 1 has to come before the feeding, since the food is gone afterwards and
    // its price could no longer be asked for.
    const long long paid = ask("card.lvUp", {{"op", 1}, {"cids", "hero3," + food}})["1"]["cost"].toLong();
    ask("card.lvUp", {{"op", 2}, {"cids", "hero3," + food}});
    const Json hero = player.findItem(BagKind::Hero, "hero3");
    EXPECT_EQ(hero["level"].toInt(), 38) << "a hero's level is limited by the player's";
    // Adds up where the experience went: the remainder beyond the first 500 points, plus the price
    // of each level from the one reached by essence up to 37. Prices are listed by stars from one,
    // hence the index minus one. The sum must equal the silver paid, as one silver buys one point.
    long long learnt = hero["curExp"].toLong() - 500;
    for (int passed = level + 1; passed < 38; ++passed)
        learnt += designTable("data_carden_carden").find(passed)["exp"][hero["star"].toInt() - 1].toLong();
    EXPECT_EQ(learnt, paid) << "all experience that was paid for counts, now or later";
    EXPECT_EQ(hero["levelLimit"].toInt(), 38);
    // An empty list names neither a hero nor his food, and both requests have to refuse it.
    for (const char* request : {"card.lvUp", "gong.lvUp"})
        EXPECT_TRUE(isRefusal(ask(request, {{"op", 2}, {"cids", ""}})));
}

TEST_F(HeroServers, SurplusHeroExperienceCountsForTheNextLevel) {
    player["silver"] = 10'000'000;
    const std::string hero = addItem(BagKind::Hero, ItemKind::Hero, 111);
    const std::string food = addItem(BagKind::Hero, ItemKind::Hero, 119);
    // Food of level 70 holds more experience than the hero can use before he meets the player's
    // level of 38, which creates the surplus.
    player.changeItem(BagKind::Hero, food, {{"level", 70}});
    const long long silver = player["silver"].toLong();
    ask("card.lvUp", {{"op", 2}, {"cids", hero + "," + food}});
    const Json before = player.findItem(BagKind::Hero, hero);
    ASSERT_EQ(before["level"].toInt(), 38);
    // A preview must state the surplus unchanged and not cut it to what one level needs.
    EXPECT_EQ(ask("card.soulUp", {{"op", 1}, {"id", hero}})["1"]["curExp"].toLong(), before["curExp"].toLong());

    const long long needed = designTable("data_carden_carden").find(38)["exp"][before["star"].toInt() - 1].toLong();
    ASSERT_GE(before["curExp"].toLong(), needed);
    // The player receives exactly what is missing for level 39. This raises the limit, and the
    // hero must follow at once without a request of his own, paying for the level out of the
    // surplus.
    player.addExperience(designTable("data_level_level").find(38)["exp"].toLong() - player["exp"].toLong());
    ASSERT_EQ(player["level"].toInt(), 39);
    const Json after = player.findItem(BagKind::Hero, hero);
    EXPECT_EQ(after["level"].toInt(), 39);
    EXPECT_EQ(after["curExp"].toLong(), before["curExp"].toLong() - needed);
    EXPECT_GT(after["base"][0].toLong(), before["base"][0].toLong());

    // The silver was noted before the feeding, so the rebirth has to give back the whole price.
    ask("furnace.reborn", {{"type", 1}, {"id", hero}});
    EXPECT_EQ(player["silver"].toLong(), silver) << "rebirth returns all silver";
}
