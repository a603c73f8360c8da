#pragma once
#include "game/GuildBattle/CityBattleScene.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lists the defenders of a gate. Members of their guild can post defenders; all others can challenge them during war.
class GateScene : public CityBattleScene {
public:
    explicit GateScene(int gateNumber);
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<GateScene>(gateNumber_); }

protected:
    void refresh() override;

private:
    void fillRow(Ui& row, const Defender& defender) const;
    void viewChallengeOrReplaceDefender(const Defender& defender);
    void postSelfOrChooseDefender();
    void confirmChallenge(const Defender& defender);

    const int gateNumber_;
    RowList<Defender> list_;
    WeakRef<Popup> opponentPopup_;
};
