#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Furnace/Furnace.h"

class Navigator;

// The furnace: what the player has no use for becomes material, and what he has grown becomes new again.
class FurnaceScene : public BaseScene {
public:
    FurnaceScene(const Value& reply, const Value& spot);  // the number of a way, from 1, or what `spot` said
    Value spot() const override;

private:
    void turnTo(Smelting way);
    void fill(int kind, List<ObjectId> chosen);
    void empty();
    List<Meltable> inside() const;
    void refresh();
    void choose(int kind);
    void addBatch(int kind);
    Hold closed();
    void smelt();
    void melt();
    void rebear();
    void finish(const Value& gains);
    void flyIntoFire(Handler then);  // all icons
    void ask();

    Furnace furnace_;
    Smelting way_ = Smelting::Melt;
    int kind_ = 0;              // of what is in it,
    List<ObjectId> chosen_;     // by object
    int batchOf_ = -1;          // the kind that is added in batches,
    std::size_t batchEnd_ = 0;  // and how far they have come
};

void addFurnace(Navigator& navigator);  // opened with the number of a way, from 1
