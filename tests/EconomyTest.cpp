/*
 * Checks the game's economy data against what players are told and charged. One part gathers every
 * item that the tables and a few live requests give out, with the places that give it, and
 * compares this with the wanted items and the places named in texts. Another part converts prices
 * and goods to gold, through `worthOf` or `shopPriceOf`, and compares shops, former prices and
 * draws. The last tests check that advancement materials have the use they describe, and that gold
 * is taken only for a purchase that has an effect. Minimum counts keep a test from passing because
 * its rows were skipped.
 */
#include <gtest/gtest.h>

#include <map>
#include <optional>
#include <set>
#include <span>

#include "data/BagItem.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "standin/Hero.h"
#include "tests/ServerTest.h"

// Compares what the game's texts and tables promise with what the game gives: every wanted item can be obtained, and
// texts name the places where it can.
using Economy = ServerTest;

namespace {

using enum ItemKind;
using Which = std::pair<ItemKind, int>;

// A place by its name in texts, and the columns that name its items. If `kinds` is empty, every item is of the kind
// `all` or has the kind from the table of items.
struct Source {
    // `ids` and `kinds` name columns whose cells may be single values or nested lists. An empty
    // `place` still makes an item obtainable, but no text can refer to it.
    const char *place, *table, *kinds, *ids;
    // Both ends are included. A table with larger ids needs its own `last`, otherwise the rows
    // beyond the default are left out silently.
    int first = 0, last = 100'000;  // first and last row of the table that belong to the place
    ItemKind all = {};
};
constexpr const char *shops = "data_shop_jingjichang_shop_jingjichang", *road = "data_missiondefine_missiondefine";
// One table can serve several places, told apart by row ids: shop rows 1 to 19 belong to one place
// and rows 101 to 117 to another. A place may also appear in several lines, whose items are then
// united.
constexpr Source sources[] = {
    {"招贤馆", "data_jiuguan_jiuguan", "", "cardid", 0, 100'000, Hero},
    {"战场", "data_battle_battle", "", "arr_dropid", 0, 1'000'000},
    {"战场", "data_field_field", "", "arr_reward1"},
    {"战场", "data_field_field", "", "arr_reward2"},
    {"战场", "data_field_field", "", "arr_reward3"},
    {"校武场", shops, "type", "item", 1, 19},
    {"试练塔", shops, "type", "item", 101, 117},
    {"跨服争霸", shops, "type", "item", 201, 204},
    {"功勋商店", shops, "type", "item", 301, 307},
    {"试练塔", "data_lunjian_lunjian", "type", "itemid"},
    {"跨服争霸", "data_kuafu_jiangli_kuafu_jiangli", "type", "itemid"},
    {"天下第一", "data_biwu_shop_biwu_shop", "type", "item"},
    {"精英副本", "data_jingyingfuben_jingyingfuben", "", "arr_icon"},
    {"兵甲迷城", "data_huodongfuben_huodongfuben", "", "dropid", 2, 2},
    {"藏经古阁", "data_huodongfuben_huodongfuben", "", "dropid", 3, 3},
    {"灵脉洞天", "data_huodongfuben_huodongfuben", "", "dropid", 4, 4},
    {"百兽山林", "data_huodongfuben_huodongfuben", "", "dropid", 5, 5},
    {"英魂古冢", "data_huodongfuben_huodongfuben", "", "dropid", 6, 6},
    {"过关斩将", "data_chuangdangdrop_chuangdangdrop", "type", "itemId"},
    {"月签", "data_yueqian_yueqian", "type", "itemid"},
    {"限时商城", "data_xianshishangdian_xianshishangdian", "type", "itemid", 1, 100},
    {"积分商城", "data_xianshishangdian_xianshishangdian", "type", "itemid", 101},
    {"失落的宝藏", "data_daojuku_daojuku", "arr_type", "arr_item", 99, 99},
    {"灵宠降世", "data_daojuku_daojuku", "arr_type", "arr_item", 100, 100},
    {"成长之路", road, "rewardTypes", "rewardIds", 1, 1000},
    {"江湖盛会", road, "rewardTypes", "rewardIds", 1001},
    {"", "data_dengji_dengji", "arr_type", "arr_item"},
    {"", "data_paybacks", "rewardTypes", "rewardIds"},
    {"", "data_weeklytasks", "rewardTypes", "rewardIds"},
    {"", "data_gifts", "rewardTypes", "rewardIds"},
    {"", "data_uses", "rewardTypes", "rewardIds"},
    {"", "data_lots", "type", "item"},
    {"", "data_goldshop", "type", "item"},
    {"", "data_packs", "type", "item"},
    {"", "data_bargains", "type", "item"},
    {"", "data_blackmarket", "type", "item"},
    {"", "data_guildshop", "type", "item"},
    {"", "data_merchant", "type", "item"},
    {"", "data_qiandao_qiandao", "arr_type", "arr_item"},
    {"", "data_qiandao_haohua_haohua", "arr_type", "arr_item"},
    {"", "data_qitianle_kaifulibao", "arr_type", "arr_item"},
    {"", "data_zaixian_zaixian", "arr_type", "arr_item"},
    {"", "data_yueka_yueka", "arr_type", "arr_item"},
    {"", "data_viplevel_viplevel", "arr_type1", "arr_item1"},
    {"", "data_lucky_jiangli_lucky_jiangli", "rewardTypes", "rewardIds"},
    {"", "data_xunluo_xunluo", "rewardTypes", "rewardIds"},
    {"", "data_union_fuli_union_fuli", "rewardTypes", "rewardIds"},
};

// Turns a cell of any nesting into a plain list, in reading order: [[1, 2], 3] gives 1, 2, 3. A
// single value gives a list of one. Null gives nothing, also inside a list, so it does not hold a
// position there.
std::vector<Json> flat(const Json& cell) {
    if (!cell.isList()) return cell.isNull() ? std::vector<Json>() : std::vector{cell};
    std::vector<Json> all;
    for (const Json& part : cell)
        for (const Json& one : flat(part)) all.push_back(one);
    return all;
}

// All items that can be obtained, and where. Includes the contents of boxes and what fragments make.
class Everything {
public:
    // Walks through the sources first, then adds what follows other rules. `add` does the rest for
    // each item, so the order of the sources does not change the result.
    Everything() {
        for (const Source& source : sources)
            for (const Json& row : table(source.table).rows()) {
                if (row["id"].toInt() < source.first || row["id"].toInt() > source.last) continue;
                // Ids and kinds are paired by their position after flattening, so both cells must
                // list their items in the same order.
                const std::vector<Json> ids = flat(row[source.ids]),
                                        kinds = *source.kinds ? flat(row[source.kinds]) : std::vector<Json>();
                for (std::size_t i = 0; i < ids.size(); ++i) {
                    const int id = ids[i].toInt();
                    // A fixed kind goes first, then the table of items if the row gives no kinds,
                    // then the kind at the same position. `at` throws if a row has some kinds but
                    // fewer than ids, which reveals a broken row instead of misreading it.
                    const ItemKind kind = source.all != ItemKind{} ? source.all
                                          : kinds.empty()          ? Item::fromItemTable(id).kind
                                                                   : ItemKind(kinds.at(i).toInt());
                    add({kind, id}, source.place);
                }
            }
        // Here one cell holds the kind and the id as a pair.
        for (const Json& row : table("data_zhenshenfuben_zhenshenfuben").rows())
            add({ItemKind(row["soulId"][0].toInt()), row["soulId"][1].toInt()}, "真身副本");
        // These two ways to obtain things have no table of rewards, so the items themselves
        // decide: a book counts if its `para1` lists something, a spirit in any case.
        for (const Json& row : table("data_item_item").rows()) {
            const BagItem item(row["id"].toInt());
            if (item.kind == Book && row["para1"].listSize() > 0) add({Book, item.id}, "夺宝");
            if (item.kind == Spirit) add({Spirit, item.id}, "聚气");
        }
    }

    // Enters a thing for a place, then by recursion whatever comes out of it, for the same place.
    // A repeated pair of thing and place returns at once, which also ends the recursion if boxes
    // contain each other. Id 0 means that there is no item.
    void add(const Which& thing, const std::string& place) {
        if (thing.second == 0 || !places_[thing].insert(place).second) return;
        // Heroes, pets and manuals have ids from their own tables, so these must not be looked up
        // as bag items.
        if (thing.first == Hero || thing.first == Pet || thing.first == Manual) return;
        const BagItem item(thing.second);
        for (const ItemStack& inside : item.contentsOrChoices()) add({inside.kind, inside.id}, place);
        // Fragments of books do not make their book obtainable here. Books are entered by the
        // constructor instead, under their own condition.
        const Item whole =
            item.kind == InnerBookFragment || item.kind == OuterBookFragment ? Item{} : item.assembledItem();
        // A costume's fragment leads to two costumes, one for each figure, whose ids follow the
        // fragment's `para3`: 500 would give 501 and 502. The loop condition skips all other
        // kinds.
        if (whole.id && whole.kind != Costume) add({whole.kind, whole.id}, place);
        for (int figure = 1; whole.kind == Costume && figure <= 2; ++figure)
            add({Costume, item["para3"].toInt() + figure}, place);
    }
    // Any place will do here, including the unnamed ones.
    bool has(ItemKind kind, int id) const { return places_.contains({kind, id}); }
    bool has(ItemKind kind, int id, const std::string& place) const {
        const auto found = places_.find({kind, id});
        return found != places_.end() && found->second.contains(place);
    }

private:
    // The places of each thing. `add` also uses these sets to tell what it has already followed.
    std::map<Which, std::set<std::string>> places_;
};

// Returns the parts between the marks, at least one: "a、b" gives "a" and "b", and an empty text
// gives one empty part, which callers must expect. `mark` must not be empty, because the search
// advances by its length.
std::vector<std::string> split(const std::string& text, const std::string& mark) {
    std::vector<std::string> parts;
    std::size_t from = 0;
    for (std::size_t at; (at = text.find(mark, from)) != text.npos; from = at + mark.size())
        parts.push_back(text.substr(from, at - from));
    parts.push_back(text.substr(from));
    return parts;
}

}  // namespace

TEST_F(Economy, EveryWantedItemCanBeObtainedWhereTheGameSaysSo) {
    // The tables are read here. What only the running game tells is added below, before anything
    // is checked.
    Everything all;
    std::vector<ItemStack> wanted;
    // The requests below are made in the name of this account, so it has to be registered first.
    askAs("xingzhe", "usr.reg", {{"name", "行者"}, {"rid", 2}});
    const std::vector<Json::Entry> first = {{"id", 110101}, {"type", 1}};
    // Only heroes are entered from this battle, because the texts of heroes name the village as a
    // place. Other winnings are ignored.
    for (const ItemStack& won : itemStacksFrom(askAs("xingzhe", "battle.pve", first)["3"]))
        if (won.kind == Hero) all.add({Hero, won.id}, "青竹村");
    for (int fortnight = 0; fortnight < 12; ++fortnight) {  // The exchange changes its offers every fortnight.
        setMachineDate(1'400'000'000 + fortnight * 14 * 86400);
        // What an offer gives becomes obtainable, and what it takes becomes wanted. An exchange
        // that asks for something unobtainable therefore fails below.
        for (const Json& offer : askAs("xingzhe", "exch.list")["list"]) {
            for (const ItemStack& given : itemStacksFrom(offer["exchExp"]["exchRst"]))
                all.add({given.kind, given.id}, "限时兑换");
            for (const ItemStack& taken : itemStacksFrom(offer["exchExp"]["exchItem"])) wanted.push_back(taken);
        }
    }
    // Up to here only the exchange has added to `wanted`, so an empty list means that no offer was
    // seen in any of the twelve periods.
    EXPECT_FALSE(wanted.empty());

    // Items of other kinds are not wanted for their own sake. They are checked only if something
    // below or an exchange asks for them.
    const std::set kinds = {Equipment, Costume, Book, Gift};
    for (const Json& row : table("data_item_item").rows()) {
        const Item thing = Item::fromItemTable(row["id"].toInt());
        if (kinds.contains(thing.kind)) wanted.push_back({thing});
    }
    // A hero without a text about its origin is not promised to the player and is left out.
    for (const Json& row : table("data_card_card").rows())
        if (!row["dropway"].toString().empty()) wanted.push_back({Item::hero(row["id"].toInt())});
    for (const Json& row : table("data_miji_miji").rows())
        wanted.push_back({{.kind = Manual, .id = row["id"].toInt()}});
    // Pets are wanted only if `fatePerson` lists someone.
    for (const Json& row : table("data_pet_pet").rows())
        if (row["fatePerson"].listSize() > 0) wanted.push_back({{.kind = Pet, .id = row["id"].toInt()}});
    // Makes the column names "costId" and "breakId", so both kinds of expense for manuals are
    // covered.
    for (const char* what : {"cost", "break"})
        for (const Json& row : table("data_mijicost_mijicost").rows())
            for (const Json& id : flat(row[fmt::format("{}Id", what)]))
                wanted.push_back({Item::fromItemTable(id.toInt())});
    // Also whatever pets consume must be obtainable.
    for (const Json& row : table("data_pet_pet").rows())
        for (const char* column : {"item1", "item2", "item3"})
            for (const Json& id : flat(row[column])) wanted.push_back({Item::fromItemTable(id.toInt())});

    // Ids up to this one count as currencies, which need no source in the tables.
    constexpr int lastCurrency = 19;
    for (const ItemStack& one : mergedStacks(wanted))
        EXPECT_TRUE(one.id <= lastCurrency || all.has(one.kind, one.id)) << one.id << ' ' << one.name();

    // The reverse check: each place in a text must really give the hero or manual. An empty column
    // yields one empty part, which passes.
    for (const auto& [kind, name, column] :
         {std::tuple(Hero, "data_card_card", "dropway"), std::tuple(Manual, "data_miji_miji", "dropText")})
        for (const Json& row : table(name).rows())
            for (const std::string& place : split(row[column].toString(), "、"))
                EXPECT_TRUE(place.empty() || all.has(kind, row["id"].toInt(), place))
                    << row["name"] << " cannot be obtained at the place that its text names: " << place;
}

namespace {

// Ids from the table of items. Both ranges include their last id.
constexpr int reforgingStone = 4011, manualInk = 4441, firstMaterial = 201, lastMaterial = 209, firstPresent = 4901,
              lastPresent = 4907;

// Returns the value in gold, as far as the gold shop and the constants below tell it, otherwise 0.
double worthOf(const ItemStack& one) {
    // Worth of a single piece: 1000 silver equal 1 gold, and 20 contribution equal 1 gold.
    constexpr std::pair<int, double> known[] = {{int(Currency::Gold), 1},
                                                {int(Currency::Silver), 0.001},
                                                {int(Currency::SoulJade), 1},
                                                {int(Currency::SpiritJade), 10},
                                                {int(Currency::Contribution), 0.05},
                                                {int(Currency::Prestige), 0.5},
                                                {reforgingStone, 8},
                                                {manualInk, 20}};
    // Indexed by quality. A soul of quality 5 is worth 40, so three of them are worth 120. Zero
    // marks qualities without a known worth.
    constexpr double souls[] = {0, 0, 0, 0, 20, 40, 75}, materials[] = {0, 0, 2, 8, 20};
    const Json sold = table("data_goldshop").firstWhere([&](const Json& row) { return row["item"].toInt() == one.id; });
    // The steps below go from general to special, and a later one overrides an earlier one. The
    // price of the gold shop therefore holds only if no constant or rule applies.
    double each = sold["price"].toDouble();
    // Heroes are numbered separately, so a hero whose id equals that of a currency must not get
    // its worth.
    for (const auto& [id, worth] : known)
        if (one.kind != Hero && one.id == id) each = worth;
    // The limits keep the index inside the array whatever quality the table gives.
    if (one.kind == Soul) each = souls[std::clamp(one.quality(), 0, 6)];
    if (one.id >= firstMaterial && one.id <= lastMaterial) each = materials[std::clamp(one.quality(), 0, 4)];
    if (one.id >= firstPresent && one.id <= lastPresent)
        each = one.row()["price"].toDouble();  // A present is worth the favour that it wins.
    return each * double(one.count);
}

// The columns for kind, id and number that the shops, bargains and draws have in common.
constexpr ItemStackColumns goods = {"type", "item", "num"};

}  // namespace

// Converts both sides of each sale to gold and expects them to be equal.
TEST_F(Economy, ShopPricesMatchTheValueOfTheirItems) {
    // One line for each shop: its table, the column with the price, and the currency. Bargains are
    // compared by `was`, the price before the reduction.
    const struct {
        const char *table, *price = "price";
        Currency money = Currency::Gold;  // If there is none, the row names the currency.
    } shopTables[] = {{"data_guildshop", "price", Currency::Contribution},
                      {shops, "price", Currency::Prestige},  // The points of all contests have the same value.
                      {"data_blackmarket"},
                      {"data_bargains", "was"},
                      {"data_packs"},
                      {"data_merchant", "price", {}}};
    int checked = 0;
    for (const auto& [name, price, money] : shopTables)
        for (const Json& row : table(name).rows()) {
            const ItemStack ware = itemStacksInRow(row, goods)[0];
            const int paidIn = money == Currency{} ? row["money"].toInt() : int(money);
            // Treats the price as a stack of the currency, so that `worthOf` converts it like any
            // ware: 400 contribution become 20 gold. The kind `Prop` keeps the rules for heroes
            // and souls away from it.
            const ItemStack paid{{.kind = Prop, .id = paidIn}, row[price].toLong()};
            // Zero means that the worth is unknown, not that the ware is worthless, so there is
            // nothing to compare.
            if (worthOf(ware) == 0) continue;
            // The tolerance applies to the whole stack, not to one piece. It only absorbs
            // rounding.
            EXPECT_NEAR(worthOf(paid), worthOf(ware), 0.01) << name << ' ' << row["id"] << ": " << ware.name();
            ++checked;
        }
    // Guards against a change to the tables or to `worthOf` that would leave most rows without a
    // known worth and the test without content.
    EXPECT_GT(checked, 45);
}

namespace {

constexpr const char* inStock[] = {"data_packs",
                                   "data_merchant"};  // The gold shop, whose prices rise, is searched in any case.
// Includes the bargains, for prices that must not be higher than even a reduced offer.
constexpr const char* anywhere[] = {"data_packs", "data_merchant", "data_bargains"};

// Only the merchant also sells for other currencies.
bool isForGold(std::string_view shop, const Json& row) {
    return shop != "data_merchant" || row["money"].toInt() == int(Currency::Gold);
}

// Returns the lowest price in gold for this many, or nothing if no shop sells them. A box costs as much as its most
// expensive content.
std::optional<double> shopPriceOf(const ItemStack& ware, std::span<const char* const> where = inStock) {
    // Stays empty until a shop sells the ware, so that "not sold" differs from a price of 0.
    std::optional<double> least;
    const auto offer = [&](double price) { least = std::min(least.value_or(price), price); };
    // Prices here rise with each purchase, so the total for the next `count` purchases is taken
    // instead of a multiple of the first price.
    for (const Json& row : table("data_goldshop").rows())
        if (row["item"].toInt() == ware.id)
            offer(double(Price{.basePrice = row["price"].toLong(),
                               .increasePerPurchase = row["rise"].toLong(),
                               .maxIncreases = row["rises"].toInt()}
                             .totalForNext(int(ware.count))));
    // Packs are broken down to the price of one piece, even if the number does not fill whole
    // packs: 10 pieces for 50 gold make 3 pieces cost 15.
    for (const char* shop : where)
        for (const Json& row : table(shop).rows())
            if (row["item"].toInt() == ware.id && isForGold(shop, row))
                offer(row["price"].toDouble() / row["num"].toDouble() * double(ware.count));
    // A direct price takes precedence over the contents. Only props are opened as boxes.
    if (least || ware.kind != Prop) return least;
    // Two boxes with 3 pieces each are priced as 6 pieces. The recursion handles boxes inside
    // boxes.
    for (ItemStack inside : BagItem(ware.id).contentsOrChoices()) {
        inside.count *= ware.count;
        const std::optional<double> price = shopPriceOf(inside, where);
        // One content without a price leaves the whole box without one, because the maximum would
        // then be unknown.
        if (!price) return {};
        least = std::max(least.value_or(0), *price);
    }
    return least;
}

}  // namespace

TEST_F(Economy, FormerPricesAreNoHigherThanShopPrices) {
    int checked = 0;
    // Skips wares that no shop sells, and counts only real comparisons.
    const auto check = [&](const char* offer, const Json& row, const ItemStack& ware, double price,
                           std::span<const char* const> where = inStock) {
        const std::optional<double> least = shopPriceOf(ware, where);
        if (!least) return;
        EXPECT_LE(price, *least) << offer << ' ' << row["id"] << ": " << ware.name() << " x " << ware.count;
        ++checked;
    };
    // The normal price must hold against the regular shops, the reduced one also against the
    // bargains. Rows without `shop_id` sell nothing.
    for (const Json& row : table("data_kaifurenwu_kaifurenwu").rows()) {
        if (!row.has("shop_id")) continue;
        const ItemStack ware = itemStacksInRow(row, {"shop_type", "shop_id", "shop_num"})[0];
        check("carnival", row, ware, row["shop_price"].toDouble());
        check("half price", row, ware, row["shop_sale"].toDouble(), anywhere);
    }
    for (const Json& row : table("data_bargains").rows())
        check("group buying", row, itemStacksInRow(row, goods)[0], row["was"].toDouble());
    // The table holds the reduced price, and `discount` counts tenths of the former one: 40 gold
    // at discount 8 were 50 gold before.
    for (const Json& row : table("data_xianshishangdian_xianshishangdian").rows())
        if (row["id"].toInt() <= 100)  // The other rows are sold for points.
            check("timed shop", row, itemStacksInRow(row, {"type", "itemid", "num"})[0],
                  row["price"].toDouble() * 10 / row["discount"].toDouble());
    EXPECT_GE(checked, 20);
}

// Compares the average worth of one draw with its cost, which comes from the server's replies
// rather than from a table.
TEST_F(Economy, DrawsReturnTheirCostOnAverage) {
    const Json pools = ask("activity.luckInfo")["rtnObj"]["cost"];
    // `lots` names the groups of rows that are drawn from together. The two luck draws share their
    // general lots and differ in the second group.
    const struct {
        std::vector<std::string> lots;
        Json costs;
    } draws[] = {
        {{"wheel"}, ask("activity.rouletteEnter")["activeData"]["price"]},
        {{"lake"}, ask("activity.fishing")["rtnObj"]["drawConsumeGoldNum"]["1"]},
        {{"luck", "luckOfHeroes"}, pools[0]},
        {{"luck", "luckOfPets"}, pools[0]},
        {{"greatLuck", "greatLuckOfHeroes"}, pools[1]},
        {{"greatLuck", "greatLuckOfPets"}, pools[1]},
    };
    for (const auto& [lots, costs] : draws) {
        double sum = 0, weights = 0;
        // Average weighted by chance: worth 10 with weight 3 and worth 50 with weight 1 give 80 /
        // 4 = 20. Lots without a known worth add nothing to the sum but still count in the
        // weights, so they lower the average.
        for (const Json& row : table("data_lots").rows())
            if (std::ranges::count(lots, row["draw"].toString())) {
                sum += worthOf(itemStacksInRow(row, goods)[0]) * row["weight"].toDouble();
                weights += row["weight"].toDouble();
            }
        // The ratio may lie between 0.85 and 1.15.
        EXPECT_NEAR(sum / weights / costs.toDouble(), 1, 0.15) << lots[0];
    }
}

// A material must be usable for what its description says.
TEST_F(Economy, EveryAdvancementMaterialIsNeededByTheKindItNames) {
    // Collects the ids that advancement really asks for, separately for the main figure, the other
    // heroes and the pets.
    std::set<int> heroes, figure, pets;
    // Goes through every rank, with hero 1 standing for the main figure and hero 107 for all
    // others.
    for (int cls = 1; cls <= int(table("data_jinjie_jinjie").rows().listSize()); ++cls)
        for (const auto& [resId, asked] : {std::pair{1, &figure}, {107, &heroes}})
            for (const Json& one : rankMaterials(Json::object({{"resId", resId}}), cls))
                asked->insert(one["id"].toInt());
    for (const Json& row : table("data_pet_pet").rows())
        for (const char* column : {"item1", "item2", "item3"})
            for (const Json& id : flat(row[column])) pets.insert(id.toInt());
    int checked = 0;
    for (const Json& row : table("data_item_item").rows()) {
        const std::string use = row["describe"].toString();
        // Other items, and materials whose text does not speak of advancement, make no promise to
        // check here.
        if (ItemKind(row["type"].toInt()) != Material || use.find("进阶所需") == use.npos) continue;
        // The first matching word decides. A text that names neither the main figure nor pets is
        // taken to mean heroes.
        const std::set<int>& asked = use.find("主角") != use.npos   ? figure
                                     : use.find("灵宠") != use.npos ? pets
                                                                    : heroes;
        EXPECT_TRUE(asked.contains(row["id"].toInt())) << row["name"] << ": " << use;
        ++checked;
    }
    EXPECT_GE(checked, 11);
}

// A purchase without any use must not take gold.
TEST_F(Economy, UselessPurchasesCostNothing) {
    setMachineDate(1'400'846'720);  // The maze is open then.
    // Brings all heroes of the account to one level, which decides below whether the purchase in
    // the battle activity is usable.
    const auto heroesAt = [](Account& account, int level) {
        for (const Json& hero : account.itemsIn(BagKind::Hero))
            account.changeItem(BagKind::Hero, hero["_id"], {{"level", level}});
    };
    // `begin` puts the account into a state in which the purchase has an effect or has none. Where
    // there is a limit, the two states lie directly on either side of it, such as 2 and 3 escorts.
    const struct {
        const char* request;
        std::vector<Json::Entry> values;
        std::function<void(Account& account, bool usable)> begin;
    } cases[] = {
        {"detainDart.refreshDart",
         {{"tag", 2}},
         [](Account& me, bool usable) { me.todaysValue("escorts") = usable ? 2 : 3; }},
        {"activity.mazeRefresh",
         {{"type", 1}},
         [](Account& me, bool usable) {
             // The hidden and free values are the same in both states, so that only the number of
             // digs makes the difference.
             me.todaysValue("mazeHidden") = me.todaysValue("mazeFree") = 1;
             me.todaysValue("mazeDigs") = usable ? 23 : 24;
         }},
        {"actbattle.actBuy", {{"aid", 7}}, [=](Account& me, bool usable) { heroesAt(me, usable ? 60 : 10); }},
        {"battle.cdClear",
         {{"id", 110101}, {"t", 2}},
         [](Account& me, bool usable) {
             // There must be a rest to cut short in both states. Without strength, ending it would
             // not help the player.
             me["restsUntil"] = nowSeconds() + 60;
             me["physVal"] = usable ? 100 : 0;
         }},
    };
    ask("detainDart.choiceDart");  // This request shows today's carts.
    const auto gold = [&] { return player["gold"].toLong(); };
    for (const auto& one : cases)
        for (const bool usable : {false, true}) {
            // Sets the state anew before each request, because the one before may have changed it.
            one.begin(player, usable);
            const long long before = gold();
            const Json reply = ask(one.request, one.values);
            // Checks both directions: a useless purchase leaves the gold alone, and a useful one
            // takes some. The second shows that the request was not refused for another reason.
            EXPECT_EQ(gold() < before, usable) << one.request << " " << reply;
        }
}
