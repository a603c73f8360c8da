#pragma once
#include "engine/List.h"
#include "game/Carnival/Carnival.h"
#include "ui/ActivityPeriod.h"
#include "ui/Popup.h"

class Navigator;

// The seven days of a carnival: one of them, a page of it, and how long there is something to do and to take.
class CarnivalPopup : public Popup {
public:
    struct Options {
        CarnivalKind kind;
        Json reply;
        bool startsWithSale = false;  // begins with what is sold there
    };
    explicit CarnivalPopup(Options options);

protected:
    void onEnter() override;

private:
    void load(const Json& info);
    void refetch() override;
    bool chooseDay(int day);
    void showDay();
    void showPage(int pageIndex);
    void refresh();
    void updateMarks();
    void fetchMarks();
    void claim(const Gift& gift, ClaimOptions claimOptions);
    void claimChosen(const Gift& gift, ClaimOptions claimOptions, int choiceNumber);
    void openTask(int taskId);
    void showSale();
    void buySale();
    const Carnival::DayPage& shownPage() const { return pages_[std::size_t(pageIndex_)]; }

    Carnival carnival_;
    List<Carnival::DayPage> pages_;  // of the day that is shown
    int pageIndex_ = 0;
    Tabs pageTabs_;
    GiftList gifts_;
    ActivityPeriod programmePeriod_, claimPeriod_;
    Scope markPolling_{this};
    bool hasEnded_ = false;   // the programme: its rewards may still be claimed
    bool isLeaving_ = false;  // to do something elsewhere
};

void registerCarnival(Navigator& navigator);
