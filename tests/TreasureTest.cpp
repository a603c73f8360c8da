/*
 * Covers robbing other players for book volumes and combining the volumes into a book, first from
 * the player's side and then from the server's. The TestGame tests tap through the screens, script
 * single server replies with game.answer, and compare what is shown with the client's data and
 * with the number of requests sent. The BookVolumeServers tests skip the screens: they call server
 * routes directly, as one account or as two playing against each other, and compare what is held
 * before and after. In both, the order of steps matters, since gold, energy, truces and volumes
 * carry over from one step to the next.
 */
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Player/Bag.h"
#include "game/Treasure/BookVolumes.h"
#include "game/Treasure/SnatchResultsPopup.h"
#include "tests/ServerTest.h"
#include "tests/UiStand.h"

using enum ScreenId;
using BookVolumeServers = ServerTest;

TEST(BookVolumes, ABookIsAssembledOnceItsMissingVolumeIsWon) {
    TestGame game;
    game.open(BookVolumesScreen).seconds(0.5);
    // At least one volume of the first inner book is missing at the start, so the button to
    // combine has nothing to work on.
    EXPECT_EQ(bookVolumes().booksOf(BookVolumes::Inner).front().combinableCopies(), 0);
    EXPECT_FALSE(guideTargets().findVisible("duobao_hecheng_btn"))
        << "the guide must not point to a button that would refuse";
    game.tap("mixBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("残卷不足")) << "nothing is sent while volumes are missing";
    EXPECT_EQ(game.timesSent("snatch", "synth"), 0);

    const int energy = player().energy().current;
    // Of the two taps on snatchBtn only the second robs: the first leads to the list of targets.
    // So energy falls by 2 once, and the account counts one snatch.
    game.tap("volume2").seconds(1).tap("snatchBtn").seconds(5).tap("snatchBtn").seconds(5);
    EXPECT_EQ(player().energy().current, energy - 2);
    EXPECT_EQ(game.account("snatches").toInt(), 1);
    game.open(ChallengesScreen).open(BookVolumesScreen).seconds(0.5);
    EXPECT_EQ(bookVolumes().booksOf(BookVolumes::Inner).front().combinableCopies(), 1)
        << "the first robbery always succeeds";
    EXPECT_TRUE(guideTargets().findVisible("duobao_hecheng_btn"));

    // The list is spoilt just before combining, so the count of 0 below cannot come from a fresh
    // list.
    game.answer("snatch", "list", "#cut").tap("mixBtn").seconds(3);
    EXPECT_EQ(bookVolumes().booksOf(BookVolumes::Inner).front().combinableCopies(), 0)
        << "the volumes are used up although the list was lost";
    EXPECT_TRUE(game.sees("识水诀") && game.sees("等级1")) << "the popup shows the new book";
}

TEST(BookVolumes, ResizingKeepsTheShownBookAndOnlyItsIconOpensItsInfo) {
    TestGame game;
    game.open(BookVolumesScreen).seconds(0.5).tap("tab2").seconds(0.3);
    // Index 1 is the second book: the drag to the left turns one page on from the first.
    const Item book = bookVolumes().booksOf(BookVolumes::Outer).at(1).book;
    game.drag({500, 400}, {100, 400}).seconds(1);
    ASSERT_TRUE(game.sees(book.name()));
    game.pilot.resizeWindow(640, 1386);
    game.seconds(1).answered().seconds(1);
    EXPECT_TRUE(game.sees(book.name()));
    // Taken after the resize, because the icon's place in the scene may have changed with it.
    const ScenePoint middle = game.node("icon").sceneCenter();
    const auto tap = [&](float aside) {
        // A drag that ends where it began is a tap on a bare point, so it also works where no
        // named node lies.
        const Point at{middle.x + aside, middle.y};
        game.drag(at, at).seconds(0.3);
        return game.sees(tr("@KungfuInfo"));
    };
    // The miss has to come first: once the info is open, its text would be seen whatever the
    // second tap did.
    EXPECT_FALSE(tap(-140));
    EXPECT_TRUE(tap(0));
}

TEST(BookVolumes, ATruceCostsTwentyGoldAndIsConfirmedBeforeRobbingAPlayer) {
    TestGame game;
    // One gold less than the price, so the first try must stop before anything is sent.
    game.account("gold", 19).open(BookVolumesScreen).seconds(0.5);
    game.tap("avoidWarBtn").seconds(0.5).tap("goldBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("snatch", "use"), 0);
    game.account("gold", 20);
    // The account is the server's side and player() the client's. Both need the 20 gold, or one of
    // them would still refuse.
    player().updateMoney({.gold = 20});
    // The box from the refused try is still open, so avoidWarBtn is not tapped again.
    game.tap("goldBtn").seconds(1);
    EXPECT_EQ(player().gold(), 0);
    EXPECT_FALSE(bookVolumes().truceEndsAt.hasPassed());

    game.account("gold", 20);
    player().updateMoney({.gold = 20});
    game.tap("avoidWarBtn").seconds(0.5).tapAndWait("goldBtn");
    EXPECT_TRUE(game.sees(tr("@NoFightTime"))) << "a truce is active already";
    // A second truce is refused without taking the 20 gold that would have paid for it.
    EXPECT_EQ(player().gold(), 20);
    game.tap("closeBtn").seconds(0.5);

    const std::string players = R"({"0": "", "1": [{"type": 1, "acc": "liu", "lv": 30, "name": "柳随风", "easyType": 3,
        "card": [{"resId": 107}]}], "2": [-2, 40, 60], "3": false, "4": []})";
    game.answer("snatch", "sList", players).tap("volume2").seconds(1).tap("snatchBtn").seconds(1);
    game.answer("snatch", "snatch", R"({"0": "", "8": 2})").tap("snatchBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("是否继续"));
    // Cancelling leaves the count of robberies sent at 0. Only the confirmed second try raises it
    // to 1.
    game.tap("取消").seconds(0.5);
    EXPECT_EQ(game.timesSent("snatch", "snatch"), 0);
    game.tap("snatchBtn").seconds(0.5).tap("确定").seconds(0.5);
    EXPECT_EQ(game.timesSent("snatch", "snatch"), 1);
    EXPECT_FALSE(bookVolumes().truceEndsAt.hasPassed()) << "the truce stays, because no player was robbed";
}

