#include <random>

#include "data/ItemOrder.h"
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/LineUpChoice.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/SupportLineUp.h"
#include "net/Refetch.h"
#include "standin/LineUp.h"
#include "standin/Opponents.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using LineUpServers = ServerTest;

namespace {

// The player's own hero and 赵云. Worn items are named by their object ids.
const char* twoHeroes = R"({"0": "", "1": [{"objId": "h1", "resId": 1, "pos": 4, "level": 30, "name": "云中客"},
                                           {"objId": "h2", "resId": 107, "pos": 1, "level": 20}],
    "2": [[{"objId": "e1", "resId": 1017, "subpos": 2, "cid": 1}, {"objId": "b1", "resId": 2007, "subpos": 5, "cid": 0}],
          []],
    "3": [[], [{"_id": "s1", "resId": 3010, "subpos": 9}]], "5": [[{"pos": 2, "cls": 3}], []],
    "6": [[{"_id": "p1", "resId": 1}], []], "7": [[], [{"objId": "m1", "resId": 1, "subpos": 18, "cid": 1}]]})";

// The lists are filled before the line-up, because loading the line-up marks the worn items in
// them. Two records carry outdated marks on purpose: h3 claims place 2 and e2 claims to be worn by
// card 1, though the line-up contains neither.
struct OwnLineUpTest : testing::Test {
    TestGame game;

    void SetUp() override {
        player().heroes().load(Json::parse(R"([{"_id": "h1", "resId": 1}, {"_id": "h2", "resId": 107},
                                                {"_id": "h3", "resId": 104, "pos": 2}])"));
        player().loadEquipmentAndCostumes(Json::parse(R"([{"_id": "e1", "resId": 1017, "subpos": 2},
                                                {"_id": "e2", "resId": 1018, "subpos": 4, "pos": 1, "cid": 1}])"));
        player().books().load(Json::parse(R"([{"_id": "b1", "resId": 2007, "subpos": 5}])"));
        player().spirits().load(Json::parse(R"([{"_id": "s1", "resId": 3010}])"));
        player().pets().load(Json::parse(R"([{"_id": "p1", "resId": 1}])"));
        player().manuals().load(Json::parse(R"([{"id": "m1", "resId": 1}])"));
        ownLineUp().load(Json::parse(twoHeroes));
    }
};

}  // namespace

// The pet has fewer skills than there are slots for them.
TEST_F(OwnLineUpTest, UnwornItemsAreFoundOnlyForSlotsThatTheyFit) {
    // The local name hides the function player(), which is why the calls below are written
    // ::player().
    const LineUpHero &player = *ownLineUp().heroAt(1), &other = *ownLineUp().heroAt(2);
    EXPECT_FALSE(ownLineUp().hasUnwornItemFor(player, ItemKind::PetSkill, 4));
    ::player().books().load(Json::parse(R"([{"_id": "b2", "resId": 2007, "subpos": 5}])"));
    // Hero 1 already wears a copy of this book in slot 5. A free second copy still counts as an
    // item for the slot.
    EXPECT_TRUE(ownLineUp().hasUnwornItemFor(player, ItemKind::Book, 5));
    ::player().manuals().load(Json::parse(R"([{"id": "m2", "resId": 9001}])"));
    EXPECT_TRUE(ownLineUp().hasUnwornItemFor(player, ItemKind::Manual, 16));
    // A changed copy is passed in, so the answer must come from the hero given as argument and not
    // from the stored line-up.
    LineUpHero learned = other;
    learned.wornItems.push_back({{ItemKind::Manual, Json::parse(R"({"objId": "m1", "resId": 9001})")}});
    EXPECT_FALSE(ownLineUp().hasUnwornItemFor(learned, ItemKind::Manual, 17))
        << "the hero has learned this manual already";

    ::player().spirits().load(Json::parse(R"([{"_id": "s2", "resId": 3010}])"));
    EXPECT_TRUE(ownLineUp().hasUnwornItemFor(player, ItemKind::Spirit, 7));
    learned.wornItems.push_back({{ItemKind::Spirit, Json::parse(R"({"objId": "s3", "resId": 3010})")}});
    EXPECT_FALSE(ownLineUp().hasUnwornItemFor(learned, ItemKind::Spirit, 8))
        << "the hero wears a spirit of this type already";
}

TEST_F(OwnLineUpTest, LoadingTheLineUpMarksWornItemsInTheirLists) {
    // The wearer is named by card id and not by object id, so items of h2 are expected to show
    // 107.
    const auto isWorn = [](ItemKind kind, const char* object, int place, int slot, int wearer) {
        const OwnedItem& thing = *player().ownedItems(kind)->find(object);
        EXPECT_EQ(std::tuple(thing.lineUpSlotNumber, thing.wornOrFittingSlotNumber, thing.wearerCardId),
                  std::tuple(place, slot, wearer))
            << object;
    };
    using enum ItemKind;
    // Heroes get a place in the line-up but neither a slot nor a wearer.
    isWorn(Hero, "h1", 1, 0, 0);
    isWorn(Hero, "h3", 0, 0, 0);
    isWorn(Equipment, "e1", 1, 2, 1);
    isWorn(Equipment, "e2", 0, 4, 0);  // The record still names the slot that the item fits.
    isWorn(Book, "b1", 1, 5, 1);
    isWorn(Spirit, "s1", 2, 9, 107);
    // The pet's record names no slot; a worn pet is given slot 15.
    isWorn(Pet, "p1", 1, 15, 1);
    isWorn(Manual, "m1", 2, 18, 107);
    // In line-up records "cid" is a flag that a better item is owned, whereas in the bag it is the
    // card id of the wearer. Here e1 and m1 carry the flag and b1 does not, so without the manual
    // the count is 1.
    EXPECT_EQ(player().badgeCount(Badge::BetterEquipment), 1) << "the badge does not count manuals";

    player().equipment().addOrUpdate(Json::parse(R"({"_id": "e1", "level": 9})"));
    isWorn(Equipment, "e1", 1, 2, 1);  // Later changes of the record do not bring back its old marks.

    // The new line-up has h3 in place 1 and empty lists for equipment and spirits. Everything in
    // those lists becomes free, while the pet stays with place 1 and so changes its wearer from
    // card 1 to card 104.
    ownLineUp().load(Json::parse(R"({"0": "", "1": [{"objId": "h3", "resId": 104}], "2": [[]], "3": [[]]})"));
    isWorn(Hero, "h1", 0, 0, 0);
    isWorn(Spirit, "s1", 0, 0, 0);
    isWorn(Pet, "p1", 1, 15, 104);  // A reply without pets leaves them as they were.
    EXPECT_EQ(player().badgeCount(Badge::BetterEquipment), 0);
}

