#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Furnace/FurnaceCandidates.h"

class Navigator;

// Shows the furnace with its two modes: melting items down, and the rebirth of a trained item.
class FurnaceScene : public BaseScene {
public:
    // `argument` is the number of a `FurnaceMode`, or a former `locationInScreen()`.
    FurnaceScene(const Json& reply, const Json& argument);
    Json locationInScreen() const override;

private:
    void resetToMode(FurnaceMode mode);
    void replaceContent(int kindIndex, List<InstanceId> chosenIds);
    void emptyAndRefetchOwnedItems();
    void refetchListsForLossCheck();
    List<FurnaceItem> itemsInside() const;
    void refresh();
    void openChoice(int kindIndex);
    void replaceContentOrOpenChoice(int kindIndex);
    void replaceWithNextBatch(int kindIndex);
    InputBlock blockButtons();
    void confirmMelt();
    void melt();
    void confirmRebirth();
    void emptyAndShowGains(const Json& gains);
    void playItemsFlyingIntoFire(Handler then);
    void refetchAndEmptyFurnace();

    FurnaceCandidates candidates_;
    FurnaceMode mode_ = FurnaceMode::Melt;
    int kindIndex_ = 0;
    List<InstanceId> idsInside_;
    // The kind that the player last added by a quick-add button; -1 if there is none. Its next batch begins at
    // `nextQuickAddItemIndex_`.
    int lastQuickAddKindIndex_ = -1;
    std::size_t nextQuickAddItemIndex_ = 0;
};

// The screen's argument is the number of a `FurnaceMode`.
void registerFurnace(Navigator& navigator);
