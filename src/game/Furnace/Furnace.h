#pragma once
#include <array>
#include <string>

#include "data/Item.h"
#include "data/Kinds.h"
#include "data/Owned.h"
#include "engine/List.h"

// What the furnace does: it melts things down, or gives back what was put into one of them.
enum class Smelting { Melt = 1, Rebirth };

// Something of the player's own that may go into the furnace.
struct Meltable : Owned {
    Meltable(ITEM_TYPE kind, const Value& entry);

    bool mayBe(Smelting way) const { return record[way == Smelting::Melt ? "refining" : "reborn"].toInt() == 1; }
    List<Reward> gives(Smelting way) const;
    long long cost() const { return record["cost"].toLong(); }  // of its rebirth, in gold
    bool isPrecious() const;                                    // the player is asked before it is melted
    Owned grown() const;  // as it was trained, of which the furnace tells but a part
};

// All of them, in six kinds. The server says what may be melted, and what each gives.
class Furnace {
public:
    static constexpr int kinds = 6;
    static constexpr std::array<ITEM_TYPE, kinds> types{ITEM_TYPE::xiake,   ITEM_TYPE::zhuangbei, ITEM_TYPE::wuxue,
                                                        ITEM_TYPE::chongwu, ITEM_TYPE::shizhuang, ITEM_TYPE::cheats};

    void load(const Value& reply);
    List<Meltable> candidates(int kind, Smelting way) const;  // kinds count from 0

    // What is added without being chosen one by one: precious and trained things only if there are no others. Heroes
    // whom somebody may still need are never among them.
    List<Meltable> spares(int kind) const;
    void remove(int kind, const List<ObjectId>& objects);
    void update(int kind, const ObjectId& object, const Value& entry);

private:
    std::array<List<Meltable>, kinds> all_;
};

List<Reward> sumOf(const List<Meltable>& things, Smelting way);  // each thing once
