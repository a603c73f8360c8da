#pragma once
#include "game/GuildBattle/BaseCityBattleScene.h"
#include "ui/RowList.h"

// Lets the leaders of the guild that holds the city assign members to a gate. With `replacedRoleId` the chosen member
// replaces that defender.
class GateAssignmentScene : public BaseCityBattleScene {
public:
    explicit GateAssignmentScene(int gateNumber, const Json& replacedRoleId = {});
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<GateAssignmentScene>(gateNumber_, replacedRoleId_);
    }

protected:
    void refresh() override;

private:
    void confirmAssignment(const HoldingGuildMember& member);

    const int gateNumber_;
    const Json replacedRoleId_;
    RowList<HoldingGuildMember> list_;
};

// Sends the request that assigns a member to a gate, in place of another one if `replacedRoleId` is set. If it fails,
// `screen` fetches its data again.
void assignDefender(BaseCityBattleScene& screen, const Json& roleId, int gateNumber, const Json& replacedRoleId = {},
                    Scope::Handler onDone = {});
