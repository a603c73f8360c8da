#pragma once
#include <set>

#include "data/ItemOrder.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;
class GatheringWheel;

// Spirits are gathered for silver, one by one or ten at once. Where the next one comes from is a matter of luck: the
// further the wheel turns, the better they are. The second page lists all that the player has.
class SpiritScene : public BaseScene {
public:
    explicit SpiritScene(int page);

private:
    void onEnter() override;
    void showPage(int page);
    void refresh();

    void gatherSpirits(bool isTen);
    void usePill();
    void sendThenShow(const RequestType& request, List<Json::Entry> values, std::function<void(const Json&)> loadReply);
    void revealNewSpirits();
    void openBulkGathering();

    RowList<OwnedItem> unwornSpirits_, allSpirits_;
    StableOrder allSpiritsOrder_;  // of all
    WeakRef<GatheringWheel> wheel_;
    std::set<InstanceId> seenSpirits_;  // by object, of those that the player has seen here
};

void registerSpiritScreen(Navigator& navigator);