TEST_F(OwnLineUpTest, LineUpPartsMissingFromAReplyStayUnchanged) {
    // Only the heroes are sent, with other cells than before. The cell of h1 must change from 4 to
    // 1 while his equipment, tempering levels and the marks in the item lists survive.
    ownLineUp().load(Json::parse(R"({"0": "", "1": [{"objId": "h1", "resId": 1, "pos": 1},
                                                        {"objId": "h2", "resId": 107, "pos": 4}]})"));
    EXPECT_EQ(ownLineUp().heroAt(1)->cell, 1);
    EXPECT_EQ(ownLineUp().heroAt(1)->wornItem(ItemKind::Equipment, 2)->instanceId, "e1");
    EXPECT_EQ(ownLineUp().heroAt(1)->temperingLevels[1], 3);
    for (const auto& [kind, object, place] :
         {std::tuple(ItemKind::Equipment, "e1", 1), {ItemKind::Spirit, "s1", 2}, {ItemKind::Manual, "m1", 2}})
        EXPECT_EQ(player().ownedItems(kind)->find(object)->lineUpSlotNumber, place) << object;
}

TEST_F(OwnLineUpTest, LineUpSlotsAreIndependentOfBattlefieldCells) {
    const LineUpHero* first = ownLineUp().heroAt(1);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->lineUpSlotNumber, 1);
    EXPECT_EQ(first->cell, 4);
    // The record says {"pos": 2, "cls": 3}: positions count from 1 there, but the vector counts
    // from 0.
    EXPECT_EQ(first->temperingLevels[1], 3);
    EXPECT_TRUE(first->wornItem(ItemKind::Equipment, 2)->isBetterItemOwned);
    // An empty slot and a place without a hero both give a null pointer, so callers have to test
    // before they use the result.
    EXPECT_FALSE(first->wornItem(ItemKind::Equipment, 1));
    EXPECT_FALSE(ownLineUp().heroAt(3));
}

TEST_F(OwnLineUpTest, RefetchingTheLineUpRequestsOnlyOutdatedLists) {
    Scene& scene = game.show<Scene>();
    int refetched = 0;
    const auto refetchLists = [&] {
        ownLineUp().refetchOutdatedLineUpAndItems(scene, {ItemKind::Pet}, [&] { ++refetched; });
    };
    // Nothing is outdated yet, so the handler runs without any request being sent.
    refetchLists();
    game.frames(1);
    EXPECT_EQ(refetched, 1);
    EXPECT_EQ(game.timesSent("fmt", "list") + game.timesSent("packet", "list"), 0);
    // With both the line-up and the pets outdated, two requests go out, yet the handler may run
    // just once, after both replies.
    ownLineUp().markOutdated();
    player().markItemsOutdated(ItemKind::Pet);
    game.answer("fmt", "list", twoHeroes);
    refetchLists();
    game.seconds(1);
    EXPECT_EQ(refetched, 2);
    EXPECT_EQ(game.timesSent("fmt", "list"), 1);
    EXPECT_EQ(game.timesSent("packet", "list"), 1);
    EXPECT_FALSE(ownLineUp().isOutdated());
}

TEST_F(OwnLineUpTest, ListsChangedDuringARequestStayOutdated) {
    Scene& scene = game.show<Scene>();
    game.answer("packet", "list", R"({"0": "", "1": [{"_id": "h1", "resId": 1}, {"_id": "h2", "resId": 107}]})");
    // The first round is the control: without a change in between, the reply brings the list up to
    // date.
    for (const bool changes : {false, true}) {
        player().heroes().markOutdated();
        refetchOutdatedItems(scene, {ItemKind::Hero}, [] {});
        // The removal has to fall between the request and its reply. The reply still contains h2,
        // so the list must stay outdated and be requested again later.
        if (changes) player().removeOwnedItems(ItemKind::Hero, "h2");
        game.seconds(1);
        EXPECT_EQ(player().heroes().isOutdated(), changes) << "the late reply must not restore the removed hero";
    }
}

TEST_F(OwnLineUpTest, OtherPlayersHeroesKeepTheirNames) {
    player().updateStats({.name = "我"});
    // Card 1 stands for the player himself, and Item::hero(1) therefore shows his own name. A
    // line-up must prefer the name in its record, or another player's hero would appear under the
    // name of whoever is looking.
    EXPECT_EQ(LineUp(Json::parse(twoHeroes)).heroAt(1)->name(), "云中客");
    EXPECT_EQ(Item::hero(1).name(), "我");
}

// These tests play the screen with the stand-in account of an advanced player, who gets other equipment.

namespace {

// "pos" is the wearer's place in the line-up and "cid" his card, both 0 for a free item. "subpos"
// is the slot that the piece fits, whether worn or not. The tests below depend on these rows: slot
// 2 has four candidates, slot 1 just equip6, and equip8 is the single costume.
constexpr const char* equipment = R"([
    {"_id": "equip1", "resId": 1017, "pos": 1, "cid": 1, "subpos": 2, "level": 30, "type": 1, "star": 3},
    {"_id": "equip2", "resId": 1018, "pos": 1, "cid": 1, "subpos": 4, "level": 28, "type": 1, "star": 3},
    {"_id": "equip3", "resId": 1013, "pos": 2, "cid": 107, "subpos": 2, "level": 26, "type": 1, "star": 3},
    {"_id": "equip5", "resId": 1009, "pos": 0, "cid": 0, "subpos": 2, "level": 1, "type": 1, "star": 2},
    {"_id": "equip6", "resId": 1016, "pos": 0, "cid": 0, "subpos": 1, "level": 1, "type": 1, "star": 3},
    {"_id": "equip7", "resId": 1021, "pos": 0, "cid": 0, "subpos": 2, "level": 1, "type": 1, "star": 4},
    {"_id": "equip8", "resId": 1201, "pos": 0, "cid": 0, "subpos": 16, "level": 1, "type": 2, "star": 3}])";

// The bag is replaced in the constructor, before a test opens the screen and the game asks for it.
// In enter, "type" selects the page and "pos" the hero's place. The helper hero() dereferences
// without a test, so use it just for places that are filled.
struct LineUpTest : testing::Test {
    TestGame game;

    LineUpTest() { game.account("bag1", Json::parse(equipment)); }

