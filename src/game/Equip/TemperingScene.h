#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Equip/Tempering.h"

class Navigator;

// Tempers the four equipment slots of a hero in the line-up. A tap is one try, and a held button repeats it. The client
// deducts the cost of each try at once, but sends the tries together when the button is released.
class TemperingScene : public BaseScene {
public:
    TemperingScene(int lineUpSlot, int equipmentSlot, const Json& reply);

private:
    struct UnsentTries {
        int normalTryCount = 0;
        // A lucky try completes the level at once. It is not part of `normalTryCount`.
        bool wasLucky = false;
        bool hasAny() const { return normalTryCount > 0 || wasLucky; }
    };

    TemperedSlot& currentSlot() { return slots_[std::size_t(equipmentSlot_) - 1]; }
    void load(const Json& reply);
    void dropTriesAndRefetch();
    void dropUnsentTriesAndShowSlot(int slotNumber);
    void showSlot(int slotNumber);
    enum class GrowthDisplay { Preview, Animated };
    void refresh(GrowthDisplay growthDisplay = GrowthDisplay::Preview);
    void makeUnsentTry();
    void sendTriesAndAwaitRelease();
    void showLevelUpPopup(const TemperedSlot& before, bool wasLucky);
    void sendUnsentTriesOnRelease();
    void sendUnsentTries();
    void goBack() override;
    Json locationInScreen() const override { return Json::object({{"_index", lineUpSlot_}, {"_pos", equipmentSlot_}}); }
    void onExitActiveScene() override;

    const int lineUpSlot_;
    int equipmentSlot_ = 1;
    List<TemperedSlot> slots_;
    long long stoneCount_ = 0;
    UnsentTries unsentTries_;
    // A held button makes no more tries until it is released.
    bool waitsForRelease_ = false;
    double lastSoundAt_ = 0, lastSingleTryAt_ = 0;
};

// The screen's argument is {"_index": slot in the line-up, "_pos": equipment slot}.
void registerTemperingScreen(Navigator& navigator);
