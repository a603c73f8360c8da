#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Furnace/Furnace.h"

class Navigator;

// Shows the furnace with its two modes: melting items down, and the rebirth of a trained item.
class FurnaceScene : public BaseScene {
public:
    // `argument` is the number of a `FurnaceMode`, or a former `location()`.
    FurnaceScene(const Json& reply, const Json& argument);
    Json location() const override;

private:
    void switchMode(FurnaceMode mode);
    void putInside(int kindIndex, List<InstanceId> chosen);
    void takeOutAll();
    void fetchOwnedItems();
    List<FurnaceItem> itemsInside() const;
    void refresh();
    void openChoice(int kindIndex);
    void addNextBatch(int kindIndex);
    InputBlock blockButtons();
    void confirmMelt();
    void melt();
    void startRebirth();
    void showGains(const Json& gains);
    void flyIntoFire(Handler then);
    void refetchItems();

    Furnace furnace_;
    FurnaceMode mode_ = FurnaceMode::Melt;
    int kindIndex_ = 0;
    List<InstanceId> chosen_;
    // The kind that the player last added by a quick-add button; -1 if there is none. Its next batch begins at
    // `batchEnd_`.
    int batchKindIndex_ = -1;
    std::size_t batchEnd_ = 0;
};

// The screen's argument is the number of a `FurnaceMode`.
void registerFurnace(Navigator& navigator);
