#include "data/Pets.h"
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Pet/PetAdvancementPopup.h"
#include "game/Pet/PetPopup.h"
#include "game/Pet/PetTrainingScene.h"
#include "game/Pet/Pets.h"
#include "tests/TestGame.h"

using enum ScreenId;

namespace {

constexpr const char* advancementTitle = "灵宠进阶";

// Makes a pet straight from a server record, without adding it to the player's pets.
OwnedItem petOf(const std::string& record) {
    return OwnedItem(ItemKind::Pet, Json::parse(record));
}

// The training scene is opened from the scene on top, so the list of pets has to be open first.
// The pause lets the new scene appear and ask the server for its state.
void openFeeding(TestGame& game, const std::string& pet) {
    game.open(PetsScreen);
    openPetTrainingScene(*scenes().topScene(), pet);
    game.seconds(0.5);
}

void openAdvancement(TestGame& game, const std::string& pet) {
    game.open(PetsScreen);
    openPopup<PetAdvancementPopup>(pet);
    game.seconds(0.5);
}

// Opens the details of a pet that the player owns, found by its instance id.
void openPet(TestGame& game, const std::string& pet) {
    game.open(PetsScreen);
    openPopup(std::make_unique<PetPopup>(PetPopup::Options{.petInstanceId = pet}));
    game.seconds(0.5);
}

}  // namespace

TEST(Pet, OnlyUnusedAndUnlockedPetsCanBeSold) {
    TestGame game;
    // One pet for each reason: "b" is in the line-up, "c" is locked and "d" is legendary. That
    // leaves "a" and "e".
    player().pets().load(Json::parse(R"([{"_id": "a", "resId": 10002}, {"_id": "b", "resId": 10002, "pos": 2},
        {"_id": "c", "resId": 10002, "lock": 1}, {"_id": "d", "resId": 10012}, {"_id": "e", "resId": 10006}])"));
    std::string objects;
    for (const SaleOrFoodItem& ware : sellablePets())
        objects += ware.instanceOrItemId.text() + std::to_string(ware.unitSilverOrExperience) + " ";
    EXPECT_EQ(objects, "e8000 a2000 ") << "the best pet comes first, and legendary pets have no price";
}

