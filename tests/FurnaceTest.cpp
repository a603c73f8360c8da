/*
 * Tests melting and rebirth in the furnace from both ends. The FurnaceTest cases, apart from one
 * that loads the candidate list directly, drive the screen of a TestGame: they script the server's
 * answers, tap buttons by name, let game time pass, then look at the texts shown and the requests
 * sent. The FurnaceServers cases use no screen; they send requests to the server, change an item,
 * ask for its rebirth and compare the player's belongings or the item's values with those before.
 * A scripted answer must be in place before the tap or the opening that asks for it.
 */
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/Furnace/FurnaceCandidates.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"
#include "ui/RichText.h"

using enum ScreenId;
using FurnaceServers = ServerTest;

namespace {

// Opens the furnace with given items of each kind.
struct FurnaceTest : testing::Test {
    // Both arguments are JSON objects joined by commas, without the brackets of the list. Heroes
    // go to key "1" and equipment to key "2" of the reply; an empty argument gives an empty list.
    // The half second lets the reply arrive before a test taps anything.
    void open(const std::string& heroes, const std::string& equipment = "") {
        game.answer("furnace", "flist", fmt::format(R"({{"0": "", "1": [{}], "2": [{}]}})", heroes, equipment));
        game.open(FurnaceScreen).seconds(0.5);
    }
    // The ids come back as JSON text such as ["a","b"], so comparing them checks their order as
    // well.
    std::string sentIds() { return game.sent("furnace", "furnace")["ids"].toJson(); }

    // GoogleTest builds a new fixture for each test, so scripted answers and counted requests
    // start afresh.
    TestGame game;
};

// The heroes made here share one card and differ only in id, class and stars. Melting one returns
// 40 of id 7 and 100 of id 2, figures on which the expected sums in the tests rest.
std::string hero(const char* id, int cls = 0, int stars = 1) {
    // The values follow the order of the placeholders, id, stars, cls, which is not the order of
    // the parameters. Doubled braces stand for single ones in the result.
    return fmt::format(
        R"({{"id": "{}", "resId": 147, "star": {}, "level": 1, "cls": {}, "refining": 1, "reborn": 1, "cost": 50,
             "rtn": [{{"id": 7, "t": 7, "n": 40}}, {{"id": 2, "t": 7, "n": 100}}],
             "rtnReborn": [{{"id": 2, "t": 7, "n": 100}}]}})",
        id, stars, cls);
}

// The ids are single letters from "a" on, so three heroes are a, b and c.
std::string heroes(int count) {
    std::string all;
    // The temporary string lives until the end of the whole expression, so its c_str() stays valid
    // while hero() copies it into the text.
    for (int i = 0; i < count; ++i) all += (i ? "," : "") + hero(std::string(1, char('a' + i)).c_str());
    return all;
}

}  // namespace

// The records are listed in another order than the expected one, so merely keeping the order of
// the input would fail. "kept" lacks the refining value and must not be offered at all.
TEST_F(FurnaceTest, TheFurnaceOffersTheLeastValuableItemsFirst) {
    FurnaceCandidates candidates;
    candidates.load(Json::parse(
        R"({"1": [{"id": "five", "resId": 106, "star": 5, "refining": 1}, {"id": "advanced", "resId": 135, "star": 3, "cls": 2, "refining": 1},
                  {"id": "plain", "resId": 135, "star": 3, "cls": 0, "refining": 1}, {"id": "kept", "resId": 135, "star": 1}],
            "2": [{"id": "x", "resId": 1017, "star": 3, "level": 9, "refining": 1}, {"id": "y", "resId": 1017, "star": 3, "level": 2, "refining": 1}]})"));
    // Kinds count from 0 here but from 1 in the reply: kind 0 reads list "1". A space follows
    // every id, hence the one at the end of the expected texts.
    const auto order = [&](int kind) {
        std::string ids;
        for (const FurnaceItem& thing : candidates.ofKind(kind, FurnaceMode::Melt))
            ids += thing.instanceId.text() + " ";
        return ids;
    };
    // Stars weigh more than class: "five" comes last with class unset, while "plain" precedes
    // "advanced" because both have three stars and class 0 is below 2.
    EXPECT_EQ(order(0), "plain advanced five ");
    // With equal stars the level decides, so level 2 comes before level 9.
    EXPECT_EQ(order(1), "y x ");
    // No record has a reborn value, so nothing is offered for rebirth although three heroes can be
    // melted.
    EXPECT_TRUE(candidates.ofKind(0, FurnaceMode::Rebirth).empty());
}

