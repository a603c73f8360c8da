/*
 * Shows item icons, info popups and reward popups on a bare stand and compares what they display
 * with expected texts. Each test makes its own TestGame, shows a Stand, opens something, and then
 * looks at the screen by text or by node name. Loops over items close one popup before they open
 * the next. Names and values come largely from the program's tables, so a change there can change
 * the expected texts.
 */
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Log.h"
#include "game/Core/Navigator.h"
#include "game/Player/Gains.h"
#include "tests/UiStand.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/PrizesPopup.h"
#include "ui/RewardsView.h"

namespace {

// Lists the pictures, effects and texts of an icon.
std::string partsOf(const Node& icon) {
    // Walks the tree depth first and writes a node before its children, so the expected strings
    // depend on the order of children().
    std::string parts;
    for (const auto& child : icon.children()) {
        // A picture counts as grey when its parent is greyscale; the picture itself is not asked.
        if (const auto* picture = dynamic_cast<const Picture*>(child.get()))
            parts += picture->pictureName() + (picture->parent()->isGreyscale() ? " grey; " : "; ");
        if (dynamic_cast<const Effect*>(child.get())) parts += "light; ";
        if (const auto* text = dynamic_cast<const Text*>(child.get())) parts += text->text() + "; ";
        parts += partsOf(*child);
    }
    return parts;
}

ItemStack some(int id, long long count = 1) {
    return {Item::fromItemTable(id), count};
}

}  // namespace

TEST(ItemIcon, ItemIconsShowOnlyWhatTheirOptionsAskFor) {
    TestGame game;
    // One icon serves all cases. The whole string is compared, so each case also checks that
    // nothing is left of the one before, such as its name or its count.
    ItemIcon& icon = game.show<Stand>().makeChild<ItemIcon>();
    const struct {
        Item thing;
        IconOptions look;
        const char* parts;
    } cases[] = {
        {Item::fromItemTable(1033), {}, "equip/icon/fangtianhuaji.png?tint=5; light; "},
        {Item::fromItemTable(1033), {.isGrey = true}, "equip/icon/fangtianhuaji.png?tint=5 grey; "},
        {Item::fromItemTable(4001),
         {.count = 12345, .showsName = true},
         "items/icon/zhaoxianling.png?tint=3; 1.23万; 招贤令; "},
        {Item::fromItemTable(4001), {.count = 1, .hasGlow = true}, "items/icon/zhaoxianling.png?tint=3; light; "},
        {Item::fromItemTable(107),
         {.count = 2, .countTextOverride = "2/80"},
         "hero/icon/icon_hero_zhaoyun.png?tint=6; ribbon/corner?label=魂; 2/80; "},
        {Item::fromItemTable(107), {.showsFragmentMark = false}, "hero/icon/icon_hero_zhaoyun.png?tint=6; "},
        {Item::fromItemTable(99999), {}, "icon/frame_1?glyph=？; "},
    };
    // A count of 12345 reads 1.23万, as 万 is ten thousand, and a count of 1 adds no text.
    // countTextOverride wins over count: 2 becomes 2/80.
    for (const auto& c : cases) {
        icon.showItem(c.thing, c.look);
        EXPECT_EQ(partsOf(icon), c.parts);
    }
    game.misses("no item 99999");
}

TEST(ItemInfo, ItemInfoPopupsDescribeEveryKindOfItem) {
    TestGame game;
    game.show<Stand>();
    navigator();  // Some info popups are registered by the features.
    // The texts are samples, not the whole popup. The 3 in 3/80, 3/5 and 3/50 is the
    // ownedFragmentCountToShow that the loop passes. Item::hero(107) and item 107 of the table
    // share a number but must show different things.
    const struct {
        Item thing;
        std::vector<const char*> told;
    } cases[] = {
        {Item::hero(107), {"赵云", "武力 96", "踏雪(5/5)", "七进七出", "拥有刘备，攻击+15%", "双防+14%"}},
        {Item::fromItemTable(107), {"武将信息", "赵云", "3/80"}},
        {Item::fromItemTable(1033), {"方天画戟", "攻击+840"}},
        {Item::fromItemTable(1101), {"劈柴刀", "3/5", "4件套"}},
        {Item::fromItemTable(1213), {"等级0/", "江湖星数 5", "体质+12", "（15解锁）", "（10解锁）"}},
        {Item::fromItemTable(2101), {"孟德新书", "生命+14%"}},
        {Item::fromItemTable(3010), {"铁壁真气", "物防型", "物防+80"}},
        {{.kind = ItemKind::Pet, .id = 10012}, {"赤兔", "千里追风"}},
        {Item::fromItemTable(10012), {"赤兔", "3/50"}},
        {{.kind = ItemKind::Manual, .id = 9003}, {"破阵子", "失落的宝藏"}},
        {Item::fromItemTable(331), {"新春礼包", "杜康酒"}},
        {Item::fromItemTable(99999), {"未知之物"}},
    };
    for (const auto& c : cases) {
        showItemInfo(c.thing, {.ownedFragmentCountToShow = 3});
        game.frames(1);
        for (const char* told : c.told) EXPECT_TRUE(game.sees(told)) << told;
        // The popup must be gone before the next round, or its texts could be mistaken for those
        // of the next popup.
        game.tap("closeBtn").gone("closeBtn");
    }
    game.misses("no item 99999");
}

