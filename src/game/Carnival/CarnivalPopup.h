#pragma once
#include "engine/List.h"
#include "game/Carnival/Carnival.h"
#include "ui/ActivityCountdown.h"
#include "ui/Popup.h"

class Navigator;

// The popup of a carnival. It shows a page of one of the seven days, and the time left for the tasks and for the
// rewards.
class CarnivalPopup : public Popup {
public:
    struct Options {
        CarnivalKind kind;
        Json stateReply;
        bool startsWithSale = false;
    };
    explicit CarnivalPopup(Options options);

protected:
    void onEnterActiveScene() override;

private:
    void showCountdownsAndDay(const Json& stateReply);
    void refetch() override;
    bool selectDayIfOpen(int dayNumber);
    void showFirstPageOfDay();
    void showPage(int pageIndex);
    void refresh();
    void refreshBadges();
    void pollBadgesFromNow();
    void chooseAndClaim(const Gift& gift, ClaimOptions claimOptions);
    void claimChosen(const Gift& gift, ClaimOptions claimOptions, int choiceNumberOrZero);
    void goToTaskScreen(int taskId);
    void showSale();
    void confirmBuyingSale();
    const Carnival::DayPage& shownPage() const { return pagesOfShownDay_[std::size_t(pageIndex_)]; }

    Carnival carnival_;
    List<Carnival::DayPage> pagesOfShownDay_;
    int pageIndex_ = 0;
    Tabs pageTabs_;
    GiftList giftList_;
    ActivityCountdown programmeCountdown_, claimCountdown_;
    Scope badgePolling_{this};
    // The programme has ended, but its rewards may still be claimable.
    bool hasProgrammeEnded_ = false;
    // The player has left the popup for a task.
    bool hasLeftForTask_ = false;
};

void registerCarnival(Navigator& navigator);
