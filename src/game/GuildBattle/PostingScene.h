#pragma once
#include "game/GuildBattle/CityScreen.h"
#include "ui/RowList.h"

// From here the leaders of the guild that holds the city choose who stands on a gate: one after the other, or somebody
// in the place of another.
class PostingScene : public CityScreen {
public:
    explicit PostingScene(int gate, const Value& replaced = {});
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<PostingScene>(gate_, replaced_); }

protected:
    void refresh() override;

private:
    void choose(const Defender& one);

    const int gate_;
    const Value replaced_;
    RowList<Defender> list_;
};

// Somebody goes to a gate, perhaps for another. If it fails the screen asks how things are now.
void postDefender(CityScreen& asking, const Value& role, int gate, const Value& replaced = {},
                  Scope::Handler done = {});
