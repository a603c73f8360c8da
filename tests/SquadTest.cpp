/*
 * Checks how squads of up to six heroes are put together, stored as text and rearranged, and how
 * hero heads and an opponent's heroes are shown. The picker tests share one list of candidates:
 * pick() opens the scene on top of a plain stand, taps choose heroes by name, and the start button
 * leaves the squad as text in chosen. The picker does not close itself on start, so a test pops it
 * before opening the next. The formation tests drag cards between cells and script the replies
 * that accept, refuse or lose the change.
 */
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "game/Core/HeroHeadView.h"
#include "game/LineUp/FormationPopup.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/LineUp/OpponentPopup.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/SupportLineUp.h"
#include "tests/PlainGame.h"
#include "tests/UiStand.h"

namespace {

using enum SquadMode;

// The candidates: the player's figure, 赵云 twice, 张飞 (fallen), 华佗 (has fought today), and four others.
const char* nine = R"([
    {"id": 11, "resId": 1, "level": 40, "star": 3}, {"id": 12, "resId": 107, "level": 40, "star": 6},
    {"id": 13, "resId": 107, "level": 1, "star": 6}, {"id": 14, "resId": 111, "life": 0, "initLife": 90, "star": 6},
    {"id": 15, "resId": 136, "isUse": 1, "star": 5}, {"id": 16, "resId": 104, "star": 6},
    {"id": 17, "resId": 108, "star": 5}, {"id": 18, "resId": 121, "star": 4}, {"id": 19, "resId": 131, "star": 4}])";

// The order of the members matters: below is created by game, so game has to be declared first.
struct SquadTest : testing::Test {
    // Replaces the candidates and the start callback of the given options and keeps the rest. The
    // returned scene belongs to the scene stack, so the reference ends with the pop.
    HeroPickerScene& pick(HeroPickerScene::Options options) {
        options.candidates = candidatesFrom(Json::parse(nine));
        options.onStart = [this](HeroPickerScene&, const Squad& squad) { chosen = squadToText(squad); };
        scenes().push(*scenes().topScene(), std::make_unique<HeroPickerScene>(std::move(options)), 0);
        game.frames(2);
        return dynamic_cast<HeroPickerScene&>(*scenes().topScene());
    }
    TestGame game;
    Stand& below = game.show<Stand>();
    std::string chosen;
};

}  // namespace

TEST(Squad, SquadsAreStoredInTheFormInWhichTheyAreSent) {
    EXPECT_EQ(squadToText({}), "[]");
    // Each pair is a hero's id and a cell, and a comma follows the last pair too. Reading the text
    // back keeps the order of the pairs, which need not be the order of the cells.
    EXPECT_EQ(squadToText({{"101", 1}, {"205", 3}}), "[[101,1],[205,3],]");
    EXPECT_EQ(squadFromText("[[205,3],[101,1],]"), (Squad{{"205", 3}, {"101", 1}}));
    // Just the first pair is usable. The others repeat cell 1, repeat hero 1, name cell 7 or -1,
    // lack the cell, lack the hero, or break off before the closing bracket.
    EXPECT_EQ(squadFromText("[[1,1],[2,1],[1,2],[3,7],[4,-1],[5],[,6],[6,6"), (Squad{{"1", 1}}))
        << "invalid and duplicate entries are skipped";
}

TEST(Squad, TheLowestCellThatIsFreeComesFirst) {
    // Cells 1 and 3 are taken, so 2 is the lowest gap. Cells count from 1, which leaves 0 free to
    // mean that there is none.
    EXPECT_EQ(firstFreeCell({{"1", 1}, {"2", 3}}), 2);
    EXPECT_EQ(firstFreeCell({{"1", 6}, {"2", 5}, {"3", 4}, {"4", 3}, {"5", 2}, {"6", 1}}), 0) << "all are taken";
}

