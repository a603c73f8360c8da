#pragma once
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
        std::vector<ObjectId> chosen;
        std::function<void(int kind, std::vector<ObjectId> chosen)> done;
    };
    explicit FurnaceChoice(Options options);
    std::unique_ptr<BaseScene> again() const override;

private:
    void turnTo(int kind);
    void choose(const Meltable& thing);
    void refresh();
    void close(std::vector<ObjectId> chosen);
    void back() override { close(before_); }

    const Options options_;
    int kind_;
    std::vector<ObjectId> before_, chosen_;  // as it was, and as it is to be
    RowList<Meltable> list_;
};