TEST(BookVolumes, MissingEnergyIsReportedBeforeMissingRoomForOneRobbery) {
    constexpr auto full = BagKind::Prop;
    TestGame game;
    const std::string wanderer = R"({"0": "", "1": [{"type": 2, "acc": "liu", "lv": 30, "name": "柳随风", "easyType": 3,
        "card": [{"resId": 107}]}], "2": [-2, 1, 60], "3": true, "4": [{"type": )" +
                                 std::to_string(int(full)) + R"(, "curCnt": 9, "cost": 50, "size": 5}]})";
    game.answer("snatch", "sList", wanderer).open(BagScreen).open(BookVolumesScreen).seconds(0.5);
    game.tap("volume2").seconds(0.5).tapAndWait("snatchBtn");
    // The bag is cut to one slot only now, when the targets are already open, so that the lack of
    // room meets the robbery itself.
    bag().capacity(full).slotCount = 1;
    // One robbery stops at the missing energy and shows gainLabel without a word about room. Ten
    // robberies report the missing room instead.
    for (const auto& [button, room] : {std::pair("snatchBtn", false), {"tenBtn", true}}) {
        game.tapAndWait(button);
        EXPECT_EQ(game.sees(tr("@kuozhankj")), room) << button;
        EXPECT_EQ(game.sees("gainLabel"), !room) << button;
        game.tap("closeBtn").seconds(0.5);
    }
}

