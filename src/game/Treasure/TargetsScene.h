#pragma once
#include "engine/List.h"
#include "game/Contest/PlayerRow.h"
#include "game/Core/BaseScene.h"
#include "game/Player/FullBags.h"
#include "ui/RowList.h"

Question askForTargets(int volume);  // what the scene begins with

// Who has a volume that the player lacks: other players, and wanderers who never mind.
class TargetsScene : public BaseScene {
public:
    TargetsScene(int volume, const Value& reply);
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<TargetsScene>(volume_, reply_); }

private:
    void load(const Value& reply);
    void onEnter() override;
    void renew() override;
    void snatch(const PlayerRow& target);
    void fight(const PlayerRow& target);
    void fought(const PlayerRow& target, const Value& reply);
    void snatchTen(const PlayerRow& target);

    const int volume_;
    Value reply_;  // the last one
    List<PlayerRow> targets_;
    FullBags fullBags_;
    Ref<Scene> duel_;  // the last one; the next takes its place
    RowList<PlayerRow> rows_;
};