    void enter(const char* page = R"({"type": 1, "pos": 1})") {
        game.open(ScreenId::LineUpScreen, Json::parse(page)).seconds(0.5);
    }
    const LineUpHero& hero(int place) { return *ownLineUp().heroAt(place); }
    std::string worn(int place, ItemKind kind, int slot) {
        const WornItem* one = hero(place).wornItem(kind, slot);
        // An empty slot gives an empty string, which lets a test compare "nothing worn" directly
        // instead of dealing with a null pointer.
        return one ? one->instanceId.text() : "";
    }
};

std::vector<std::string> objects(const std::vector<OwnedItem>& things) {
    std::vector<std::string> all;
    for (const OwnedItem& thing : things) all.push_back(thing.instanceId.text());
    return all;
}

}  // namespace

TEST_F(LineUpTest, LineUpChoicesContainOnlyItemsThatFitTheSlot) {
    using enum ItemKind;
    enter();
    // For hero 1, equip3 comes first because hero 2 wears it; the free pieces follow, four stars
    // before two. A kind that does not belong to the slot gives an empty list. Slot 16 is used for
    // manuals as well as costumes, so the slot number alone does not tell what fits: the kind has
    // to be passed too.
    const struct {
        ItemKind kind;
        int place, slot;
        std::vector<std::string> offered;
        const char* why;
    } cases[] = {
        {Equipment, 1, 2, {"equip3", "equip7", "equip5"}, "items of other heroes come first"},
        {Equipment, 2, 2, {"equip1", "equip7", "equip5"}, "the hero's own spear is left out"},
        {Book, 1, 6, {"book1", "book5", "book9", "book10"}, "notes that only feed other books are left out"},
        {Spirit, 1, 7, {"spirit3", "spirit4", "spirit5", "spirit6"}, "the hero's own spirits are left out"},
        {Pet, 2, 15, {"pet1", "pet2", "pet3"}, "pets of other heroes are offered"},
        {Pet, 1, 15, {"pet2", "pet3"}, "the hero's own pet is not offered"},
        {Pet, 1, 14, {}, "slot 14 is for a spirit"},
        {Spirit, 1, 15, {}, "slot 15 is for the pet"},
        {Manual, 1, 6, {}, "slot 6 is for a book"},
        {Manual, 1, 17, {"manual2"}, "a talent that the hero does not have yet is offered"},
        {Manual, 1, 18, {"manual3"}, "a skill is offered"},
        {Manual, 2, 16, {"manual1", "manual2"}, ""},
        {Costume, 1, 16, {"equip8"}, ""},
    };
    for (const auto& c : cases) EXPECT_EQ(objects(itemsFittingLineUpSlot(c.kind, c.place, c.slot)), c.offered) << c.why;
}

// Only worn items have a slot, and the lists of books and manuals never contain it.
TEST_F(LineUpTest, ItemsWithoutARecordedSlotFitByTheirKind) {
    game.account("grow", 50);
    // Rebuilds these three bags without the "subpos" entry and sends them a second late. The
    // fitting slot must then be worked out from the item itself, also for lists that arrive after
    // the screen has opened.
    for (const int bag : {1, 4, 15}) {
        std::vector<Json> told;
        for (const Json& thing : game.account(fmt::format("bag{}", bag))) {
            std::vector<Json::Entry> entries;
            for (const Json::Entry& entry : thing.entries())
                if (entry.key.toString() != "subpos") entries.push_back(entry);
            told.push_back(Json::object(entries));
        }
        game.answer("packet", fmt::format("list@t={}", bag),
                    "#delay 1\n" + Json::object({{"0", ""}, {"1", told}}).toJson());
    }
    enter(R"({"type": 1, "pos": 2})");
    game.answered().seconds(0.5);
    EXPECT_EQ(objects(itemsFittingLineUpSlot(ItemKind::Book, 1, 6)),
              (std::vector<std::string>{"book1", "book5", "book9", "book10"}));
    // Hero 2 has nothing in slot 1, and equip6 no longer says that it belongs there.
    EXPECT_TRUE(ownLineUp().hasUnwornItemFor(hero(2), ItemKind::Equipment, 1));
    EXPECT_TRUE(ownLineUp().hasUnwornItemFor(hero(1), ItemKind::Costume, 16));
    game.tap("slot1").answered().tapAndWait("chooseBtn", "白羽银盔");
    EXPECT_EQ(worn(2, ItemKind::Equipment, 1), "equip6");

    // Fetches the manuals again in their reduced form before the page with manuals is opened.
    player().markItemsOutdated(ItemKind::Manual);
    enter(R"({"type": 5, "pos": 1})");
    game.answered().seconds(0.5).tap("slot16").tapAndWait("卸下");
    // The request must still name the slot, although the manual's record does not contain it.
    EXPECT_EQ(game.sent("fmt", "embattle")["subpos"].toInt(), 16);
    EXPECT_EQ(worn(1, ItemKind::Manual, 16), "");
}

TEST_F(LineUpTest, HeroesAlreadyFightingAreNotOfferedAgain) {
    enter();
    game.give(Json::parse(
        R"([{"t": 8, "id": 107}, {"t": 8, "id": 111}])"));  // This gives the player a second 赵云 and a second 张飞.
    supportLineUp().load(
        Json::parse(R"({"supports": {"1": {"level": 1, "roleCard": {"id": "hero7", "resId": 104}}}})"));
    // The gifts were added to the account, so the hero list is fetched again before the choices
    // are examined. ASSERT_TRUE stops the test if that failed, as the checks on missing heroes
    // would otherwise pass for the wrong reason.
    player().heroes().markOutdated();
    bool refetched = false;
    refetchOutdatedItems(*scenes().topScene(), {ItemKind::Hero}, [&] { refetched = true; });
    game.seconds(1);
    ASSERT_TRUE(refetched);
    const auto offers = [](int place, int card) {
        return std::ranges::any_of(itemsFittingLineUpSlot(ItemKind::Hero, place, 0),
                                   [=](const OwnedItem& hero) { return hero.id == card; });
    };
    EXPECT_TRUE(offers(2, 107)) << "the same card may replace the hero in his own slot";
    EXPECT_FALSE(offers(2, 111));
    // Place 0 stands for no existing hero, so nobody is being replaced and a second copy of 107 is
    // refused, unlike for place 2, where 107 himself would leave.
    EXPECT_FALSE(offers(0, 107));
    EXPECT_FALSE(offers(2, 104)) << "the hero is in the support line-up";
    EXPECT_TRUE(offers(0, 108));
}

