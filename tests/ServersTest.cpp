/*
 * Exercises the game's rules by sending requests to the handlers and comparing stored accounts and
 * replies before and after. A typical test writes fields of an account or hands it items, sends
 * requests with ask or askAs, moves the clock with later or setMachineDate, and then reads the
 * reply or the stored record. Rewards that a player did not claim show up in the account's
 * setAside list, so such tests let time pass, send a request for the returning player and then
 * count the entries by their type. The steps of a test share one clock and one stored world, so
 * their order matters: snapshots of goods must be taken after the preparations and before the
 * first charge.
 */
#include <map>
#include <random>
#include <set>

#include "standin/Calendar.h"
#include "standin/Guild.h"
#include "standin/LineUp.h"
#include "standin/Opponents.h"
#include "standin/Payments.h"
#include "standin/Tokens.h"
#include "standin/Welfare.h"
#include "tests/ServerTest.h"

namespace {

using Servers = ServerTest;

// Returns the reasons of rewards that wait in the reward centre, the newest first.
std::vector<int> rewardReasons(const Account& account) {
    std::vector<int> reasons;
    // The list's order and its duplicates are kept, so callers can count how often a reason
    // occurs, for example to prove that a reward was paid once and not twice.
    for (const Json& reward : account["setAside"]) reasons.push_back(reward["type"].toInt());
    return reasons;
}

}  // namespace

TEST_F(Servers, EveryAccountHasAnIdOfItsOwn) {
    const std::string first = players.account("anna")["id"].toString(),
                      second = players.account("bert")["id"].toString();
    EXPECT_NE(first, second);
    players.account("anna")["id"] = 100112;  // Formerly, all new accounts got this id.
    // The round trip through saved and load must repair the id written above. It has to restore
    // the account's earlier id and not merely pick another unused one.
    players.load(players.saved());
    EXPECT_EQ(players.account("anna")["id"].toString(), first);
}

TEST_F(Servers, EscortRoadsAreBusyHoweverManyPlayersExist) {
    for (int more = 0; more < 5; ++more) {
        player.accounts().shared()["players"] =
            player.accounts().shared()["players"].with({{fmt::format("guest{}", more), 30}});
        // Emptying the road in each round keeps the entries of the round before from satisfying
        // the check.
        player["road"] = Json::array({});
        EXPECT_GT(ask("detainDart.enterFace")["otherDartCar"].size(), 5u) << more;
    }
}

TEST_F(Servers, HeroesAddedToTheLineUpGetAFreeCell) {
    ask("fmt.embattle", {{"id", "hero2"}, {"subpos", 0}, {"pos", 6}});  // This moves hero2 to another cell.
    // With pos and cell at 0 this hero leaves the line-up, which makes room for the newcomer at
    // place 6. The request below names no cell, so the server has to pick one that hero2 has not
    // taken by its move.
    player.changeItem(BagKind::Hero, "hero6", {{"pos", 0}, {"cell", 0}});
    const std::string guest = given(BagKind::Hero, ItemKind::Hero, 119);
    ask("fmt.embattle", {{"id", guest}, {"subpos", 0}, {"pos", 6}});
    // Entries whose heroId is 0 do not count, so an empty cell cannot stand in for a hero that was
    // lost.
    EXPECT_EQ(std::ranges::count_if(lineUpFighters(player), [](const BattleFighter& one) { return one.heroId > 0; }),
              6);
}

TEST_F(Servers, TheBestItemsAreChosenOnlyAmongThoseThatMayBeWorn) {
    player["level"] = 65;
    for (const Json& manual : player.itemsIn(BagKind::Manual)) player.removeItems(BagKind::Manual, manual["_id"]);
    // Two copies of one manual and a single other one: the best choice must not wear the same
    // manual twice at one place, even if the second copy would be stronger than nothing.
    for (const int manual : {9001, 9001, 9002}) given(BagKind::Manual, ItemKind::Manual, manual);
    ask("fmt.fastChangeEquip", {{"pos", 2}, {"type", 3}});
    std::vector<int> worn;
    for (const Json& manual : player.itemsIn(BagKind::Manual))
        if (manual["pos"].toInt() == 2) worn.push_back(manual["resId"].toInt());
    // The order follows the bag, to which 9001 was added before 9002.
    EXPECT_EQ(worn, (std::vector{9001, 9002}));

    for (const Json& pet : player.itemsIn(BagKind::Pet)) player.removeItems(BagKind::Pet, pet["_id"]);
    given(BagKind::Pet, ItemKind::Pet, 10000);  // This pet is only fed to others.
    ask("fmt.fastChangeEquip", {{"pos", 2}, {"type", 2}});
    // Place 0 means that the pet is not worn. The bag was emptied before, so index 0 is the pet
    // given above.
    EXPECT_EQ(player.itemsIn(BagKind::Pet)[0]["pos"].toInt(), 0);
}

TEST_F(Servers, ChoosingTheBestItemsNeverLowersThePower) {
    constexpr int sword = 1017, finerSabre = 1021;
    // The pieces that already sit in slot 2 have to go, so that the choice lies between the two
    // weapons given below.
    for (const Json& piece : player.itemsIn(BagKind::Equipment))
        if (piece["subpos"].toInt() == 2) player.removeItems(BagKind::Equipment, piece["_id"]);
    const std::string worn = given(BagKind::Equipment, ItemKind::Equipment, sword);
    const std::string other = given(BagKind::Equipment, ItemKind::Equipment, finerSabre);
    player.changeItem(BagKind::Equipment, worn, {{"level", 30}});
    ask("fmt.embattle", {{"id", worn}, {"subpos", 2}, {"pos", 1}});

    // Sets the sabre's level, asks for the best equipment and tells whether the sabre ended up at
    // place 1. The outcome of one call stays in force for the next, so the calls below go from the
    // weakest sabre to the strongest, and the one that takes the sword off comes last.
    const auto dressed = [&](int level) {
        player.changeItem(BagKind::Equipment, other, {{"level", level}});
        const long long before = totalPower(player);
        ask("fmt.fastChangeEquip", {{"pos", 1}, {"type", 0}});
        EXPECT_GE(totalPower(player), before) << level;
        return player.findItem(BagKind::Equipment, other)["pos"].toInt() == 1;
    };
    EXPECT_FALSE(dressed(1)) << "the finer sabre is weaker while it is not strengthened";
    EXPECT_FALSE(dressed(30)) << "the worn sword completes a suit";
    EXPECT_TRUE(dressed(76));
}

