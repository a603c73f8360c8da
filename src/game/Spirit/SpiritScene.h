#pragma once
#include <set>

#include "data/Rank.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;
class SpiritWheel;

// Spirits are gathered for silver, one by one or ten at once. Where the next one comes from is a matter of luck: the
// further the wheel turns, the better they are. The second page lists all that the player has.
class SpiritScene : public BaseScene {
public:
    explicit SpiritScene(int page);

private:
    void onEnter() override;
    void turnTo(int page);
    void refresh();

    void gather(bool ten);
    void raise();
    void ask(const Request& request, List<Value::Entry> values, std::function<void(const Value&)> keep);
    void showNew();
    void convert();

    RowList<Owned> free_, all_;
    SteadyOrder order_;  // of all
    Ref<SpiritWheel> wheel_;
    std::set<ObjectId> known_;  // by object, of those that the player has seen here
};

void addSpiritScreen(Navigator& navigator);
