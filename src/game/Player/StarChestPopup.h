#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Shows the rewards of a chapter's star chest and lets the player claim them.
class StarChestPopup : public Popup {
public:
    struct Options {
        int chapterId = 0, chestNumber = 1;
        Handler onChestChanged = {};
    };
    explicit StarChestPopup(Options options);

private:
    void refresh();
    void claim();

    const Options options_;
    const Json chapterRow_;
    List<ItemStack> rewards_;
};
