/*
 * Builds three demonstration screens from fixed ids and data tables: item icons in different
 * looks, a sale with pages of equipment, and buttons that trigger broadcasts. In the sale, the
 * list of heads and the pages share the order of the heroes array, so a tap on a head turns to its
 * page and turning a page moves the list. Tapped pieces are collected in chosen_, from which the
 * count and the price are shown; the sell button just shows a message.
 */
#include "start/Showroom.h"

#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "game/Core/Broadcast.h"
#include "game/Core/UrgencyBroadcast.h"
#include "ui/Grid.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {

// The position in this array is also the page number in SaleRoom, so the heads and the pages must
// both follow it.
constexpr int heroes[] = {101, 102, 103, 104, 107, 110, 112, 115};

// Pairs a thing with the look of its icon, so that lay() can take a whole shelf as one list.
struct Shown {
    Thing thing;
    IconLook look;
};

// Gives each thing a cell of a sixth of the shelf's width and places the icon inside it. The cells
// are arranged at the end, when all of them exist.
void lay(Node& shelf, float row, const List<Shown>& all) {
    const Size cell{shelf.size().width / 6, row};
    for (const auto& [thing, look] : all) {
        auto& icon = shelf.make<Node>(cell).make<ItemIcon>(80.f);
        icon.place({.at = Point{cell.width / 2, cell.height}, .anchor = Point{0.5f, 1}});
        icon.show(thing, look);
    }
    lineUp(shelf, {.columns = 6, .cell = cell});
}

// Six pieces of equipment for each hero.
List<Thing> equipment(int page) {
    List<Thing> all;
    for (const Value& row : table("data_item_item").rows())
        if (row["type"].toInt() == int(ITEM_TYPE::zhuangbei)) all.push_back(Thing::item(row["id"].toInt()));
    List<Thing> some;
    // Each page takes the next six pieces and wraps around at the end. With 8 pieces, page 1 gets
    // the indices 6, 7, 0, 1, 2 and 3. The check for an empty list prevents a division by zero.
    for (std::size_t i = 0; i < 6 && !all.empty(); ++i) some.push_back(all[(std::size_t(page) * 6 + i) % all.size()]);
    return some;
}

}  // namespace

IconRoom::IconRoom() : Screen(static_cast<Widget&>(*this)) {
    make<Picture>("scene/wood", size()).setPosition({size().width / 2, size().height / 2});
    load("demo/icons", *this, size());
    List<Shown> qualities;
    // The same item six times, so the icons differ by their stars alone.
    for (int star = 1; star <= 6; ++star)
        qualities.push_back({{.kind = ITEM_TYPE::zhuangbei, .id = 1001, .star = star}, {.name = true}});
    lay(ui["qualities"], 110, qualities);
    // Twelve entries fill two rows of six. They cover short and long counts, notes instead of
    // counts, a hero, and glowing and grey icons.
    lay(ui["marks"], 90,
        {{Thing::item(2), {.count = 1, .one = true}},
         {Thing::item(4011), {.count = 9999}},
         {Thing::item(4088), {.count = 123456789}},
         {Thing::item(101), {.note = "79/80"}},
         {Thing::item(1101), {.count = 3}},
         {Thing::item(1181), {.count = 12}},
         {Thing::item(2101), {.count = 15000}},
         {Thing::item(9003), {}},
         {Thing::hero(104), {.note = "+5"}},
         {{.kind = ITEM_TYPE::chongwu, .id = 10012}, {}},
         {Thing::item(2005), {.glow = true}},
         {Thing::item(2005), {.count = 2, .grey = true}}});
    for (int metal = 1; metal <= 3; ++metal)
        ui.picture(fmt::format("boss{}", metal), bossPicture("icon_hero_guanyu", metal));
    onTap("backBtn", [this] { stage().pop(*this); }, {.sound = sfx::close});
}