TEST_F(BookVolumeServers, PlayersLoseRobbedVolumesUnlessATruceProtectsThem) {
    constexpr int volume = 2160;
    for (const char* who : {"yunzhong", "gaoshan"}) askAs(who, "usr.login");
    Account& owner = players.account("yunzhong");
    askAs("yunzhong", "snatch.list");
    const long long held = owner.itemCount(ItemKind::InnerBookFragment, volume);
    // With nothing held there would be nothing to rob, and the comparison with held - 1 would mean
    // little.
    ASSERT_GT(held, 0);
    const Json target = Json::object({{"type", 1}, {"acc", "yunzhong"}, {"easyType", 5}});
    // Puts the owner among the robber's stored targets, so that the robbery names somebody who is
    // on that list.
    players.account("gaoshan")["snatchTargets"] = Json::array({target});
    const auto snatch = [&] {
        return askAs("gaoshan", "snatch.snatch", {{"id", volume}, {"data", target}})["8"].toInt();
    };

    // The truce begins after the target was listed, which is how the robber's list comes to be
    // outdated.
    askAs("yunzhong", "snatch.use", {{"t", 2}});
    EXPECT_EQ(snatch(), 3) << "the list of targets is outdated, and a truce protects the player";
    // Ends the truce at once by moving its end into the past. The same robbery then succeeds and
    // takes exactly one volume.
    owner["truceUntil"] = 0;
    EXPECT_EQ(snatch(), 1);
    EXPECT_EQ(owner.itemCount(ItemKind::InnerBookFragment, volume), held - 1);
    // The owner learns of the loss by mail, whose first parameter is the robber's name.
    EXPECT_EQ(askAs("yunzhong", "mail.mlist", {{"type", 1}})["mailList"][0]["paras"][0]["str"].toString(),
              players.account("gaoshan")["name"].toString());
}

TEST(BookVolumes, TrucesAndRobberiesCountEvenIfTheReplyIsLost) {
    TestGame game;
    game.answer("snatch", "use", "#lost").answer("snatch", "snatch", "#lost").open(BookVolumesScreen).seconds(0.5);
    game.tap("avoidWarBtn").seconds(0.5).tapAndWait("goldBtn");
    EXPECT_TRUE(game.sees("免战剩余"));
    game.tap("volume2").seconds(1).tap("snatchBtn").seconds(1).tapAndWait("snatchBtn");
    EXPECT_TRUE(game.sees("mixBtn"));
    // The won volume is counted although the reply to the robbery never arrived.
    EXPECT_EQ(bookVolumes().booksOf(BookVolumes::Inner).front().combinableCopies(), 1);
}

TEST(BookVolumes, TenRobberiesShowWhatEachHasCost) {
    TestGame game;
    // The cost may come as 2 or as -2, and the label has to read -2 for both.
    for (const int energy : {2, -2}) {
        const Json reply = Json::parse(fmt::format(
            R"({{"getIndex": 1, "rtnAry": [{{"coinAry": [{{"id": 2, "n": 300}}, {{"id": 4, "n": {}}}]}}]}})", energy));
        game.show<Stand>().open<SnatchResultsPopup>({.reply = reply, .wantedVolumeId = 0});
        game.seconds(1);
        EXPECT_TRUE(game.reads("silverLabel", "银币 +300"));
        EXPECT_TRUE(game.reads("energyLabel", "耐力：-2")) << energy;
    }
}

TEST_F(BookVolumeServers, AbsentPlayersLoseVolumesOnlyWithoutATruce) {
    constexpr int volume = 2101, truce = 191;
    ask("snatch.list");
    player.addRewards(itemRecord(designTable("data_item_item").find(volume)["type"], volume, 7));
    player.addRewards(itemRecord(ItemKind::Prop, truce, 1));
    const auto left = [&] {
        long long number = 0;
        // Both bags are added up, since the volume that is lost need not be the one given above.
        for (const BagKind bag : {BagKind::InnerBookFragment, BagKind::OuterBookFragment})
            for (const Json& one : player.itemsIn(bag)) number += one["itemCnt"].toLong();
        return number;
    };
    const long long before = left();
    ask("snatch.use", {{"t", 1}});
    // Two hours later the truce still holds and nothing is gone. Two more days outlast it, and
    // then exactly one volume is missing.
    later(7200);
    ask("snatch.list");
    EXPECT_EQ(left(), before);
    later(2 * 86400);
    ask("snatch.list");
    EXPECT_EQ(left(), before - 1);
}
