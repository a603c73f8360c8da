#pragma once
#include <array>

#include "data/ServerClock.h"
#include "engine/List.h"
#include "ui/DrawResultPopup.h"
#include "ui/DrawSender.h"
#include "ui/Page.h"

// The player recruits heroes for tokens, or for gold in two ways that are free now and then.
class RecruitPage : public Page {
public:
    explicit RecruitPage(Size size);
    void refetch() override;

private:
    // Requests use these numbers.
    enum RecruitKind { Novice = 1, Adept, Master };

    void loadAndShow(const Json& reply);
    void refreshPricesAndBadge();
    void loadNextFreeRecruitTime(RecruitKind kind, const Json& secondsUntilFree);
    DrawPrice price(RecruitKind kind, int heroCount) const;
    RichString guaranteeOrOwnedTokensText(RecruitKind kind) const;
    void offerMasterRecruits();
    enum class PriceConfirmation { Needed, Given };
    void recruit(RecruitKind kind, int heroCount = 1, PriceConfirmation priceConfirmation = PriceConfirmation::Needed);
    void showRecruitResult(RecruitKind kind, int heroCount, const Json& reply);
    void showHeroesOfLostReply(const List<DrawnItem>& heroes);
    void openNewHeroesPopup(RecruitKind kind, const List<DrawnItem>& heroes, int gainedLuckyPoolPoints = 0);
    List<DrawResultPopup::NextDraw> recruitAgainOptions(RecruitKind kind);

    DrawSender draws_;
    RecruitKind lastRecruitKind_ = Novice;
    int noviceTokenCount_ = 0, tenHeroTokenCount_ = 0;
    std::array<TimePoint, 4> nextFreeAtByKind_;
    // These kinds guarantee a good hero to players who use them for the first time.
    std::array<bool, 4> hasFirstTimeGuaranteeByKind_{};
    // After this many masters, a top hero is guaranteed.
    int mastersUntilGuarantee_ = 0;
    WeakRef<DrawResultPopup> newHeroesPopup_;
};
