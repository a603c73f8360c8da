#pragma once
#include <optional>
#include <set>

#include "data/Activities.h"
#include "data/Player.h"
#include "engine/List.h"
#include "game/Gift/GiftList.h"

// A programme of seven days, each with tasks and one thing for half its price: what there is, and how far the player
// is. The servers know three of them, for their opening, for merged ones, and for festivals.
class Carnival {
public:
    static constexpr int dayCount = 7;

    // What a day has to offer, side by side.
    struct DayPage {
        std::string label;
        List<int> taskIds;
        bool hasSale() const;
    };
    enum TaskKind { Login = 1, LoginChoice, ReachGoal, HalfPrice, Recharge, RechargeChoice };

    struct Offer {
        ItemStack itemStack;
        int taskId = 0;
        long long normalPrice = 0, price = 0, totalStock = 0;
        std::optional<long long> remainingStock = {};  // nothing: the servers have not told
        bool isBought = false;
    };

    explicit Carnival(CarnivalKind which) : kind(which) {}
    const CarnivalKind kind;

    int today() const;  // days that are still to come are closed
    int shownDay() const { return shownDay_; }
    bool isDayLoaded() const {
        return progressByDay_.contains(shownDay_);
    }  // the servers have answered for the shown day
    void showDay(int day);
    Badge badge() const;
    std::string title() const;

    void loadEntry(const Json& reply);     // of the day on which it is
    void loadShownDay(const Json& reply);  // of the day that is shown
    void loadAllDays(const Json& reply);   // of all days, for their red dots alone
    void markClaimed(int taskId);

    List<DayPage> pages(int day) const;
    // In the order of the page's tasks. `go` leads to where a task is done; once the programme has ended, no task leads
    // anywhere, but the server still decides whether a reward that was reached can be claimed.
    List<Gift> gifts(const DayPage& page, bool hasEnded, const std::function<void(int task)>& onOpenTask) const;
    Offer saleOffer(const DayPage& page) const;
    void setRemainingStock(long long left) { remainingStock_ = left; }
    // Whether a page of the shown day, or any page of a day, has a reward to claim or, until the end, an offer to buy.
    bool hasWaiting(const DayPage& page, bool hasEnded) const;
    bool hasWaiting(int day, bool hasEnded) const;

private:
    enum TaskState { Open = 1, Done, Taken };
    struct TaskProgress {
        int state = 0;  // 0: not in the programme
        long long progress = 0;
    };
    // How far the player is, as one answer has told it. What it does not tell of is not in the programme.
    struct PlayerProgress {
        std::map<int, TaskProgress> tasks;
        std::set<int> purchaseDays, loginDays, choiceDays;  // days

        PlayerProgress() = default;
        explicit PlayerProgress(const Json& reply);
        void addRecord(const Json& record);
    };
    TaskProgress progressOf(const Json& task, int day, const PlayerProgress& progress) const;
    const PlayerProgress& shownDayProgress() const;  // of the shown day
    bool hasWaiting(const DayPage& page, int day, bool hasEnded, const PlayerProgress& progress) const;

    int today_ = 1, shownDay_ = 1;
    TimePoint enteredAt_;                          // on the day that was today then
    std::optional<long long> remainingStock_;      // of the thing that the shown day sells
    std::map<int, PlayerProgress> progressByDay_;  // those that were shown
    PlayerProgress progressForMarks_;
    std::set<int> claimedTasks_;  // tasks, since it was opened
};
