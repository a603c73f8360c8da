#pragma once
#include "engine/List.h"
#include "game/Gift/GiftList.h"
#include "ui/Countdown.h"
#include "ui/Page.h"

// A page of gifts that the servers tell: what it is about, how long still, and the gifts, each taken where it stands.
// LoginGifts.cpp is one to copy.
class GiftPage : public Page {
public:
    struct Servers {
        const Request &status, &take;
        const char* key;  // by which `take` names the gift
    };
    GiftPage(Size size, const Servers& servers);
    void renew() override;

protected:
    virtual List<Gift> read(const Value& status) = 0;
    virtual void take(const Gift& gift, Claim how);

    void show(const Value& status);
    // Above the gifts: what they are for, the days on which there are any, and how long still. Whatever is empty does
    // not show. At the end the servers say how it goes on: with the next day, or not at all.
    void showHead(const std::string& about, const std::string& dates, std::optional<Moment> end = {});

    const Servers servers_;
    GiftList gifts_;

private:
    bool isShown_ = false;  // the list, which begins with the first gift that can be claimed
};
