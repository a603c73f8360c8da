#include "game/Player/SupportLineUp.h"

#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/LineUp.h"

namespace {
const OptionalColumns someKinds{"data_helper_helper", {"attType"}};
}

Json SupportSlot::row() const {
    return table("data_helper_helper").find(number);
}

std::string SupportSlot::openingPriceText() const {
    const Json rule = row();
    return rule["goldType"].toInt() == 1 ? rule["expend"].toString() + tr("@SilverLabel") : tr("@Gold", rule["expend"]);
}

double SupportSlot::sharePercent(int atLevel) const {
    const Json rule = row();
    return (rule["property"].toDouble() + atLevel * rule["propertyUp"].toDouble()) * 100;
}

Json supportLevelRow(int level) {
    return table("data_helperlevel_helperlevel").find(level);
}

Request SupportLineUp::stateRequest() const {
    return {request::supporters,
            {},
            {.updateModels = [](const Json& reply) { supportLineUp().load(reply); }, .isBackground = true}};
}

void SupportLineUp::load(const Json& reply) {
    if (!acceptFullUpdate()) return;
    slots_.clear();
    totals_ = reply["totalProArr"];
    charmCount_ = reply["fu"].toInt();
    for (const auto& [number, entry] : reply["supports"].entries()) loadSlot(number.toInt(), entry);
}

// The hero's data can be in the record itself, in "roleCard" or in both. The hero's own level is "lv".
void SupportLineUp::loadSlot(int number, const Json& record) {
    const Json hero = record.with(record["roleCard"].entries());
    SupportSlot support{.number = number, .isOpen = true, .slotLevel = record["level"].toInt()};
    if (const int card = hero["resId"].toInt()) {
        support.hero = Item::hero(card, hero["cls"].toInt());
        support.heroInstanceId = hero["id"];
        support.heroLevel = hero["lv"].toInt();
        for (std::size_t i = 0; i < support.heroProperties.size(); ++i)
            support.heroProperties[i] = hero["base"][std::ptrdiff_t(i)].toDouble();
    }
    slots_[number] = support;
}

// The reply is a list of the slot number, the slot level and the remaining gold.
void SupportLineUp::loadOpened(const Json& reply) {
    const Json told = reply["1"].size() > 1 ? reply["1"] : reply;
    if (!told[0].toInt()) return;
    loadSlot(told[0].toInt(), Json::object({{"level", told[1]}}));
    player().setMoney({.gold = told[2]});
}

void SupportLineUp::loadHeroChange(const Json& reply) {
    totals_ = reply["totalProArr"];
    const int number = reply["supportPos"].toInt();
    const auto place = slots_.find(number);
    if (place == slots_.end()) return;
    const int level = place->second.slotLevel;
    loadSlot(number, reply["roleCard"]);
    place->second.slotLevel = std::max(place->second.slotLevel, level);
}

void SupportLineUp::loadLevelUp(const Json& reply) {
    charmCount_ = reply["fu"].toInt();
    totals_ = reply["totalProArr"];
    if (const auto place = slots_.find(reply["supportPos"].toInt()); place != slots_.end())
        place->second.slotLevel = reply["level"].toInt();
}

int SupportLineUp::slotCount() const {
    return table("data_helper_helper").size();
}

SupportSlot SupportLineUp::slot(int number) const {
    const auto place = slots_.find(number);
    return place == slots_.end() ? SupportSlot{.number = number} : place->second;
}

CheckedPointer<const SupportSlot> SupportLineUp::slotOfHero(int heroId) const {
    for (const auto& [number, place] : slots_)
        if (place.hero.id == heroId && heroId) return &place;
    return nullptr;
}

List<long long> SupportLineUp::totalProperties() const {
    List<long long> all;
    for (const Json& total : totals_) all.push_back(total.toLong());
    return all;
}
