#pragma once
#include <array>
#include <map>
#include <string>

#include "data/Modes.h"
#include "data/OwnedItem.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

// A slot of the support line-up. Its hero passes a share of some properties on to all heroes who fight.
struct SupportSlot {
    int number = 0;
    bool isOpen = false;
    int slotLevel = 0;
    // The hero's id is 0 while the slot is empty.
    Item hero = {};
    InstanceId heroInstanceId;
    int heroLevel = 0;
    // These are life, attack, defence against blows and defence against magic.
    std::array<double, 4> heroProperties{};

    Json row() const;
    // Returns a text such as 50元宝.
    std::string openingPriceText() const;
    bool hasHero() const { return hero.id != 0; }
    SharedProperty sharedProperty() const { return SharedProperty(row()["type"].toInt()); }
    double sharePercent(int atLevel) const;
    double sharePercent() const { return sharePercent(slotLevel); }
};

// Returns the row with the price of a slot level, or null above the highest level.
Json supportSlotLevelRow(int level);

class SupportLineUp : public Freshness {
public:
    Request stateRequest() const;
    void load(const Json& reply);
    void loadOpenedSlot(const Json& reply);
    void loadHeroChange(const Json& reply);
    void loadSlotLevelUp(const Json& reply);

    // Closed slots are included.
    int slotCount() const;
    SupportSlot slot(int number) const;
    // Returns null if no hero with this card supports.
    CheckedPointer<const SupportSlot> slotOfHero(int heroId) const;
    List<long long> totalProperties() const;
    // Charms pay for the next slot levels.
    int charmCount() const { return charmCount_; }

private:
    void loadSlot(int number, const Json& record);

    std::map<int, SupportSlot> slots_;
    Json totals_;
    int charmCount_ = 0;
};

inline SupportLineUp& supportLineUp() {
    return context().model<SupportLineUp>();
}
