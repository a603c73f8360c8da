#pragma once
#include "engine/List.h"
#include "game/Collection/Collection.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// One or several collection books, each with its parts: how much is there, and what is still missing.
class CollectionScene : public BaseScene {
public:
    CollectionScene(List<int> books, int first, int part);  // a book, from 0, and its part, from 1
    Value spot() const override;

private:
    // A line of icons; the first one of a shelf has its heading, too.
    struct Line {
        const Collection::Shelf* shelf;
        std::size_t first;
    };
    void turnTo(int book);
    void showPart(int part);
    List<Line> lines() const;

    const List<int> books_;
    int book_ = 0;
    std::map<int, int> parts_;  // where each book was left
    Tabs partTabs_;
    RowList<Line> list_;
};
