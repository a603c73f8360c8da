/*
 * Three sample screens: one of item icons, one for picking items to sell, one for messages across
 * the screen. The sale screen does the most: a row of heroes and a set of equipment pages steer
 * each other, and touched items gather in one list from which count and price are shown. Selling
 * itself ends in a toast, and the messages are literals or local announcements.
 */
#include "start/DemoPages.h"

#include "data/ItemStack.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "game/Core/Broadcast.h"
#include "game/Core/UrgentBroadcast.h"
#include "ui/Grid.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {

// Row and page of a hero share the index in this array, so both sides of the sale screen must be
// built in its order.
constexpr int heroIds[] = {101, 102, 103, 104, 107, 110, 112, 115};

struct ShownItem {
    Item item;
    IconOptions look;
};

void addIcons(Node& shelf, float rowHeight, const List<ShownItem>& shownItems) {
    const Size cell{shelf.size().width / 6, rowHeight};
    for (const auto& [item, look] : shownItems) {
        auto& icon = shelf.makeChild<Node>(cell).makeChild<ItemIcon>(80.f);
        // Hangs the icon from the top middle of its cell. With a row height of 110 and an icon of
        // 80, that leaves 30 beneath it for the name.
        icon.place({.offset = Point{cell.width / 2, cell.height}, .anchor = Point{0.5f, 1}});
        icon.showItem(item, look);
    }
    arrangeAndCountVisibleChildren(shelf, {.columnCount = 6, .cellSize = cell});
}

// Six pieces of equipment for the page of one hero.
List<Item> equipmentOnPage(int page) {
    List<Item> all;
    for (const Json& row : table("data_item_item").rows())
        if (row["type"].toInt() == int(ItemKind::Equipment)) all.push_back(Item::fromItemTable(row["id"].toInt()));
    List<Item> some;
    // Takes six in a row for each page and wraps round at the end. With 10 pieces, page 1 gets
    // indexes 6, 7, 8, 9, 0 and 1, and with fewer than six a page repeats some. The test for an
    // empty list also guards the remainder against division by zero.
    for (std::size_t i = 0; i < 6 && !all.empty(); ++i) some.push_back(all[(std::size_t(page) * 6 + i) % all.size()]);
    return some;
}

}  // namespace

DemoIconsScene::DemoIconsScene() : UiController(static_cast<Widget&>(*this)) {
    makeChild<Picture>("scene/wood", size()).setPosition({size().width / 2, size().height / 2});
    addLayout("demo/icons", *this, size());
    List<ShownItem> qualities;
    // One item id under six qualities, so the icons differ by the override alone.
    for (int star = 1; star <= 6; ++star)
        qualities.push_back({{.kind = ItemKind::Equipment, .id = 1001, .qualityOverride = star}, {.showsName = true}});
    addIcons(ui["qualities"], 110, qualities);
    addIcons(ui["marks"], 90,
             {{Item::fromItemTable(2), {.count = 1, .showsCountOfOne = true}},
              {Item::fromItemTable(4011), {.count = 9999}},
              {Item::fromItemTable(4088), {.count = 123456789}},
              {Item::fromItemTable(101), {.countTextOverride = "79/80"}},
              {Item::fromItemTable(1101), {.count = 3}},
              {Item::fromItemTable(1181), {.count = 12}},
              {Item::fromItemTable(2101), {.count = 15000}},
              {Item::fromItemTable(9003), {}},
              {Item::hero(104), {.countTextOverride = "+5"}},
              {{.kind = ItemKind::Pet, .id = 10012}, {}},
              {Item::fromItemTable(2005), {.hasGlow = true}},
              {Item::fromItemTable(2005), {.count = 2, .isGrey = true}}});
    for (int metal = 1; metal <= 3; ++metal)
        ui.setPicture(fmt::format("boss{}", metal), bossPictureName("icon_hero_guanyu", metal));
    onTap("backBtn", [this] { scenes().pop(*this); }, {.soundName = sfx::close});
}

