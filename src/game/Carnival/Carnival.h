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
        std::string labelKey;
        List<int> taskIds;
        bool isSalePage() const;
    };
    enum TaskKind { Login = 1, LoginChoice, ReachGoal, HalfPrice, Recharge, RechargeChoice };

    struct Offer {
        ItemStack itemStack;
        int taskId = 0;
        long long normalPriceGold = 0, salePriceGold = 0, totalStock = 0;
        std::optional<long long> remainingStockIfKnown = {};
        bool isBought = false;
    };

    explicit Carnival(CarnivalKind carnivalKind) : kind(carnivalKind) {}
    const CarnivalKind kind;

    // The number of the current day. Later days are closed.
    int todayNumber() const;
    int shownDayNumber() const { return shownDayNumber_; }
    // Whether the servers have sent the progress of the shown day.
    bool isShownDayLoaded() const { return progressByDayNumber_.contains(shownDayNumber_); }
    void setShownDay(int dayNumber);
    Badge badge() const;
    std::string title() const;

    // Loads the reply to `carnivalState`, which belongs to the current day.
    void loadAndSelectToday(const Json& reply);
    void loadDayAndSelectIt(const Json& reply);
    // Loads the progress of all days, which is used only for the badges.
    void loadAllDaysForBadges(const Json& reply);
    void markClaimed(int taskId);

    List<DayPage> pagesOfDay(int dayNumber) const;
    // The gifts are in the order of the page's tasks. `onOpenTask` has to open the screen where a task is done. After
    // the end of the programme, gifts have no such link, but the server may still accept claims for tasks that were
    // done.
    List<Gift> shownDayGifts(const DayPage& page, bool hasProgrammeEnded,
                             const std::function<void(int taskId)>& onOpenTask) const;
    Offer shownDayOffer(const DayPage& page) const;
    void setShownDayStock(long long stock) { shownDayRemainingStockIfKnown_ = stock; }
    // Answers whether a page of the shown day has a reward to claim or, before the end of the programme, an offer to
    // buy.
    bool hasRewardOrSaleWaiting(const DayPage& page, bool hasProgrammeEnded) const;
    // Answers the same for all pages of a day. It is false until `loadAllDaysForBadges` was called.
    bool hasRewardOrSaleWaiting(int dayNumber, bool hasProgrammeEnded) const;

private:
    // The numbers are those of the servers, which leave out tasks that are not part of the programme.
    enum TaskState { Unlisted, NotDone, Done, Claimed };
    struct TaskProgress {
        TaskState state = Unlisted;
        long long amountDone = 0;
    };
    // The player's progress from a single reply.
    struct PlayerProgress {
        std::map<int, TaskProgress> progressByMissionId;
        std::set<int> purchasedSaleDays, claimedLoginDays, claimedLoginChoiceDays;

        PlayerProgress() = default;
        explicit PlayerProgress(const Json& reply);
        void addMissionsFrom(const Json& record);
    };
    TaskProgress progressOf(const Json& taskRow, int dayNumber, const PlayerProgress& progress) const;
    const PlayerProgress& shownDayProgress() const;
    bool hasRewardOrSaleWaiting(const DayPage& page, int dayNumber, bool hasProgrammeEnded,
                                const PlayerProgress& progress) const;

    int todayNumberWhenLoaded_ = 1, shownDayNumber_ = 1;
    // The time when `todayNumberWhenLoaded_` was the current day.
    TimePoint todayLoadedAt_;
    std::optional<long long> shownDayRemainingStockIfKnown_;
    std::map<int, PlayerProgress> progressByDayNumber_;
    PlayerProgress progressForBadges_;
    bool areBadgesLoaded_ = false;
    // The tasks whose rewards were claimed since the popup was opened.
    std::set<int> newlyClaimedTaskIds_;
};