TEST(Squad, CandidatesInInvalidCellsHaveNoCell) {
    // The values lie just outside the range 1 to 6 on both sides, and the last is the largest int.
    // Each must end up as 0, the value for no cell.
    for (const int cell : {-1, 7, 2147483647})
        EXPECT_EQ(Candidate(Json::object({{"resId", 1}, {"pos", cell}})).cellInDefaultSquad, 0) << cell;
}

TEST_F(SquadTest, UnavailableHeroesSayWhyTheyCannotJoinASquad) {
    // The same hero can be welcome in one mode and refused in another. 张飞 has no life left, which
    // does not matter in CrossContestSquad, and the supporter 关羽 may still join a TowerSquad. An
    // empty text means that the hero joins.
    const struct {
        SquadMode mode;
        const char *hero, *told;
    } cases[] = {
        {TowerSquad, "张飞", "该武将已阵亡"},
        {GuildBattleSquad, "张飞", "该武将已阵亡"},
        {CrossContestSquad, "张飞", ""},
        {GuildDungeonSquad, "华佗", "该武将已上阵"},
        {GuildBattleSquad, "华佗", "该武将已上阵"},
        {TowerSquad, "关羽", ""},
        {CrossContestSquad, "关羽", "该武将已助战"},
        {TrueBodyDungeonSquad, "关羽", "已助战"},
        {TowerSquad, "貂蝉", ""},
    };
    // Makes candidate 16, 关羽, a supporter before the scenes are opened.
    supportLineUp().load(Json::parse(R"({"supports": {"1": {"level": 3, "resId": 104, "id": 16}}})"));
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("{} {}", int(c.mode), c.hero));
        pick({.mode = c.mode, .dungeonId = 107});
        game.tap(c.hero);
        // A hero who joins gives no message, so the counter is checked instead.
        if (*c.told)
            game.pilot.expectVisible(c.told);
        else
            game.pilot.expectVisible("1/6");
        scenes().pop(scenes().topScene(), 0);
        // Leaves time for the message to go away, because some neighbouring cases expect the same
        // text and could otherwise pass on the old one.
        game.seconds(3);
    }
}

TEST_F(SquadTest, HeroesWithTheCardOfASupporterAreNotOffered) {
    // The supporter is candidate 12. Candidate 13 is another copy of the same card, resId 107, and
    // is recognised by its level 1.
    supportLineUp().load(Json::parse(R"({"supports": {"1": {"level": 3, "resId": 107, "id": 12}}})"));
    // The flag tells whether the second copy is still offered while the first one supports.
    for (const auto& [mode, both] :
         {std::pair{TowerSquad, false}, {CrossContestSquad, false}, {GuildBattleSquad, true}}) {
        pick({.mode = mode});
        EXPECT_EQ(game.sees("LV.1"), both) << int(mode);
        scenes().pop(scenes().topScene(), 0);
    }
}

TEST_F(SquadTest, AFreedSquadCellGoesToTheNextHero) {
    pick({.mode = TowerSquad, .savedSquadSettingsKey = "huashan_form_info77"});
    game.tap("startBtn").pilot.expectVisible("请选择上阵武将");
    for (const char* hero : {"关羽", "貂蝉", "夏侯惇"}) game.tap(hero);
    // The three heroes took cells 1 to 3 in the order of the taps. Removing the first one frees
    // cell 1, and 孙尚香 gets that cell and not 4, though she comes last in the squad.
    game.tap("pick1").tap("孙尚香").tap("startBtn");
    EXPECT_EQ(chosen, "[[17,2],[18,3],[19,1],]");
    EXPECT_EQ(scenes().sceneCount(), 2) << "the caller closes the scene";
    scenes().pop(scenes().topScene(), 0);

    pick({.mode = TowerSquad, .savedSquadSettingsKey = "huashan_form_info77"});
    game.tap("startBtn");
    EXPECT_EQ(chosen, "[[17,2],[18,3],[19,1],]") << "the last squad is remembered";
    // The same button removes a different hero each time, because those who remain move up. Three
    // taps therefore empty the squad, whatever cells the heroes had.
    game.tap("pick1").tap("pick1").tap("pick1");
    game.pilot.expectVisible("0/6");
}

