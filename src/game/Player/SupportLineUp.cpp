/*
 * Keeps the support slots, their heroes and the total properties that they give. `load` replaces
 * everything from a full reply, while the other loaders change a single slot after it was opened,
 * given a hero or levelled up. They share `loadSlot`, which writes a slot anew as a whole, so
 * callers must carry over what their record lacks.
 */
#include "game/Player/SupportLineUp.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/LineUp.h"

namespace {
const OptionalColumnsRegistrar someKinds{"data_helper_helper", {"attType"}};
}

Json SupportSlot::row() const {
    return table("data_helper_helper").find(number);
}

// A "goldType" of 1 means a price in silver, and any other value means gold.
std::string SupportSlot::openingPriceText() const {
    const Json slotRow = row();
    return slotRow["goldType"].toInt() == 1 ? slotRow["expend"].toString() + tr("@SilverLabel")
                                            : tr("@Gold", slotRow["expend"]);
}

// The table holds fractions. With a "property" of 0.05 and a "propertyUp" of 0.01, level 3 gives
// (0.05 + 3 * 0.01) * 100 = 8 percent.
double SupportSlot::sharePercent(int atLevel) const {
    const Json slotRow = row();
    return (slotRow["property"].toDouble() + atLevel * slotRow["propertyUp"].toDouble()) * 100;
}

Json supportSlotLevelRow(int level) {
    return table("data_helperlevel_helperlevel").find(level);
}

Request SupportLineUp::stateRequest() const {
    return {request::supporters,
            {},
            {.updateModels = [](const Json& reply) { supportLineUp().load(reply); }, .isBackground = true}};
}

void SupportLineUp::load(const Json& reply) {
    if (!acceptNewerFullUpdate()) return;
    // Slots that the reply does not list must not survive from an earlier one.
    slots_.clear();
    totals_ = reply["totalProArr"];
    charmCount_ = reply["fu"].toInt();
    for (const auto& [number, entry] : reply["supports"].entries()) loadSlot(number.toInt(), entry);
}

// The hero's data can be in the record itself, in "roleCard" or in both. The hero's own level is "lv".
void SupportLineUp::loadSlot(int number, const Json& record) {
    const Json hero = record.with(record["roleCard"].entries());
    // The slot level comes from the outer record, not from the merged data, where "level" could
    // belong to the hero card.
    SupportSlot support{.number = number, .isOpen = true, .slotLevel = record["level"].toInt()};
    // Without a card id the slot is open but has no hero.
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
void SupportLineUp::loadOpenedSlot(const Json& reply) {
    // The list can be the reply itself or lie under "1". For example, [3,1,500] sets slot 3 to
    // level 1 and the gold to 500.
    const Json record = reply["1"].listSize() > 1 ? reply["1"] : reply;
    // A slot number of 0 means that there is nothing to load, and the gold stays as it was too.
    if (!record[0].toInt()) return;
    loadSlot(record[0].toInt(), Json::object({{"level", record[1]}}));
    player().updateMoney({.gold = record[2]});
}

// The totals are updated even if the slot is unknown.
void SupportLineUp::loadHeroChange(const Json& reply) {
    totals_ = reply["totalProArr"];
    const int number = reply["supportPos"].toInt();
    const auto slot = slots_.find(number);
    if (slot == slots_.end()) return;
    // `loadSlot` overwrites the slot, so its level is saved first. If the new record has no level,
    // a slot at level 4 would drop to 0 without the maximum below.
    const int level = slot->second.slotLevel;
    loadSlot(number, reply["roleCard"]);
    slot->second.slotLevel = std::max(slot->second.slotLevel, level);
}

void SupportLineUp::loadSlotLevelUp(const Json& reply) {
    charmCount_ = reply["fu"].toInt();
    totals_ = reply["totalProArr"];
    if (const auto slot = slots_.find(reply["supportPos"].toInt()); slot != slots_.end())
        slot->second.slotLevel = reply["level"].toInt();
}

// This counts the rows of the table, so it includes slots that are not open yet.
int SupportLineUp::slotCount() const {
    return table("data_helper_helper").size();
}

// A slot that no reply has listed is returned with its number and default values otherwise.
SupportSlot SupportLineUp::slot(int number) const {
    const auto found = slots_.find(number);
    return found == slots_.end() ? SupportSlot{.number = number} : found->second;
}

CheckedPointer<const SupportSlot> SupportLineUp::slotOfHero(int heroId) const {
    // The second condition keeps id 0 from matching a slot without a hero. The pointer leads into
    // `slots_` and must not be kept across a `load`, which clears them.
    for (const auto& [number, slot] : slots_)
        if (slot.hero.id == heroId && heroId) return &slot;
    return nullptr;
}

List<long long> SupportLineUp::totalProperties() const {
    List<long long> totals;
    for (const Json& total : totals_) totals.push_back(total.toLong());
    return totals;
}