TEST(ItemInfo, ClosingAnItemInfoPopupCallsItsCallbackOnce) {
    TestGame game;
    game.show<Stand>();
    int closed = 0;
    for (const Item& thing :
         {Item::fromItemTable(4001), Item::hero(107), Item::fromItemTable(4204), Item::fromItemTable(99999)}) {
        showItemInfo(thing, {.onClosed = [&closed] { ++closed; }});
        game.frames(1);
        game.tap("closeBtn").gone("closeBtn");
    }
    EXPECT_EQ(closed, 4);
    game.misses("no item 99999");
}

// The tables must hold everything that the popups show, and the texts must not overlap.
TEST(ItemInfo, ItemsOfTheTablesHaveCompleteInfoPopups) {
    TestGame game;
    game.show<Stand>();
    navigator();  // Some info popups are registered by the features.
    std::vector<Item> things{Item::fromItemTable(5842),
                             {.kind = ItemKind::Pet, .id = 10000}};  // These two are only fed to others.
    // Takes rows 5, 10, 15 and so on, which limits the number of popups.
    int number = 0;
    for (const Json& row : table("data_item_item").rows())
        if (++number % 5 == 0) things.push_back(Item::fromItemTable(row["id"].toInt()));
    for (const Json& row : table("data_petskill_petskill").rows())
        things.push_back({.kind = ItemKind::PetSkill, .id = row["id"].toInt()});
    for (const Item& thing : things) {
        showItemInfo(thing, {.ownedFragmentCountToShow = 1});
        game.frames(1);
        // Popups without a valuesLabel are judged by the log alone.
        if (const Node* values = findNode(*scenes().topScene(), "valuesLabel")) {
            EXPECT_NE(values->displayedText(), "") << thing.name();
            EXPECT_EQ(values->displayedText().find("+0"), std::string::npos) << thing.name();
            const Node& story = game.node("scroll");
            // The lower edge of the values must lie above the top edge of the story; y grows
            // upwards.
            EXPECT_GT(values->toScene({}).y, story.toScene({0, story.size().height}).y) << thing.name();
        }
        game.back();
    }
    // The message is evaluated only when the check fails, so front() is not called on an empty
    // list.
    EXPECT_TRUE(theLog().recentLines().empty()) << theLog().recentLines().front();
}

TEST(Rewards, RewardsAreShownUntilTheyAreConfirmed) {
    TestGame game;
    game.show<Stand>();
    int done = 0;
    const auto count = [&done] { ++done; };
    showRewards({}, "", count);
    game.frames(2);
    EXPECT_EQ(done, 1) << "an empty list of rewards is confirmed at once";

    std::vector<ItemStack> many;
    for (int id = 162; id <= 172; ++id) many.push_back(some(id, id));
    showRewards(many, "江湖宝藏", count);
    EXPECT_TRUE(game.sees("江湖宝藏"));
    game.tap("荷叶鸡").tap("closeBtn").gone("closeBtn");
    // The drag scrolls the list before a later reward is tapped. closeBtn closes the info popup of
    // one item, so done must rise to 2 through confirmBtn alone.
    game.drag({320, 460}, {320, 600}).frames(60).tap("悟道茶").tap("closeBtn").tap("confirmBtn").gone("江湖宝藏");
    EXPECT_EQ(done, 2);
}

TEST(ItemInfo, InfoPopupsOfOwnedItemsShowTheirCurrentValues) {
    TestGame game;
    game.show<Stand>();
    showItemInfo(
        OwnedItem(ItemKind::Equipment, Json::parse(R"({"_id": 1, "resId": 1017, "level": 28, "base": [0, 345]})")));
    EXPECT_TRUE(game.reads("valuesLabel", "等级28\n攻击+345"));
}

TEST(Rewards, SpiritsAmongRewardsOutdateTheListOfSpirits) {
    TestGame game;
    game.show<Stand>();
    for (const auto& [item, outdates] : {std::pair{4001, false}, {3010, true}, {56, true}}) {
        // An empty list is loaded first in each round, so that the flag tells of this item and not
        // of the one before.
        player().spirits().load({});
        applyGains({some(item)});
        EXPECT_EQ(player().spirits().isOutdated(), outdates) << item;
    }
}

TEST(Rewards, PurchasedItemsAreShownWithTheirCount) {
    for (const auto& [exchanged, title] : {std::pair(false, "购买成功"), {true, "兑换成功"}}) {
        TestGame game;
        game.show<Stand>();
        showPurchasedItem(some(4011, 10), exchanged);
        EXPECT_TRUE(game.sees(title)) << title;
        EXPECT_TRUE(game.reads("countLabel", "数量：10"));
    }
}

TEST(Rewards, ManyRewardsAreShownInSeveralLines) {
    TestGame game;
    const auto prizes = [](int count) {
        std::vector<ItemStack> all;
        // The ids repeat after eight while the counts go on: the ninth prize is item 4001 again,
        // with count 9.
        for (int i = 0; i < count; ++i) all.push_back({Item::fromItemTable(4001 + i % 8), i + 1});
        return all;
    };
    game.show<Stand>();
    openPopup(std::make_unique<PrizesPopup>(PrizesPopup::Options{.heading = "头等", .groups = {{"甲", prizes(12)}}}));
    game.seconds(0.5);
    // 12 is the count of the last prize, so the last line is checked too.
    for (const char* count : {"5", "6", "12"}) EXPECT_TRUE(game.sees(count)) << "all lines are visible";
}
