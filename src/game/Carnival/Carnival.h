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
    static constexpr int days = 7;

    // What a day has to offer, side by side.
    struct Page {
        std::string label;
        List<int> tasks;
        bool sells() const;
    };
    enum TaskKind { Login = 1, LoginChoice, Goal, HalfPrice, Recharge, RechargeChoice };

    struct Offer {
        Reward thing;
        int task = 0;
        long long before = 0, price = 0, stock = 0;
        std::optional<long long> left = {};  // nothing: the servers have not told
        bool bought = false;
    };

    explicit Carnival(KUANGHUAN_TYPE which) : kind(which) {}
    const KUANGHUAN_TYPE kind;

    int today() const;  // days that are still to come are closed
    int shown() const { return shown_; }
    bool isTold() const { return days_.contains(shown_); }  // the servers have answered for the shown day
    void show(int day);
    Badge badge() const;
    std::string title() const;

    void enter(const Value& reply);      // of the day on which it is
    void load(const Value& reply);       // of the day that is shown
    void loadMarks(const Value& reply);  // of all days, for their red dots alone
    void take(int task);

    List<Page> pages(int day) const;
    // In the order of the page's tasks. `go` leads to where a task is done; once the programme has ended, no task leads
    // anywhere, but the server still decides whether a reward that was reached can be claimed.
    List<Gift> gifts(const Page& page, bool hasEnded, const std::function<void(int task)>& go) const;
    Offer offer(const Page& page) const;
    void sold(long long left) { left_ = left; }
    // Whether a page of the shown day, or any page of a day, has a reward to claim or, until the end, an offer to buy.
    bool calls(const Page& page, bool hasEnded) const;
    bool calls(int day, bool hasEnded) const;

private:
    enum State { Open = 1, Done, Taken };
    struct Mission {
        int state = 0;  // 0: not in the programme
        long long progress = 0;
    };
    // How far the player is, as one answer has told it. What it does not tell of is not in the programme.
    struct Standing {
        std::map<int, Mission> missions;
        std::set<int> bought, loggedIn, chosen;  // days

        Standing() = default;
        explicit Standing(const Value& reply);
        void add(const Value& told);
    };
    Mission missionOf(const Value& task, int day, const Standing& standing) const;
    const Standing& standing() const;  // of the shown day
    bool calls(const Page& page, int day, bool hasEnded, const Standing& standing) const;

    int today_ = 1, shown_ = 1;
    Moment entered_;                 // on the day that was today then
    std::optional<long long> left_;  // of the thing that the shown day sells
    std::map<int, Standing> days_;   // those that were shown
    Standing marks_;
    std::set<int> taken_;  // tasks, since it was opened
};
