#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Equip/Tempering.h"

class Navigator;

// The four slots of a place in the line-up are tempered: a tap is one try, a finger that stays goes on trying. Each try
// costs stones and silver at once; the server hears of them together, once the finger has gone.
class TemperingScene : public BaseScene {
public:
    TemperingScene(int place, int slot, const Value& reply);

private:
    struct Tried {
        int times = 0;       // since the server has heard of them
        bool lucky = false;  // one of them brought the level at once
        bool any() const { return times > 0 || lucky; }
    };

    Tempered& now() { return slots_[std::size_t(slot_) - 1]; }
    void load(const Value& reply);
    void ask();
    void turnTo(int slot);
    void showSlot(int slot);
    void refresh(bool grown = false);
    void attempt();
    void rise();
    void celebrateLevel(const Tempered& before, bool lucky);
    void letGo();
    void tellServer();
    void back() override;
    Value spot() const override { return Value::object({{"_index", place_}, {"_pos", slot_}}); }
    void onExit() override;

    const int place_;
    int slot_ = 1;
    List<Tempered> slots_;
    long long stones_ = 0;
    Tried tried_;
    bool enough_ = false;            // until the finger has gone
    double heard_ = 0, tapped_ = 0;  // when last
};

void addTemperingScreen(Navigator& navigator);  // opened with {"_index": place in the line-up, "_pos": slot}