TEST(Pet, PetsAreSoldFromTheirList) {
    TestGame game;
    game.open(PetsScreen);
    const long long silver = game.account("silver").toLong();
    ASSERT_TRUE(game.sees("仙鹤"));
    game.tap("sellBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("仙鹤")) << "pets in the line-up cannot be sold";
    // Nothing is chosen yet, so the button must ask for a choice instead of selling.
    game.tap("confirSellBtn");
    EXPECT_TRUE(game.sees("请选择要出售的灵宠"));
    game.tap("大黄犬").tap("白狐").tap("confirSellBtn").tap("确定").seconds(0.5);
    EXPECT_EQ(game.sent("pet", "sell")["cids"].toString(), "pet3,pet2")
        << "pets are sent in the order in which they were chosen";
    EXPECT_TRUE(game.sees("出售成功，获得4000银币"));
    EXPECT_EQ(player().silver(), silver + 4000);
    game.tap("returnBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("大黄犬"));
    // The pet must be gone from the account too, not just from the screen.
    EXPECT_TRUE(game.storedItem(BagKind::Pet, "pet2").isNull());
}

TEST(Pet, PetSkillsUnlockWithTheRank) {
    TestGame game;
    // Writes each skill as id:level/rank. Rank 0 means learnt, so "2:7/0 1:1/2" is skill 2 at
    // level 7, and skill 1 locked until rank 2.
    const auto tell = [](const std::string& pet) {
        std::string told;
        for (const PetSkillState& skill : learntAndLockedPetSkills(petOf(pet)))
            told += fmt::format("{}:{}/{} ", skill.id, skill.level, skill.unlockRankIfLocked);
        return told;
    };
    EXPECT_EQ(tell(R"({"resId": 10002, "skills": [2], "skillLevels": [7]})"), "2:7/0 1:1/2 9:1/5 10:1/8 ");
    EXPECT_EQ(tell(R"({"resId": 10002, "skills": [2, 1], "skillLevels": [7, 3]})"), "2:7/0 1:3/0 9:1/5 10:1/8 ");
    // The level 4 of the unknown skill is kept; just its id is replaced by 2, the pet's first
    // skill.
    EXPECT_EQ(tell(R"({"resId": 10002, "skills": [777], "skillLevels": [4]})"), "2:4/0 1:1/2 9:1/5 10:1/8 ")
        << "an unknown id stands for the skill of its position";
    EXPECT_EQ(tell(R"({"resId": 10000})"), "") << "a pill has no skills";
}

TEST(Pet, PetSkillsCostMoreWithEachLevel) {
    TestGame game;
    // The rows fit simple formulas: from level n, a step costs 20000n + 20n² silver and 20n + n²
    // items, and the value grows by 160. For n = 2 that is 40080 silver, 44 items and 960 to 1120.
    // Level 40 is the last: it costs nothing and changes nothing.
    const struct {
        int level, petLevel;
        long long silver, items;
        double now, after;
    } cases[] = {
        {1, 6, 20020, 21, 800, 960},
        {2, 9, 40080, 44, 960, 1120},
        {39, 90, 810420, 2301, 6880, 7040},
        {40, 0, 0, 0, 7040, 7040},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.level);
        const PetSkillLevelUp step({{.kind = ItemKind::PetSkill, .id = 1}, c.level});
        EXPECT_EQ(step.minPetLevel, c.petLevel);
        EXPECT_EQ(step.silverCost, c.silver);
        EXPECT_EQ(step.neededItemCount, c.items);
        EXPECT_EQ(step.propertyChange.before, c.now);
        EXPECT_EQ(step.propertyChange.after, c.after);
    }
}

TEST(Pet, PetSkillSharesAreShownInPercent) {
    TestGame game;
    const PropertyChange dodge = PetSkillLevelUp({{.kind = ItemKind::PetSkill, .id = 9}, 11}).propertyChange;
    // The text keeps a decimal where it is needed, as in 3.2%, and drops it for 3%.
    EXPECT_EQ(dodge.valueText(dodge.before) + " " + dodge.valueText(dodge.after), "3% 3.2%");
}

TEST(Pet, PetFatesGrowWithTheRank) {
    TestGame game;
    EXPECT_EQ(petFateText(10002, 0), "随张飞或典韦上阵时 闪避+3%");
    // Without the condition, the text still starts with the space that separated the two parts.
    EXPECT_EQ(petFateText(10002, 3, {.showsCondition = false}), " 闪避+6%");
    EXPECT_EQ(petFateText(10000, 0), "") << "a pill has no fate";
    const std::string hint = suitablePetsHint(Item::hero(102));
    // The hint can list several pets, so the test looks for a part of it.
    EXPECT_NE(hint.find("的卢(青龙)"), std::string::npos) << hint;
    EXPECT_NE(suitablePetsHint(Item::hero(109)).find("最高攻击+13% 法伤加成+13%(法防+13% 法伤加成+13%)"),
              std::string::npos)
        << suitablePetsHint(Item::hero(109));
    EXPECT_EQ(suitablePetsHint(Item::hero(135)), "尚无灵宠相伴。");
}

TEST(Pet, PetsNeverExceedThePlayersLevel) {
    TestGame game;
    const OwnedItem pet(ItemKind::Pet, Json::parse(R"({"_id": 1, "resId": 10002, "level": 3, "curExp": 50})"));
    // Level 4 takes 880 experience in total and level 3 takes 400. With 50 already gained, 430 are
    // missing. A pet at or above the player's level needs 0, never a negative amount.
    for (const auto& [playerLevel, needed] : {std::pair{4, 880 - 400 - 50}, {3, 0}, {1, 0}}) {
        player().updateStats({.level = playerLevel});
        EXPECT_EQ(experienceToAllowedMaxLevel(pet), needed) << playerLevel;
    }
}

TEST(Pet, BothDefencesOfAPetFateCanBeShownAsOne) {
    TestGame game;
    // The two defences merge because both stand at +4%; the next line shows them apart.
    EXPECT_EQ(petFateText(10009, 1, {.showsCondition = false, .mergesDefences = true}), " 双防+4%");
    EXPECT_EQ(petFateText(10009, 1, {.showsCondition = false}), " 物防+4% 法防+4%");
    EXPECT_EQ(petFateText(10001, 0, {.showsCondition = false, .mergesDefences = true}), " 法防+3% 法伤加成+3%")
        << "a single defence keeps its name";
}

// Each pill gives 10000 experience. At level 4, the pet still needs 9320, 15840 or 29920 to reach levels 10, 12 and 15.
TEST(Pet, PetsGetNoMorePillsThanTheyNeed) {
    // The number of pills is rounded up: 15840 missing experience takes 2 pills. It is then
    // limited to 5 at a time and to the pills held. A message is expected just where no pill can
    // be chosen.
    const struct {
        int playerLevel, held, pills;
        const char* told;
    } cases[] = {
        {10, 88, 1, ""},
        {12, 88, 2, ""},
        {15, 88, 3, ""},
        {38, 88, 5, ""},
        {38, 2, 2, ""},
        {38, 0, 0, "没有可用的驯兽丹"},
        {4, 88, 0, "灵宠等级不能超过主角等级"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("level {}, {} pills", c.playerLevel, c.held));
        TestGame game;
        game.account("bag7", Json::parse(fmt::format(R"([{{"itemId": 60, "itemCnt": {}}}])", c.held)));
        openFeeding(game, "pet2");
        // The level is changed before the tap, because the tap works out how many pills fit.
        player().updateStats({.level = c.playerLevel});
        game.tap("autoBtn").seconds(0.3);
        // Each choice of pills is sent to the server as a question, so the last request tells how
        // many are chosen. Where none can be chosen, it is the one from opening, with a count of
        // 0.
        EXPECT_EQ(game.sent("pet", "lvUp")["count"].toInt(), c.pills);
        EXPECT_TRUE(!*c.told || game.sees(c.told));
    }
}

TEST(Pet, FeedingAPetRaisesItsLevelAndCostsSilver) {
    TestGame game;
    // Five pills at 10000 silver each cost exactly this.
    game.account("silver", 50000);
    openFeeding(game, "pet1");
    const long long power = player().power();
    game.tap("feedBtn");
    EXPECT_EQ(game.timesSent("pet", "lvUp"), 1) << "without pills, nothing is sent";
    // The first tap chooses five pills; the second finds the limit reached.
    game.tap("autoBtn").seconds(0.5).tap("autoBtn");
    EXPECT_TRUE(game.sees("一次最多使用5枚驯兽丹"));
    game.tap("feedBtn").seconds(0.3);
    EXPECT_TRUE(game.reads("heldLabel", "驯兽丹每枚可得10000经验，现有83枚"))
        << "the number of pills is updated before the animation ends";
    // The remaining checks wait until the animation is over.
    game.seconds(4);
    EXPECT_EQ(game.account("silver").toLong(), 0) << "exactly enough silver is enough";
    EXPECT_EQ(player().silver(), 0);
    const Json now = game.storedItem(BagKind::Pet, "pet1");
    EXPECT_EQ(now["level"].toInt(), 19);
    EXPECT_EQ(player().pets().find("pet1")->level, 19);
    EXPECT_EQ(player().pets().find("pet1")->experienceSinceLevelUp, now["curExp"].toInt());
    // The pills were used up on the server, so the bag must be marked for loading again.
    EXPECT_TRUE(player().bagItems(BagKind::Prop).isOutdated());
    EXPECT_GT(player().power(), power) << "the pet is in the line-up";
    game.tap("autoBtn").seconds(0.5).tap("feedBtn");
    EXPECT_TRUE(game.sees("银币不足"));
}

TEST(Pet, PetsAreFetchedAgainIfFeedingReturnsNoValues) {
    TestGame game;
    openPet(game, "pet2");
    game.tap("qiangHuBtn").seconds(1).tap("autoBtn").seconds(0.5);
    // Changed behind the game's back: the game still holds the old level, and the reply below
    // claims level 5. Level 20 can show up only if the pets are loaded again.
    game.changeStoredItem(BagKind::Pet, "pet2", {{"level", 20}});
    game.answer("pet", "lvUp@op=2", R"({"0": "", "curLv": 4, "lv": 5, "exp": 0, "cls": 0, "star": 3, "cost": 1})");
    game.tap("feedBtn").seconds(4).tapAndWait("backBtn");
    EXPECT_TRUE(game.reads("levelLabel", "20/38"));
}

TEST(Pet, PetPillsAreLimitedToWhatIsChosenAndAffordable) {
    TestGame game;
    // One silver short of five pills.
    game.account("silver", 49'999);
    openFeeding(game, "pet1");
    // Reads the count from the last request, whether that asked for a preview or fed the pet.
    const auto chosen = [&] { return game.sent("pet", "lvUp")["count"].toInt(); };
    game.tap("food1").seconds(0.5);
    EXPECT_EQ(chosen(), 1);
    game.tap("autoBtn").seconds(0.5);
    EXPECT_EQ(chosen(), 4) << "the silver is enough for four pills";
    // Tapping a chosen pill takes it back.
    game.tap("food2").seconds(0.5);
    EXPECT_EQ(chosen(), 3);
    game.tap("feedBtn").seconds(2);
    EXPECT_EQ(chosen(), 3);
    // Three pills cost 30000.
    EXPECT_EQ(player().silver(), 19'999);
}

// The server fed the pet, but its reply was lost.
TEST(Pet, LostPetFeedingsAreLookedUp) {
    TestGame game;
    openFeeding(game, "pet2");
    game.tap("autoBtn").seconds(0.5);
    // Only the feeding itself loses its reply; the question that follows is answered and brings
    // the new level and the remaining pills.
    game.answer("pet", "lvUp@op=2", "#lost").tap("feedBtn").seconds(3);
    EXPECT_TRUE(game.reads("levelLabel", "LV.17"));
    EXPECT_TRUE(game.reads("heldLabel", "驯兽丹每枚可得10000经验，现有83枚"));
    EXPECT_EQ(game.sent("pet", "lvUp")["count"].toInt(), 0) << "the pills that were used are no longer chosen";
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
}

TEST(Pet, PetSkillsRiseOneLevelAtATime) {
    TestGame game;
    openFeeding(game, "pet1");
    // Each upgrade must be answered before the next tap. The steps from levels 1 and 2 need pet
    // levels 6 and 9, which this pet has.
    game.tap("tab2").seconds(0.5).tap("raiseBtn").seconds(1.5).tap("raiseBtn").seconds(1.5);
    EXPECT_EQ(game.storedItem(BagKind::Pet, "pet1")["skillLevels"][0].toInt(), 3);
    EXPECT_EQ(learntAndLockedPetSkills(*player().pets().find("pet1")).front().level, 3);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
    game.tap("raiseBtn").seconds(1.5).tap("raiseBtn");
    EXPECT_TRUE(game.sees("灵宠等级不足，无法提升技能")) << "level 12 allows no further skill level";
    // The second skill is still locked, so its condition takes the place of the button.
    game.tap("skill2").seconds(0.3);
    EXPECT_TRUE(game.reads("limitLabel", "进阶+2解锁"));
    EXPECT_FALSE(game.sees("raiseBtn"));
}

TEST(Pet, RefusedPetSkillUpgradesChangeNothingAndLostOnesAreLookedUp) {
    TestGame game;
    openFeeding(game, "pet1");
    game.tap("tab2").seconds(0.5);
    // A refusal must be recognised by its "errCode", with or without an "err" beside it.
    for (const char* refusal : {R"({"err": "", "errCode": 1})", R"({"errCode": 1})"}) {
        game.answer("pet", "upPetSkl", refusal).tap("raiseBtn").seconds(0.5);
        EXPECT_TRUE(game.sees("技能升级已达上限")) << refusal;
        EXPECT_EQ(learntAndLockedPetSkills(*player().pets().find("pet1")).front().level, 1);
        game.seconds(3);
    }
    game.answer("pet", "upPetSkl", "#lost").seconds(3).tap("raiseBtn").seconds(1);
    // The game has to find the new level by asking again, since no reply told it.
    EXPECT_EQ(learntAndLockedPetSkills(*player().pets().find("pet1")).front().level, 2)
        << "the server had carried out the upgrade";
    const std::string screen = game.pilot.screenDescription();
    EXPECT_NE(screen.find("skillIcon1, “2”"), screen.npos) << "the new level shows in the list of skills: " << screen;
}

TEST(Pet, MissingRequirementsForAPetsNextRankAreReportedInOrder) {
    // Item 207 is always plentiful, with 9 of 5; item 208 and the price vary. The keys "1" and "3"
    // leave a gap that the popup must cope with.
    const auto reply = [](int held, int silver) {
        return fmt::format(R"({{"0": "", "showType": 0, "add": [1, 1, 1, 1], "costSilver": {}, "itemAry":
            {{"1": {{"id": 207, "type": 12, "number": 5, "currentNumber": 9}},
              "3": {{"id": 208, "type": 12, "number": 5, "currentNumber": {}}}}}}})",
                           silver, held);
    };
    // Each row removes the obstacle reported before it. The first lacks material, level and
    // silver, and material is named. With 5 of 5 items the level is named, with level 20 the
    // silver, and at a price of 999 nothing is missing.
    const struct {
        const char* pet;  // pet2 has level 4 and needs 10; pet1 has exactly the needed 20.
        std::string reply;
        const char* told;
    } cases[] = {
        {"pet2", reply(4, 1000), "进阶材料不足"},
        {"pet2", reply(5, 1000), "灵宠达到10级后方可进阶"},
        {"pet1", reply(5, 1000), "银币不足"},
        {"pet1", reply(5, 999), nullptr},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.told ? c.told : "it may");
        TestGame game;
        game.open(PetsScreen);
        player().pets().addOrUpdate(Json::parse(R"({"_id": "pet1", "level": 20})"));
        game.answer("pet", "clsUp", c.reply);
        openPopup<PetAdvancementPopup>(c.pet);
        game.seconds(0.5);
        // The player has 999 silver, one less than the price in the first three rows.
        player().updateMoney({.silver = 999});
        game.tap("advanceBtn").seconds(0.2);
        // The first request comes from opening the popup. A second one may follow only if no
        // requirement is missing.
        EXPECT_EQ(game.timesSent("pet", "clsUp"), c.told ? 1 : 2);
        EXPECT_TRUE(!c.told || game.sees(c.told));
    }
}