TEST_F(LineUpTest, TakingAnItemFromAnotherHeroNeedsConfirmation) {
    enter();
    const long long power = player().power();
    game.tap("slot2").tap("更换").seconds(0.5);
    // Cancelling must send nothing and must leave the choice open, since the same button is tapped
    // again in the next step.
    game.tap("chooseBtn", "亮银长枪").tap("取消").seconds(0.5);
    EXPECT_EQ(game.timesSent("fmt", "embattle"), 0);
    game.tap("chooseBtn", "亮银长枪").tap("确定").seconds(1);
    // One confirmed choice changes three things: the spear moves to hero 1, hero 2 is left without
    // one, and the piece that hero 1 wore returns to the bag.
    EXPECT_EQ(worn(1, ItemKind::Equipment, 2), "equip3");
    EXPECT_EQ(worn(2, ItemKind::Equipment, 2), "");
    EXPECT_EQ(player().equipment().find("equip1")->lineUpSlotNumber, 0) << "the replaced item is free again";
    EXPECT_NE(player().power(), power);
    EXPECT_TRUE(game.sees("slot2")) << "the choice closes and shows the line-up again";
    game.tap("slot2").tap("卸下").seconds(1);
    EXPECT_EQ(worn(1, ItemKind::Equipment, 2), "");
}

TEST_F(LineUpTest, ChoicesForARemovedHeroAreSentForTheServerToRefuse) {
    enter();
    game.answer("fmt", "embattle", "#refuse 5");
    chooseAndPlaceInLineUp(*scenes().topScene(), ItemKind::Spirit, 2, 7, {});
    game.seconds(1);
    // The line-up shrinks to one hero while the choice for place 2 is still open. From here on
    // there is no hero at place 2, so the tap must manage without one and leave the decision to
    // the server.
    ownLineUp().load(Json::parse(R"({"0": "", "1": [{"objId": "hero1", "resId": 1}], "2": [[]], "3": [[]]})"));
    game.tapAndWait("chooseBtn");
    EXPECT_EQ(game.timesSent("fmt", "embattle"), 1);
}

TEST_F(LineUpTest, MissingChoicesAreReportedOnlyOnceTheListIsLoaded) {
    // While the connection is cut, an empty list means "not loaded" and not "nothing owned", so
    // the message must wait.
    game.answer("packet", "list", "#cut");
    enter(R"({"type": 1, "pos": 2})");
    game.tap("slot1").seconds(1).answered();
    EXPECT_FALSE(game.sees("还没有可选的"));
    // The normal reply is restored and nothing is tapped again, so the game has to repeat the
    // request by itself within these seconds.
    game.answer("packet", "list", "").seconds(6).answered();
    EXPECT_TRUE(game.sees("白羽银盔"));

    game.account("bag1", Json::array({})).back().seconds(0.5);
    // Without this mark the list loaded before would be used, and the emptied bag would go
    // unnoticed.
    player().markItemsOutdated(ItemKind::Equipment);
    game.tap("slot1").seconds(1).answered();
    EXPECT_TRUE(game.sees("还没有可选的"));
}

TEST_F(LineUpTest, SupportingHeroesAreNotOfferedEvenIfTheirListWasOutdated) {
    enter(R"({"type": 1, "pos": 2})");
    // The support line-up counts as outdated when the choice is opened. Its reply puts 貂蝉 (card
    // 108) among the supporting heroes, so the choice has to wait for it before it decides whom to
    // offer.
    supportLineUp().markOutdated();
    game.answer("fmt", "helpLine",
                R"({"0": "", "supports": {"1": {"level": 1, "resId": 108, "id": "hero8", "lv": 22}}})");
    game.tap("更换武将").seconds(1).answered();
    EXPECT_TRUE(game.sees("夏侯惇"));
    EXPECT_FALSE(game.sees("貂蝉"));
}

TEST_F(LineUpTest, UpgradedTalentsShowInTheLineUpAtOnce) {
    // Gives hero2 what the upgrade costs before the screen loads him; the label is then compared
    // with its own earlier text, so no particular talent value is fixed here.
    game.changeStoredItem(BagKind::Hero, "hero2", {{"shenPt", 3}});
    enter(R"({"type": 1, "pos": 2})");
    const auto talents = [&] { return game.node("talentLabel").displayedText(); };
    const std::string before = talents();
    // Upgrades in the hero's own window and returns. The line-up below was open all the time and
    // must refresh its label without being entered again.
    game.tap("figures").seconds(1).tap("upgradeBtn").seconds(4).tap("closeBtn").seconds(1).answered();
    EXPECT_NE(talents(), before);
}

TEST_F(LineUpTest, ResizingKeepsTheSelectedHeroAndPageOfTheLineUp) {
    enter(R"({"type": 2, "pos": 2})");
    // The new window size must not take the screen back to the first hero and the first page.
    app().resizeWindow(640, 1200);
    game.seconds(2).answered();
    EXPECT_TRUE(game.sees("更换武将")) << "the second hero is shown; the first cannot be replaced";
    EXPECT_TRUE(game.sees("slot14")) << "the page with spirits is shown";
    // A page named on entering wins over the one shown last: the equipment page appears, not the
    // one with spirits.
    enter(R"({"type": 1})");
    EXPECT_TRUE(game.sees("强化大师"));
}

TEST_F(LineUpTest, FailedItemChangesCanBeRepeated) {
    // A refusal and a broken connection must end alike: the choice stays open, the slot stays
    // empty, and a second try succeeds.
    for (const char* failure : {"#refuse 300001\n#once", "#cut\n#once"}) {
        enter(R"({"type": 1, "pos": 2})");  // This hero wears nothing on his head.
        game.tap("slot1").seconds(0.5);
        game.answer("fmt", "embattle", failure).tap("chooseBtn", "白羽银盔").seconds(1.5);
        EXPECT_TRUE(game.sees("chooseBtn")) << failure;
        EXPECT_EQ(worn(2, ItemKind::Equipment, 1), "") << failure;
        game.answer("fmt", "embattle", "").tap("chooseBtn", "白羽银盔").seconds(1);
        EXPECT_EQ(worn(2, ItemKind::Equipment, 1), "equip6") << failure;
        // Takes the helmet off and leaves the screen, so that the second failure starts from the
        // same state as the first.
        game.tap("slot1").tap("卸下").seconds(1);
        navigator().goToScreen(ScreenId::HomeScreen);
        game.seconds(2);
    }
}

