/*
 * Loads collected ids into the album and counts them by section and part, then uses the collection
 * screens to check that the chosen tabs are remembered and that the way back is kept.
 */
#include "game/Collection/CollectionAlbum.h"
#include "game/Core/Navigator.h"
#include "tests/TestGame.h"

using enum ScreenId;

TEST(Collection, ACollectedItemBelongsToTheFirstPartThatListsIt) {
    TestGame game;
    CollectionAlbum& all = collectionAlbum();
    // Three hero ids arrive but only two count, as 99999 belongs to no hero. Pets are missing from
    // the reply, which must simply give 0.
    all.load(Json::parse(R"({"card": [101, 102, 99999], "equip": [1201, 1002]})"));
    EXPECT_EQ(all.collectedOfTotal(CollectionAlbum::Heroes).current, 2);
    EXPECT_EQ(all.collectedOfTotal(CollectionAlbum::Heroes, 2).current, 1);
    EXPECT_EQ(all.collectedOfTotal(CollectionAlbum::Equipment, 5).current, 1)
        << "The part of costumes must count this one.";
    EXPECT_EQ(all.collectedOfTotal(CollectionAlbum::Pets).current, 0);
    EXPECT_EQ(all.partCount(CollectionAlbum::Equipment), 5);
}

TEST(Collection, EachCollectionSectionKeepsItsPart) {
    TestGame game;
    const auto isMarked = [&](const char* tab) { return game.node<Button>(tab).isSelected(); };
    // Leaves the second book with its third tab chosen and returns to it. The tab must be marked
    // again, and must stay so after the window changes its size.
    game.open(CollectionScreen).tap("book2").tap("tab3").tap("book1").tap("book2");
    EXPECT_TRUE(isMarked("tab3"));
    app().resizeWindow(640, 853);
    game.seconds(1).answered().seconds(0.5);
    EXPECT_TRUE(isMarked("book2") && isMarked("tab3"));
    game.open(ManualCollectionScreen).tap("tab2");
    app().resizeWindow(640, 1386);
    game.seconds(1).answered().seconds(0.5);
    EXPECT_TRUE(isMarked("tab2"));
}

TEST(Collection, SmallCollectionsOpenOverThePreviousScreen) {
    for (const ScreenId collection : {ManualCollectionScreen, PetCollectionScreen}) {
        TestGame game;
        // The heroes screen is opened first so that the back button has a definite screen to
        // return to.
        game.open(HeroesScreen).open(collection);
        EXPECT_TRUE(game.sees("收集进度"));
        EXPECT_EQ(game.sees("tab2"), collection == ManualCollectionScreen)
            << "The collection of pets has a single part.";
        game.shot(collection == PetCollectionScreen ? "pets" : "manuals").tap("backBtn").seconds(0.5);
        EXPECT_EQ(navigator().currentScreenId(), HeroesScreen);
    }
}