// From the third rank on, advancing uses up another pet of the same kind.
TEST(Pet, AdvancingAPetUsesUpAnotherAndIsSaved) {
    TestGame game;
    // Three pets could serve as material, but "trained" has been raised and "c" is locked, so "b"
    // must be taken.
    game.account("bag12", Json::parse(R"([{"_id": "a", "resId": 10002, "level": 40, "cls": 3, "star": 3},
        {"_id": "trained", "resId": 10002, "level": 30, "star": 3}, {"_id": "b", "resId": 10002, "level": 1, "star": 3},
        {"_id": "c", "resId": 10002, "lock": 1, "star": 3}])"));
    game.give(Json::parse(R"([{"t": 12, "id": 208, "n": 20}])"));
    openAdvancement(game, "a");
    game.tap("advanceBtn").seconds(2.5);
    EXPECT_TRUE(game.sees("进阶成功"));
    game.tap("轻触继续").seconds(0.5);
    EXPECT_EQ(game.storedItem(BagKind::Pet, "a")["cls"].toInt(), 4);
    EXPECT_EQ(player().pets().find("a")->rank, 4);
    EXPECT_FALSE(player().pets().find("b")) << "the untrained pet is used up";
    EXPECT_TRUE(player().pets().find("c") && player().pets().find("trained"));
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
    game.tap("advanceBtn");
    // The pet has level 40, so the requirement for the rank after this one is not met yet.
    EXPECT_TRUE(game.sees("灵宠达到50级")) << "the popup shows the next rank's requirement";
}

