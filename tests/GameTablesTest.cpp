/*
 * Compares the data tables with one another and with the sources and layouts that use them. The
 * first tests follow ids, rewards and items from table to table, often driven by lists of cases,
 * with valuesOf flattening cells that hold nested lists. Others fix certain values, add up
 * experience or play through the steps of skills. The last ones search the text that sources()
 * returns for text keys, button names, tables and columns. Failures mostly name the table and row
 * and let the loop go on, so one run shows many mistakes.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <set>
#include <sstream>

#include "data/BagItem.h"
#include "data/Destination.h"
#include "data/FighterDefinition.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "tests/OwnFiles.h"

// Checks the tables and texts of the program together: whatever they refer to must exist.
class GameTables : public OwnFiles {};

namespace {

// Collects all values of a cell, including those in nested lists.
void gather(const Json& cell, std::vector<Json>& all) {
    // A value that is not a list ends the recursion; returning the result of push_back is allowed
    // because both functions return void.
    if (!cell.isList()) return all.push_back(cell);
    for (const Json& part : cell) gather(part, all);
}

// A single value and a list are treated alike: 5 gives one value, and [[1, 2], 3] gives 1, 2 and
// 3. A null cell gives none, where gather alone would add the null itself.
std::vector<Json> valuesOf(const Json& cell) {
    std::vector<Json> all;
    if (!cell.isNull()) gather(cell, all);
    return all;
}

// Splits at white space, so a case can name several columns in one text: "skill angerSkill" gives
// two words.
std::vector<std::string> words(std::string_view text) {
    // With parentheses instead of the braces this line would declare a function.
    std::istringstream in{std::string(text)};
    return {std::istream_iterator<std::string>(in), {}};
}

}  // namespace

TEST_F(GameTables, HeroesHaveNoTwoFatesWithTheSameName) {
    // The names are compared and not the ids, so two different fates with equal names are found as
    // well. The set is made anew for every card, since different cards may share a name.
    for (const Json& card : table("data_card_card").rows()) {
        std::set<std::string> names;
        for (const Json& fate : valuesOf(card["fate1"])) {
            const std::string name = table("data_jiban_jiban").find(fate)["name"].toString();
            EXPECT_TRUE(names.insert(name).second) << card["name"].toString() << ": " << name;
        }
    }
}

TEST_F(GameTables, IdsInTablesReferToExistingRows) {
    constexpr auto items = "data_item_item", cards = "data_card_card", skills = "data_battleskill_battleskill",
                   natures = "data_item_nature", dramas = "data_drama_drama", battles = "data_battle_battle",
                   tasks = "data_kaifurenwu_kaifurenwu", talents = "data_shentong_shentong";
    // The columns are separated by spaces. The named table is searched by its id column unless
    // another follows a colon, as in "data_mijicost_mijicost:attarr".
    const struct {
        const char *table, *columns, *named;  // 0 and -1 mean that nothing is referred to.
    } cases[] = {
        {cards, "skill angerSkill groupSkill", skills},
        {cards, "talent", talents},
        {cards, "fate1", "data_jiban_jiban"},
        {cards, "groupNeed", cards},
        {items, "arr_nature arr_xilian", natures},
        {items, "expend", items},
        {items, "Suit", "data_taozhuang_taozhuang"},
        {items, "skill angerSkill", skills},
        {items, "talent", talents},
        {items, "output", battles},
        {battles, "field", "data_field_field"},
        {battles, "arr_card", cards},
        {battles, "arr_dropid", items},
        {battles, "coin1", "data_item_money"},
        {battles, "arr_bef_arise", dramas},
        {"data_drama_battle_battle", "arr_bef_arise", dramas},
        {"data_drama_scene_drama_scene", "arr_drama", dramas},
        {"data_field_field", "world", "data_world_world"},
        {"data_field_field", "arr_battle", battles},
        {"data_field_field", "arr_reward1 arr_reward2 arr_reward3", items},
        {"data_field_field", "arr_drama arr_npc_drama", dramas},
        {"data_world_world", "arr_field", "data_field_field"},
        {"data_world_world", "preworld", "data_world_world"},
        {skills, "shake shake2", "data_shake_shake"},
        {"data_effect_effect", "shake", "data_shake_shake"},
        {"data_buff_buff", "arr_props", natures},
        {"data_jiban_jiban", "nature1 nature2 nature3", natures},
        {"data_jiban_jiban", "cond2", cards},
        {"data_shentong_shentong", "arr_talent", "data_talent_talent"},
        {"data_talent_talent", "shentong", talents},
        {"data_taozhuang_taozhuang", "member", items},
        {"data_taozhuang_taozhuang", "nature1 nature2 nature3", natures},
        {"data_refine_refine", "id", items},
        {"data_refine_refine", "arr_card", cards},
        {"data_refine_refine", "arr_jiban", "data_jiban_jiban"},
        {"data_refine_refine", "arr_nature1 arr_nature2", natures},
        {"data_equipmaster_equipmaster", "arr_que_nature arr_str_nature arr_ref_nature", natures},
        {"data_helper_helper", "unlockproperty", natures},
        {"data_jingmai_jingmai", "nature", natures},
        {"data_miji_miji", "costId", "data_mijicost_mijicost:attarr"},
        {"data_mijiatt_mijiatt", "attarr", "data_miji_miji"},
        {"data_mijiatt_mijiatt", "type", natures},
        {"data_pet_pet", "skills", "data_petskill_petskill"},
        {"data_pet_pet", "item1 item2 item3", items},
        {"data_pet_pet", "card", "data_pet_pet"},
        {"data_pet_pet", "fatePerson", cards},
        {"data_pet_pet", "fateType", natures},
        {"data_petskill_petskill", "type", natures},
        {"data_jingyingfuben_jingyingfuben", "arr_icon", items},
        {"data_jingyingfuben_jingyingfuben", "prebattle", battles},
        {"data_jingyingfuben_jingyingfuben", "preid", "data_jingyingfuben_jingyingfuben"},
        {"data_zhenshenfuben_zhenshenfuben", "cardId", cards},
        {"data_huodongfuben_huodongfuben", "dropid", items},
        {"data_union_fuben_union_fuben", "card", cards},
        {"data_union_fuben_union_fuben", "prefield", "data_union_fuben_union_fuben"},
        {"data_npc_npc", "npc1 npc2 npc3 npc4 npc5 npc6", cards},
        {"data_jiuguan_jiuguan", "cardid", cards},
        {"data_kaifushuoming_sheet1", "card_id", cards},
        {"data_collect_collect", "soul", items},
        {"data_chuangdang_chuangdang", "role1 role2", cards},
        {"data_chuangdang_chuangdang", "randomDrop roleDrop1 roleDrop2", "data_chuangdangdrop_chuangdangdrop:group"},
        {"data_chuangdangdrop_chuangdangdrop", "textGroup", "data_chuangdangtext_chuangdangtext"},
        {"data_kaifukuanghuan_kaifukuanghuan", "act_id1 act_id2 act_id3 act_id4", tasks},
        {"data_hefukuanghuan_hefukuanghuan", "act_id1 act_id2 act_id4", tasks},
        {"data_cjkuanghuan_cjkuanghuan", "act_id1 act_id4", tasks},
        {"data_xunluo_xunluo", "expendItem", items},
    };
    for (const auto& c : cases) {
        // Without a colon find gives npos, and substr then returns the whole text.
        const std::string named = c.named, target = named.substr(0, named.find(':'));
        // For "data_chuangdangdrop_chuangdangdrop:group" the target is the part before the colon
        // and the key is "group"; without a colon the key is "id".
        const std::string key = target == named ? "id" : named.substr(target.size() + 1);
        // The two values that refer to nothing are put in first, so they need no exception in the
        // check itself.
        std::set<long long> known{0, -1};
        for (const Json& row : table(target).rows()) known.insert(row[key].toLong());
        // The set begins with two entries, so a larger size shows that the target has at least one
        // real key. An empty target would otherwise make a misspelt case hard to tell from broken
        // data.
        EXPECT_GT(known.size(), 2u) << named;
        // Empty cells pass because valuesOf returns nothing for them. The fallback -2 differs from
        // both permitted empty values, so a cell that yields it is reported unless a row has that
        // key.
        for (const std::string& column : words(c.columns))
            for (const Json& row : table(c.table).rows())
                for (const Json& id : valuesOf(row[column]))
                    EXPECT_TRUE(known.contains(id.toLong(-2)))
                        << c.table << ' ' << row["id"] << ": " << column << " refers to the missing row " << id;
    }
}

TEST_F(GameTables, RewardsInTablesAreExistingItems) {
    // The columns are given in the order kind, id and count. These four sets cover the tables that
    // share the same names; the rest are written out in their cases.
    constexpr ItemStackColumns ids{"rewardTypes", "rewardIds", "rewardNums"}, lists{"arr_type", "arr_item", "arr_num"},
        plain{"type", "itemid", "num"}, goods{"type", "item", "num"};
    // A table appears twice if it holds two sets of rewards or costs. Cases with two columns leave
    // countColumn null.
    const struct {
        const char* table;
        ItemStackColumns columns;
    } cases[] = {
        {"data_biwu_jiangli_biwu_jiangli", ids},
        {"data_jifenjiangli_jifenjiangli", ids},
        {"data_lucky_jiangli_lucky_jiangli", ids},
        {"data_missiondefine_missiondefine", ids},
        {"data_union_fuben_union_fuben", ids},
        {"data_union_fuben_union_fuben", {"dropTypes", "dropIds"}},
        {"data_xunluo_xunluo", ids},
        {"data_paybacks", ids},
        {"data_gifts", ids},
        {"data_uses", ids},
        {"data_exchanges", ids},
        {"data_exchanges", {"takeTypes", "takeIds", "takeNums"}},
        {"data_yabiao_jiangli_yabiao_jiangli", {"rewardTypes", "rewardIds"}},
        {"data_daojuku_daojuku", lists},
        {"data_dengji_dengji", lists},
        {"data_qiandao_haohua_haohua", lists},
        {"data_qiandao_qiandao", lists},
        {"data_qitianle_kaifulibao", lists},
        {"data_yueka_yueka", lists},
        {"data_zaixian_zaixian", lists},
        {"data_viplevel_viplevel", {"arr_type1", "arr_item1", "arr_num1"}},
        {"data_viplevel_viplevel", {"arr_type2", "arr_item2", "arr_num2"}},
        {"data_boss_boss", plain},
        {"data_boss_qinglong_boss_qinglong", {"type", "itemid"}},
        {"data_gvg_battlejiangli_gvg_battlejiangli", plain},
        {"data_kuafu_jiangli_kuafu_jiangli", plain},
        {"data_lunjian_lunjian", plain},
        {"data_touzi_touzi", plain},
        {"data_union_fubenjiangli_union_fubenjiangli", plain},
        {"data_yueqian_yueqian", plain},
        {"data_xianshishangdian_xianshishangdian", plain},
        {"data_biwu_shop_biwu_shop", goods},
        {"data_shop_jingjichang_shop_jingjichang", goods},
        {"data_kuafu_configelse_kuafu_configelse", goods},
        {"data_lots", goods},
        {"data_goldshop", goods},
        {"data_packs", goods},
        {"data_bargains", goods},
        {"data_blackmarket", goods},
        {"data_guildshop", goods},
        {"data_merchant", goods},
        {"data_chuangdangdrop_chuangdangdrop", {"type", "itemId", "num"}},
        {"data_kaifurenwu_kaifurenwu", {"shop_type", "shop_id", "shop_num"}},
        {"data_mijicost_mijicost", {"breakType", "breakId", "breakNum"}},
        {"data_mijicost_mijicost", {"costType", "costId", "costNum"}},
    };
    for (const auto& [name, columns] : cases) {
        // Counted for each case, so columns in which no reward is ever found fail instead of
        // passing silently.
        std::size_t found = 0;
        for (const Json& row : table(name).rows()) {
            const std::string where = fmt::format("{} {}", name, row["id"].toInt());
            // Kinds, ids and counts are parallel lists, where the third kind belongs to the third
            // id. Lists of different lengths would leave an entry without its partner.
            const std::size_t size = row[columns.idColumn].listSize();
            EXPECT_EQ(row[columns.kindColumn].listSize(), size) << where;
            // Without a count column the size is compared with itself, which always succeeds.
            EXPECT_EQ(columns.countColumn ? row[columns.countColumn].listSize() : size, size) << where;
            for (const ItemStack& reward : itemStacksInRow(row, columns)) {
                // The row is looked up by kind and id together, so a valid id under a wrong kind
                // can be found here too.
                EXPECT_FALSE(reward.row().isNull()) << where << ": " << int(reward.kind) << ' ' << reward.id;
                EXPECT_GT(reward.count, 0) << where;
                // Only props and materials are compared with the kind that the item table gives;
                // for other kinds the check below passes.
                const bool common = reward.kind == ItemKind::Prop || reward.kind == ItemKind::Material;
                EXPECT_TRUE(!common || reward.kind == Item::fromItemTable(reward.id).kind)
                    << where << ": the kind differs from that of " << reward.name()
                    << ", so added rewards would list it twice";
                ++found;
            }
        }
        EXPECT_GT(found, 0u) << name;
    }
}

TEST_F(GameTables, EveryItemHasANameAndPicturesAndMatchesItsFragments) {
    using enum ItemKind;
    // Gathers items from five tables, so the checks on names and pictures need to be written only
    // once.
    std::vector<Item> things;
    // Rows of this table have various kinds, so the kind is derived from the row. For the other
    // tables the table itself settles it.
    for (const Json& row : table("data_item_item").rows()) things.push_back(Item::fromItemTable(row["id"].toInt()));
    for (const Json& row : table("data_card_card").rows()) things.push_back(Item::hero(row["id"].toInt()));
    for (const Json& row : table("data_pet_pet").rows()) things.push_back({.kind = Pet, .id = row["id"].toInt()});
    for (const Json& row : table("data_miji_miji").rows()) things.push_back({.kind = Manual, .id = row["id"].toInt()});
    for (const Json& row : table("data_petskill_petskill").rows())
        things.push_back({.kind = PetSkill, .id = row["id"].toInt()});
    // Guards against tables that load empty or nearly so, with which the loops below would check
    // next to nothing.
    EXPECT_GT(things.size(), 900u);

    for (const Item& thing : things) {
        for (const std::string& text : {thing.name(), thing.description(), thing.iconName(), thing.largePictureName()})
            EXPECT_FALSE(text.empty()) << int(thing.kind) << ' ' << thing.id;
        // Checks both directions at once: heroes and costumes must have a half-length picture, and
        // items of any other kind must have none.
        EXPECT_EQ(thing.halfLengthPictureName().empty(), thing.kind != Hero && thing.kind != Costume) << thing.id;
    }
    for (const Json& row : table("data_item_item").rows()) {
        const BagItem item(row["id"].toInt());
        // Whatever a package contains or offers for choice must have a row of its own.
        for (const ItemStack& inside : item.contentsOrChoices()) EXPECT_FALSE(inside.row().isNull()) << item.id;
        // An id of 0 means that nothing is assembled from this item, and the checks are skipped.
        if (const Item whole = item.assembledItem(); whole.id) {
            EXPECT_FALSE(whole.row().isNull()) << item.id;
            // A book need not have a number of fragments per assembly, since its parts are listed
            // one by one in para1; the check for those follows below.
            const bool book = whole.kind == Book;
            EXPECT_TRUE(book || item.fragmentsPerAssembly() > 0) << item.id;
            EXPECT_EQ(whole.quality(), item.quality()) << item.id;
        }
        // The way back: each part that a book lists must lead to this same book. For items of
        // other kinds the empty Json lets the loop run zero times.
        for (const Json& part : item.kind == Book ? row["para1"] : Json())
            EXPECT_EQ(BagItem(part.toInt()).assembledItem().id, item.id) << part;
    }
}

// Starts from the stages and looks for each one in the output of what it drops. The opposite case,
// an item naming a stage that does not drop it, is not examined here.
TEST_F(GameTables, FragmentsListTheStagesThatDropThem) {
    for (const Json& stage : table("data_battle_battle").rows())
        for (const Json& id : stage["arr_dropid"]) {
            const BagItem item(id.toInt());
            // The other kinds that a stage drops need not list it.
            if (item.kind != ItemKind::EquipmentFragment && item.kind != ItemKind::Soul) continue;
            const Json told = item["output"];
            // Compares numbers and not Json values, so the way an id is written in the two tables
            // makes no difference.
            const auto isThis = [&](const Json& one) { return one.toInt() == stage["id"].toInt(); };
            EXPECT_TRUE(std::any_of(told.begin(), told.end(), isThis)) << stage["id"] << ' ' << id;
        }
}

TEST_F(GameTables, MaterialsNameTheWorldsThatDropThem) {
    for (const Json& stage : table("data_battle_battle").rows())
        for (const Json& id : stage["arr_dropid"]) {
            const BagItem item(id.toInt());
            if (item.kind != ItemKind::Material) continue;
            // The stage names its field, and the field names its world, so two lookups lead to the
            // name that players read.
            const Json world = table("data_field_field").find(stage["field"])["world"];
            const std::string name = table("data_world_world").find(world)["name"].toString();
            const std::string told = item.description();
            // The description must name the world or use 各州, the general word for the provinces,
            // which covers a material dropped in several worlds.
            EXPECT_TRUE(told.find(name) != told.npos || told.find("各州") != told.npos) << item.id << ' ' << name;
        }
}

TEST_F(GameTables, FatesAndCollectionsReferToItemsOfTheirKind) {
    using enum ItemKind;
    for (const Json& fate : table("data_jiban_jiban").rows())
        for (const Json& id : fate["cond1"]) {
            // The type decides which table the ids belong to: 1 means heroes, looked up among the
            // cards, while any other type is looked up among the items.
            const int type = fate["type"].toInt();
            const Item partner = type == 1 ? Item::hero(id.toInt()) : Item::fromItemTable(id.toInt());
            EXPECT_FALSE(partner.row().isNull()) << fate["id"];
            // Type 2 must give equipment, and every type except 1 and 2 must give a book. Reading
            // an id from the wrong table may still find some row, so the kind is checked besides
            // the row.
            EXPECT_EQ(partner.kind, type == 1 ? Hero : type == 2 ? Equipment : Book) << fate["id"];
        }
    for (const Json& row : table("data_tujian_tujian").rows())
        for (const Json& id : row["arr_id"]) {
            // Tabs 1, 4 and 5 have tables of their own, for which the tab settles the kind. For
            // any other tab the item table tells it.
            const int tab = row["mainTab"].toInt();
            const ItemKind kind = tab == 1   ? Hero
                                  : tab == 4 ? Manual
                                  : tab == 5 ? Pet
                                             : Item::fromItemTable(id.toInt()).kind;
            EXPECT_FALSE(Item({.kind = kind, .id = id.toInt()}).row().isNull()) << row["name"];
            // Compares two conditions: tab 3 may hold only books, and books may stand on no other
            // tab.
            EXPECT_EQ(kind == Book, tab == 3) << row["name"];
        }
}

// Real servers use these values. Others would show wrong progress bars and sums.
TEST_F(GameTables, ValuesThatRealServersUseAreUnchanged) {
    // The values are a JSON object from row id to expected cell. Rows that are not listed are not
    // compared, so a case can pick out single rows such as the first and the last.
    const struct {
        const char *table, *column, *values;  // the expected values by the row's id
    } cases[] = {
        {"data_level_level", "exp",
         R"({"1": 10, "2": 20, "3": 30, "4": 40, "5": 100, "6": 120, "7": 140, "8": 168, "9": 315, "10": 350,
             "11": 462, "12": 504, "15": 945, "20": 2520, "30": 7980, "40": 21840, "50": 52150, "60": 96600,
             "70": 166600, "80": 386400, "90": 727650, "100": 1332100, "120": 4439400, "139": 13890548,
             "140": 14746060, "141": 15601572, "150": 23301180})"},
        {"data_mingjiang_mingjiang", "arr_exp",
         R"({"1": [100, 120, 120], "2": [200, 240, 240], "3": [300, 360, 360], "6": [650, 780, 780],
             "10": [1850, 2220, 2220], "11": [2300, 2760, 2760], "21": [9450, 11340, 11340],
             "31": [21700, 26040, 26040], "41": [39100, 46920, 46920], "51": [61550, 73860, 73860]})"},
        {"data_open_open", "system", R"({"1": 22, "2": 1, "3": 17, "4": 2, "5": 16, "6": 3})"},
        {"data_open_open", "level", R"({"1": [5], "2": [5], "3": [10], "4": [8], "5": [14], "6": [15]})"},
        {"data_tuto_lvl_tuto_lvl", "actLv",
         R"({"1": 3, "2": 4, "3": 5, "4": 6, "5": 8, "6": 9, "7": 10, "8": 12, "9": 14, "10": 15, "11": 16, "12": 22,
             "13": 25, "14": 38})"},
        {"data_tuto_lvl_tuto_lvl", "trigger",
         R"({"1": 120, "2": 261, "3": 310, "4": 511, "5": 660, "6": 790, "7": 870, "8": 1030, "9": 1040, "10": 1070,
             "11": 1110, "12": 1130, "13": 1160, "14": 1190})"},
        {"data_shengji_shengji", "num",
         R"({"1": 2, "3": 2, "4": 3, "10": 3, "11": 4, "16": 4, "17": 5, "21": 5, "22": 6, "99": 6})"},
        {"data_world_world", "level", R"({"11": 1, "12": 20, "13": 35, "14": 50, "15": 70, "16": 85})"},
        {"data_zhenshenfuben_zhenshenfuben", "battle_point", R"({"101": 584000, "105": 736000})"},
        {"data_lunjian_lunjian", "silver", R"({"1": 4875, "15": 19500})"},
        {"data_lunjian_lunjian", "add", R"({"1": 160, "15": 600})"},
        {"data_gvg_battlejiangli_gvg_battlejiangli", "num", R"({"1": [300], "2": [600], "15": [150]})"},
        {"data_kuafuzhanconfig_kuafuzhanconfig", "starttime",
         R"({"1": "1_00:00:00", "2": "5_22:00:00", "3": "7_12:00:00", "4": "7_17:00:00", "5": "7_19:00:00",
             "6": "7_19:10:00", "7": "7_19:30:00", "8": "7_19:40:00", "9": "7_20:00:00", "10": "7_20:10:00",
             "11": "22:00:00", "12": "23:00:00"})"},
        {"data_kuafu_configelse_kuafu_configelse", "value",
         R"({"1": 5, "2": 1000, "3": 0, "4": 5, "5": 100, "6": 10, "7": 10, "8": 20, "18": 50})"},
        {"data_kuafu_configelse_kuafu_configelse", "num", R"({"9": 100000, "10": 200000, "11": 1, "13": 10})"},
        {"data_config_yabiao_config_yabiao", "value",
         R"({"8": 30, "9": 20, "10": [12, 0, 13, 0], "11": [19, 0, 20, 0], "12": 3, "13": 3, "14": 2, "15": 25, "16": 30,
             "17": 20, "18": 10, "19": 50, "20": 2, "21": 150})"},
        {"data_config_union_config_union", "create_guild_need_gold", R"({"1": 88888})"},
        {"data_config_union_config_union", "changeUnionName", R"({"1": 300})"},
        {"data_union_gongfang_union_gongfang", "lock", R"({"1": "1级开启生产侠魂", "2": "2级开启生产银币"})"},
        {"data_lingjiang_lingjiang", "name", R"({"1": "竞技场", "2": "系统补偿", "3": "vip升级奖励"})"},
    };
    // Cells are compared as JSON text, so their form counts too: where [5] is expected, a plain 5
    // fails.
    for (const auto& c : cases)
        for (const auto& [id, value] : Json::parse(c.values).entries())
            EXPECT_EQ(table(c.table).find(id)[c.column].toJson(), value.toJson())
                << c.table << ' ' << id << ": " << c.column;
    // The sizes are fixed as well, because a row added to either table would escape the comparison
    // above.
    EXPECT_EQ(table("data_level_level").size(), 150);
    EXPECT_EQ(table("data_tuto_lvl_tuto_lvl").size(), 14);
}

// Experience is worth as much as it cost, whether an item is fed, sold or strengthened further.
TEST_F(GameTables, ExperienceTotalsMatchTheSumOfTheirSteps) {
    // The sum of a row covers the steps before it and not its own. If a row has the sum 30 and the
    // step 12, the next row must have the sum 42.
    const struct {
        const char *table, *step, *sum;
    } cases[] = {{"data_carden_carden", "exp", "sumexp"},
                 {"data_kongfu_kongfu", "exp", "sumexp"},
                 {"data_soul_soul", "arr_exp", "arr_sumexp"}};
    for (const auto& c : cases) {
        const Json& rows = table(c.table).rows();
        // Begins with the second row, since the first has no predecessor; its own sum is not
        // checked. The rows must be in ascending order of level for the comparison to make sense.
        for (int i = 1; i < int(rows.listSize()); ++i)
            for (int quality = 0; quality < int(rows[i][c.step].listSize()); ++quality)
                ASSERT_EQ(rows[i][c.sum][quality].toLong(),
                          rows[i - 1][c.sum][quality].toLong() + rows[i - 1][c.step][quality].toLong())
                    << c.table << ' ' << rows[i]["id"] << ", quality " << quality + 1;
    }
}

// A battle continues when a skill ends, so each skill must end exactly once, and exactly one of its effects must land
// the blow.
TEST_F(GameTables, EverySkillEndsOnceAndHitsOnce) {
    // Both counters are shared with the function below, which adds to them at every depth, and are
    // reset before each script.
    int ends = 0, hits = 0;
    // A std::function, because the lambda has to call itself by name. It returns void, as the
    // assertion inside requires.
    const std::function<void(const Json&, int)> play = [&](const Json& steps, int depth) {
        // Steps that lead back to themselves would never end. The limit turns that into a failure;
        // the assertion leaves only the current call, and the outer ones go on with their next
        // step.
        ASSERT_LT(depth, 50) << "the steps of a skill call each other in a circle";
        for (const Json& step : steps) {
            // A step is a list that begins with its kind and the id of a row. Kind 0 marks the end
            // of the skill and has no row to look up.
            const int kind = step[0].toInt();
            if (kind == 0) ++ends;
            if (kind == 0) continue;
            // Kinds 1 to 5 select the entries 0 to 4, and kinds 4 and 5 share one table. A kind
            // outside the range is clamped to the nearest, so 7 is looked up like 5.
            const char* tables[] = {"data_effect_effect", "data_card_move_card_move",
                                    "data_card_rotation_card_rotation", "data_special_special", "data_special_special"};
            const Json row = table(tables[std::clamp(kind, 1, 5) - 1]).find(step[1]);
            EXPECT_FALSE(row.isNull()) << step;
            // The two lists run in parallel: each following step has a delay at the same position.
            EXPECT_EQ(row["arr_funcs"].listSize(), row["arr_funcDelay"].listSize()) << step;
            // Only rows of the effect table can land the blow, and they add their isEffect value
            // to the count.
            if (kind == 1) hits += row["isEffect"].toInt();
            // The steps that a row starts are played like those of the skill itself, so an end or
            // a hit deep inside is counted too.
            play(row["arr_funcs"], depth + 1);
        }
    };
    // The two scripts are counted separately, so an end missing from one cannot be made up for by
    // two in the other.
    for (const Json& skill : table("data_battleskill_battleskill").rows())
        for (const char* script : {"arr_funcs", "arr_funcs2"}) {
            ends = hits = 0;
            play(skill[script], 0);
            EXPECT_EQ(ends, 1) << skill["id"] << ' ' << script;
            EXPECT_EQ(hits, 1) << skill["id"] << ' ' << script;
        }
}

TEST_F(GameTables, StoriesAndLinksLeadToExistingPagesAndScreens) {
    // The columns whose entries lead to pages of a story. Other columns are replaced by an empty
    // Json below and therefore skipped.
    const std::set<std::string> hooks{"arr_aft_one_arise", "arr_bef_walk", "arr_aft_walk", "arr_aft_move",
                                      "arr_aft_battle"};
    // The pages stand in the last element of an entry, whatever its length. The size is made
    // signed before 1 is subtracted, so an empty entry gives -1 and not a huge number.
    for (const char* name : {"data_battle_battle", "data_drama_battle_battle"})
        for (const Json& row : table(name).rows())
            for (const auto& [hook, entries] : row.entries())
                for (const Json& entry : hooks.contains(hook.toString()) ? entries : Json())
                    for (const Json& page : entry[std::ptrdiff_t(entry.listSize()) - 1])
                        EXPECT_FALSE(table("data_drama_drama").find(page).isNull()) << row["id"] << ' ' << hook;
    for (const Json& row : table("data_missiondefine_missiondefine").rows()) {
        // The number is used as a ScreenId, so it must lie between 0 and PetCollectionScreen. 10
        // lies within that range but is not accepted as a destination.
        const int state = row["navigation"].toInt();
        EXPECT_TRUE(state >= 0 && state <= int(ScreenId::PetCollectionScreen) && state != 10) << row["id"];
    }
}

namespace {

// Returns the program's sources and layouts without comments.
std::map<std::string, std::string> sources() {
    std::map<std::string, std::string> found;
    // The folders are relative, so the tests depend on the current directory being the one that
    // contains both.
    for (const char* folder : {"src", "assets/layouts"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            // Only files that lie directly in src/engine are left out; the comparison of the
            // parent folder does not reach into folders below it.
            if (!file.is_regular_file() || file.path().parent_path() == "src/engine")
                continue;  // The engine names no tables or texts.
            // A file that cannot be read counts as empty and adds nothing to the searches.
            std::string text = Files::readFileAt(file.path()).value_or("");
            const bool layout = file.path().extension() == ".xml";
            // Layouts are told apart by their ending. In other files only comments up to the end
            // of a line are recognised.
            const std::string_view begin = layout ? "<!--" : "//", end = layout ? "-->" : "\n";
            // Erases from the start of a comment up to its end mark, which stays: the line break
            // thus still separates the lines. The position is not moved on, because the following
            // text has taken the place of the comment. If the end mark is missing, the rest of the
            // file is erased.
            for (std::size_t at = 0; (at = text.find(begin, at)) != text.npos;) text.erase(at, text.find(end, at) - at);
            found[file.path()] = text;
        }
    return found;
}

// Returns the longest run of letters, digits and underscores from the given position, or an empty
// text if there is none. The cast matters because the files contain Chinese text, whose bytes may
// be negative as char, and isalnum is undefined for such values.
std::string nameAt(std::string_view text, std::size_t at) {
    const std::size_t begin = at;
    while (at < text.size() && (std::isalnum(static_cast<unsigned char>(text[at])) || text[at] == '_')) ++at;
    return std::string(text.substr(begin, at - begin));
}

}  // namespace

// Tests use of texts by searching for a quote followed by @, the form in which code and layouts
// write a key.
TEST_F(GameTables, EveryTextKeyInCodeAndLayoutsExists) {
    std::set<std::string> keys;
    for (const auto& [file, text] : sources())
        for (std::size_t at = 0; (at = text.find("\"@", at)) != text.npos; ++at) {
            const std::string key = nameAt(text, at + 2);
            // The key has to fill the whole literal. "@" alone and keys followed by anything but
            // the closing quote are passed over. At the end of the text, indexing a std::string
            // gives a null character, so the comparison stays within bounds.
            if (key.empty() || text[at + 2 + key.size()] != '"') continue;
            keys.insert(key);
            // A key without a text comes back from tr unchanged, which is how a missing one is
            // recognised.
            EXPECT_NE(tr(key), key) << file << " uses the missing text @" << key;
        }
    // Makes sure that the search found something; the set counts a key once, however often it is
    // used.
    EXPECT_GT(keys.size(), 10u);
}

TEST_F(GameTables, EveryTutorialButtonExistsOnAScreen) {
    // Read once before the loop, since going through the folders for every step of the tutorial
    // would repeat the same work.
    const auto all = sources();
    for (const Json& step : table("data_tutorial_tutorial").rows()) {
        // The quotes belong to the searched text, so that btn1 is not found within "btn10". The
        // name may occur in a source as well as in a layout.
        const std::string button = '"' + step["btn"].toString() + '"';
        EXPECT_TRUE(
            std::ranges::any_of(all, [&](const auto& file) { return file.second.find(button) != std::string::npos; }))
            << step["id"] << ": " << button;
    }
}

// Reads the sources as plain text and looks for calls of table with a literal name, then for the
// column read directly from the result. A column read later through a variable is not noticed.
TEST_F(GameTables, EveryTableAndColumnNamedInCodeExists) {
    // The searched text begins with seven characters before the name itself, which starts at
    // data_.
    constexpr std::string_view ask = "table(\"data_";
    std::size_t columns = 0;
    for (const auto& [file, text] : sources())
        for (std::size_t at = 0; (at = text.find(ask, at)) != text.npos;) {
            // Moves past those seven characters, table, the parenthesis and the quote, so the name
            // includes data_.
            const std::string name = nameAt(text, at += 7);
            // Skips the name, its closing quote and the parenthesis. For
            // table("data_card_card").rows() the position is now at the dot.
            at += name.size() + 2;
            // A name that ends in an underscore or is not followed by a quote is only the
            // beginning of a longer one, which this search cannot know.
            if (text[at - 2] != '"' || name.back() == '_') continue;  // This name is assembled from parts.
            EXPECT_GT(table(name).size(), 0) << file << " reads the missing or empty table " << name;
            if (text.compare(at, 6, ".find(") == 0 ||
                text.compare(at, 5, ".one(") == 0) {  // The row comes first, then its column.
                // Counts parentheses to find the end of the argument, which may contain calls of
                // its own. In .find(step.toInt()) the count goes 1, 2, 1, 0, and the loop stops at
                // the last one.
                int open = 0;
                for (at = text.find('(', at); at < text.size(); ++at)
                    if (open += (text[at] == '(') - (text[at] == ')'); open == 0) break;
                // Steps past the closing parenthesis, where a column may follow in brackets.
                ++at;
            }
            // Anything but a bracket with a literal means that no column is named here; the search
            // goes on from this position.
            if (text.compare(at, 2, "[\"") != 0) continue;
            table(name)
                .onlyRow()[nameAt(text, at + 2)];  // Reading a column that no row has is logged, which fails the test.
            // Counts the columns that were read, so that a change in how the code writes these
            // calls cannot leave the test without work unnoticed.
            ++columns;
        }
    EXPECT_GT(columns, 0u);
}
