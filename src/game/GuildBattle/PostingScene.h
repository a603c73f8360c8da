#pragma once
#include "game/GuildBattle/CityBattleScene.h"
#include "ui/RowList.h"

// From here the leaders of the guild that holds the city choose who stands on a gate: one after the other, or somebody
// in the place of another.
class PostingScene : public CityBattleScene {
public:
    explicit PostingScene(int gateNumber, const Json& replacedRoleId = {});
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<PostingScene>(gateNumber_, replacedRoleId_);
    }

protected:
    void refresh() override;

private:
    void postMember(const Defender& member);

    const int gateNumber_;
    const Json replacedRoleId_;
    RowList<Defender> list_;
};

// Somebody goes to a gate, perhaps for another. If it fails the screen asks how things are now.
void postDefender(CityBattleScene& screen, const Json& roleId, int gateNumber, const Json& replacedRoleId = {},
                  Scope::Handler done = {});
