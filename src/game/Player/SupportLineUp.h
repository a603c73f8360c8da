#pragma once
#include <array>
#include <map>
#include <string>

#include "data/Modes.h"
#include "data/OwnedItem.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

// A place behind those who fight. Who stands there passes a share of what he can on to all of them.
struct SupportSlot {
    int number = 0;  // from 1
    bool isOpen = false;
    int slotLevel = 0;          // of the place
    Item hero = {};             // 0: nobody
    InstanceId heroInstanceId;  // the hero's own id
    int heroLevel = 0;
    std::array<double, 4> heroProperties{};  // what he can: life, attack, defence against blows and against magic

    Json row() const;
    std::string openingPriceText() const;  // for which it opens: 50元宝
    bool isTaken() const { return hero.id != 0; }
    SupportBonus propertyKind() const { return SupportBonus(row()["type"].toInt()); }
    double sharePercent(int atLevel) const;  // in percent
    double sharePercent() const { return sharePercent(slotLevel); }
};

// The next level of a place: a row with its price, or nothing.
Json supportLevelRow(int level);

class SupportLineUp : public Freshness {
public:
    Request stateRequest() const;            // who they are, in the background
    void load(const Json& reply);            // of fmt/helpLine
    void loadOpened(const Json& reply);      // of fmt/openHelp
    void loadHeroChange(const Json& reply);  // of fmt/changeHelp
    void loadLevelUp(const Json& reply);     // of fmt/upLevelHelp

    int slotCount() const;  // of all places, open or not
    SupportSlot slot(int number) const;
    CheckedPointer<const SupportSlot> slotOfHero(int heroId) const;  // where a hero of that kind stands
    List<long long> totalProperties() const;                         // what all of them give
    int charmCount() const { return charmCount_; }                   // for the next levels

private:
    void loadSlot(int number, const Json& record);

    std::map<int, SupportSlot> slots_;
    Json totals_;
    int charmCount_ = 0;
};

inline SupportLineUp& supportLineUp() {
    return context().model<SupportLineUp>();
}
