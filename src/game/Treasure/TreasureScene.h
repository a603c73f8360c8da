#pragma once
#include "game/Core/BaseScene.h"
#include "game/Treasure/BookVolumes.h"
#include "ui/RowList.h"

class Navigator;

// The books that are put together from volumes: one at a time with its volumes around it, and all others of its art.
class TreasureScene : public BaseScene {
public:
    explicit TreasureScene(const Json& spot = {});  // an art, and a book by its place there

    Json location() const override { return Json::array({shownArt_, bookIndex_}); }

protected:
    void onEnter() override;
    void goBack() override;

private:
    CheckedPointer<const VolumeBook> shownBook() const;
    void showArt(int art);
    void chooseBook(int bookIndex);
    void showBook();
    void showVolume(int volumeIndex, const BagItem& volume, std::size_t volumeCount);
    void showTruce();
    void refetch() override;
    void combineVolumes(bool isAll);
    void showNewBooks(const Json& reply);

    int shownArt_ = BookVolumes::Inner, bookIndex_ = 0;  // by its place among those of its art
    bool wasEntered_ = false;
    RowList<VolumeBook> bookStrip_;
};

void registerTreasures(Navigator& navigator);
