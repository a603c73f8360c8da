#include "data/Item.h"

#include "data/Player.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {
const SomeRows someThings{
    "data_item_item",
    {"bicon",       "label",       "overlay",       "para1",        "para2",        "sale",   "price",
     "auto",        "effecttype",  "reborn",        "refining",     "para3",        "output", "expend",
     "pos",         "Suit",        "arr_nature",    "arr_value",    "arr_addition", "ratio",  "polish",
     "equip_level", "arr_xilian",  "arr_beginning", "image",        "body",         "skill",  "angerSkill",
     "unlockskill", "unlockanger", "talent",        "unlocktalent", "lvlup",        "star",   "exp",
     "lysis",       "autoadd"}};
}

Value Item::operator[](std::string_view column) const {
    return table("data_item_item").find(id)[column];
}

long long Item::needed() const {
    return whole().id ? (*this)["para1"].toLong() : 0;
}

Thing Item::whole() const {
    const int made = (*this)["para3"].toInt();
    switch (kind) {
        case ITEM_TYPE::neigong_suipian:
        case ITEM_TYPE::waigong_suipian:
            return {.kind = ITEM_TYPE::wuxue, .id = made};
        case ITEM_TYPE::zhuangbei_suipian:
        case ITEM_TYPE::canhun:
        case ITEM_TYPE::chongwu_suipian:
        case ITEM_TYPE::xinfa_suipian:
        case ITEM_TYPE::juexue_suipian: {
            const auto into = ITEM_TYPE((*this)["para2"].toInt());
            return {.kind = into, .id = made + (into == ITEM_TYPE::shizhuang ? player().card() : 0)};
        }
        default:
            return {};
    }
}

Item::Use Item::use() const {
    if (kind == ITEM_TYPE::lipin && BAG_TYPE((*this)["bag"].toInt()) == BAG_TYPE::lipin) return ToGive;
    const int effect = (*this)["effecttype"].toInt();
    return kind != ITEM_TYPE::daoju ? Plainly : effect == 99 ? OneByOne : Use(effect);
}

Thing Item::key() const {
    const int opens = (*this)["expend"][0].toInt();
    return opens ? Thing::item(opens) : Thing();
}

List<Reward> Item::contents() const {
    if (kind != ITEM_TYPE::lipin && use() != ToChoose && use() != ToChooseTreasure) return {};
    return rewardsOf(table("data_item_item").find(id), {"para1", "para2", "para3"});
}

void Items::load(const Value& list) {
    if (!acceptWhole()) return;
    all_.clear();
    all_.reserve(list.size());
    for (const Value& item : list)
        if (const int id = item["itemId"].toInt())
            all_.emplace_back(id, item["itemCnt"].toInt()).idle = item["idle"].toBool();
}

void Items::add(int id, long long count) {
    acceptPart();
    if (!std::ranges::count(all_, id, &Item::id)) all_.emplace_back(id, 0);
    const auto item = std::ranges::find(all_, id, &Item::id);
    item->count += count;
    if (item->count <= 0) all_.erase(item);
}

long long Items::count(int id) const {
    const auto item = std::ranges::find(all_, id, &Item::id);
    return item == all_.end() ? 0 : item->count;
}

List<Item> Items::fragments() const {
    List<Item> sorted = all_;
    std::erase_if(sorted, [](const Item& item) { return item.row().isNull(); });
    std::ranges::stable_sort(sorted, {}, [](const Item& item) {
        return std::tuple(!item.complete(), -item.quality(), item["order"].toInt());
    });
    return sorted;
}

void Room::hear(const Value& toldPlaces, const Value& toldCost, const Value& toldMore) {
    places = toldPlaces.toInt(places);
    cost = toldCost.toInt(cost);
    more = toldMore.toInt(more);
}

BAG_TYPE bagOf(ITEM_TYPE kind) {
    switch (kind) {
        case ITEM_TYPE::shizhuang:
            return BAG_TYPE::zhuangbei;
        case ITEM_TYPE::lipin:
            return BAG_TYPE::lipin;
        case ITEM_TYPE::chongwu:
            return BAG_TYPE::chongwu;
        case ITEM_TYPE::chongwu_suipian:
            return BAG_TYPE::chongwu_suipian;
        case ITEM_TYPE::cheats:
            return BAG_TYPE::cheats;
        case ITEM_TYPE::xinfa_suipian:
        case ITEM_TYPE::juexue_suipian:
            return BAG_TYPE::cheats_suipian;
        default:
            return int(kind) >= 1 && int(kind) <= int(BAG_TYPE::waigong_suipian) ? BAG_TYPE(kind) : BAG_TYPE::daoju;
    }
}

ITEM_TYPE kindIn(BAG_TYPE bag) {
    for (int kind = 1; kind <= int(ITEM_TYPE::juexue_suipian); ++kind)
        if (bagOf(ITEM_TYPE(kind)) == bag) return ITEM_TYPE(kind);
    return ITEM_TYPE(bag);  // costumes, which servers list with the equipment
}

std::string bagName(BAG_TYPE bag) {
    switch (bag) {
        case BAG_TYPE::zhuangbei:
            return tr("@Equit");
        case BAG_TYPE::shizhuang:
            return tr("@shizhuang");
        case BAG_TYPE::zhuangbei_suipian:
            return tr("@zbsuipian");
        case BAG_TYPE::wuxue:
            return tr("@wuxue");
        case BAG_TYPE::canhun:
            return tr("@canhun");
        case BAG_TYPE::zhenqi:
            return tr("@zhenqi");
        case BAG_TYPE::daoju:
            return tr("@daoju");
        case BAG_TYPE::xiake:
            return tr("@Hero");
        case BAG_TYPE::neigong_suipian:
            return tr("@ngsuipian");
        case BAG_TYPE::waigong_suipian:
            return tr("@wgsuipian");
        case BAG_TYPE::chongwu:
            return tr("@pet");
        case BAG_TYPE::chongwu_suipian:
            return tr("@petSpirit");
        case BAG_TYPE::lipin:
            return tr("@Gift");
        case BAG_TYPE::cheats:
            return tr("@ManualBag");
        case BAG_TYPE::cheats_suipian:
            return tr("@ManualPages");
        default:
            return tr("@wuclxbb");
    }
}