TEST_F(SquadTest, SquadsHoldNoMoreThanSixDifferentHeroes) {
    // Starts with one 赵云, so the other copy, shown as LV.1, must be refused although five places
    // are free.
    pick({.mode = TowerSquad, .initialSquad = Squad{{"12", 1}}});
    game.tap("LV.1").pilot.expectVisible("不能上阵相同的武将");
    // These five fill the squad to six, so 孙尚香 would be the seventh.
    for (const char* hero : {"少侠", "华佗", "关羽", "貂蝉", "夏侯惇"}) game.tap(hero);
    game.tap("孙尚香").pilot.expectVisible("最多上阵六名武将");
    game.tap("startBtn");
    EXPECT_EQ(squadFromText(chosen).size(), 6u);
}

TEST_F(SquadTest, ThePlayersFigureStaysInSquadsThatNeedIt) {
    player().updateStats({.name = "云中客"});
    pick({.mode = GuildDungeonSquad, .mustIncludePlayerCharacter = true});
    // The figure is already in the squad when the scene opens, and the tap on it below must not
    // take it out. Without the option the squad starts empty, and the figure can come and go like
    // other heroes.
    game.pilot.expectVisible("1/6");
    game.tap("pick1").pilot.expectVisible("主角必须上阵");
    scenes().pop(scenes().topScene(), 0);
    pick({.mode = GuildDungeonSquad});
    game.pilot.expectVisible("0/6");
    game.tap("云中客").tap("pick1").pilot.expectVisible("0/6");
    scenes().pop(scenes().topScene(), 0);

    // The remembered squad is full and lacks the player's figure, candidate 11. The last hero, 18,
    // has to make way, and the figure takes over his cell 6.
    settings().set("without him", "[[12,1],[14,2],[15,3],[16,4],[17,5],[18,6],]");
    pick({.mode = CrossContestSquad, .savedSquadSettingsKey = "without him", .mustIncludePlayerCharacter = true});
    game.tap("startBtn");
    EXPECT_EQ(chosen, "[[12,1],[14,2],[15,3],[16,4],[17,5],[11,6],]");
}

TEST_F(SquadTest, ActivitySquadsAskBeforeChangesAreLost) {
    Squad saved;
    long long power = 0;
    // Opens the same squad each time, with one hero in cell 4, so that each way of leaving starts
    // without changes.
    const auto open = [&] {
        pick({.mode = ActivityDungeonSquad,
              .initialSquad = Squad{{"12", 4}},
              .dungeonId = 2,
              .onActivityDungeonSquadSaved = [&](const Squad& squad, long long now) { saved = squad, power = now; }});
    };
    open();
    game.tap("returnBtn").seconds(0.5);
    EXPECT_EQ(scenes().sceneCount(), 1) << "an unchanged squad closes without a question";

    open();
    game.tap("关羽").tap("returnBtn").pilot.expectVisible("阵容尚未保存");
    // A refused save must keep the scene open, or the player would lose the change.
    game.answer("actbattle", "save", "#refuse 800016").tap("保存", "不保存").seconds(1);
    EXPECT_EQ(scenes().sceneCount(), 2);
    game.answer("actbattle", "save", R"({"0": "", "zhandouLi": 900})");
    game.tap("saveFormBtn").tap("确定").seconds(1);
    EXPECT_EQ(scenes().sceneCount(), 1);
    // 关羽 gets cell 1, the lowest free one, and the squad keeps the order of joining. The power of
    // 900 below comes from the reply to the save.
    EXPECT_EQ(saved, (Squad{{"12", 4}, {"16", 1}}));
    EXPECT_EQ(power, 900);
    EXPECT_EQ(game.sent("actbattle", "save")["fmt"].toString(), "[[12,4],[16,1],]");

    open();
    game.tap("关羽").tap("returnBtn").tap("不保存").seconds(0.5);
    EXPECT_EQ(scenes().sceneCount(), 1);
    open();
    game.tap("pick1").tap("returnBtn").seconds(0.5);
    EXPECT_EQ(scenes().sceneCount(), 1) << "an empty squad is not saved";
    // The two are the refused save and the accepted one. Discarding the changes and leaving with
    // an empty squad send nothing.
    EXPECT_EQ(game.timesSent("actbattle", "save"), 2);
}

