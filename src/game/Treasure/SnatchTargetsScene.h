#pragma once
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "game/Core/BaseScene.h"
#include "game/Player/FullBags.h"
#include "ui/RowList.h"

Request targetsRequest(int volume);  // what the scene begins with

// Who has a volume that the player lacks: other players, and wanderers who never mind.
class SnatchTargetsScene : public BaseScene {
public:
    SnatchTargetsScene(int volume, const Json& reply);
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<SnatchTargetsScene>(volume_, reply_);
    }

private:
    void load(const Json& reply);
    void onEnter() override;
    void refetch() override;
    void confirmSnatch(const Contestant& target);
    void startFight(const Contestant& target);
    void showFight(const Contestant& target, const Json& reply);
    void sendTenSnatches(const Contestant& target);

    const int volume_;
    Json reply_;  // the last one
    List<Contestant> targets_;
    FullBags fullBags_;
    WeakRef<Scene> lastDuel_;  // the last one; the next takes its place
    RowList<Contestant> rows_;
};
