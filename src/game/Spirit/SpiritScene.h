#pragma once
#include <set>

#include "data/ItemOrder.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;
class GatheringWheel;

// The player gathers spirits for silver, one or ten at a time. By luck, the wheel turns to better ways of gathering.
// The second page lists all spirits.
class SpiritScene : public BaseScene {
public:
    explicit SpiritScene(int pageIndex);

private:
    void onEnterActiveScene() override;
    void showPage(int pageIndex);
    void refresh();

    // Requests use these numbers.
    enum GatherCount { One = 1, Ten = 3 };
    void checkThenGather(GatherCount gatherCount);
    void useGatheringPill();
    void sendAndRevealSpirits(const RequestType& request, List<Json::Entry> values,
                              std::function<void(const Json&)> loadReply);
    void revealNewSpirits();
    void openBulkGathering();

    RowList<OwnedItem> unwornSpirits_, allSpirits_;
    StableOrder allSpiritsOrder_;
    WeakRef<GatheringWheel> wheel_;
    // Spirits that are not in this set are new.
    std::set<InstanceId> seenSpirits_;
};

void registerSpiritScreen(Navigator& navigator);
