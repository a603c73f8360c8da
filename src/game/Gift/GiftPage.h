#pragma once
#include "engine/List.h"
#include "game/Gift/GiftList.h"
#include "ui/Countdown.h"
#include "ui/Page.h"

// The base of pages with gifts that a server reports. LoginGiftsPage.cpp is a short example.
class GiftPage : public Page {
public:
    struct Requests {
        const RequestType &statusRequest, &claimRequest;
        // Names the gift in `claimRequest`.
        const char* giftIdKey;
    };
    GiftPage(Size size, const Requests& requests);
    void refetch() override;

protected:
    virtual List<Gift> loadGifts(const Json& reply) = 0;
    virtual void claim(const Gift& gift, ClaimOptions options);

    void loadAndShow(const Json& reply);
    // Empty texts are hidden. When the end is reached, the page is requested again.
    void showHeader(const std::string& description, const std::string& periodText,
                    std::optional<TimePoint> endsAt = {});

    const Requests requests_;
    GiftList giftList_;

private:
    // The list starts at the first claimable gift, but only once.
    bool wasListEverShown_ = false;
};
