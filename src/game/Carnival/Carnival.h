#pragma once
#include <optional>
#include <set>

#include "data/Activities.h"
#include "data/Player.h"
#include "engine/List.h"
#include "game/Gift/GiftList.h"

// A carnival: a programme of seven days with tasks and one offer at half price for each day. There are three kinds, for
// new servers, merged servers and festivals. This class holds what is on offer and the player's progress.
class Carnival {
public:
    static constexpr int dayCount = 7;

    // Each day has several pages with tasks.
    struct DayPage {
        std::string label;
        List<int> taskIds;
        bool hasSale() const;
    };
    enum TaskKind { Login = 1, LoginChoice, ReachGoal, HalfPrice, Recharge, RechargeChoice };

    struct Offer {
        ItemStack itemStack;
        int taskId = 0;
        long long normalPrice = 0, salePrice = 0, totalStock = 0;
        // The value is empty if the servers have not reported it.
        std::optional<long long> remainingStock = {};
        bool isBought = false;
    };

    explicit Carnival(CarnivalKind carnivalKind) : kind(carnivalKind) {}
    const CarnivalKind kind;

    // The number of the current day. Later days are closed.
    int today() const;
    int shownDay() const { return shownDay_; }
    // Whether the servers have sent the progress of the shown day.
    bool isDayLoaded() const { return progressByDay_.contains(shownDay_); }
    void selectDay(int day);
    Badge badge() const;
    std::string title() const;

    // Loads the reply to `carnivalState`, which belongs to the current day.
    void loadToday(const Json& reply);
    void loadShownDay(const Json& reply);
    // Loads the progress of all days, which is used only for the badges.
    void loadAllDays(const Json& reply);
    void markClaimed(int taskId);

    List<DayPage> pages(int day) const;
    // The gifts are in the order of the page's tasks. `onOpenTask` has to open the screen where a task is done. After
    // the end of the programme, gifts have no such link, but the server may still accept claims for tasks that were
    // done.
    List<Gift> gifts(const DayPage& page, bool hasEnded, const std::function<void(int taskId)>& onOpenTask) const;
    Offer saleOffer(const DayPage& page) const;
    void setRemainingStock(long long stock) { remainingStock_ = stock; }
    // Answers whether a page of the shown day has a reward to claim or, before the end of the programme, an offer to
    // buy.
    bool hasWaitingReward(const DayPage& page, bool hasEnded) const;
    // Answers the same for all pages of a day.
    bool hasWaitingReward(int day, bool hasEnded) const;

private:
    enum TaskState { Open = 1, Done, Claimed };
    struct TaskProgress {
        // The value is one of `TaskState`, or 0 if the task is not part of the programme.
        int state = 0;
        long long progress = 0;
    };
    // The player's progress from a single reply. Tasks that the reply lacks are not part of the programme.
    struct PlayerProgress {
        std::map<int, TaskProgress> progressByTask;
        std::set<int> purchaseDays, loginDays, choiceDays;

        PlayerProgress() = default;
        explicit PlayerProgress(const Json& reply);
        void addTasks(const Json& record);
    };
    TaskProgress progressOf(const Json& task, int day, const PlayerProgress& progress) const;
    const PlayerProgress& shownDayProgress() const;
    bool hasWaitingReward(const DayPage& page, int day, bool hasEnded, const PlayerProgress& progress) const;

    int today_ = 1, shownDay_ = 1;
    // `today_` was the current day at this time.
    TimePoint enteredAt_;
    // The stock of the offer of the shown day.
    std::optional<long long> remainingStock_;
    std::map<int, PlayerProgress> progressByDay_;
    PlayerProgress progressForBadges_;
    // The tasks whose rewards were claimed since the popup was opened.
    std::set<int> claimedTasks_;
};
