#pragma once
#include "data/GameTime.h"
#include "data/GuildTypes.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Runs the player's jobs in the guild's workshop, one at a time. Gold makes a job yield more or finishes it early.
class WorkshopPopup : public Popup {
public:
    struct Options {
        // The reply to `request::workshopState`.
        Json reply;
    };
    explicit WorkshopPopup(const Options& options);

private:
    struct Recipe {
        int id = 0;
        bool isOpen = false;
        Json record, row;
    };
    void load(const Json& reply);
    void loadRecipes(const Json& lines);
    void refetch() override;
    void chooseRecipe(std::size_t recipeIndex);
    void refresh();
    void loadRunCounts(const Json& freeRuns, const Json& purchasableRuns, const Json& price);
    void confirmStart(WorkshopPace workKind);
    void startWork(WorkshopPace workKind);
    void finishWork();
    void showYield(const Json& gains);

    List<Recipe> recipes_;
    std::size_t recipeIndex_ = 0;
    bool isWorking_ = false;
    WorkshopPace workKind_ = WorkshopPace::Normal;
    TimePoint finishesAt_;
    int freeRuns_ = 0, purchasableRuns_ = 0, runPriceGold_ = 0;
};

void openWorkshop(class Scope& owner);