// Closing the popup during a slow request and opening it again must show the rank after it, with its own price.
TEST(Pet, TheNextPetRankIsShownOnceTheLastIsAnswered) {
    TestGame game;
    // There are two spare pets, one for the pending step and one for the next.
    game.account("bag12", Json::parse(R"([{"_id": "a", "resId": 10002, "level": 60, "cls": 3, "star": 3},
        {"_id": "b", "resId": 10002, "level": 1, "star": 3}, {"_id": "c", "resId": 10002, "level": 2, "star": 3}])"));
    game.give(Json::parse(R"([{"t": 12, "id": 208, "n": 50}])"));
    openAdvancement(game, "a");
    // The reply takes 25 seconds and the popup is closed after 21. When it is open again, about
    // 22.5 seconds have passed and the new rank is unknown; six seconds later the reply has
    // arrived.
    game.answer("pet", "clsUp@op=2", "#once\n#delay 25").tap("advanceBtn").seconds(21).tap("backBtn").seconds(0.5);
    openPopup<PetAdvancementPopup>("a");
    game.seconds(1);
    EXPECT_FALSE(game.sees("+4"));
    game.seconds(6);
    EXPECT_TRUE(game.sees("+4") && game.sees("+5"));
}

TEST(Pet, PetsOfTheHighestRankCannotBeAdvanced) {
    TestGame game;
    // The reply alone decides that the highest rank is reached, whatever rank the pet has.
    game.answer("pet", "clsUp", R"({"0": "", "showType": 1, "add": [0, 0, 0, 0], "costSilver": 0, "itemAry": {}})");
    openAdvancement(game, "pet1");
    EXPECT_TRUE(game.sees("灵宠已进阶至顶级"));
    EXPECT_FALSE(game.node("advanceBtn").isVisible());
    EXPECT_TRUE(game.sees(advancementTitle));
    game.tap("backBtn").seconds(0.5);
    EXPECT_FALSE(game.sees(advancementTitle));
}