// Six heroes make one full round of four and a rest of two, after which the choice starts again at
// the first.
TEST_F(FurnaceTest, QuickAddTakesFourItemsInTurn) {
    open(heroes(6), R"({"id": "x", "resId": 1017, "star": 3, "refining": 1})");
    // The server refuses the melting, so the six heroes remain available and later rounds can
    // offer them again. An accepted request would take them out of the list.
    const auto melted = [this] {
        game.answer("furnace", "furnace", "#refuse -2").tap("lianhuaBtn").seconds(0.5);
        return sentIds();
    };
    game.tap("quickAddBtn_1");
    EXPECT_EQ(melted(), R"(["a","b","c","d"])");
    game.tap("quickAddBtn_1");
    EXPECT_EQ(melted(), R"(["e","f"])");
    game.tap("quickAddBtn_1");
    EXPECT_EQ(melted(), R"(["a","b","c","d"])");
    // The round before ended with d, so going on would give e and f. Adding equipment in between
    // must bring the choice back to a.
    game.tap("quickAddBtn_2").seconds(0.5).tap("quickAddBtn_1");
    EXPECT_EQ(melted(), R"(["a","b","c","d"])") << "Another kind must begin a new round.";
    // The scripted reply has no list "3", so only the message can appear.
    game.tap("quickAddBtn_3").frames(3);
    EXPECT_TRUE(game.sees("没有符合炼化条件的武学"));
}

