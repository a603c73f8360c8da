#pragma once
#include "engine/List.h"
#include "game/Collection/CollectionAlbum.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// Shows one or several sections of the collection with their parts. Items that the player has not collected are grey.
class CollectionScene : public BaseScene {
public:
    // The index of the section counts from 0, the number of the part from 1.
    CollectionScene(List<int> sectionNumbers, int firstSectionIndex, int partNumber);
    Json locationInScreen() const override;

private:
    // A line of icons. The first line of a group also shows the group's heading.
    struct IconLine {
        const CollectionAlbum::QualityGroup* group;
        std::size_t firstIndexInGroup;
    };
    void showSection(int sectionIndex);
    void showPart(int partNumber);
    List<IconLine> iconLines() const;

    const List<int> sectionNumbers_;
    int shownSectionNumber_ = 0;
    std::map<int, int> lastPartNumberBySection_;
    Tabs partTabs_;
    RowList<IconLine> list_;
};
