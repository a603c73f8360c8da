#pragma once
#include "engine/List.h"
#include "game/Collection/Collection.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// One or several collection books, each with its parts: how much is there, and what is still missing.
class CollectionScene : public BaseScene {
public:
    CollectionScene(List<int> books, int firstBookIndex, int part);  // a book, from 0, and its part, from 1
    Json location() const override;

private:
    // A line of icons; the first one of a shelf has its heading, too.
    struct IconLine {
        const Collection::QualityGroup* group;
        std::size_t firstIndex;
    };
    void openBook(int book);
    void showPart(int part);
    List<IconLine> iconLines() const;

    const List<int> books_;
    int bookIndex_ = 0;
    std::map<int, int> lastPartByBook_;  // where each book was left
    Tabs partTabs_;
    RowList<IconLine> list_;
};