TEST_F(LineUpTest, LineUpChangesCountEvenIfTheReplyIsLost) {
    enter(R"({"type": 1, "pos": 2})");
    // The server carries out a request marked "#lost" but its reply does not arrive. The game must
    // find out that the change took place, in contrast to "#cut" above, after which nothing had
    // changed.
    game.answer("fmt", "embattle", "#lost").tap("更换武将").tap("chooseBtn", "貂蝉").seconds(1.5);
    EXPECT_EQ(hero(2).id, 108);
    EXPECT_FALSE(game.sees("chooseBtn")) << "the choice closes and shows the line-up again";
    // Costumes are put on by a request of their own, so the lost reply has to be set up for it
    // separately.
    game.answer("fashion", "installFashion", "#lost");
    navigator().goToScreen(ScreenId::HomeScreen);
    game.seconds(2);
    enter();
    game.tap("slot16").tap("chooseBtn").seconds(1.5);
    EXPECT_EQ(player().costumes().inSlot(1)->instanceId, "equip8");
    EXPECT_FALSE(game.sees("chooseBtn"));
    // Taking things off must survive a lost reply as well, for the costume and for an ordinary
    // piece of equipment.
    for (const char* slot : {"slot16", "slot2"}) {
        game.tap(slot).tap("卸下").seconds(1.5);
        EXPECT_FALSE(game.sees("卸下")) << slot;
    }
}

TEST_F(LineUpTest, ReplacementHeroesTakeOverTheWornItems) {
    enter(R"({"type": 1, "pos": 2})");
    game.tap("更换武将").tap("chooseBtn", "貂蝉").seconds(1);
    EXPECT_EQ(hero(2).id, 108);
    EXPECT_EQ(player().heroes().find("hero2")->lineUpSlotNumber, 0);
    // Worn items belong to the place in the line-up and stay there when its hero changes. Their
    // wearer must follow from card 107 to 108, while hero2 himself becomes free.
    EXPECT_EQ(player().equipment().find("equip3")->wearerCardId, 108);
    EXPECT_EQ(player().books().find("book1")->wearerCardId, 108);
    EXPECT_TRUE(game.sees("貂蝉"));
}

TEST_F(LineUpTest, BestItemsAreChosenForTheShownPage) {
    // The screen opens on the equipment page, so sort 0 needs no tap. The number sent as "type"
    // tells the server which kinds to choose from and must follow the page that is shown.
    for (const auto& [page, sort] : {std::pair{"装备", 0}, {"真气", 1}, {"灵宠", 2}}) {
        enter();
        if (sort) game.tap(page);
        game.tap("一键换装").seconds(1);
        const Json sent = game.sent("fmt", "fastChangeEquip");
        EXPECT_EQ(sent["type"].toInt(), sort);
        EXPECT_EQ(sent["pos"].toInt(), 1);
        EXPECT_EQ(sent["cardId"].toInt(), 1) << "the request names the card, not the slot";
    }
    EXPECT_EQ(worn(1, ItemKind::Pet, 15), "pet1") << "there is no better pet";
    EXPECT_EQ(worn(1, ItemKind::Spirit, 9), "spirit6") << "only one spirit of each type is worn";
    EXPECT_EQ(worn(1, ItemKind::Spirit, 10), "");
}

TEST_F(LineUpTest, ChoosingTheBestItemsAddsACostumeAndKeepsManuals) {
    enter();
    game.tap("一键换装").seconds(1).answered();
    EXPECT_EQ(player().costumeId(), 1201);
    EXPECT_EQ(player().costumes().inSlot(1)->instanceId, "equip8");
    // The new costume and this manual share slot number 16. Putting on the one must not push out
    // the other.
    EXPECT_EQ(worn(1, ItemKind::Manual, 16), "manual1");
}

TEST_F(LineUpTest, ChoosingTheBestItemsAgainReportsNothingBetter) {
    enter();
    game.tap("一键换装").seconds(1).answered();
    // The first request did change something, so the message may not appear yet; it is reserved
    // for a request without effect.
    EXPECT_FALSE(game.sees("没有更好的可换"));
    game.tap("一键换装").seconds(1);
    EXPECT_TRUE(game.sees("没有更好的可换"));
}

TEST_F(LineUpTest, HeroesWithAFateAreMarkedAmongTheChoices) {
    enter(R"({"type": 1, "pos": 2})");
    game.tap("更换武将").seconds(0.5);
    ASSERT_TRUE(game.sees("chooseBtn"));
    EXPECT_TRUE(game.sees("有缘分"));
}

TEST_F(LineUpTest, TheHeroRowKeepsItsScrollPosition) {
    game.account("level", 60);
    enter();
    // The label of a locked place at the far end of the row, visible once the row has been
    // scrolled. It serves as the sign of the scroll position.
    const std::string last = "90级开放";
    EXPECT_FALSE(game.sees(last));
    // The height decides what a drag does: at 850 it scrolls the row of heroes, at 560 it swipes
    // from one hero to another.
    game.drag({560, 850}, {60, 850}).seconds(1);
    ASSERT_TRUE(game.sees(last));
    game.tap("heroSettingBtn").tap("closeBtn").seconds(1).answered();
    EXPECT_TRUE(game.sees(last)) << "the line-up was loaded again, but the row stays";
    game.drag({400, 560}, {160, 560}).seconds(1);
    EXPECT_FALSE(game.sees(last)) << "the row follows when another hero is shown";
}

TEST_F(LineUpTest, SwipingShowsTheNextHeroAndStopsAtTheLast) {
    enter(R"({"type": 1, "pos": 5})");
    // The finger travels twice the given distance around the middle at 320. With -120 it goes from
    // 440 to 200, which shows the next hero; +120 shows the previous one; 60 makes 120 pixels, too
    // few to count.
    const auto swipe = [this](float way) { game.drag({320 - way, 560}, {320 + way, 560}).seconds(0.6); };
    EXPECT_TRUE(game.sees("诸葛亮"));
    swipe(-120);
    EXPECT_TRUE(game.sees("黄忠"));
    swipe(-120);
    EXPECT_TRUE(game.sees("黄忠")) << "黄忠 is the last hero";
    swipe(60);
    EXPECT_TRUE(game.sees("黄忠")) << "a short swipe changes nothing";
    swipe(120);
    EXPECT_TRUE(game.sees("诸葛亮"));
}

