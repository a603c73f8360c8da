#pragma once
#include "engine/List.h"
#include "game/Collection/Collection.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// Shows one or several collection books with their parts. Items that the player has not collected are grey.
class CollectionScene : public BaseScene {
public:
    // The index of the book counts from 0, the number of the part from 1.
    CollectionScene(List<int> bookNumbers, int firstBookIndex, int partNumber);
    Json locationInScreen() const override;

private:
    // A line of icons. The first line of a group also shows the group's heading.
    struct IconLine {
        const Collection::QualityGroup* group;
        std::size_t firstIndex;
    };
    void openBook(int bookIndex);
    void showPart(int partNumber);
    List<IconLine> iconLines() const;

    const List<int> bookNumbers_;
    int shownBookNumber_ = 0;
    std::map<int, int> lastPartNumberByBook_;
    Tabs partTabs_;
    RowList<IconLine> list_;
};