SaleRoom::SaleRoom() : BaseScene({.content = "demo/sale", .bottom = "public/sell_bar"}) {
    onTap("returnBtn", [this] { back(); }, {.sound = sfx::close});
    onTap("confirSellBtn",
          [this] { toast(chosen_.empty() ? "一件也没有选" : fmt::format("卖出 {} 件", chosen_.size())); });
    heads_.open(ui["heads"], {.rows =
                                  [] {
                                      List<Thing> all;
                                      for (const int card : heroes) all.push_back(Thing::hero(card));
                                      return all;
                                  },
                              .layout = "demo/head",
                              .bind = [](Ui& row, const Thing& hero) { row.icon("iconSprite", hero, {.name = true}); },
                              .tap =
                                  [this](const Thing& hero) {
                                      // The tapped hero comes from the same array, so it is always
                                      // found. Its distance from the start is the page: hero 104
                                      // gives page 3.
                                      const int* place = std::ranges::find(heroes, hero.id);
                                      ui.get<PageView>("pages").turnTo(int(place - heroes));
                                  },
                              .gap = 4});
    // Comes after the heads are set up, since the handler for turning pages uses them.
    fillPages();
}

void SaleRoom::fillPages() {
    auto& pages = ui.get<PageView>("pages");
    for (int page = 0; page < int(std::size(heroes)); ++page) {
        Node& shelf = pages.addPage(std::make_unique<Node>(pages.size()));
        // Three columns and two rows hold the six pieces from equipment(). A height of 30 stays
        // free on the page.
        const Size cell{shelf.size().width / 3, (shelf.size().height - 30) / 2};
        for (const Thing& thing : equipment(page)) {
            Node& place = shelf.make<Node>(cell);
            auto& icon = place.make<ItemIcon>(120.f);
            icon.place({.from = Point{0.5f, 0.55f}});
            icon.show(thing, {.name = true});
            // The icon can be captured by reference, as it is a child of the tapped place. The
            // thing is copied, because the list from equipment() ends with the loop.
            onTap(place, [this, &icon, thing] { choose(icon, thing); }, {.look = Tap::Look::Grey});
        }
        lineUp(shelf, {.columns = 3, .cell = cell});
    }
    pages.setDots(true);
    // The counterpart of the tap on a head: page numbers and positions in the list are the same.
    pages.onTurn([this](int page) { heads_.show(page); });
}

void SaleRoom::choose(Node& icon, const Thing& thing) {
    // Erasing and testing in one step makes a tap a toggle: if something was erased, the thing had
    // been chosen before.
    const bool taken = std::erase(chosen_, thing) > 0;
    if (!taken) chosen_.push_back(thing);
    // A chosen piece is dimmed, and a second tap restores its full opacity.
    icon.setOpacity(taken ? 255 : 120);
    // The sum is built anew from chosen_ at each tap, so it can't drift from the selection.
    long long price = 0;
    for (const Thing& one : chosen_) price += one.row()["price"].toLong();
    ui.text("selectedLabel", std::to_string(chosen_.size()));
    ui.text("costMaxLabel", countText(price));
}

NewsRoom::NewsRoom() : BaseScene({.content = "demo/news"}) {
    make<UrgencyBand>().place({.from = Point{0.5f, 0.5f}, .z = 2});
    onTap("luckBtn", [] { broadcast().announce(Broadcast::Luck::Hero, Thing::hero(107)); });
    onTap("noticeBtn", [] {
        // The notices come from a literal JSON text, so this button needs no request to a server.
        broadcast().loadNotices(Value::parse(
            R"({"1": [{"content": "今夜子时服务器维护", "rate": 1, "weight": 1, "endTime": 60}], "2": 0})"));
    });
    onTap("urgentBtn", [] {
        // Here the outermost value is an array of messages, unlike the object with numbered keys
        // for the notices.
        urgencyBroadcast().load(Value::parse(R"([{"string": "服务器即将关闭，请尽快下线！", "broadNum": 1}])"));
    });
}