TEST_F(LineUpTest, LineUpSlotsOpenWithThePlayersLevel) {
    game.account("level", 18);
    // Clears the places above 2 before the screen loads, so that at level 18 the third place is
    // open but empty. The steps below need this state.
    for (const Json& hero : game.account("bag8"))
        if (hero["pos"].toInt() > 2) game.changeStoredItem(BagKind::Hero, hero["_id"].toString(), {{"pos", 0}});
    enter();
    EXPECT_TRUE(game.reads("openLabel", "23级开放")) << "the last slot is still locked";
    game.tap("23级开放").seconds(0.3);
    game.tap("addSprite").seconds(0.3);
    EXPECT_TRUE(game.reads("levelLabel", "0")) << "the slot is empty";
    game.tap("淬炼").pilot.expectVisible("36级开启装备淬炼");  // The buttons answer even though the slot is empty.
    game.tap("强化大师").pilot.expectVisible("32级开启强化大师");
    game.tap("figures").seconds(0.5);
    game.tap("chooseBtn", "关羽").seconds(1);
    EXPECT_EQ(hero(3).id, 104);
    // In a request that moves a hero, "pos" would name a cell. A newly placed hero has none yet,
    // so the entry must be left out.
    EXPECT_FALSE(game.sent("fmt", "embattle").has("pos")) << "the server chooses the cell";
    EXPECT_TRUE(game.sees("关羽")) << "the new hero is shown at once";
    game.tap("真气").tap("slot7").seconds(0.2);
    EXPECT_TRUE(game.sees("该位置22级开放"));
}

TEST_F(LineUpTest, ItemLevelsMissingFromTheLineUpComeFromTheItemList) {
    // The line-up record of equip2 has no level. The expected 28 is the one in the bag's record of
    // the same object.
    game.answer("fmt", "list", R"({"0": "", "1": [{"objId": "hero1", "resId": 1, "level": 50}], "3": [[]],
                                   "2": [[{"objId": "equip2", "resId": 1018, "subpos": 4, "type": 1}]]})");
    enter();
    EXPECT_TRUE(game.reads("levelLabel", "28", "流云道袍"));
}

TEST_F(LineUpTest, CostumesCanBePutOnAndTakenOff) {
    enter();
    game.tap("slot16").tap("chooseBtn").seconds(1.5);
    EXPECT_EQ(player().costumeId(), 1201);
    // On the screen the costume sits in slot 16, but the list of costumes keeps it at position 1.
    // The player's costume id is the item's table id, and 0 when none is worn.
    EXPECT_EQ(player().costumes().inSlot(1)->instanceId, "equip8");
    game.tap("slot16").tap("卸下").seconds(1.5);
    EXPECT_EQ(player().costumeId(), 0);
    EXPECT_FALSE(player().costumes().inSlot(1));
}

TEST_F(LineUpTest, OtherPlayersLineUpsAreReadOnly) {
    enter();
    openOtherLineUp(*scenes().topScene(), "suifeng");
    game.seconds(1);
    EXPECT_TRUE(game.reads("titleLabel", "柳随风  [青竹帮]"));
    game.tap("slot6").tap("slot2").seconds(0.5);
    EXPECT_TRUE(game.reads("wearerLabel", "装备于：柳随风"));
    EXPECT_FALSE(game.sees("卸下"));
    // Closes the item first and then the line-up. Viewing another player must not have written
    // anything into ownLineUp().
    game.tap("closeBtn").tap("closeBtn").gone("柳随风");
    EXPECT_EQ(ownLineUp().heroAt(1)->name(), "云中客");
    // A refused request must not open the window, not even with what was loaded the first time.
    game.answer("fmt", "list", "#refuse 300001");
    openOtherLineUp(*scenes().topScene(), "suifeng");
    game.seconds(1);
    EXPECT_FALSE(game.sees("柳随风  [青竹帮]"));
}

TEST_F(LineUpTest, LockedLineUpButtonsShowTheirUnlockLevel) {
    game.account("level", 5);
    enter();
    EXPECT_TRUE(game.sees("32级开放")) << game.pilot.screenDescription();
    game.tap("qianghua_btn").frames(2);
    EXPECT_TRUE(game.sees("32级开启强化大师")) << "tapping the locked button says why it is locked";
    game.account("level", 40);
    // The level is raised in the account and in the running game. The visit to the mail screen
    // makes sure that the line-up is really left and opened again with the new level.
    player().updateStats({.level = 40});
    game.open(ScreenId::MailScreen).open(ScreenId::LineUpScreen).seconds(0.5);
    EXPECT_FALSE(game.sees("32级开放")) << game.pilot.screenDescription();
}

TEST_F(LineUpTest, OtherPlayersItemsShowEvenInLockedSlots) {
    // The suffix limits this reply to requests for that player; the own line-up is still answered
    // normally. At level 3 the slots would be locked, yet the items in them have to show.
    game.answer("fmt", "list@acc2=suifeng",
                R"({"0": "", "1": [{"objId": "x", "resId": 1, "level": 3, "name": "柳随风"}], "2": [[]],
        "3": [[{"_id": "s", "objId": "s", "resId": 3001, "level": 3, "subpos": 7}]],
        "7": [[{"id": "m", "resId": 9003, "floor": 2, "subpos": 18}]]})");
    enter();
    openOtherLineUp(*scenes().topScene(), "suifeng");
    // The names are taken from the tables, so renaming an item there does not break the test.
    const std::string spirit = Item::fromItemTable(3001).name(),
                      manual = Item{.kind = ItemKind::Manual, .id = 9003}.name();
    game.answered().seconds(1).tap("btn_zhenqi").frames(2);
    EXPECT_TRUE(game.sees(spirit)) << game.pilot.screenDescription();
    EXPECT_TRUE(game.sees("25级开放")) << "empty slots stay locked";
    game.tap("btn_cheats").frames(2);
    EXPECT_TRUE(game.sees(manual)) << game.pilot.screenDescription();
}

// The record of a spirit contains only its id and level.
TEST_F(LineUpTest, OtherPlayersSpiritsShowTheirValues) {
    game.answer("fmt", "list@acc2=suifeng",
                R"({"0": "", "1": [{"objId": "x", "resId": 1, "level": 50, "name": "柳随风"}],
        "2": [[]], "3": [[{"_id": "s", "objId": "s", "resId": 3001, "level": 3, "subpos": 7}]]})");
    enter();
    openOtherLineUp(*scenes().topScene(), "suifeng");
    game.answered().seconds(1).tap("btn_zhenqi").tap("slot7").seconds(0.5);
    // The value must be worked out from the item table and level 3, as the reply does not contain
    // it.
    EXPECT_TRUE(game.sees("生命+390")) << game.pilot.screenDescription();
}

