#pragma once
#include "data/GuildTypes.h"
#include "data/ServerClock.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Runs the player's jobs in the guild's workshop, one at a time. Gold makes a job yield more or finishes it early.
class WorkshopPopup : public Popup {
public:
    // `stateReply` answers `request::workshopState`.
    explicit WorkshopPopup(const Json& stateReply);

private:
    struct JobKind {
        int id = 0;
        bool isUnlocked = false;
        Json record, row;
    };
    void loadAndShow(const Json& reply);
    void loadJobKinds(const Json& records);
    void refetch() override;
    void showJobKind(std::size_t jobKindIndex);
    void refresh();
    void storeJobCounts(const Json& freeJobs, const Json& purchasableJobs, const Json& priceGold);
    void confirmJob(WorkshopPace pace);
    void startJob(WorkshopPace pace);
    void buyJobCompletion();
    void endJobAndShowRewards(const Json& paidRewards);

    List<JobKind> jobKinds_;
    std::size_t jobKindIndex_ = 0;
    bool isWorking_ = false;
    WorkshopPace pace_ = WorkshopPace::Normal;
    TimePoint finishesAt_;
    int remainingFreeJobs_ = 0, purchasableJobs_ = 0, extraJobPriceGold_ = 0;
};

void openWorkshop(class Scope& owner);
