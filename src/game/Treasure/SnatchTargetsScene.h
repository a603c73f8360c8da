#pragma once
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "game/Core/BaseScene.h"
#include "game/Player/FullBags.h"
#include "ui/RowList.h"

// The scene needs the reply to this request.
Request snatchTargetsRequest(int volumeId);

// Lists players and NPCs who have a volume that the player lacks.
class SnatchTargetsScene : public BaseScene {
public:
    SnatchTargetsScene(int volumeId, const Json& reply);
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<SnatchTargetsScene>(volumeId_, reply_);
    }

private:
    void loadAndShow(const Json& reply);
    void onEnterActiveScene() override;
    void refetch() override;
    void confirmTruceEndThenFight(const Contestant& target);
    void startFight(const Contestant& target);
    void showFightOrRefetchTargets(const Contestant& target, const Json& reply);
    void snatchUpToTenTimes(const Contestant& target);

    const int volumeId_;
    // The last reply is kept for `makeResizedCopy`.
    Json reply_;
    List<Contestant> targets_;
    FullBagsReport fullBags_;
    // The next fight replaces the last one.
    WeakRef<Scene> lastDuel_;
    RowList<Contestant> rows_;
};
