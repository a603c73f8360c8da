#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Equip/Tempering.h"

class Navigator;

// The four slots of a place in the line-up are tempered: a tap is one try, a finger that stays goes on trying. Each try
// costs stones and silver at once; the server hears of them together, once the finger has gone.
class TemperingScene : public BaseScene {
public:
    TemperingScene(int lineUpSlot, int equipmentSlot, const Json& reply);

private:
    struct UnsentTries {
        int count = 0;          // since the server has heard of them
        bool wasLucky = false;  // one of them brought the level at once
        bool hasAny() const { return count > 0 || wasLucky; }
    };

    TemperedSlot& currentSlot() { return slots_[std::size_t(equipmentSlot_) - 1]; }
    void load(const Json& reply);
    void fetchSlots();
    void chooseSlot(int slot);
    void showSlot(int slot);
    void refresh(bool hasGrown = false);
    void tryOnce();
    void showLevelUp();
    void playLevelUp(const TemperedSlot& before, bool lucky);
    void endTries();
    void sendTries();
    void goBack() override;
    Json location() const override { return Json::object({{"_index", lineUpSlot_}, {"_pos", equipmentSlot_}}); }
    void onExit() override;

    const int lineUpSlot_;
    int equipmentSlot_ = 1;
    List<TemperedSlot> slots_;
    long long stoneCount_ = 0;
    UnsentTries unsentTries_;
    bool isStopped_ = false;                  // until the finger has gone
    double lastSoundAt_ = 0, lastTryAt_ = 0;  // when last
};

void registerTemperingScreen(Navigator& navigator);  // opened with {"_index": place in the line-up, "_pos": slot}
