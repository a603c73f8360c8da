#pragma once
#include "game/Core/BaseScene.h"
#include "game/Treasure/BookVolumes.h"
#include "ui/RowList.h"

class Navigator;

// Shows a book with its volumes around it, and a strip with all books of the same art.
class BookVolumesScene : public BaseScene {
public:
    // The location is a list of the art and the index of the book.
    explicit BookVolumesScene(const Json& artAndBookIndex = {});

    Json locationInScreen() const override { return Json::array({shownArt_, bookIndex_}); }

protected:
    void onEnterActiveScene() override;
    void goBack() override;

private:
    CheckedPointer<const VolumeBook> shownBook() const;
    void showBooksOfArt(int art);
    void chooseBook(int bookIndex);
    void showBook();
    void showVolume(int volumeIndex, const BagItem& volume, std::size_t volumeCount);
    void showTruce();
    void refetch() override;
    // Requests use these numbers.
    enum CopyCount { OneCopy = 1, AllCopies };
    void combineVolumes(CopyCount copyCount);
    void openNewBookInfo(const Json& reply);

    int shownArt_ = BookVolumes::Inner, bookIndex_ = 0;
    bool wasEntered_ = false;
    RowList<VolumeBook> bookStrip_;
};

void registerBookVolumes(Navigator& navigator);
