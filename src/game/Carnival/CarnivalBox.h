#pragma once
#include "engine/List.h"
#include "game/Carnival/Carnival.h"
#include "ui/Period.h"
#include "ui/Popup.h"

class Navigator;

// The seven days of a carnival: one of them, a page of it, and how long there is something to do and to take.
class CarnivalBox : public Popup {
public:
    struct Options {
        KUANGHUAN_TYPE kind;
        Value reply;
        bool shop = false;  // begins with what is sold there
    };
    explicit CarnivalBox(Options options);

protected:
    void onEnter() override;

private:
    void load(const Value& info);
    void renew() override;
    bool choose(int day);
    void showDay();
    void showPage(int page);
    void refresh();
    void mark();
    void askForMarks();
    void take(const Gift& gift, Claim how);
    void claimOne(const Gift& gift, Claim how, int option);
    void go(int task);
    void showOffer();
    void buy();
    const Carnival::Page& page() const { return pages_[std::size_t(page_)]; }

    Carnival carnival_;
    List<Carnival::Page> pages_;  // of the day that is shown
    int page_ = 0;
    Tabs pageTabs_;
    GiftList gifts_;
    Period running_, taking_;
    Scope marks_{this};
    bool hasEnded_ = false;  // the programme: its rewards may still be claimed
    bool left_ = false;      // to do something elsewhere
};

void addCarnival(Navigator& navigator);
