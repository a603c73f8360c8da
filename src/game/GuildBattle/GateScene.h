#pragma once
#include "game/GuildBattle/CityBattleScene.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Who stands on one gate of the city. Its guild posts them there, the others challenge them.
class GateScene : public CityBattleScene {
public:
    explicit GateScene(int gateNumber);
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<GateScene>(gateNumber_); }

protected:
    void refresh() override;

private:
    void fillRow(Ui& row, const Defender& defender) const;
    void runDefenderAction(const Defender& defender);
    void openPosting();
    void confirmChallenge(const Defender& defender);

    const int gateNumber_;
    RowList<Defender> list_;
    WeakRef<Popup> opponentPopup_;  // of the defender who may be challenged
};
