#pragma once
#include "engine/List.h"
#include "game/Gift/GiftList.h"
#include "ui/Countdown.h"
#include "ui/Page.h"

// A page of gifts that the servers tell: what it is about, how long still, and the gifts, each taken where it stands.
// LoginGifts.cpp is one to copy.
class GiftPage : public Page {
public:
    struct Requests {
        const RequestType &statusRequest, &takeRequest;
        const char* giftIdKey;  // by which `take` names the gift
    };
    GiftPage(Size size, const Requests& requests);
    void refetch() override;

protected:
    virtual List<Gift> readGifts(const Json& reply) = 0;
    virtual void takeGift(const Gift& gift, ClaimOptions options);

    void load(const Json& reply);
    // Above the gifts: what they are for, the days on which there are any, and how long still. Whatever is empty does
    // not show. At the end the servers say how it goes on: with the next day, or not at all.
    void showHeader(const std::string& description, const std::string& periodText,
                    std::optional<TimePoint> endsAt = {});

    const Requests requests_;
    GiftList giftList_;

private:
    bool isListShown_ = false;  // the list, which begins with the first gift that can be claimed
};
