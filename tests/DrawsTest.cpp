/*
 * Plays item draws through TestGame, from the request to the popup that reveals the result. The
 * popup tests open it on a bare Stand and move the game time forward to see what is shown when.
 * The DrawSender tests first set the server's answer, then confirm a draw and let time pass. What
 * was won arrives in the callback given to the sender, separately from the callbacks for success,
 * refusal and a lost reply.
 */
#include "data/Player.h"
#include "net/requests/Shop.h"
#include "tests/UiStand.h"
#include "ui/CostView.h"
#include "ui/DrawResultPopup.h"
#include "ui/PossibleRewardsPopup.h"

using enum ScreenId;

namespace {

std::vector<DrawnItem> heroes(std::initializer_list<int> cards) {
    std::vector<DrawnItem> all;
    for (const int card : cards) all.push_back({{Item::hero(card), 1}});
    return all;
}

}  // namespace

TEST(DrawResultPopup, DrawnItemsAreRevealedInTimeOrByATouch) {
    const auto ten = heroes({104, 104, 104, 104, 104, 104, 104, 104, 104, 104});
    for (const auto& things : {heroes({147}), heroes({104}), ten}) {
        TestGame game;
        game.show<Stand>().open<DrawResultPopup>({.items = things});
        // The exit button must be absent at 0.3 seconds and present after 3 seconds for one item,
        // or 3.6 for ten.
        game.seconds(0.3);
        EXPECT_FALSE(game.sees("exitBtn"));
        game.seconds(things.size() == 1 ? 2.7 : 3.3);
        EXPECT_TRUE(game.sees("exitBtn")) << things.size() << " items were not revealed by themselves";

        game.show<Stand>().open<DrawResultPopup>({.items = things});
        game.seconds(0.2);
        // While items are still hidden, Back reveals them instead of closing the popup, so the
        // name and then the exit button can be used.
        scenes().dispatchKey(Key::Back);
        game.frames(2);
        EXPECT_TRUE(game.sees(things[0].name())) << "All items must be revealed at once.";
        game.tap("exitBtn").gone("exitBtn");
    }
}

TEST(DrawResultPopup, ATouchEndsTheFlashBeforeARareItem) {
    TestGame game;
    game.show<Stand>().open<DrawResultPopup>({.items = heroes({104})});
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("flash"));
    game.tap("showNode").frames(2);
    EXPECT_FALSE(game.sees("flash"));
}

TEST(DrawResultPopup, ADrawResultOffersFurtherDraws) {
    TestGame game;
    int again = 0, looked = 0;
    DrawResultPopup::Options options{
        .items = heroes({104}), .message = "soon", .showItemInfoOverride = [&](const DrawnItem&) { ++looked; }};
    // The paid draw adds 1 and the free one 10, so a sum of 11 proves that each button worked
    // exactly once.
    options.nextDraws = {{"once more", {.cost = {Item::fromItemTable(1), 500}}, [&] { ++again; }},
                         {"for nothing", {.textIfFreeNow = "free"}, [&] { again += 10; }}};
    game.show<Stand>().open<DrawResultPopup>(options);
    game.seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_TRUE(game.reads("onePrice", "500"));
    EXPECT_TRUE(game.sees("free"));
    EXPECT_TRUE(game.sees("soon"));
    game.tap("once more").tap("for nothing").tap("关羽");
    EXPECT_EQ(again, 11);
    EXPECT_EQ(looked, 1);
}

TEST(DrawSender, ItemsDrawnWithALostReplyAreFound) {
    TestGame game;
    game.open(MailScreen);
    auto& screen = game.show<Stand>();
    std::vector<DrawnItem> found;
    // The sender looks for heroes only, and it hands over what it found even if no reply told of
    // it.
    DrawSender draws(screen, {ItemKind::Hero}, [&](const std::vector<DrawnItem>& things) { found = things; });
    int refused = 0, lost = 0, came = 0;
    // The answer has to be set before the draw is sent. The six seconds afterwards leave time to
    // search for items when the reply is lost.
    const auto draw = [&](const std::string& answer) {
        game.answer("shop", "wine", answer);
        draws.confirmDraw(request::recruitHeroes, {{"t", 1}, {"n", 1}},
                          {.then = [&](const Json&) { ++came; },
                           .onFailure = [&](const RequestError&) { ++refused; },
                           .onLostReply = [&] { ++lost; }},
                          Requirement::none());
        game.seconds(6);
    };
    draw("#refuse 400006");
    EXPECT_EQ(refused, 1);
    EXPECT_TRUE(found.empty());
    // With "#lost" the server carries out the draw and only the reply is missing, whereas "#cut"
    // further down means that no draw took place. Both end in onLostReply, so only the search can
    // tell them apart.
    draw("#lost");
    EXPECT_EQ(lost, 1);
    ASSERT_EQ(found.size(), 1u) << "One hero was drawn although the reply was lost.";
    // The found item must be a real entry of the player's heroes, not just a card of the right
    // sort.
    EXPECT_TRUE(player().heroes().find(found[0].instanceId));
    // Without this, the hero of the previous draw would be taken for a result of the next one.
    found.clear();
    draw("#cut");
    EXPECT_EQ(lost, 2);
    EXPECT_TRUE(found.empty()) << "Nothing was drawn.";
    draw(R"({"0": "", "1": []})");
    EXPECT_EQ(came, 1);
}