TEST(Pet, FeedingWorksAfterItsFirstRequestWasRefused) {
    TestGame game;
    // The refusal applies once, to the question sent on opening, so the popup does not stay open.
    game.answer("pet", "clsUp", "#once\n#refuse 300001");
    openAdvancement(game, "pet1");
    EXPECT_FALSE(game.sees(advancementTitle));
    game.answer("pet", "lvUp", "#once\n#refuse 300001");
    openFeeding(game, "pet1");
    EXPECT_TRUE(game.reads("levelLabel", "LV.12")) << "the pet's own values show without the reply";
    // Choosing pills sends a new question, which is answered and fills in what the refused one
    // left out.
    game.tap("autoBtn").seconds(0.5);
    EXPECT_TRUE(game.reads("heldLabel", "驯兽丹每枚可得10000经验，现有88枚")) << "the request is repeated";
}

TEST(Pet, PetsAreLockedOnceTheServerConfirms) {
    TestGame game;
    openPet(game, "pet2");
    game.answer("pet", "lock", "#cut").tap("lock_btn").seconds(0.5);
    EXPECT_FALSE(player().pets().find("pet2")->isLockedByPlayer);
    game.answer("pet", "lock", "").seconds(3);
    game.tap("lock_btn").seconds(0.5);
    EXPECT_TRUE(game.sees("灵宠已锁定"));
    EXPECT_EQ(game.storedItem(BagKind::Pet, "pet2")["lock"].toInt(), 1);
    EXPECT_TRUE(player().pets().find("pet2")->isLockedByPlayer);
}

