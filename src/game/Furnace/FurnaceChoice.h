#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Furnace/Furnace.h"
#include "ui/RowList.h"

// Over the furnace: what goes into it, of one kind. Many things are melted at once, but only one is born again.
class FurnaceChoice : public BaseScene {
public:
    struct Options {
        const Furnace& furnace;
        Smelting way;
        int kind;
        List<ObjectId> chosen;
        std::function<void(int kind, List<ObjectId> chosen)> done;
    };
    explicit FurnaceChoice(Options options);
    std::unique_ptr<BaseScene> again() const override;

private:
    void turnTo(int kind);
    void choose(const Meltable& thing);
    void refresh();
    void close(List<ObjectId> chosen);
    void back() override { close(before_); }

    const Options options_;
    int kind_;
    List<ObjectId> before_, chosen_;  // as it was, and as it is to be
    RowList<Meltable> list_;
};