// Replacing the pieces one by one would lower the power on the way from one suit to the next.
TEST_F(Servers, WholeSuitsAreReplacedByBetterOnes) {
    for (const Json& piece : player.itemsIn(BagKind::Equipment)) player.removeItems(BagKind::Equipment, piece["_id"]);
    // Gives the player each item whose Suit column holds this number and returns the ids of the
    // new pieces, so that isWorn can look them up later.
    const auto suit = [&](int number) {
        std::vector<std::string> pieces;
        for (const Json& item : designTable("data_item_item").rows())
            if (item["Suit"].toInt() == number)
                pieces.push_back(given(BagKind::Equipment, ItemKind::Equipment, item["id"].toInt()));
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
    // Suit 3 is still worn when the pieces of suit 4 arrive, so the second round checks the change
    // from one complete suit to another, while the first one only fills empty slots.
    for (const int number : {3, 4}) {
        const auto pieces = suit(number);
        ASSERT_EQ(pieces.size(), 4u);
        best();
        EXPECT_TRUE(isWorn(pieces)) << number;
        EXPECT_EQ(replaceableItemCount(player), 0) << "no badge asks for a replacement any more";
    }
    // Level 9 is the last one below the limit for books.
    player["level"] = 9;
    player["fashionId"] = 0;
    const std::string book = given(BagKind::Book, ItemKind::Book, 2007);
    // All books are taken off first. Place 0 after the request then shows that the request did not
    // put the book on, and not that it was merely left alone.
    for (const Json& one : player.itemsIn(BagKind::Book)) player.changeItem(BagKind::Book, one["_id"], {{"pos", 0}});
    best();
    EXPECT_EQ(player.findItem(BagKind::Book, book)["pos"].toInt(), 0) << "the slot for books opens at level 10";
}

// The bag holds strong and weak items, single ones and parts of suits.
TEST_F(Servers, ItemsMarkedAsReplaceableAreReplacedByOneRequest) {
    for (int i = 0; i < 24; ++i) {
        const std::string piece = given(BagKind::Equipment, ItemKind::Equipment, 1013 + i);
        // The step of 37 scatters the levels between 0 and 49 without repeating one: the first
        // pieces get 0, 37, 24 and 11. Later ids are therefore not always the stronger pieces.
        player.changeItem(BagKind::Equipment, piece, {{"level", i * 37 % 50}});
    }
    for (const int book : {2001, 2007, 2011}) given(BagKind::Book, ItemKind::Book, book);
    int marked = 0;
    const auto marksOf = [&](int place) {
        int marks = 0;
        // The reply lists the places from index 0, while places are numbered from 1. The cid
        // values are added up, so a sum of 0 means that nothing at this place is marked.
        for (const Json& worn : ask("fmt.list")["2"][place - 1]) marks += worn["cid"].toInt();
        return marks;
    };
    for (int place = 1; place <= 6; ++place) {
        // The marks must be read before the request, which is expected to clear them.
        marked += marksOf(place);
        const long long before = totalPower(player);
        ask("fmt.fastChangeEquip", {{"pos", place}, {"type", 0}});
        EXPECT_GE(totalPower(player), before) << place;
        EXPECT_EQ(marksOf(place), 0) << place;
    }
    // Without a single mark at the start, the checks for zero in the loop would prove nothing.
    EXPECT_GT(marked, 0);
}

// The best equipment may change with the books that are worn after it.
TEST_F(Servers, ChoosingTheBestItemsTwiceChangesNothing) {
    // Each seed gets a world of its own, so the items of one round cannot influence the next. The
    // generator's sequence is fixed by the standard, and a failure can be repeated from the seed
    // in the message.
    for (const unsigned seed : {15u, 27u, 58u}) {
        std::mt19937 random(seed);
        Accounts world("standin/accounts");
        Account& somebody = world.account("yunzhong");
        const auto add = [&](BagKind bag, ItemKind kind, int id, int level) {
            somebody.addRewards(itemRecord(kind, id, 1));
            const Json there = somebody.itemsIn(bag);
            // The new item is taken to be the last one in its bag. If itemsIn listed items in
            // another order, the level would go to the wrong item.
            somebody.changeItem(bag, there[std::ptrdiff_t(there.size()) - 1]["_id"], {{"level", level}});
        };
        for (int i = 0; i < 12; ++i) {
            const int id = 1001 + int(random() % 55);
            add(BagKind::Equipment, ItemKind::Equipment, id, int(random() % 50));
        }
        for (int i = 0; i < 8; ++i) {
            // The level is drawn in a statement of its own because C++ does not fix the order in
            // which arguments are evaluated. Two draws within one call could yield different items
            // with different compilers.
            const int level = int(random() % 20);
            add(BagKind::Book, ItemKind::Book, 2001 + int(random() % 60), level);
        }
        for (int place = 1; place <= 6; ++place) {
            const std::vector<Json::Entry> asked = {{"pos", place}, {"type", 0}};
            askAs(somebody, "fmt.fastChangeEquip", asked);
            const long long power = totalPower(somebody);
            askAs(somebody, "fmt.fastChangeEquip", asked);
            // Equality is needed here, not just a power that does not fall: a gain from the second
            // request would show that the first one stopped before it had found the best choice.
            EXPECT_EQ(totalPower(somebody), power) << seed << ' ' << place;
        }
    }
}

TEST_F(Servers, ChoosingTheBestItemsKeepsTheCostume) {
    for (const int costume : {1201, 1207}) {
        // A costume lies in the same bag as the equipment, so the search for the best pieces comes
        // across it and must leave it at its place.
        const std::string chosen = given(BagKind::Equipment, ItemKind::Costume, costume);
        ask("fashion.installFashion", {{"id", chosen}});
        ask("fmt.fastChangeEquip", {{"pos", 1}, {"type", 0}});
        EXPECT_EQ(player.findItem(BagKind::Equipment, chosen)["pos"].toInt(), 1) << costume;
    }
}

TEST_F(Servers, HeroExperienceIsNeverLost) {
    player["soul"] = player["silver"] = 10'000'000;
    player.changeItem(BagKind::Hero, "hero3", {{"curExp", 500}});
    const int level = player.findItem(BagKind::Hero, "hero3")["level"].toInt();
    // One level is bought with souls. This must leave the 500 points of experience that were
    // already collected untouched.
    ask("card.soulUp", {{"op", 2}, {"id", "hero3"}, {"n", 1}});
    EXPECT_EQ(player.findItem(BagKind::Hero, "hero3")["level"].toInt(), level + 1);
    EXPECT_EQ(player.findItem(BagKind::Hero, "hero3")["curExp"].toInt(), 500);

    const std::string food = given(BagKind::Hero, ItemKind::Hero, 119);
    player.changeItem(BagKind::Hero, food, {{"level", 38}});
    // With op 1 the request only tells the price, and with op 2 it is carried out. The price has
    // to be read first, because the second request uses up the hero that is fed.
    const long long paid = ask("card.lvUp", {{"op", 1}, {"cids", "hero3," + food}})["1"]["cost"].toLong();
    ask("card.lvUp", {{"op", 2}, {"cids", "hero3," + food}});
    const Json hero = player.findItem(BagKind::Hero, "hero3");
    EXPECT_EQ(hero["level"].toInt(), 38) << "a hero's level is limited by the player's";
    // What was learnt is the surplus beyond the old 500 points plus the needs of all levels
    // passed. The hero stands at level + 1 after the purchase with souls, so if he began at 30,
    // the rows 31 to 37 are added. Row 38 is left out because that level has been reached but not
    // completed. The exp column has one entry per star, counted from 0.
    long long learnt = hero["curExp"].toLong() - 500;
    for (int passed = level + 1; passed < 38; ++passed)
        learnt += designTable("data_carden_carden").find(passed)["exp"][hero["star"].toInt() - 1].toLong();
    EXPECT_EQ(learnt, paid) << "all experience that was paid for counts, now or later";
    EXPECT_EQ(hero["levelLimit"].toInt(), 38);
    // An empty list of cards must be refused and not treated as an upgrade without cost.
    for (const char* request : {"card.lvUp", "gong.lvUp"}) EXPECT_TRUE(refuses(request, {{"op", 2}, {"cids", ""}}));
}

TEST_F(Servers, SurplusHeroExperienceCountsForTheNextLevel) {
    player["silver"] = 10'000'000;
    const std::string hero = given(BagKind::Hero, ItemKind::Hero, 111);
    const std::string food = given(BagKind::Hero, ItemKind::Hero, 119);
    // Food of level 70 holds more experience than the hero can use up to level 38, which creates
    // the surplus that this test is about.
    player.changeItem(BagKind::Hero, food, {{"level", 70}});
    // The silver is noted before the upgrade, since rebirth at the end has to bring the account
    // back to this sum.
    const long long silver = player["silver"].toLong();
    ask("card.lvUp", {{"op", 2}, {"cids", hero + "," + food}});
    const Json before = player.findItem(BagKind::Hero, hero);
    ASSERT_EQ(before["level"].toInt(), 38);
    // The reply for op 1 must show the surplus as it is stored, and not cut it down to what the
    // current level can hold.
    EXPECT_EQ(ask("card.soulUp", {{"op", 1}, {"id", hero}})["1"]["curExp"].toLong(), before["curExp"].toLong());

    const long long needed = designTable("data_carden_carden").find(38)["exp"][before["star"].toInt() - 1].toLong();
    ASSERT_GE(before["curExp"].toLong(), needed);
    // Adds exactly what the player lacks for level 39: the need of level 38 minus the experience
    // already held.
    player.addExperience(designTable("data_level_level").find(38)["exp"].toLong() - player["exp"].toLong());
    ASSERT_EQ(player["level"].toInt(), 39);
    const Json after = player.findItem(BagKind::Hero, hero);
    EXPECT_EQ(after["level"].toInt(), 39);
    // No request for the hero was sent since the player's level rose, so that rise itself must
    // have lifted the hero and paid for the level out of the surplus.
    EXPECT_EQ(after["curExp"].toLong(), before["curExp"].toLong() - needed);
    EXPECT_GT(after["base"][0].toLong(), before["base"][0].toLong());

    ask("furnace.reborn", {{"type", 1}, {"id", hero}});
    EXPECT_EQ(player["silver"].toLong(), silver) << "rebirth returns all silver";
}

TEST_F(Servers, TheRebirthOfAManualReturnsItsCost) {
    // Collects what studying may consume, so that one comparison covers all of it. Anything that
    // should be refunded as well has to be added here.
    const auto owned = [&] {
        return std::vector{player["xiuwei"].toLong(), player["silver"].toLong(), player.itemCount(4441)};
    };
    player["xiuwei"] = player["silver"] = 1'000'000;
    player.addRewards(itemRecord(ItemKind::Material, 4441, 100));
    const std::string manual = given(BagKind::Manual, ItemKind::Manual, 9001);
    const auto before = owned();
    const Json young = player.findItem(BagKind::Manual, manual);
    for (int step = 0; step < 3; ++step) ask("cheats.study", {{"op", 2}, {"id", manual}});
    // Proves that the three steps did cost something. Otherwise the equality after rebirth would
    // hold even if nothing was refunded.
    EXPECT_NE(owned(), before);
    // The type selects the kind of item to be reborn. The tests here use 1 for heroes, 2 for
    // equipment, 3 for books, 4 for pets and 6 for manuals.
    ask("furnace.reborn", {{"type", 6}, {"id", manual}});
    EXPECT_EQ(owned(), before);
    EXPECT_EQ(player.findItem(BagKind::Manual, manual)["level"].toInt(), young["level"].toInt());
}

TEST_F(Servers, TheRebirthOfHeroesAndPetsReturnsTheirCost) {
    using enum ItemKind;
    player["soul"] = player["silver"] = player["gold"] = 100'000'000;
    player["level"] = 60;
    for (int item = 201; item <= 210; ++item) player.addRewards(itemRecord(Material, item, 1000));
    player.addRewards(itemRecord(Prop, 60, 1000));
    // Besides money and materials this counts the heroes and pets themselves, because advancing
    // uses up others of the same card and rebirth has to give those back too.
    const auto owned = [&] {
        std::vector<long long> held = {player["soul"].toLong(), player["silver"].toLong(), player.itemCount(60)};
        for (int item = 201; item <= 210; ++item) held.push_back(player.itemCount(item));
        for (const BagKind bag : {BagKind::Hero, BagKind::Pet}) held.push_back(std::ssize(player.itemsIn(bag)));
        return held;
    };
    constexpr int simple = 145, monkey = 10002;  // These need others of the same card to advance.
    // Four spare copies and then the one that is raised. All of them must exist before the
    // snapshot is taken, or the copies returned by rebirth would look like a surplus.
    for (int i = 0; i < 4; ++i) given(BagKind::Hero, Hero, simple);
    const std::string hero = given(BagKind::Hero, Hero, simple);
    for (int i = 0; i < 4; ++i) given(BagKind::Pet, Pet, monkey);
    const std::string pet = given(BagKind::Pet, Pet, monkey);
    const Json young = player.findItem(BagKind::Hero, hero);
    const auto before = owned();

    ask("card.soulUp", {{"op", 2}, {"id", hero}, {"n", 50}});
    for (int i = 0; i < 5; ++i) ask("card.clsUp", {{"op", 2}, {"id", hero}});
    for (int i = 0; i < 3; ++i) ask("card.shenUp", {{"ind", 0}, {"id", hero}});
    for (int i = 0; i < 10; ++i) ask("pet.lvUp", {{"op", 2}, {"petId", pet}, {"count", 5}});
    for (int i = 0; i < 4; ++i) ask("pet.clsUp", {{"op", 2}, {"id", pet}});
    for (int i = 0; i < 3; ++i) ask("pet.upPetSkl", {{"id", pet}, {"sklId", 1}});
    const Json grown = player.findItem(BagKind::Hero, hero), strong = player.findItem(BagKind::Pet, pet);
    // These assertions make sure that each kind of upgrade took effect. A refused step would cost
    // nothing, and its refund would go untested.
    ASSERT_GE(grown["cls"].toInt(), 2);
    ASSERT_NE(grown["shenIDAry"].toJson(), young["shenIDAry"].toJson());
    ASSERT_EQ(strong["cls"].toInt(), 4);
    ASSERT_GT(strong["skillLevels"][1].toInt(), 1);

    // Shrinking the bag far below its contents makes the returned copies impossible to store. The
    // request must then report this and leave the hero as he is, because the same rebirth is asked
    // for again once there is room.
    player.extendBag(BagKind::Hero, -1000);
    EXPECT_GT(ask("furnace.reborn", {{"type", 1}, {"id", hero}})["3"].size(), 0u)
        << "the reply says that the bag is full";
    player.extendBag(BagKind::Hero, 1000);
    ask("furnace.reborn", {{"type", 1}, {"id", hero}});
    ask("furnace.reborn", {{"type", 4}, {"id", pet}});
    // Holds only if the request that failed for lack of room paid nothing out, since a refund
    // given twice would exceed the snapshot.
    EXPECT_EQ(owned(), before);
    EXPECT_EQ(player.findItem(BagKind::Hero, hero)["shenIDAry"].toJson(), young["shenIDAry"].toJson());
}

TEST_F(Servers, StageTriesCannotBeBoughtWhileSomeAreLeft) {
    constexpr int charm = 4016;
    const auto use = [&] { return ask("packet.use", {{"id", charm}, {"num", 1}}); };
    // Tells whether a list of items holds the charm with its idle mark set, which the server gives
    // while using the charm would have no effect.
    const auto isIdle = [](const Json& things) {
        return std::ranges::any_of(
            things, [](const Json& thing) { return thing["itemId"].toInt() == charm && thing["idle"].toBool(); });
    };
    player.addRewards(itemRecord(ItemKind::Prop, charm, 2));
    player["triesUsed"] = Json::object({});
    const long long held = player.itemCount(charm);
    // No try has been used yet, so this must not consume a charm. The count is checked after the
    // refused purchase below and covers both.
    use();
    EXPECT_TRUE(refuses("battle.batBuy", {{"act", 2}, {"id", 110101}}));
    EXPECT_EQ(player.itemCount(charm), held);
    EXPECT_TRUE(isIdle(ask("packet.list", {{"t", 7}})["1"]));
    // The record of used tries belongs to a day, so the day is set along with it.
    player["triesDay"] = currentDay();
    player["triesUsed"] = Json::object({{"110101", 1}});
    EXPECT_FALSE(isIdle(ask("packet.list", {{"t", 7}})["1"]));
    // One try was used and one charm restores it, so the reply already has to show the remaining
    // charm as idle again.
    EXPECT_TRUE(isIdle(use()["1"][0]));
    use();
    // Of the three uses in this test only the second had a try to restore, so exactly one charm is
    // gone.
    EXPECT_EQ(player.itemCount(charm), held - 1);
}

TEST_F(Servers, GuildDungeonRewardsReachFormerMembers) {
    ask("gift.cList");
    // The damage is kept by the guild under the week and the player's name. After the dismissal
    // this record is the link between him and the reward, since his own guild field is 0.
    ownGuildOf(player).storedValueFor("damage", currentWeek()) =
        Json::object({{player.name, Json::object({{"damage", 1'000'000'000}})}});
    ownGuildOf(player).dismiss(player);
    ASSERT_EQ(player["guild"].toInt(), 0);
    later(7 * 86400);
    ask("gift.cList");
    constexpr int ofDungeon = 17;
    // The reward must come once: a count of 0 means that it was lost with the membership, and 2
    // that it was paid twice.
    EXPECT_EQ(std::ranges::count(rewardReasons(player), ofDungeon), 1);
}

TEST_F(Servers, GuildDungeonBossesReturnWeeklyButTheirChestsDoNot) {
    constexpr int ofDungeon = 17;
    ask("gift.cList");
    for (int week = 0; week < 2; ++week) {
        // A life of 0 marks the boss as beaten, and the log names the player as one who fought.
        // Both are written anew in each round, so the boss falls in both weeks.
        ownGuildOf(player).storedValueFor("stage", "1001.life") = 0;
        ownGuildOf(player).storedValueFor("stage", "1001.log") = Json::array({Json::object({{"acc", player.name}})});
        later(7 * 86400);
        ask("gift.cList");
        // A missing value, unlike 0, stands for a boss that nobody has hurt yet.
        EXPECT_TRUE(ownGuildOf(player).storedValueFor("stage", "1001.life").isNull())
            << "the boss is missing in week " << week;
        // The count stays at 1 in the second round as well, although the boss was beaten again:
        // the chest of a stage is paid for the first victory.
        EXPECT_EQ(std::ranges::count(rewardReasons(player), ofDungeon), 1) << "in week " << week;
    }
}

TEST_F(Servers, CitySiegeRewardsReachFormerMembers) {
    constexpr int forRank = 18;
    player["siege"] = 3;  // This declares war on the guild that holds the city.
    // The attack must have had an effect before the player leaves, or there would be no rank to
    // reward.
    ASSERT_GT(ask("union.cityWallFight", {{"type", 2}, {"fmt", "[[hero1,1]]"}})["5"].toLong(), 0);
    ownGuildOf(player).dismiss(player);
    later(86400);
    ask("gift.cList");
    EXPECT_EQ(std::ranges::count(rewardReasons(player), forRank), 1);
}

TEST_F(Servers, BookFragmentsAreStolenOnlyWithoutATruce) {
    constexpr int volume = 2101, truce = 191;
    ask("snatch.list");
    // The item's type is looked up in the table, and it decides which bag the fragments go to. For
    // this reason the count below adds up both fragment bags.
    player.addRewards(itemRecord(designTable("data_item_item").find(volume)["type"], volume, 7));
    player.addRewards(itemRecord(ItemKind::Prop, truce, 1));
    const auto left = [&] {
        long long number = 0;
        for (const BagKind bag : {BagKind::InnerBookFragment, BagKind::OuterBookFragment})
            for (const Json& one : player.itemsIn(bag)) number += one["itemCnt"].toLong();
        return number;
    };
    const long long before = left();
    // The truce must cover at least the two hours that follow.
    ask("snatch.use", {{"t", 1}});
    later(7200);
    ask("snatch.list");
    EXPECT_EQ(left(), before);
    later(2 * 86400);
    ask("snatch.list");
    // Exactly one fragment is missing although two days have passed, so the loss does not grow
    // with each day of absence.
    EXPECT_EQ(left(), before - 1);
}

TEST_F(Servers, RestartingTheTowerCostsMoreAfterAHighClimb) {
    player["gold"] = 100'000;
    const auto price = [&] { return ask("swordfight.enterSword")["resetGold"].toLong(); };
    const long long first = price();
    // Both the current floor and the best one are raised, as after a climb to floor 15 that the
    // player now wants to restart.
    player["towerFloor"] = player["towerBest"] = 15;
    EXPECT_GT(price(), first + 500);
    for (const Json& prize : designTable("data_lunjian_lunjian").find(15)["itemid"]) EXPECT_NE(prize.toInt(), 4015);
}

TEST_F(Servers, ExtraTowerRestartsLastUntilTheyAreUsed) {
    const auto climbs = [&] { return ask("swordfight.enterSword")["resetTimes"].toInt(); };
    const int usual = climbs();
    addTowerRestarts(player, 1);
    // The extra restart is granted on one day and looked for on the next, so the daily renewal of
    // the usual restarts must not wipe it out.
    later(86'400);
    EXPECT_EQ(climbs(), usual + 1);
    // Each reply tells how many restarts remain after this one. With 2 usual restarts the player
    // has 3, and the replies are 2, 1 and 0.
    for (int left = usual; left >= 0; --left) {
        // The player is put back on a floor each time, so that there is a climb to restart.
        player["towerFloor"] = 1;
        EXPECT_EQ(ask("swordfight.reset")["resetTimes"].toInt(), left);
    }
}

TEST_F(Servers, TenReforgingTriesGainSevenTimesAsMuchAsOne) {
    player["gold"] = player["silver"] = 100'000'000;
    player.addRewards(itemRecord(ItemKind::Material, 4011, 100'000));
    player.changeItem(BagKind::Equipment, "equip1", {{"level", 100}});
    const auto tried = [&](int times) {
        // Both measurements start from the same value of this field, so the comparison depends on
        // the number of tries and not on what was reforged before.
        player["reforged"] = 0;
        return ask("equip.prop", {{"id", "equip1"}, {"t", 1}, {"n", times}})["4"][0].toDouble();
    };
    const double once = tried(1);
    // With a gain of 0 the comparison below would hold for 0 and 0 and say nothing about the
    // ratio.
    ASSERT_GT(once, 0);
    // The tolerance of 1 is absolute: if one try gains 4, ten tries must gain between 27 and 29.
    EXPECT_NEAR(tried(10), once * 7, 1) << "some of the ten tries fail";
}

TEST_F(Servers, ReforgingBeyondTheLimitCostsNothing) {
    constexpr int stone = 4011, best = 3, perTry = 1;
    player["gold"] = player["silver"] = 1'000'000;
    player.addRewards(itemRecord(ItemKind::Material, stone, 1000));
    // Asks for ten tries and returns how many stones they took, which may be fewer than ten near
    // the limit.
    const auto press = [&] {
        const long long stones = player.itemCount(stone);
        ask("equip.prop", {{"id", "equip1"}, {"t", best}, {"n", 10}});
        return stones - player.itemCount(stone);
    };
    long long last = 0;
    // Stops at the first press that takes nothing. By then last holds the charge of the press that
    // reached the limit, for example 4 if the value was full after four tries. The bound of 20
    // keeps the loop finite.
    for (int presses = 0; presses < 20; ++presses) {
        const long long taken = press();
        if (taken == 0) break;
        last = taken;
        // A result has to be accepted before it counts for the item. Without this the value would
        // not approach its limit.
        ask("equip.propRepl", {{"id", "equip1"}});
    }
    EXPECT_LT(last, 10 * perTry) << "the last tries are not charged once the limit is reached";
    // The gold is read before the next press, because that press must cost neither stones nor
    // gold.
    const Json gold = player["gold"];
    EXPECT_EQ(press(), 0);
    EXPECT_EQ(player["gold"].toLong(), gold.toLong());
}

TEST_F(Servers, TheRebirthOfABookResetsItsValues) {
    const std::string book = given(BagKind::Book, ItemKind::Book, 2045);
    const std::string before = player.findItem(BagKind::Book, book)["baseRate"].toJson();
    // The values are overwritten directly in the record, so rebirth cannot find the old ones there
    // and has to work them out again.
    player.changeItem(BagKind::Book, book, {{"level", 9}, {"baseRate", Json::array({900, 0, 0, 0})}});
    ask("furnace.reborn", {{"type", 3}, {"id", book}});
    EXPECT_EQ(player.findItem(BagKind::Book, book)["baseRate"].toJson(), before);
}

TEST_F(Servers, RebirthUndoesAndRefundsRefiningAndReforging) {
    using enum ItemKind;
    constexpr int digests = 4076, truths = 4078, stones = 4011;
    player["silver"] = player["gold"] = 100'000'000;
    for (const int item : {digests, digests + 1, truths, truths + 1, stones})
        player.addRewards(itemRecord(Material, item, 1000));
    const auto owned = [&] {
        std::vector<long long> held = {player["silver"].toLong()};
        for (const int item : {digests, digests + 1, truths, truths + 1, stones})
            held.push_back(player.itemCount(item));
        return held;
    };
    // Both items are given before the snapshot, and the original base values are kept as text to
    // be compared as a whole.
    const std::string book = given(BagKind::Book, Book, 2001), piece = given(BagKind::Equipment, Equipment, 1016);
    const auto before = owned();
    const std::string base = player.findItem(BagKind::Equipment, piece)["base"].toJson();
    for (int step = 0; step < 20; ++step) ask("gong.propUp", {{"op", 2}, {"id", book}});
    for (const int way : {1, 2, 3}) {
        ask("equip.prop", {{"id", piece}, {"t", way}, {"n", 1}});
        // The third result is deliberately not accepted. The piece then has applied changes as
        // well as a waiting one, and rebirth must clear and refund both.
        if (way < 3) ask("equip.propRepl", {{"id", piece}});
    }
    ASSERT_EQ(player.findItem(BagKind::Book, book)["propsN"].toInt(), 20);
    ASSERT_NE(player.findItem(BagKind::Equipment, piece)["base"].toJson(), base);
    // Vectors are compared from their first element on, so this says that the first amount that
    // differs has fallen. Silver comes first, followed by the materials.
    EXPECT_GT(before, owned());

    ask("furnace.reborn", {{"type", 3}, {"id", book}});
    ask("furnace.reborn", {{"type", 2}, {"id", piece}});
    EXPECT_EQ(owned(), before);
    EXPECT_EQ(player.findItem(BagKind::Book, book)["propsN"].toInt(), 0);
    const Json young = player.findItem(BagKind::Equipment, piece);
    EXPECT_EQ(young["base"].toJson(), base);
    // The sum is 0 only if both lists are empty, the applied values and the waiting ones.
    EXPECT_EQ(young["props"].size() + young["propsWait"].size(), 0u);
    EXPECT_TRUE(refuses("furnace.reborn", {{"type", 2}, {"id", piece}})) << "an item without changes cannot be reborn";
}

TEST_F(Servers, PaymentsBringTheirGiftsAndRespectTheDailyLimit) {
    Account& newcomer = players.account("anna");
    constexpr int firstPayment = 11, vipLevel = 3;
    deliverPurchase(newcomer, "1_11");  // The month card counts like any other purchase.
    ASSERT_EQ(newcomer["setAside"].size(), 1u);
    EXPECT_EQ(newcomer["setAside"][0]["type"].toInt(), firstPayment);
    EXPECT_TRUE(hasEverPaid(newcomer)) << "the gift for the first payment is not offered again";
    deliverPurchase(newcomer, "1_2");
    EXPECT_EQ(newcomer["vip"].toInt(), 1);
    ASSERT_EQ(newcomer["setAside"].size(), 2u);
    // New rewards are put in front, so index 0 is the gift for the VIP level and the one for the
    // first payment has moved back.
    EXPECT_EQ(newcomer["setAside"][0]["type"].toInt(), vipLevel);
    EXPECT_EQ(newcomer["setAside"][0]["otherData"][0].toInt(), 1) << "the gift belongs to the first VIP level";

    // Places an order for bert and returns its id. An empty text means that the order was refused,
    // and an accepted one stays open and counts towards the limit until it is settled.
    const auto ordered = [&](int pack) {
        const Json reply = ask("generateOrder.php", {{"account", "bert"}, {"payitem", pack}});
        return reply["rtnObj"]["orderId"].toString();
    };
    constexpr int for10 = 1, for100 = 4, for200 = 5, for5000 = 9;
    EXPECT_EQ(ordered(for5000), "") << "the daily limit for practice payments is exceeded";
    // The orders build on each other: 100 is open, so 200 more do not fit. Once the shop reports
    // failure the 200 fit, and each later order of 200 is possible only because the one before it
    // has been cancelled or has expired.
    const std::string open = ordered(for100);
    EXPECT_NE(open, "");
    EXPECT_EQ(ordered(for200), "") << "the open order counts towards the limit";
    ask("shopSays", {{"order", open}, {"outcome", "failed"}});
    const std::string left = ordered(for200);
    EXPECT_NE(left, "");
    ask("queryOrder", {{"token", left}, {"tokentype", 3}});
    EXPECT_NE(ordered(for200), "") << "a cancelled order no longer counts towards the limit";
    later(600);
    EXPECT_NE(ordered(for200), "") << "an order that was not paid in time no longer counts";
    later(86400);
    // A delivered purchase uses up the limit just as open orders do, so even the smallest pack is
    // refused until the next day.
    deliverPurchase(players.account("bert"), "1_5");
    EXPECT_EQ(ordered(for10), "");
    later(86400);
    const std::string late = ordered(for10);
    EXPECT_NE(late, "");
    // The payment is reported as late, and time must pass before it arrives. The gold is noted
    // afterwards, so that the login below is what makes the difference.
    ask("shopSays", {{"order", late}, {"outcome", "late"}});
    later(60);
    const long long gold = players.account("bert")["gold"].toLong();
    players.account("bert")["name"] = "贝特";
    askAs("bert", "usr.login");
    EXPECT_GT(players.account("bert")["gold"].toLong(), gold)
        << "the payment arrives although no client asked for the order";
}

TEST_F(Servers, MailsReportArenaDefeatsAndTheirAge) {
    constexpr int battle = 1, fell = 2;
    const auto letters = [&](int kind) { return ask("mail.mlist", {{"type", kind}, {"mailId", 0}})["mailList"]; };
    const auto place = [&] { return ask("arena.list")["2"].toInt(); };
    // Letters come newest first, so the last one is the oldest. Its age serves as a second clock
    // that must agree with the days that pass.
    const auto daysOfOldest = [&] {
        const Json told = letters(battle);
        return told[std::ptrdiff_t(told.size()) - 1]["disDay"].toInt();
    };
    ask("usr.playerInfo");
    const int first = place(), old = daysOfOldest();
    // The loop raises days once more when it ends, so days - 1 days have gone by. If the rank is
    // lost after the first day, days is 2 and the oldest letter is one day older. At most six days
    // pass.
    int days = 0;
    while (++days < 7 && place() == first) later(86400);
    // A greater number is a worse rank.
    ASSERT_GT(place(), first) << "an opponent has taken the player's rank";
    EXPECT_GT(ask("usr.heart")["4"]["battle"].toInt(), 0);
    const Json told = letters(battle);
    EXPECT_EQ(told[0]["strId"].toInt(), fell);
    EXPECT_EQ(told[0]["disDay"].toInt(), 0);
    EXPECT_EQ(told[0]["paras"][1]["str"].toInt(), place());
    EXPECT_EQ(daysOfOldest(), old + days - 1);

    // With only two names on the ladder the outcome is fixed: gaoshan fights for rank 1, and the
    // loser, who gets the letter, falls to rank 2.
    players.shared()["ladder"] = Json::array({"yunzhong", "gaoshan"});
    askAs("gaoshan", "arena.dare", {{"rank", 1}});
    EXPECT_EQ(letters(battle)[0]["paras"][0]["str"].toString(), "高山");
    EXPECT_EQ(letters(battle)[0]["paras"][1]["str"].toInt(), 2);
}

TEST_F(Servers, InitialMailsAgreeWithTheArenaRanking) {
    constexpr int fellWithoutLoss = 3, person = 2;
    const std::vector<std::string> ladder = arenaLadder(player);
    // Counts positions from 0, so a smaller number is a better rank.
    const auto place = [&](const std::string& name) { return std::ranges::find(ladder, name) - ladder.begin(); };
    int told = 0;
    for (const char* who : {"yunzhong", "gaoshan"})
        for (const Json& letter : players.account(who)["letters"])
            for (const std::string& name : ladder) {
                Account& other = players.account(name);
                const Json first = letter["paras"][0];
                // Only letters whose first parameter names this person are examined. The others
                // tell about something else or about another opponent.
                if (first["paraType"].toInt() != person || first["str"].toString() != other["name"].toString())
                    continue;
                ++told;
                EXPECT_EQ(first["cls"].toInt(), other["cls"].toInt()) << name;
                EXPECT_LE(other["away"].toInt(), letter["before"].toInt())
                    << name << " had not joined when the mail was written";
                // A letter that reports a defeat without a loss of rank makes sense only if the
                // attacker already stood above the defender. For other letters the first half is
                // true and the ranks do not matter.
                EXPECT_TRUE(letter["strId"].toInt() != fellWithoutLoss || place(name) < place(who)) << name;
            }
    // The exact count makes sure that the checks above ran at all. A change to the initial letters
    // or to the ladder must be matched here.
    EXPECT_EQ(told, 6);
}

// The shop reports the payment in the last seconds of the recharge gifts, and the player returns in another week.
TEST_F(Servers, LatePaymentsCountForTheDayOfTheirOrder) {
    constexpr int forPayments = 12;
    // Moves the clock to ten seconds before the recharge gifts end. The difference is in
    // milliseconds, while later expects seconds.
    later(double(activitySeason(HubPageId::RechargeGifts).endsAtMs - nowMs()) / 1000 - 10);
    players.account("bert")["name"] = "贝特";
    askAs("bert", "usr.login");
    const Json order = ask("generateOrder.php", {{"account", "bert"}, {"payitem", 4}})["rtnObj"]["orderId"];
    ask("shopSays", {{"order", order}, {"outcome", "late"}});
    // The day must be noted before the clock moves on, since the payment has to be entered under
    // the day of its order and not under that of its arrival.
    const long long day = currentDay();
    later(3 * 86400);
    askAs("bert", "usr.login");
    EXPECT_EQ(players.account("bert").deedCount("pay", day, day), 100);
    // The first entry of otherData tells the kinds of payment gifts apart. A set is used so that
    // several gifts of one kind count once.
    std::set<std::string> why;
    for (const Json& one : players.account("bert")["setAside"])
        if (one["type"].toInt() == forPayments) why.insert(one["otherData"][0].toString());
    EXPECT_GT(why.size(), 1u) << "both the gift of the day and the recharge gifts are waiting";
}

TEST_F(Servers, UnclaimedRewardsMoveToTheRewardCentre) {
    constexpr int ofCard = 9, ofWine = 27;
    deliverPurchase(player, "1_11");
    int won = 0;
    while (ask("activity.guessinfo")["guessCount"].toInt() > 0) won += ask("activity.guessing")["win"].toInt();
    // One of the things won is claimed below, so at least two are needed for something to be left
    // over.
    ASSERT_GT(won, 1);
    ask("activity.guesschoose", {{"pos", 1}});
    later(3 * 86400);
    ask("gift.cList");
    std::map<int, std::size_t> gifts, things;
    for (const Json& one : player["setAside"]) {
        ++gifts[one["type"].toInt()];
        // Counts the things within the gifts, because leftover winnings may be gathered in one
        // gift or spread over several.
        things[one["type"].toInt()] += one["item"].size();
    }
    // The month card pays once a day, and three days have gone by without a claim.
    EXPECT_EQ(gifts[ofCard], 3u);
    EXPECT_EQ(things[ofWine], std::size_t(won) - 1);
}

TEST_F(Servers, RewardsWaitForFourteenDaysOnWhichThePlayerPlays) {
    // Asking for the list is itself play, so each call on a new day uses up one of the days that
    // the reward lasts. Another call on an extra day would shift the limits below.
    const auto isThere = [&] {
        const Json waiting = ask("gift.cList")["1"];
        return std::any_of(waiting.begin(), waiting.end(),
                           [](const Json& one) { return one["otherData"][0].toString() == "first"; });
    };
    addToRewardCentre(player, 1, {itemRecord(ItemKind::Prop, 1, 60'000)}, {"first"});
    later(45 * 86'400);
    EXPECT_TRUE(isThere()) << "days without play do not count";
    // The look after the long absence was the first day of play. Days 2 to 13 follow here, and on
    // the fourteenth the reward is gone.
    for (int played = 2; played < 14; ++played) {
        later(86'400);
        EXPECT_TRUE(isThere()) << played;
    }
    later(86'400);
    EXPECT_FALSE(isThere());
}

TEST_F(Servers, RechargeRewardsOfTheLastDayWaitForReturningPlayers) {
    constexpr int ofRecharge = 12;
    ask("usr.playerInfo");
    deliverPurchase(player, "1_5");
    // The absence outlasts the recharge event, so the reward has to be settled by the player's
    // first request after his return.
    later(45 * 86'400);
    ask("usr.playerInfo");
    EXPECT_GE(std::ranges::count(rewardReasons(player), ofRecharge), 1);
}

TEST_F(Servers, BossRewardsReachPlayersWhoLeaveEarly) {
    player["bossAwake"] = 1;
    ask("bossbattle.pve");
    ask("usr.playerInfo");
    EXPECT_EQ(std::ranges::count(rewardReasons(player), 4), 0) << "nothing is paid while the boss is awake";
    later(3600);
    ask("usr.playerInfo");
    EXPECT_EQ(std::ranges::count(rewardReasons(player), 4), 1);
    ask("usr.playerInfo");
    ask("bossbattle.result");
    EXPECT_EQ(std::ranges::count(rewardReasons(player), 4), 1) << "the reward is given once";

    player["bossAwake"] = 1;
    ask("bossbattle.pve");
    later(86400);
    // A new boss wakes before the player has asked for anything. The start of the next fight must
    // settle the earlier one and not overwrite it.
    player["bossAwake"] = 1;
    ask("bossbattle.state");  // Another boss is awake.
    EXPECT_EQ(std::ranges::count(rewardReasons(player), 4), 2);
}

// Two players take part in everything, and one has earned rewards but claims none. Whenever he returns, the same
// rewards must wait for him, and nobody else may have his rank.
TEST_F(Servers, RewardsDoNotDependOnWhenAPlayerReturns) {
    // Takes the world as a parameter because the test asks the same requests in several worlds,
    // while ask is bound to the one of the fixture.
    const auto by = [](Accounts& world, const char* who, const char* request, std::vector<Json::Entry> values = {}) {
        return askAs(world.account(who), request, values);
    };
    players.shared()["players"] = Json::object({{"yunzhong", 1}, {"gaoshan", 1}});
    for (const char* who : {"yunzhong", "gaoshan"}) {
        for (const char* request : {"arena.list", "tournament.getInfo", "cross.battleResult", "usr.playerInfo"})
            by(players, who, request);
        // The first draw is the free one, and the other five are paid.
        for (int draw = 0; draw < 6; ++draw) by(players, who, "activity.LimitDraw", {{"isFree", int(draw == 0)}});
        players.account(who)["tournamentScore"] = 900;
        players.account(who)["crossPoints"] = 800;
        players.account(who)["crossFought"] = 1;
        deliverPurchase(players.account(who), "1_5");
    }
    for (const Json& stage : ask("union.enterUnionCopy", {{"type", 1}})["fbList"])
        ask("union.unionFBfight", {{"id", stage["id"]}, {"fmt", "[[hero1,1],]"}});
    // The state is saved once after all deeds are done. Each scenario below loads it into a new
    // world, so they differ only in the date of return.
    const Json before = players.saved();
    constexpr long long nextMonday = 16'209;
    const auto comesAfter = [&](int days) {
        Accounts world{"standin/accounts"};
        world.load(before);
        setMachineDate(noon + days * 86400.);
        by(world, "gaoshan", "gift.cList");  // The other player returns first.
        std::map<std::string, std::set<std::string>> waiting;
        for (const char* who : {"yunzhong", "gaoshan"})
            for (const Json& one : by(world, who, "gift.cList")["1"])
                if (one["day"].toLong() < nextMonday)
                    waiting[who].insert(one["type"].toString() + " " + one["otherData"].toJson() +
                                        one["item"].toJson());
        return waiting;
    };
    const auto atOnce = comesAfter(5);
    EXPECT_EQ(atOnce, comesAfter(9));
    for (const int reason : {1, 8, 12, 14, 17, 22, 24})
        EXPECT_TRUE(std::ranges::any_of(atOnce.at("yunzhong"), [=](const std::string& one) {
            // The space after the number matters: without it, reason 1 would also be found in
            // rewards that start with 12, 14 or 17.
            return one.starts_with(std::to_string(reason) + " ");
        })) << reason;
    for (const std::string& one : atOnce.at("yunzhong"))
        EXPECT_FALSE((one.starts_with("8 ") || one.starts_with("24 ")) && atOnce.at("gaoshan").contains(one))
            << "both players have the same rank: " << one;
}

TEST_F(Servers, TheSharedWorldDoesNotDependOnWhoAsksFirst) {
    const std::vector<const char*> requests = {"usr.playerInfo",     "bossbattle.state",  "union.enterUnion",
                                               "union.cityWallList", "union.bossState",   "arena.list",
                                               "tournament.getInfo", "cross.battleResult"};
    players.shared()["players"] = Json::object({{"yunzhong", 1}, {"gaoshan", 1}});
    for (const char* who : {"yunzhong", "gaoshan"}) askAs(who, "union.cityWallList");
    // Moving gaoshan to the first guild happens before the save, so every world below starts with
    // the same membership.
    ownGuildOf(players.account("gaoshan")).dismiss(players.account("gaoshan"));
    allGuilds(player).front().admit(players.account("gaoshan"));
    const Json before = players.saved();
    constexpr double hour = 3600;
    // The first two moments are 9 hours and 12 minutes after the start, once on the same day and
    // once five days later. The third is a full week later, when weekly matters have changed.
    for (const double until : {9.2 * hour, 5 * 86400 + 9.2 * hour, 7 * 86400.}) {
        const auto worldOf = [&](std::vector<const char*> order) {
            Accounts world{"standin/accounts"};
            world.load(before);
            setMachineDate(noon + until);
            for (const char* who : order)
                for (const char* request : requests) askAs(world.account(who), request);
            std::map<std::string, std::string> shared;
            // Entries whose key starts with guild are left out of the comparison, so guild records
            // may differ between the two orders.
            for (const auto& [key, value] : world.shared().record().entries())
                if (!key.toString().starts_with("guild")) shared[key.toString()] = value.toJson();
            return shared;
        };
        EXPECT_EQ(worldOf({"yunzhong", "gaoshan"}), worldOf({"gaoshan", "yunzhong"})) << until;
    }
}

// A player who comes late finds the boss as weakened by the others.
TEST_F(Servers, TheWorldBossWakesOnTimeAndIsWeakenedByOthers) {
    const auto life = [&] { return ask("bossbattle.state")["1"]["life"].toLong(); };
    const auto left = [&] { return ask("bossbattle.state")["1"]["endTime"].toInt(); };
    later(9 * 3600 - 1);
    EXPECT_EQ(left(), 0);
    // Together with the step above this makes 9 hours and 20 minutes. As 600 seconds are left, the
    // boss is awake for half an hour from the ninth hour on.
    later(20 * 60 + 1);
    EXPECT_EQ(left(), 600);
    EXPECT_GT(life(), 0);
    // The player has not fought, so the loss of more than half its life must come from the others.
    EXPECT_LT(life(), ask("bossbattle.state")["1"]["lifeTotal"].toLong() / 2);
    later(600);
    EXPECT_EQ(left(), 0);
    EXPECT_EQ(ask("usr.playerInfo")["errCode"].toInt(), 0);
}

TEST_F(Servers, TheMonthlySignInCountsTheDaysPlayed) {
    players.account("anna")["name"] = "安娜";
    for (int day = 0; day < 3; ++day, later(86400)) askAs("anna", "usr.playerInfo");
    // The loop leaves the clock on the fourth day, and this request is the first one of that day,
    // so it has to count the day itself.
    EXPECT_EQ(askAs("anna", "activity.monthSignStatus")["dayCnt"].toInt(), 4);

    // Unclaimed days are paid once the month is over.
    constexpr int ofDays = 14;
    const auto days = ask("activity.monthSignStatus")["dayCnt"].toInt();
    // The month already holds days from before the recorded logins, so the reward must be based on
    // the count shown to the player.
    ASSERT_GT(days, player.deedCount("login"));
    later(20 * 86400);
    ask("gift.cList");
    // The gift holds one thing per day. A gift of the right size ends the test, and the failure
    // after the loop is reached only if none was found.
    for (const Json& one : player["setAside"])
        if (one["type"].toInt() == ofDays && one["item"].size() == std::size_t(days)) return;
    ADD_FAILURE() << player["setAside"].toJson();
}

TEST_F(Servers, TowerOpponentsHaveSixHeroes) {
    // Clears the stored opponents so that the request has to choose new ones.
    player["towerEnemies"] = Json();
    const Json enemies = ask("swordfight.enterSword")["enemies"];
    ASSERT_EQ(enemies.size(), 15u);
    for (const Json& enemy : enemies) EXPECT_EQ(enemy["cards"].size(), 6u) << enemy["name"];
}

TEST_F(Servers, EliteDungeonsDropEverythingThatTheyShow) {
    std::set<int> shown, won;
    for (const Json& id : designTable("data_jingyingfuben_jingyingfuben").find(1)["arr_icon"]) shown.insert(id.toInt());
    for (int day = 0; day < 5; ++day, later(86400))
        for (int tries = 0; tries < 3; ++tries)
            for (int wave = 1; wave <= 3; ++wave)
                for (const Json& thing : ask("actbattle.elitePve", {{"id", 1}, {"npc", wave}})["3"])
                    won.insert(thing["id"].toInt());
    // The sets must agree in both directions: 45 fights have to yield each thing shown and nothing
    // else. A rare drop may make this fail if the number of fights is lowered.
    EXPECT_EQ(won, shown);
}

TEST_F(Servers, ActivityDungeonsAreMostlyWonAtTheirRecommendedPower) {
    player["allDungeons"] = 1;
    player["level"] = 80;
    int won = 0, fought = 0;
    std::string squad;
    // Heroes at place 0 are not in the line-up. The result has the form [hero1,2],[hero2,5], and a
    // hero without a cell of his own stands in the cell with the number of his place.
    for (const Json& hero : player.itemsIn(BagKind::Hero))
        if (const int place = hero["pos"].toInt())
            squad +=
                fmt::format("{}[{},{}]", squad.empty() ? "" : ",", hero["_id"].toString(), hero["cell"].toInt(place));
    // The row with id 1 is skipped because the inner loop's condition fails at once. The others
    // are fought at all four grades.
    for (const Json& row : designTable("data_huodongfuben_huodongfuben").rows())
        for (int grade = 1; row["id"].toInt() > 1 && grade <= 4; ++grade, ++fought) {
            scaleLineUpToPower(player, row["arr_fight"][grade - 1].toLong());
            // A new day for each fight renews the daily tries, so a used-up limit is not mistaken
            // for a defeat.
            later(86400);
            Json told;
            // The next wave is fought only if somebody survived the one before. After a defeat
            // told keeps the reply of the lost wave.
            for (int wave = 1; wave <= 3 && (wave == 1 || told["5"][0].toInt() > 0); ++wave)
                told = ask("actbattle.actPve",
                           {{"aid", row["id"]}, {"npcLv", grade}, {"npc", wave}, {"fmt", "[" + squad + "]"}});
            won += told["3"].size() > 0;
        }
    // At least three quarters must be won, written without division: of 20 fights, 15 are enough
    // and 14 are not.
    EXPECT_GE(won * 4, fought * 3) << won << " of " << fought;
}

TEST_F(Servers, WorldBossRewardsAreEqualForThoseWhoLeaveAndStay) {
    constexpr int forRank = 4;
    const auto paid = [&](bool stays) {
        player["setAside"] = Json::array({});
        player["bossAwake"] = 1;
        ask("bossbattle.state");
        ask("bossbattle.pve");
        later(3600);
        long long silver = 0;
        // A player who stays reads his silver in the result, and one who leaves finds it in the
        // reward centre. The amount is called n in the one and num in the other.
        for (const Json& one : stays ? ask("bossbattle.result")["2"] : Json::array({}))
            if (one["id"].toInt() == 2) silver += one["n"].toLong();
        ask("gift.cList");
        for (const Json& one : player["setAside"])
            for (const Json& thing : one["item"])
                if (one["type"].toInt() == forRank && thing["id"].toInt() == 2) silver += thing["num"].toLong();
        return silver;
    };
    const long long first = paid(true);
    EXPECT_GT(first, 0);
    // The two fights are separate, so their rewards may differ by up to a fifth.
    EXPECT_NEAR(double(paid(false)), double(first), double(first) * 0.2);
}

TEST_F(Servers, CarnivalTasksCountOnlyTheDaysOfAVisit) {
    Account& guest = players.account("guest");
    const auto tasks = [&](int day) {
        std::set<int> done;
        const Json list = askAs(guest, "revelry.missionList", {{"type", 0}})["rtnObj"]["missionList"];
        for (const Json& task : list[day - 1])
            if (task["status"].toInt() == 2) done.insert(task["missionDefineId"].toInt());
        return done;
    };
    constexpr int secondDay = 1010, seventhDay = 1055, allDays = 1056;
    // Days are counted from the moment of the call, with day 1 being now: {1, 7} means a visit now
    // and another six days later. The clock stays at the last visit, and the next call starts from
    // there.
    const auto come = [&](Account& who, std::initializer_list<int> days) {
        const double first = double(nowSeconds());
        for (const int day : days) {
            setMachineDate(first + (day - 1) * 86400);
            askAs(who, "usr.playerInfo");
            askAs(who, "revelry.missionList", {{"type", 0}});
        }
    };
    come(guest, {1, 7});
    EXPECT_FALSE(tasks(2).contains(secondDay));
    EXPECT_TRUE(tasks(7).contains(seventhDay));
    EXPECT_FALSE(tasks(7).contains(allDays));
    Account& other = players.account("other");
    come(other, {1, 2, 3, 4, 5, 6, 7});
    const Json last = askAs(other, "revelry.missionList", {{"type", 0}})["rtnObj"]["missionList"][6];
    EXPECT_TRUE(std::ranges::any_of(last, [](const Json& task) {
        return task["missionDefineId"].toInt() == allDays && task["status"].toInt() == 2;
    }));

    // Unclaimed rewards wait in the reward centre.
    come(other, {1, 4});
    int heroes = 0;
    for (const Json& gift : other["setAside"])
        for (const Json& thing : gift["item"]) heroes += thing["type"].toInt() == int(ItemKind::Hero);
    EXPECT_EQ(heroes, 1);

    Account& third = players.account("third");
    come(third, {1, 8});
    // The seventh day was skipped and the visit is on the eighth, so the task for playing on day 7
    // must not even be listed.
    const Json told = askAs(third, "revelry.getInfo", {{"type", 0}, {"dayIndex", 7}})["rtnObj"];
    EXPECT_FALSE(std::ranges::any_of(told["missionList"], [](const Json& task) {
        return task["missionDefineId"].toInt() == seventhDay;
    })) << "gifts of a missed day must not be offered afterwards";
}

// Some tasks count what the player does during the carnival, others what he owns.
TEST_F(Servers, RepeatedCarnivalsCountWhatThePlayerOwnsAlready) {
    constexpr int threeFloors = 1067, threeHeroes = 1073, merged = 1;
    // These floors are climbed before the carnival begins and must not count for it.
    player.recordDeed("tower", 9);
    ask("usr.playerInfo");
    while (ask("revelry.enterRevelry", {{"type", merged}})["rtnObj"]["actTimeCountDown"].toLong() == 0) later(86400);
    later(86400);
    const auto states = [&] {
        std::map<int, int> told;
        for (const Json& day : ask("revelry.missionList", {{"type", merged}})["rtnObj"]["missionList"])
            for (const Json& task : day) told[task["missionDefineId"].toInt()] = task["status"].toInt();
        return told;
    };
    // Owning three heroes is enough at once, while the nine earlier floors leave the other task
    // open. Three more floors during the carnival complete it.
    EXPECT_EQ(states()[threeHeroes], 2);
    EXPECT_EQ(states()[threeFloors], 1);
    player.recordDeed("tower", 3);
    EXPECT_EQ(states()[threeFloors], 2);
}

TEST_F(Servers, GuildBossRewardsAreEqualForThoseWhoLeaveAndStay) {
    // Hides the fixture's ask on purpose, since this test has to say in which world a request is
    // made.
    const auto ask = [](Accounts& world, const char* request) { return askAs(world.account("gaoshan"), request); };
    ask(players, "union.bossCreate");
    ask(players, "union.bossPve");
    Accounts other{"standin/accounts"};
    // The copy is made after the fight but before its result is known. Both worlds thus hold the
    // same fight, and only the way of collecting the reward differs.
    other.load(players.saved());
    later(1200);
    const Json stayed = ask(players, "union.bossResult")["rtnObj"]["awardAry"];
    ASSERT_GT(stayed.size(), 0u);
    later(600);
    ask(other, "gift.cList");
    EXPECT_EQ(other.account("gaoshan")["setAside"][0]["item"][0]["num"].toLong(), stayed[0]["n"].toLong());
}

TEST_F(Servers, CityTaxesArePaidForEachDay) {
    constexpr int ofCity = 19;
    ask("union.cityWallList");
    std::vector<std::string> members;  // The city may change hands, so each guild has a member.
    for (GuildAccount& guild : allGuilds(player))
        guild.admit(players.account(members.emplace_back(fmt::format("m{}", guild.id))));
    later(3 * 86400);
    for (const std::string& one : members) askAs(one, "gift.cList");
    int taxes = 0;
    for (const std::string& one : members)
        for (const Json& gift : players.account(one)["setAside"]) taxes += gift["type"].toInt() == ofCity;
    // The sum runs over all guilds, so it is one payment per day no matter which guild held the
    // city.
    EXPECT_EQ(taxes, 3);
}

TEST_F(Servers, CarnivalPaymentGoalsCanBeReachedWithinAWeek) {
    constexpr int manual = 1065, done = 2;
    Account& guest = players.account("guest");
    for (int day = 1; day <= 7; ++day, later(86400)) {
        askAs(guest, "usr.playerInfo");
        deliverPurchase(guest, "1_5");  // This is the daily limit.
    }
    int state = 0;
    // Index 6 is the seventh day. By now the clock stands one day after the last payment.
    for (const Json& task : askAs(guest, "revelry.missionList")["rtnObj"]["missionList"][6])
        if (task["missionDefineId"].toInt() == manual) state = task["status"].toInt();
    EXPECT_EQ(state, done);
}

TEST_F(Servers, ActivityDungeonsShareNoOpponents) {
    player["allDungeons"] = 1;
    std::map<int, int> homes;
    for (int dungeon = 2; dungeon <= 6; ++dungeon) {
        const std::vector<Json::Entry> first = {{"aid", dungeon}, {"npcLv", 1}, {"npc", 1}, {"fmt", "[[hero1,2]]"}};
        for (const Json& one : ask("actbattle.actPve", first)["2"][0]["d"][0]["f2"])
            EXPECT_EQ(homes.try_emplace(one["id"].toInt(), dungeon).first->second, dungeon) << one["id"];
    }
    // Makes sure that opponents were found at all, because empty replies would pass the check
    // above.
    EXPECT_GT(homes.size(), 10u);
}

TEST_F(Servers, FriendsGiveEnergyDailyAndAreLimitedToAHundred) {
    players.account("anna")["name"] = "安娜";
    Account& anna = players.account("anna");
    const auto gifts = [&] {
        // The list must be fetched before everything is collected, since its size then tells how
        // many gifts were waiting.
        const Json lists = askAs(anna, "friend.getFriendList");
        askAs(anna, "friend.getNailiAll");
        return lists["nailiList"].size();
    };
    askAs(anna, "friend.applyFriend", {{"account", "suifeng"}});
    EXPECT_EQ(gifts(), 1u);
    EXPECT_EQ(gifts(), 0u);
    later(86400);
    EXPECT_EQ(gifts(), 1u);

    std::vector<Json::Entry> many;
    // Creates 99 friends, one below the limit. Of the two requests below only one can be accepted,
    // and the other has to stay in the list.
    for (int i = 1; i < 100; ++i) many.push_back({fmt::format("friend{}", i), 0});
    anna["friends"] = Json::object(many);
    anna["requests"] = Json::object({{"baizhi", "你好"}, {"jiangfeng", "你好"}});
    const Json reply = askAs(anna, "friend.acceptAll");
    EXPECT_EQ(reply["friendList"].size(), 100u);
    EXPECT_EQ(reply["requestList"].size(), 1u);
    EXPECT_EQ(reply["firendLimitType"].toInt(), 1);
}

TEST_F(Servers, PlayersCannotTakeTheNameOfAnother) {
    constexpr int renames = 4029;
    player.addRewards(itemRecord(ItemKind::Prop, renames, 2));
    const auto rename = [&](const char* name) {
        const Json told = Json::parse(R"({"0": "", "2": []})");
        // Calls the handler directly so that the error text of a refused name can be read from the
        // reply.
        return handleAsTransaction(player, "packet.use", Json::object({{"id", renames}, {"num", 1}, {"name", name}}),
                                   told);
    };
    // This name already belongs to another player. The refusal must not keep the next, unused name
    // from being accepted.
    EXPECT_NE(rename("柳随风")["err"].toString(), "");
    EXPECT_EQ(rename("柳随云")["err"].toString(), "");
    EXPECT_EQ(player["name"].toString(), "柳随云");
}