namespace {

// Finds the card by its position on the screen.
int cellOf(FormationPopup& box, const std::string& object) {
    // The figures are children of the panel and not of the cells, so the centre of a figure is
    // converted to the coordinates of each cell and tested there. The result is 0 if there is no
    // such figure or it lies outside the six cells.
    for (const auto& child : box.panel().children())
        if (child->name() == "figure" + object)
            for (int number = 1; number <= 6; ++number) {
                const Node& cell = box.ui["card_" + std::to_string(number)];
                if (cell.hitTest(cell.toLocal(child->sceneCenter()))) return number;
            }
    return 0;
}

void drag(TestGame& game, FormationPopup& box, int from, int to) {
    // Drags from centre to centre, so the test does not depend on the layout of the cells.
    const auto at = [&](int cell) {
        const ScenePoint point = box.ui["card_" + std::to_string(cell)].sceneCenter();
        return Point{point.x, point.y};
    };
    game.drag(at(from), at(to));
}

}  // namespace

TEST_F(SquadTest, DraggedCardsSwapCellsAndReturnIfRefused) {
    const char* lineUp =
        R"({"0": "", "1": [{"objId": "a", "resId": 1, "pos": 2}, {"objId": "b", "resId": 107, "pos": 5}],
                            "2": [[], []], "3": [[], []]})";
    ownLineUp().load(Json::parse(lineUp));
    int closed = 0;
    openOwnFormation(below, [&] { ++closed; });
    game.seconds(0.5);
    FormationPopup* box = findNode<FormationPopup>(below);
    // The popup is used through this pointer in the rest of the test, so a missing one has to end
    // it here.
    ASSERT_TRUE(box);

    for (const char* failure : {"#refuse 300001", "#cut"}) {
        SCOPED_TRACE(failure);
        // After a failure the line-up may be requested again, so that request is given the
        // original cells too.
        game.answer("fmt", "embattle", failure).answer("fmt", "list", lineUp);
        drag(game, *box, 2, 5);
        game.seconds(1);
        EXPECT_EQ(cellOf(*box, "a"), 2);
        EXPECT_EQ(cellOf(*box, "b"), 5);
    }
    // The reply holds the complete line-up with both heroes swapped, and the popup and ownLineUp()
    // must both follow it.
    game.answer("fmt", "embattle",
                R"({"0": "", "1": [{"objId": "a", "resId": 1, "pos": 5}, {"objId": "b", "resId": 107, "pos": 2}],
                    "2": [[], []], "3": [[], []]})");
    drag(game, *box, 2, 5);
    game.seconds(1);
    EXPECT_EQ(cellOf(*box, "a"), 5);
    EXPECT_EQ(cellOf(*box, "b"), 2);
    EXPECT_EQ(ownLineUp().heroAt(1)->cell, 5);
    EXPECT_EQ(game.sent("fmt", "embattle")["pos"].toString(), "5");
    // The reply is lost, and the servers still have the earlier cells.
    game.answer("fmt", "embattle", "#cut");
    drag(game, *box, 2, 5);
    game.seconds(1);
    EXPECT_EQ(cellOf(*box, "a"), 2);
    EXPECT_EQ(cellOf(*box, "b"), 5);
    // None of the three drags that follow may cause a request: the first starts at an empty cell,
    // the second ends where it began, and the third does not start from the centre of a card.
    const int sent = game.timesSent("fmt", "embattle");
    drag(game, *box, 1, 3);  // This cell is empty.
    drag(game, *box, 2, 2);
    game.drag({320, 480}, {5, 5});
    game.seconds(1);
    EXPECT_EQ(game.timesSent("fmt", "embattle"), sent);
    game.tap("closeBtn").seconds(0.3);
    EXPECT_EQ(closed, 1);
}

