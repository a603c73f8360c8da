#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Furnace/Furnace.h"

class Navigator;

// The furnace: what the player has no use for becomes material, and what he has grown becomes new again.
class FurnaceScene : public BaseScene {
public:
    FurnaceScene(const Json& reply, const Json& spot);  // the number of a way, from 1, or what `spot` said
    Json location() const override;

private:
    void switchMode(FurnaceMode mode);
    void putInside(int kindIndex, List<InstanceId> chosen);
    void takeOutAll();
    List<FurnaceItem> itemsInside() const;
    void refresh();
    void openChoice(int kindIndex);
    void addNextBatch(int kindIndex);
    InputBlock blockButtons();
    void confirmAndRun();
    void sendMelt();
    void startRebirth();
    void showGains(const Json& gains);
    void flyIntoFire(Handler then);  // all icons
    void refetchItems();

    Furnace furnace_;
    FurnaceMode mode_ = FurnaceMode::Melt;
    int kindIndex_ = 0;         // of what is in it,
    List<InstanceId> chosen_;   // by object
    int batchKindIndex_ = -1;   // the kind that is added in batches,
    std::size_t batchEnd_ = 0;  // and how far they have come
};

void registerFurnace(Navigator& navigator);  // opened with the number of a way, from 1