TEST(DrawSender, ItemsOfALostReplyAreFoundAfterAFurtherTapWithoutAConnection) {
    TestGame game;
    game.open(MailScreen);
    auto& screen = game.show<Stand>();
    std::vector<DrawnItem> found;
    DrawSender draws(screen, {ItemKind::Hero}, [&](const std::vector<DrawnItem>& items) { found = items; });
    game.answer("shop", "wine", "#lost");
    for (int tap = 0; tap < 2; ++tap) {
        // As soon as the reply is lost, the hero list is refused too, so the sender cannot find
        // out what was drawn. The second tap must therefore not send another draw.
        draws.confirmDraw(request::recruitHeroes, {{"t", 1}, {"n", 1}},
                          {.onLostReply = [&] { game.answer("packet", "list@t=8", "#refuse 1"); }},
                          Requirement::none());
        game.answered();
    }
    EXPECT_EQ(game.timesSent("shop", "wine"), 1) << "the result of the first draw is still unknown";
    EXPECT_TRUE(found.empty());
    // Once the list can be read again, the hero of the first draw turns up without a further tap.
    game.answer("packet", "list@t=8", "").seconds(12).answered();
    EXPECT_EQ(found.size(), 1u);
}

TEST(DrawSender, ItemsOwnedBeforeADrawAreNotTakenForDrawn) {
    TestGame game;
    game.open(MailScreen);
    auto& screen = game.show<Stand>();
    int found = 0;
    DrawSender draws(screen, {ItemKind::Hero}, [&](const std::vector<DrawnItem>&) { ++found; });
    // The known heroes are outdated and their list is refused, so there is nothing to compare
    // with. Since the draw itself is cut, any hero reported later would be one that was owned
    // before.
    player().markItemsOutdated(ItemKind::Hero);
    game.answer("packet", "list@t=8", "#refuse 1").answer("shop", "wine", "#cut");
    draws.confirmDraw(request::recruitHeroes, {{"t", 1}, {"n", 1}}, {}, Requirement::none());
    game.answered().answer("packet", "list@t=8", "").seconds(6).answered();
    EXPECT_EQ(game.timesSent("shop", "wine"), 1);
    EXPECT_EQ(found, 0) << "The heroes before the draw were unknown.";
}

TEST(DrawSender, MoneyWonWithALostReplyIsFound) {
    // From 1000 gold a draw for 100 should leave 900. If 1400 are left, 500 were won. If 1000 are
    // left, the price was never paid, and the untouched 100 must not count as a prize.
    for (const auto& [left, won] : {std::pair{1400ll, 500ll}, {1000, 0}}) {
        TestGame game;
        game.account("gold", 1000).open(MailScreen);
        auto& screen = game.show<Stand>();
        std::vector<DrawnItem> found;
        DrawSender draws(screen, {ItemKind::Prop}, [&](const std::vector<DrawnItem>& things) { found = things; });
        game.answer("shop", "wine", "#cut");
        draws.confirmDraw(request::recruitHeroes, {{"t", 1}, {"n", 1}},
                          {.onLostReply = [&] { game.account("gold", left); }}, Requirement::none(),
                          {.cost = {Item::fromItemTable(ItemCost::goldId), 100}});
        game.answered().seconds(6).answered();
        EXPECT_EQ(found.empty() ? 0 : found[0].count, won) << "The remaining gold was " << left;
    }
}

TEST(PossibleRewardsPopup, AllPossibleRewardsFitOnTheScreen) {
    TestGame game;
    app().resizeWindow(640, 853);
    game.frames(1);
    const PossibleRewardsPopup& box = game.show<Stand>().open<PossibleRewardsPopup>(poolItems(100));
    // The panel has to stay lower than the popup around it, even in this small window.
    EXPECT_LT(box.panel().size().height, box.size().height);
}

TEST(DrawSender, ASpinEndsAtItsResultOrEarlierByAKey) {
    TestGame game;
    auto& screen = game.show<Stand>();
    double at = 0;
    int rested = 0;
    const auto run = [&] {
        // The first callback receives the distance covered so far, and the second runs once when
        // the spin comes to rest.
        spinToResult(
            screen, 12, [&](double gone) { at = gone; }, [&] { ++rested; });
    };
    run();
    game.seconds(1);
    // More than half of the way is covered after one second of the two. At the end the value must
    // be exactly 12, not close to it.
    EXPECT_GT(at, 6);
    EXPECT_LT(at, 12);
    game.seconds(1);
    EXPECT_EQ(at, 12);
    EXPECT_EQ(rested, 1);
    run();
    game.seconds(0.1);
    // A key pressed after 0.1 seconds jumps straight to the result, and the spin still reports its
    // rest just once.
    scenes().dispatchKey(Key::Enter);
    game.frames(2);
    EXPECT_EQ(at, 12);
    EXPECT_EQ(rested, 2);
}
