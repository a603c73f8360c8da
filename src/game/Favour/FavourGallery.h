#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Favour/Favours.h"
#include "ui/RowList.h"

// All heroes of the book, group by group, and how fond each is of the player. Touching one chooses him.
class FavourGallery : public BaseScene {
public:
    FavourGallery(Favour::Group group, std::function<void(int card)> chosen);
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<FavourGallery>(group_, chosen_); }

private:
    using Line = List<Favour>;
    List<Line> lines() const;
    void choose(int card);

    Favour::Group group_;
    const std::function<void(int card)> chosen_;
    RowList<Line> list_;
};