// The two swords share card and stars; only "trained" has a level. It is listed first, so picking
// "new" cannot be a result of the order in the reply.
TEST_F(FurnaceTest, QuickAddPrefersUntrainedItemsAndNamesTrainedOnes) {
    open("", R"({"id": "trained", "resId": 1017, "star": 3, "level": 1, "refining": 1},
                {"id": "new", "resId": 1017, "star": 3, "refining": 1})");
    // The answer accepts the melting, which leaves "trained" as the only sword for the next quick
    // add. The long wait lets the furnace finish before it is used again.
    game.answer("furnace", "furnace", R"({"0": "", "1": []})").tap("quickAddBtn_2").tap("lianhuaBtn").seconds(4);
    EXPECT_EQ(sentIds(), R"(["new"])");
    game.tap("quickAddBtn_2").tap("lianhuaBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("松纹古剑 LV.1")) << "The trained item must be named with its level.";
    // The question holds back the second request, so the count stays at the one for "new".
    EXPECT_EQ(game.timesSent("furnace", "furnace"), 1);
}

TEST_F(FurnaceTest, AStudiedManualIsNamedWithItsLevelBeforeItIsMelted) {
    // The manual is placed in the account's bag before the screen opens, and its level 6 there is
    // the one the question must show.
    game.account("bag15", Json::parse(R"([{"_id": "m", "id": "m", "resId": 9008, "floor": 1, "level": 6}])"));
    // Kind 6 is chosen through a selection window here, so the tap is followed by allBtn and
    // okBtn, unlike the quick adds above.
    game.open(FurnaceScreen).answered().tap("quickAddBtn_6").seconds(0.5).tap("allBtn").tap("okBtn").seconds(0.5);
    game.tap("lianhuaBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("LV.6"));
    EXPECT_EQ(game.timesSent("furnace", "furnace"), 0);
}

TEST_F(FurnaceTest, ReforgedEquipmentIsNamedBeforeItIsMelted) {
    // Level 0 gives the sword no trace of strengthening; the entry in props is the sole sign that
    // it was changed.
    game.account("bag1", Json::parse(R"([{"_id": "p", "resId": 1017, "type": 1, "star": 3, "level": 0,
                                           "props": [{"idx": 22, "val": 9}]}])"));
    // The account was changed directly, so the player's equipment is marked as outdated before the
    // screen opens. The furnace list below says nothing of props, so the warning has to come from
    // the bag.
    player().markItemsOutdated(ItemKind::Equipment);
    open("", R"({"id": "p", "resId": 1017, "star": 3, "level": 0, "refining": 1})");
    game.tap("quickAddBtn_2").tap("lianhuaBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("已经培养过"));
    EXPECT_EQ(game.timesSent("furnace", "furnace"), 0);
}

// 黄忠 is in the line-up and has a fate with 阿鸢.
TEST_F(FurnaceTest, AHeroWhoCompletesAFateIsNamedBeforeHeIsMelted) {
    // Card 158 is 阿鸢, whom the later taps find by her name.
    game.give(Json::object({{"t", ItemKind::Hero}, {"id", 158}, {"n", 1}}));
    // allBtn passes over 阿鸢: she can still be tapped by name after this first batch has been
    // melted.
    game.open(FurnaceScreen).answered().tap("btn1").seconds(0.5).tap("allBtn").tap("okBtn").seconds(0.5);
    game.tap("lianhuaBtn").seconds(4).tap("confirmBtn");
    // These ids are kept for the last check, which proves that no other batch was sent while the
    // question is open.
    const std::string melted = sentIds();
    EXPECT_NE(melted, "");
    // She is chosen by hand before allBtn, which must not take her out again.
    game.tap("btn1").seconds(0.5).tap("阿鸢").tap("allBtn").tap("okBtn").seconds(0.5);
    game.tap("lianhuaBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("阿鸢 LV.1")) << game.pilot.screenDescription();
    EXPECT_TRUE(game.sees("缘分"));
    EXPECT_EQ(sentIds(), melted);
}

TEST_F(FurnaceTest, TheMeltingQuestionSeparatesFatesFromPreciousHeroes) {
    game.give(Json::object({{"t", ItemKind::Hero}, {"id", 158}, {"n", 1}}));
    // Class 1 puts "+1" behind both names in the question and makes the hero without a fate worth
    // mentioning too.
    for (const Json& hero : game.account("bag8"))
        if (hero["resId"].toInt() == 158 || hero["resId"].toInt() == 147)
            game.changeStoredItem(BagKind::Hero, hero["_id"].toString(), {{"cls", 1}});
    // The name is read from the tables, so the expected question follows a renamed card.
    const std::string other = Item::hero(147).name();
    game.open(FurnaceScreen).answered().tap("btn1").seconds(0.5).tap("阿鸢").tap(other).tap("okBtn").seconds(0.5);
    game.tap("lianhuaBtn").seconds(0.5);
    const std::string question = findNode<RichText>(game.node("textNode"))->displayedText();
    // A hero with a fate gets a sentence about its loss, and the others follow in a separate line.
    // 阿鸢 is precious as well but belongs only to the first.
    const std::string told = "阿鸢+1 LV.1与上阵武将有缘分，失去后该缘分失效\n一同炼化的还有" + other + "+1 LV.1\n";
    EXPECT_NE(question.find(told), question.npos) << question;
    // The first and last occurrence coincide only if the name appears once. Had it been absent,
    // both searches would give npos, but the check above rules that out.
    EXPECT_EQ(question.find("阿鸢"), question.rfind("阿鸢")) << "Each hero must be named only once.";
    EXPECT_TRUE(question.ends_with("是否继续炼化？"));
}

TEST_F(FurnaceTest, NothingIsMeltedBeforeTheHeroesAreKnown) {
    game.give(Json::object({{"t", ItemKind::Hero}, {"id", 158}, {"n", 1}}));
    // The heroes are marked as outdated and their list, t=8, is refused, so the game cannot learn
    // whether 阿鸢 has a fate. She can be put in the furnace, yet no request may leave.
    player().heroes().markOutdated();
    game.answer("packet", "list@t=8", "#refuse 5").open(FurnaceScreen).answered();
    game.tap("btn1").seconds(0.5).tap("阿鸢").tap("okBtn").seconds(0.5).tap("lianhuaBtn").seconds(1);
    EXPECT_EQ(game.timesSent("furnace", "furnace"), 0);
}

// This is the counterpart of the test above: the refused list t=15 holds manuals, which have no
// bearing on melting a hero.
TEST_F(FurnaceTest, ARefusedListOfAnotherKindDoesNotPreventMelting) {
    game.answer("packet", "list@t=15", "#refuse 5");
    open(heroes(1));
    // Marked after the opening, so the manuals are unknown at the moment of melting.
    player().manuals().markOutdated();
    game.tap("quickAddBtn_1").tap("lianhuaBtn").seconds(1);
    EXPECT_EQ(sentIds(), R"(["a"])");
}

TEST_F(FurnaceTest, HeroesWhoMayBeNeededAreAddedOnlyByHandAndConfirmed) {
    const std::string friendly = R"({"id": "friend", "resId": 159, "star": 1, "level": 1, "refining": 1})";
    // Quick add must pass over "friend" although it has one star, and over "fine" with its three,
    // which leaves "plain".
    open(friendly + "," + hero("plain", 0, 2) + "," + hero("fine", 0, 3));
    game.answer("furnace", "furnace", R"({"0": "", "1": []})").tap("quickAddBtn_1").tap("lianhuaBtn").seconds(4);
    EXPECT_EQ(sentIds(), R"(["plain"])");
    // "plain" is gone by now; the two that remain lead to a request to choose by hand instead of
    // being added.
    game.tap("quickAddBtn_1").frames(3);
    EXPECT_TRUE(game.sees("请手动选择"));
    // "plain" had the same name, but since it was melted the name finds only "fine".
    game.tap("btn1").seconds(0.5).tap(Item::hero(147).name()).tap("okBtn").seconds(0.5);
    game.tap("lianhuaBtn").seconds(0.5);
    EXPECT_TRUE(game.sees(Item::hero(147).name() + " LV.1")) << game.pilot.screenDescription();
    EXPECT_EQ(game.timesSent("furnace", "furnace"), 1);
}

// Seven heroes exceed the four that quick add takes, so they are chosen through the window.
TEST_F(FurnaceTest, RewardsOfMeltingAreAddedUpAndGivenToThePlayer) {
    open(heroes(7));
    game.tap("btn1").seconds(0.5).tap("allBtn").tap("okBtn").seconds(0.5);
    // Each hero returns 40 of id 7, so the preview must show 7 × 40 = 280.
    EXPECT_NE(game.pilot.screenDescription().find("“280”"), std::string::npos)
        << "All seven heroes must count, though only four are shown.";
    EXPECT_TRUE(game.reads("countLabel", "炉中共有7件"));
    const long long silver = player().silver();
    // The request for the player's data is cut off, so the new silver can only come from adding
    // the rewards in the melting reply: 7 × 100 = 700 of id 2.
    game.answer("usr", "playerInfo", "#cut")
        .answer("furnace", "furnace", R"({"0": "", "1": [{"id": 7, "t": 7, "n": 280}, {"id": 2, "t": 7, "n": 700}]})")
        .tap("lianhuaBtn")
        .seconds(2);
    EXPECT_EQ(Json::parse(sentIds()).listSize(), 7u);
    EXPECT_TRUE(game.sees("恭喜获得"));
    EXPECT_EQ(player().silver(), silver + 700);
    // The melted heroes must also have left the list, so quick add finds none.
    game.tap("确定").seconds(0.5).tap("quickAddBtn_1").frames(3);
    EXPECT_TRUE(game.sees("没有符合炼化条件的武将"));
}

TEST_F(FurnaceTest, MeltingPreciousItemsNeedsAConfirmation) {
    // Class 1 is enough to make the hero precious; the default class 0 is melted without a
    // question.
    open(hero("a", 1));
    game.tap("btn1").seconds(0.5).tap("checkSprite").tap("okBtn").seconds(0.5).tap("lianhuaBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("是否继续炼化"));
    // Cancelling sends nothing and keeps the hero in the furnace, which is why the next tap on
    // lianhuaBtn asks again without a new choice.
    game.tap("取消").seconds(0.5);
    EXPECT_EQ(game.timesSent("furnace", "furnace"), 0);
    game.tap("lianhuaBtn").seconds(0.5).tap("确定").seconds(0.5);
    EXPECT_EQ(game.timesSent("furnace", "furnace"), 1);
}

TEST_F(FurnaceTest, ARebirthTakesOneHeroAndGold) {
    open(heroes(2));
    game.tap("tab2").tap("btn0").seconds(0.5);
    for (int i = 0; i < 2; ++i) game.tap("checkSprite").seconds(0.5);  // The check mark disappears and returns.
    game.tap("checkSprite").tap("okBtn").seconds(0.5);
    // One gold less than the cost of 50: the screen itself must refuse, without asking the server.
    player().updateMoney({.gold = 49});
    game.tap("rebornBtn").frames(3);
    EXPECT_TRUE(game.sees("元宝不足"));
    EXPECT_EQ(game.timesSent("furnace", "reborn"), 0);
    // Exactly the cost must be enough.
    player().updateMoney({.gold = 50});
    // A reply with entries under "3" reports a full bag. The rebirth has not happened then, so the
    // gold must stay at 50.
    game.answer("furnace", "reborn", R"({"0": "", "1": [], "3": [{"type": 7, "curCnt": 80, "size": 10, "cost": 50}]})")
        .tap("rebornBtn")
        .seconds(0.5);
    EXPECT_TRUE(game.sees("整理背包"));
    EXPECT_EQ(player().gold(), 50);
}

TEST_F(FurnaceTest, TheFurnaceKeepsItsStateAfterAResize) {
    open(heroes(2));
    game.tap("quickAddBtn_1");
    // An assertion, because the checks after the resize mean nothing if the second hero was never
    // added.
    ASSERT_TRUE(game.sees("icon2"));
    app().resizeWindow(640, 1386);
    game.seconds(1).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("icon2")) << "The heroes must still be in the furnace.";
    // The second resize checks the chosen tab in the same way: rebornBtn belongs to the tab for
    // rebirth.
    game.tap("tab2");
    app().resizeWindow(640, 853);
    game.seconds(1).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("rebornBtn"));
}

TEST_F(FurnaceTest, NothingCanBeAddedWhileTheFurnaceBurns) {
    open(heroes(2), R"({"id": "x", "resId": 1017, "star": 3, "refining": 1})");
    // Collects the names of the buttons that cannot be used, so one comparison covers three
    // buttons and a failure tells which one differs.
    const auto closed = [&] {
        std::string names;
        for (const char* way : {"tab2", "btn1", "quickAddBtn_2"})
            if (!game.node<Button>(way).isEnabledAndUnblocked()) names += way;
        return names;
    };
    // The delay keeps the request under way while the buttons are checked two frames after the
    // tap.
    game.answer("furnace", "furnace",
                "#delay 0.3\n"
                R"({"0": "", "1": [{"id": 7, "t": 7, "n": 80}]})");
    game.tap("quickAddBtn_1").tap("lianhuaBtn").frames(2);
    EXPECT_EQ(closed(), "tab2btn1quickAddBtn_2");
    game.seconds(5).tap("确定").seconds(0.5);
    EXPECT_EQ(closed(), "");
    // Both heroes were melted, so the open button now finds nothing to add.
    game.tap("quickAddBtn_1").frames(3);
    EXPECT_TRUE(game.sees("没有符合炼化条件的武将"));
}

TEST_F(FurnaceServers, TheRebirthOfAManualReturnsItsCost) {
    // The three amounts that the test compares around the studying; the values are copied, so
    // later requests do not change an earlier result.
    const auto owned = [&] {
        return std::vector{player["xiuwei"].toLong(), player["silver"].toLong(), player.itemCount(4441)};
    };
    player["xiuwei"] = player["silver"] = 1'000'000;
    player.addRewards(itemRecord(ItemKind::Material, 4441, 100));
    const std::string manual = addItem(BagKind::Manual, ItemKind::Manual, 9001);
    // Taken after the supplies and the manual were added, so only the studying and the rebirth lie
    // between the two measurements.
    const auto before = owned();
    const Json young = player.findItem(BagKind::Manual, manual);
    for (int step = 0; step < 3; ++step) ask("cheats.study", {{"op", 2}, {"id", manual}});
    // Guards the test: if no study step had cost anything, the comparison after the rebirth would
    // succeed without a refund.
    EXPECT_NE(owned(), before);
    ask("furnace.reborn", {{"type", 6}, {"id", manual}});
    EXPECT_EQ(owned(), before);
    EXPECT_EQ(player.findItem(BagKind::Manual, manual)["level"].toInt(), young["level"].toInt());
}

TEST_F(FurnaceServers, TheRebirthOfHeroesAndPetsReturnsTheirCost) {
    using enum ItemKind;
    player["soul"] = player["silver"] = player["gold"] = 100'000'000;
    player["level"] = 60;
    for (int item = 201; item <= 210; ++item) player.addRewards(itemRecord(Material, item, 1000));
    player.addRewards(itemRecord(Prop, 60, 1000));
    // Besides currencies and materials this counts heroes and pets, since copies used up for
    // advancing must return too. Gold is left out because a rebirth itself costs gold.
    const auto owned = [&] {
        std::vector<long long> held = {player["soul"].toLong(), player["silver"].toLong(), player.itemCount(60)};
        for (int item = 201; item <= 210; ++item) held.push_back(player.itemCount(item));
        for (const BagKind bag : {BagKind::Hero, BagKind::Pet}) held.push_back(int(player.itemsIn(bag).listSize()));
        return held;
    };
    constexpr int simple = 145, monkey = 10002;  // These need others of the same card to advance.
    // Four spare copies serve as material. The one added after them is trained, and its id is
    // kept.
    for (int i = 0; i < 4; ++i) addItem(BagKind::Hero, Hero, simple);
    const std::string hero = addItem(BagKind::Hero, Hero, simple);
    for (int i = 0; i < 4; ++i) addItem(BagKind::Pet, Pet, monkey);
    const std::string pet = addItem(BagKind::Pet, Pet, monkey);
    const Json young = player.findItem(BagKind::Hero, hero);
    const auto before = owned();

    ask("card.soulUp", {{"op", 2}, {"id", hero}, {"n", 50}});
    // Five attempts are made, but the assertion below asks only for class 2, so some of them may
    // be refused.
    for (int i = 0; i < 5; ++i) ask("card.clsUp", {{"op", 2}, {"id", hero}});
    for (int i = 0; i < 3; ++i) ask("card.shenUp", {{"ind", 0}, {"id", hero}});
    for (int i = 0; i < 10; ++i) ask("pet.lvUp", {{"op", 2}, {"petId", pet}, {"count", 5}});
    for (int i = 0; i < 4; ++i) ask("pet.clsUp", {{"op", 2}, {"id", pet}});
    for (int i = 0; i < 3; ++i) ask("pet.upPetSkl", {{"id", pet}, {"sklId", 1}});
    const Json grown = player.findItem(BagKind::Hero, hero), strong = player.findItem(BagKind::Pet, pet);
    // These assertions prove that the training took effect. Without them, refused requests would
    // leave everything as it was and the final comparison would pass.
    ASSERT_GE(grown["cls"].toInt(), 2);
    ASSERT_NE(grown["shenIDAry"].toJson(), young["shenIDAry"].toJson());
    ASSERT_EQ(strong["cls"].toInt(), 4);
    ASSERT_GT(strong["skillLevels"][1].toInt(), 1);

    // With the bag made smaller, the rebirth must be turned down without changing the hero,
    // because the same request is repeated below and has to return the full cost.
    player.extendBag(BagKind::Hero, -1000);
    EXPECT_GT(ask("furnace.reborn", {{"type", 1}, {"id", hero}})["3"].listSize(), 0u)
        << "the reply says that the bag is full";
    player.extendBag(BagKind::Hero, 1000);
    ask("furnace.reborn", {{"type", 1}, {"id", hero}});
    ask("furnace.reborn", {{"type", 4}, {"id", pet}});
    EXPECT_EQ(owned(), before);
    EXPECT_EQ(player.findItem(BagKind::Hero, hero)["shenIDAry"].toJson(), young["shenIDAry"].toJson());
}

TEST_F(FurnaceServers, TheRebirthOfABookResetsItsValues) {
    const std::string book = addItem(BagKind::Book, ItemKind::Book, 2045);
    const std::string before = player.findItem(BagKind::Book, book)["baseRate"].toJson();
    // The values are written straight into the item instead of being earned, so no cost arises and
    // only the reset of baseRate is checked.
    player.changeItem(BagKind::Book, book, {{"level", 9}, {"baseRate", Json::array({900, 0, 0, 0})}});
    ask("furnace.reborn", {{"type", 3}, {"id", book}});
    EXPECT_EQ(player.findItem(BagKind::Book, book)["baseRate"].toJson(), before);
}

TEST_F(FurnaceServers, RebirthUndoesAndRefundsRefiningAndReforging) {
    using enum ItemKind;
    constexpr int digests = 4076, truths = 4078, stones = 4011;
    player["silver"] = player["gold"] = 100'000'000;
    for (const int item : {digests, digests + 1, truths, truths + 1, stones})
        player.addRewards(itemRecord(Material, item, 1000));
    // Silver comes first, which matters for the ordered comparison further down.
    const auto owned = [&] {
        std::vector<long long> held = {player["silver"].toLong()};
        for (const int item : {digests, digests + 1, truths, truths + 1, stones})
            held.push_back(player.itemCount(item));
        return held;
    };
    const std::string book = addItem(BagKind::Book, Book, 2001), piece = addItem(BagKind::Equipment, Equipment, 1016);
    const auto before = owned();
    const std::string base = player.findItem(BagKind::Equipment, piece)["base"].toJson();
    for (int step = 0; step < 20; ++step) ask("gong.propUp", {{"op", 2}, {"id", book}});
    // Ways 1 and 2 are accepted with propRepl, while the result of way 3 stays waiting. The
    // rebirth thus has to clear both props and propsWait.
    for (const int way : {1, 2, 3}) {
        ask("equip.prop", {{"id", piece}, {"t", way}, {"n", 1}});
        if (way < 3) ask("equip.propRepl", {{"id", piece}});
    }
    ASSERT_EQ(player.findItem(BagKind::Book, book)["propsN"].toInt(), 20);
    ASSERT_NE(player.findItem(BagKind::Equipment, piece)["base"].toJson(), base);
    // Vectors are compared from the front, so the first amount that differs, beginning with
    // silver, must have been larger before.
    EXPECT_GT(before, owned());

    ask("furnace.reborn", {{"type", 3}, {"id", book}});
    ask("furnace.reborn", {{"type", 2}, {"id", piece}});
    EXPECT_EQ(owned(), before);
    EXPECT_EQ(player.findItem(BagKind::Book, book)["propsN"].toInt(), 0);
    const Json young = player.findItem(BagKind::Equipment, piece);
    EXPECT_EQ(young["base"].toJson(), base);
    // The sum is zero only if neither accepted nor waiting changes remain.
    EXPECT_EQ(young["props"].listSize() + young["propsWait"].listSize(), 0u);
    EXPECT_TRUE(isRefusal(ask("furnace.reborn", {{"type", 2}, {"id", piece}})))
        << "an item without changes cannot be reborn";
}
