#pragma once
#include "game/GuildBattle/BaseCityBattleScene.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lists the defenders of a gate. Members of their guild can assign others; all other players can challenge them during
// war.
class GateScene : public BaseCityBattleScene {
public:
    explicit GateScene(int gateNumber);
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<GateScene>(gateNumber_); }

protected:
    void refresh() override;

private:
    void fillRow(Ui& row, const HoldingGuildMember& defender) const;
    void viewChallengeOrReplaceDefender(const HoldingGuildMember& defender);
    void assignSelfOrChooseDefender();
    void openOpponentPopup(const HoldingGuildMember& defender);

    const int gateNumber_;
    RowList<HoldingGuildMember> list_;
    WeakRef<Popup> opponentPopup_;
};