TEST_F(SquadTest, CardsCanBeDraggedToAnEmptyCell) {
    std::vector<FormationPopup::PlacedHero> now;
    // This popup gets its heroes directly and reports the new cells through a callback when it is
    // closed.
    FormationPopup& box =
        below.open<FormationPopup>({.placedHeroes = {{"a", 2, Item::hero(107), 1, 3}, {"b", 5, Item::hero(104), 1, 3}},
                                    .onClosedAfterChange = [&](const auto& movedHeroes) { now = movedHeroes; }});
    game.seconds(0.5);
    drag(game, box, 2, 6);
    game.seconds(0.5).tap("closeBtn");
    // The heroes keep their order after the move, so the first entry is still "a", now in cell 6,
    // and "b" has not moved.
    ASSERT_EQ(now.size(), 2u);
    EXPECT_EQ(now[0].cell, 6);
    EXPECT_EQ(now[1].cell, 5);
}

TEST_F(SquadTest, HeroesOfAnOpponentAreShownInTheirCells) {
    int fights = 0;
    OpponentPopup& box = below.open<OpponentPopup>(
        {.title = "对手",
         .name = "柳随风",
         .power = 52000,
         .heroRecords = Json::parse(R"([{"resId": 2, "pos": 4, "star": 3, "level": 9, "curLife": 0, "maxLife": 9},
                                    {"resId": 107, "pos": 1, "star": 6, "level": 30}, {"resId": 104, "pos": 9}])"),
         .onFight = [&] { ++fights; }});
    game.seconds(0.5);
    EXPECT_TRUE(box.ui["headIcon_2"].children().empty());
    EXPECT_FALSE(box.ui["headIcon_4"].children().empty());
    EXPECT_TRUE(game.sees("已阵亡"));
    for (const char* button : {"leftBtn", "rightBtn"}) EXPECT_FALSE(game.node(button).isVisible()) << button;
    EXPECT_TRUE(game.sees("赵云"));
    EXPECT_FALSE(game.sees("关羽")) << "There is no cell with this hero's number.";
    game.tap("enterBtn");
    EXPECT_EQ(fights, 1);
    EXPECT_TRUE(game.reads("zdlLabel", "52000")) << "the popup stays open after the fight button";
}

TEST(HeroHeadView, AHeroHeadShowsWhyTheHeroIsUnavailable) {
    PlainGame game;
    game.open(ScreenId::HomeScreen);
    // The head starts without a hero and is then updated in place, so the cases also show that
    // nothing of the previous look remains.
    HeroHeadView& head = scenes().topScene()->makeChild<HeroHeadView>(HeroHeadView::Options{});
    head.place({.parentAnchor = Point{0.5f, 0.5f}, .zOrder = 5});
    EXPECT_FALSE(game.sees(tr("@UnknownThing"))) << "An empty slot must not show an unknown item.";
    // The second case is both chosen and fallen, and the fallen state wins. With 5 of 50 life left
    // the third hero counts as alive, so his selection state is shown.
    const struct {
        HeroHeadView::Options look;
        const char* says;
    } cases[] = {
        {{.heroId = 101, .state = HeroSelectionState::Selected}, "上阵中"},
        {{.heroId = 101, .life = SoftCappedAmount{0, 50}, .state = HeroSelectionState::Selected}, "已阵亡"},
        {{.heroId = 101, .life = SoftCappedAmount{5, 50}, .state = HeroSelectionState::Supporting}, "助阵中"},
        {{.heroId = 101, .rank = 3}, "+3"},
    };
    for (const auto& c : cases) {
        head.update(c.look);
        // Looks for the texts of the other cases as well, so a label left over from an earlier
        // update fails the test. The pointers can be compared because no two cases have the same
        // text.
        for (const auto& other : cases)
            EXPECT_EQ(game.sees(other.says), other.says == c.says) << c.says << " / " << other.says;
    }
    head.update({});
    EXPECT_FALSE(game.sees("+3")) << "an empty slot must not keep the previous hero";
}