TEST_F(LineUpTest, CostumeChoicesListAllTheirValues) {
    enter();
    // The bag has a single costume, so these five values must stand in one entry.
    game.tapAndWait("slot16");
    for (const char* gives : {"体质+5", "力量+5", "悟性+5", "生命+660", "攻击+165"})
        EXPECT_TRUE(game.sees(gives)) << gives;
}

TEST(HeroOrder, HeroesAreSortedByPlacementThenFateThenQuality) {
    TestGame game;
    const auto hero = [](const char* record) { return OwnedItem(ItemKind::Hero, Json::parse(record)); };
    // Each neighbouring pair checks one rule: the player's own hero, then placed ones, then those
    // with a fate, then quality. Level comes last, so "fated" at level 2 precedes "fated2", but
    // "good" at level 1 still precedes "poor" at level 90.
    const std::vector<OwnedItem> inOrder = {
        hero(R"({"_id": "self", "resId": 2})"),
        hero(R"({"_id": "placed", "resId": 147, "pos": 3})"),
        hero(R"({"_id": "fated", "resId": 147, "relation": [1], "level": 2})"),
        hero(R"({"_id": "fated2", "resId": 147, "relation": [1], "level": 1})"),
        hero(R"({"_id": "good", "resId": 107, "level": 1})"),
        hero(R"({"_id": "poor", "resId": 147, "level": 90})"),
    };
    // Starts from the exact reverse, so that no pair is in the right order by chance.
    std::vector<OwnedItem> shuffled(inOrder.rbegin(), inOrder.rend());
    EXPECT_EQ(objects(sortedByPriority(shuffled)), objects(inOrder));
    // Index 2 is the first hero after the own and the placed one. Without fates the better card
    // takes that position.
    EXPECT_EQ(sortedByPriority(shuffled, FatePriority::Ignored)[2].instanceId, "good")
        << "fates are ignored where a hero is chosen";
}

TEST_F(LineUpServers, HeroesAddedToTheLineUpGetAFreeCell) {
    ask("fmt.embattle", {{"id", "hero2"}, {"subpos", 0}, {"pos", 6}});  // This moves hero2 to another cell.
    // Frees one place in the line-up together with its cell. The guest is then sent to 6, where
    // hero2 stands by now, so he must get another cell for six fighters to remain.
    player.changeItem(BagKind::Hero, "hero6", {{"pos", 0}, {"cell", 0}});
    const std::string guest = addItem(BagKind::Hero, ItemKind::Hero, 119);
    ask("fmt.embattle", {{"id", guest}, {"subpos", 0}, {"pos", 6}});
    EXPECT_EQ(std::ranges::count_if(lineUpFighters(player), [](const BattleFighter& one) { return one.heroId > 0; }),
              6);
}

TEST_F(LineUpServers, TheBestItemsAreChosenOnlyAmongThoseThatMayBeWorn) {
    player["level"] = 65;
    for (const Json& manual : player.itemsIn(BagKind::Manual)) player.removeItems(BagKind::Manual, manual["_id"]);
    // Two copies of 9001 tempt the choice to fill two slots with the same manual. A hero may learn
    // each just once, so one copy has to stay in the bag.
    for (const int manual : {9001, 9001, 9002}) addItem(BagKind::Manual, ItemKind::Manual, manual);
    ask("fmt.fastChangeEquip", {{"pos", 2}, {"type", 3}});
    std::vector<int> worn;
    for (const Json& manual : player.itemsIn(BagKind::Manual))
        if (manual["pos"].toInt() == 2) worn.push_back(manual["resId"].toInt());
    EXPECT_EQ(worn, (std::vector{9001, 9002}));

    for (const Json& pet : player.itemsIn(BagKind::Pet)) player.removeItems(BagKind::Pet, pet["_id"]);
    addItem(BagKind::Pet, ItemKind::Pet, 10000);  // This pet is only fed to others.
    ask("fmt.fastChangeEquip", {{"pos", 2}, {"type", 2}});
    EXPECT_EQ(player.itemsIn(BagKind::Pet)[0]["pos"].toInt(), 0);
}

TEST_F(LineUpServers, ChoosingTheBestItemsNeverLowersThePower) {
    constexpr int sword = 1017, finerSabre = 1021;
    // Removes every piece for slot 2, so that the choice for this slot lies between the two added
    // weapons alone.
    for (const Json& piece : player.itemsIn(BagKind::Equipment))
        if (piece["subpos"].toInt() == 2) player.removeItems(BagKind::Equipment, piece["_id"]);
    const std::string worn = addItem(BagKind::Equipment, ItemKind::Equipment, sword);
    const std::string other = addItem(BagKind::Equipment, ItemKind::Equipment, finerSabre);
    player.changeItem(BagKind::Equipment, worn, {{"level", 30}});
    ask("fmt.embattle", {{"id", worn}, {"subpos", 2}, {"pos", 1}});

    // Sets the level of the free sabre, asks for the best items and tells whether hero 1 now wears
    // it. The check that power did not fall runs with each call.
    const auto dressed = [&](int level) {
        player.changeItem(BagKind::Equipment, other, {{"level", level}});
        const long long before = totalPower(player);
        ask("fmt.fastChangeEquip", {{"pos", 1}, {"type", 0}});
        EXPECT_GE(totalPower(player), before) << level;
        return player.findItem(BagKind::Equipment, other)["pos"].toInt() == 1;
    };
    EXPECT_FALSE(dressed(1)) << "the finer sabre is weaker while it is not strengthened";
    EXPECT_FALSE(dressed(30)) << "the worn sword completes a suit";
    // This level must come last, since from here on the sabre is worn and the sword lies in the
    // bag. Its higher level finally outweighs the suit.
    EXPECT_TRUE(dressed(76));
}