TEST(Pet, PetsAreMadeFromTheirSoulsIfThereIsRoom) {
    TestGame game;
    // The account starts with three pets, so three places leave no room for another.
    game.account("room12", Json::parse(R"({"places": 3, "cost": 50, "more": 5})"));
    game.open(PetsScreen, 2);
    // The second argument picks the button in the row with this text.
    game.tap("hechengBtn", "灵猴兽魂").seconds(0.5);
    EXPECT_TRUE(game.sees("灵宠背包已满"));
    // The refused attempt must not have added a pet.
    EXPECT_EQ(game.account("bag12").listSize(), 3u);
    game.tap("扩展空间").seconds(0.5).tap("确定").seconds(4);
    EXPECT_TRUE(game.sees("灵宠合成成功")) << "the pet is made after the bag was extended";
    game.tap("exitBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("灵猴兽魂")) << "all souls were used up";
    game.tap("tab1").seconds(0.5);
    EXPECT_TRUE(game.sees("灵猴"));
}

TEST(Pet, TooFewPetSoulsShowNoButtons) {
    TestGame game;
    // One soul short of the 20 that this pet takes.
    game.account("bag13", Json::parse(R"([{"itemId": 10002, "itemCnt": 19}])"));
    game.open(PetsScreen, 2).seconds(0.5);
    EXPECT_TRUE(game.reads("curNumLabel", "19", "灵猴兽魂"));
    EXPECT_TRUE(game.reads("stateLabel", "未集齐"));
    for (const char* button : {"hechengBtn", "checkBtn"}) EXPECT_FALSE(game.node(button).isVisible()) << button;
}

// The souls show the pet that they make, with each skill at its first level.
TEST(Pet, PetsThatAreNotOwnedYetAreReadOnly) {
    TestGame game;
    game.open(PetsScreen, 2);
    game.tap("iconSprite", "灵猴兽魂").seconds(0.5);
    EXPECT_TRUE(game.reads("ownerLabel", "收集进度：20/20"));
    EXPECT_TRUE(game.reads("levelLabel", "1/38"));
    for (const char* skill : {"利爪", "厚生"}) EXPECT_TRUE(game.sees(skill)) << skill;
    for (const char* button : {"lock_btn", "qiangHuBtn", "jinJieBtn", "changeBtn"})
        EXPECT_FALSE(game.node(button).isVisible()) << button;
    game.tap("skill1").seconds(0.5);
    EXPECT_TRUE(game.sees("1级"));
    EXPECT_FALSE(game.node("costRow").isVisible()) << "the skill cannot be raised";
    // The popup must not ask about advancing a pet that does not exist yet.
    EXPECT_EQ(game.timesSent("pet", "clsItemInfo"), 0);
}

TEST(Pet, PetSkillsCanBeRaisedInTheLineUp) {
    TestGame game;
    // Opens the line-up at its pets, with the first position selected.
    game.open(LineUpScreen, Json::parse(R"({"type": 3, "pos": 1})"));
    game.seconds(0.5).tap("slot1").seconds(0.5).tap("raiseBtn").seconds(1.5).tap("closeBtn").seconds(0.5);
    EXPECT_EQ(game.storedItem(BagKind::Pet, "pet1")["skillLevels"][0].toInt(), 2);
}

TEST(Pet, OtherPlayersPetsAreReadOnly) {
    TestGame game;
    game.open(HomeScreen);
    // The other player's pet has the same id as one of the player's own, whose skill is at level
    // 1. The 5 below proves that the popup shows the record it was given instead of looking up the
    // id.
    openPopup<OtherLineUpPopup>(LineUp(Json::parse(
        R"({"0": "", "1": [{"objId": "x", "resId": 107, "pos": 1, "level": 40}], "6": [[{"_id": "pet1", "resId": 10002,
            "pos": 1, "level": 9, "cls": 0, "skills": [2], "skillLevels": [5]}]]})")));
    game.seconds(0.5).tap("btn_pet").seconds(0.3).tap("slot1").seconds(0.5);
    EXPECT_TRUE(game.sees("利爪"));
    EXPECT_TRUE(game.sees("5级"));
    EXPECT_FALSE(game.node("costRow").isVisible()) << "the skill cannot be raised";
    EXPECT_EQ(game.timesSent("pet", "clsItemInfo"), 0);
}