DemoSaleScene::DemoSaleScene() : BaseScene({.contentLayout = "demo/sale", .bottomLayout = "public/sell_bar"}) {
    onTap("returnBtn", [this] { goBack(); }, {.soundName = sfx::close});
    onTap("confirSellBtn", [this] {
        showToast(selectedItems_.empty() ? "一件也没有选" : fmt::format("卖出 {} 件", selectedItems_.size()));
    });
    heroRows_.attachTo(
        ui["heads"],
        {.records =
             [] {
                 List<Item> all;
                 for (const int card : heroIds) all.push_back(Item::hero(card));
                 return all;
             },
         .layout = "demo/head",
         .fillRow = [](Ui& row, const Item& hero) { row.setIcon("iconSprite", hero, {.showsName = true}); },
         .onRowTap =
             [this](const Item& hero) {
                 // The rows are made from heroIds, so the search finds its number. The distance
                 // from the start is the page: hero 104 gives 3.
                 const int* heroId = std::ranges::find(heroIds, hero.id);
                 ui.get<PageView>("pages").turnToPage(int(heroId - heroIds));
             },
         .gap = 4});
    fillEquipmentPages();
}

void DemoSaleScene::fillEquipmentPages() {
    auto& pages = ui.get<PageView>("pages");
    for (int page = 0; page < int(std::size(heroIds)); ++page) {
        Node& shelf = pages.addPage(std::make_unique<Node>(pages.size()));
        // Three columns by two rows, which fits the six pieces of a page. 30 units of the height
        // stay out of the rows.
        const Size cell{shelf.size().width / 3, (shelf.size().height - 30) / 2};
        for (const Item& item : equipmentOnPage(page)) {
            Node& place = shelf.makeChild<Node>(cell);
            auto& icon = place.makeChild<ItemIcon>(120.f);
            icon.place({.parentAnchor = Point{0.5f, 0.55f}});
            icon.showItem(item, {.showsName = true});
            // The icon is captured by reference, as it lives on in the page, but the item by
            // value, as its list ends with the loop.
            onTap(place, [this, &icon, item] { toggleSelected(icon, item); },
                  {.pressEffect = TapOptions::PressEffect::Grey});
        }
        arrangeAndCountVisibleChildren(shelf, {.columnCount = 3, .cellSize = cell});
    }
    pages.setPageDotsVisible(true);
    // The way back from a touched hero: turning a page by hand brings the matching row into view.
    pages.onPageChange([this](int page) { heroRows_.scrollToRow(page); });
}

void DemoSaleScene::toggleSelected(Node& icon, const Item& item) {
    // std::erase returns how many entries it removed, so one call both deselects the item and
    // tells whether it had been selected.
    const bool taken = std::erase(selectedItems_, item) > 0;
    if (!taken) selectedItems_.push_back(item);
    icon.setOpacity(taken ? 255 : 120);
    // Added up from the whole list after each touch, so the sum cannot drift away from the
    // selection. An empty list gives 0.
    long long price = 0;
    for (const Item& one : selectedItems_) price += one.row()["price"].toLong();
    ui.setText("selectedLabel", std::to_string(selectedItems_.size()));
    ui.setText("costMaxLabel", abbreviateAboveFiveDigits(price));
}

DemoBroadcastsScene::DemoBroadcastsScene() : BaseScene({.contentLayout = "demo/news"}) {
    // This screen makes its own band for urgent messages, and the order of 2 places it above
    // children with a lower one.
    makeChild<UrgentBroadcastBand>().place({.parentAnchor = Point{0.5f, 0.5f}, .zOrder = 2});
    onTap("luckBtn", [] { broadcast().announceLocally(Broadcast::PlayerSuccess::HeroObtained, Item::hero(107)); });
    onTap("noticeBtn", [] {
        // Sample text in the form the loader takes, so that the messages can be seen without an
        // operator sending any.
        broadcast().loadOperatorMessages(Json::parse(
            R"({"1": [{"content": "今夜子时服务器维护", "rate": 1, "weight": 1, "endTime": 60}], "2": 0})"));
    });
    onTap("urgentBtn", [] {
        urgentBroadcast().load(Json::parse(R"([{"string": "服务器即将关闭，请尽快下线！", "broadNum": 1}])"));
    });
}