// Replacing the pieces one by one would lower the power on the way from one suit to the next.
TEST_F(LineUpServers, WholeSuitsAreReplacedByBetterOnes) {
    for (const Json& piece : player.itemsIn(BagKind::Equipment)) player.removeItems(BagKind::Equipment, piece["_id"]);
    // Adds one copy of each item that the table assigns to the suit and returns their object ids.
    const auto suit = [&](int number) {
        std::vector<std::string> pieces;
        for (const Json& item : designTable("data_item_item").rows())
            if (item["Suit"].toInt() == number)
                pieces.push_back(addItem(BagKind::Equipment, ItemKind::Equipment, item["id"].toInt()));
        return pieces;
    };
    const auto best = [&] {
        const long long before = totalPower(player);
        ask("fmt.fastChangeEquip", {{"pos", 1}, {"type", 0}});
        EXPECT_GE(totalPower(player), before);
    };
    const auto isWorn = [&](const std::vector<std::string>& pieces) {
        return std::ranges::all_of(pieces, [&](const std::string& piece) {
            return player.findItem(BagKind::Equipment, piece)["pos"].toInt() == 1;
        });
    };
    // The order matters: suit 4 arrives while suit 3 is worn completely, so all four pieces have
    // to change in a single request.
    for (const int number : {3, 4}) {
        const auto pieces = suit(number);
        ASSERT_EQ(pieces.size(), 4u);
        best();
        EXPECT_TRUE(isWorn(pieces)) << number;
        EXPECT_EQ(replaceableItemCount(player), 0) << "no badge asks for a replacement any more";
    }
    player["level"] = 9;
    player["fashionId"] = 0;
    // Type 0 covers books as well as equipment. With the other books taken off and the level one
    // below 10, a new book must stay in the bag.
    const std::string book = addItem(BagKind::Book, ItemKind::Book, 2007);
    for (const Json& one : player.itemsIn(BagKind::Book)) player.changeItem(BagKind::Book, one["_id"], {{"pos", 0}});
    best();
    EXPECT_EQ(player.findItem(BagKind::Book, book)["pos"].toInt(), 0) << "the slot for books opens at level 10";
}

// The bag holds strong and weak items, single ones and parts of suits.
TEST_F(LineUpServers, ItemsMarkedAsReplaceableAreReplacedByOneRequest) {
    for (int i = 0; i < 24; ++i) {
        const std::string piece = addItem(BagKind::Equipment, ItemKind::Equipment, 1013 + i);
        // Gives the levels 0, 37, 24, 11 and so on. They differ for all 24 pieces and are the same
        // in every run, so strong and weak items are mixed without chance.
        player.changeItem(BagKind::Equipment, piece, {{"level", i * 37 % 50}});
    }
    for (const int book : {2001, 2007, 2011}) addItem(BagKind::Book, ItemKind::Book, book);
    int marked = 0;
    const auto marksOf = [&](int place) {
        int marks = 0;
        // The server's "cid" is 1 where a better item is owned, so the sum is the number of marks.
        // The list starts at 0, the places at 1.
        for (const Json& worn : ask("fmt.list")["2"][place - 1]) marks += worn["cid"].toInt();
        return marks;
    };
    for (int place = 1; place <= 6; ++place) {
        // Counted just before the request for this place, because changes at earlier places may
        // have moved items and altered the marks.
        marked += marksOf(place);
        const long long before = totalPower(player);
        ask("fmt.fastChangeEquip", {{"pos", place}, {"type", 0}});
        EXPECT_GE(totalPower(player), before) << place;
        EXPECT_EQ(marksOf(place), 0) << place;
    }
    // Ensures that there was something to replace; with no marks at all the loop above would prove
    // nothing.
    EXPECT_GT(marked, 0);
}

// The best equipment may change with the books that are worn after it.
TEST_F(LineUpServers, ChoosingTheBestItemsTwiceChangesNothing) {
    for (const unsigned seed : {15u, 27u, 58u}) {
        // The sequence of this generator is fixed by the C++ standard, and the numbers are reduced
        // with % because the library's distributions may differ between platforms. A seed thus
        // describes the same bag everywhere.
        std::mt19937 random(seed);
        // A fresh set of accounts for each seed, so that items from one round do not influence the
        // next.
        Accounts world("standin/accounts");
        Account& somebody = world.account("yunzhong");
        const auto add = [&](BagKind bag, ItemKind kind, int id, int level) {
            somebody.changeItem(bag, addItemTo(somebody, bag, kind, id), {{"level", level}});
        };
        for (int i = 0; i < 12; ++i) {
            // The id is drawn in a statement of its own. C++ leaves the order in which arguments
            // are evaluated open, so two calls to random() in one argument list could swap id and
            // level.
            const int id = 1001 + int(random() % 55);
            add(BagKind::Equipment, ItemKind::Equipment, id, int(random() % 50));
        }
        for (int i = 0; i < 8; ++i) {
            const int level = int(random() % 20);
            add(BagKind::Book, ItemKind::Book, 2001 + int(random() % 60), level);
        }
        for (int place = 1; place <= 6; ++place) {
            const std::vector<Json::Entry> asked = {{"pos", place}, {"type", 0}};
            askAs(somebody, "fmt.fastChangeEquip", asked);
            const long long power = totalPower(somebody);
            // The second, identical request starts from the result of the first. If that had not
            // yet been the best combination, the power would rise here.
            askAs(somebody, "fmt.fastChangeEquip", asked);
            EXPECT_EQ(totalPower(somebody), power) << seed << ' ' << place;
        }
    }
}

TEST_F(LineUpServers, ChoosingTheBestItemsKeepsTheCostume) {
    for (const int costume : {1201, 1207}) {
        // Costumes lie in the same bag as equipment, so the choice for type 0 comes across them
        // too. In the second round 1201 is also available, and the one put on by the player must
        // still stay.
        const std::string chosen = addItem(BagKind::Equipment, ItemKind::Costume, costume);
        ask("fashion.installFashion", {{"id", chosen}});
        ask("fmt.fastChangeEquip", {{"pos", 1}, {"type", 0}});
        EXPECT_EQ(player.findItem(BagKind::Equipment, chosen)["pos"].toInt(), 1) << costume;
    }
}

TEST_F(LineUpServers, ViewedLineUpsWearEquipmentAndKeepTheirPower) {
    const std::vector<std::string> all = accountsByPower(player);
    // Takes every fifth account in the order of power, which covers strong and weak players
    // without viewing them all.
    for (std::size_t i = 0; i < all.size(); i += 5) {
        const std::string& name = all[i];
        SCOPED_TRACE(name);
        Account& one = players.account(name);
        const double before = one["attack"].toDouble();
        const Json lineUp = ask("fmt.list", {{"acc2", name}});
        EXPECT_GT(lineUp["2"][0].listSize(), 0u);
        // Viewing a line-up gives the account equipment, and this may shift its attack by at most
        // a fiftieth, so 5000 could become anything from 4900 to 5100.
        EXPECT_NEAR(one["attack"].toDouble(), before, before / 50);
    }
}
