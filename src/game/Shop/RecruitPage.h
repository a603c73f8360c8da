#pragma once
#include <array>

#include "data/GameTime.h"
#include "engine/List.h"
#include "ui/DrawController.h"
#include "ui/DrawResultPopup.h"
#include "ui/Page.h"

// Where heroes come from: for a token, and for gold in two ways that are free from time to time.
class RecruitPage : public Page {
public:
    explicit RecruitPage(Size size);
    void refetch() override;

private:
    enum RecruitKind { Novice = 1, Adept, Master };  // as the servers count them

    void load(const Json& reply);
    void showState();
    void scheduleFreeRecruit(RecruitKind kind, const Json& seconds);  // until it is free again
    DrawPrice price(RecruitKind kind, int heroCount) const;
    RichString guaranteeText(RecruitKind kind) const;  // who comes for sure, and when
    void openMasterChoice();
    void recruit(RecruitKind kind, int heroCount = 1,
                 bool hasAcceptedPrice = false);  // to the price, which he has chosen
    void loadNewHeroes(RecruitKind kind, int heroCount, const Json& reply);
    void addHeroes(const List<DrawnItem>& heroes);
    void showNewHeroes(RecruitKind kind, const List<DrawnItem>& heroes, int luck = 0);
    List<DrawResultPopup::NextDraw> recruitAgainOptions(RecruitKind kind);

    DrawController draws_;
    RecruitKind lastKind_ = Novice;               // that was asked for
    int tokenCount_ = 0, tenHeroTokenCount_ = 0;  // a great one pays for ten
    std::array<TimePoint, 4> nextFreeAt_;         // by kind
    std::array<bool, 4> isFirstPending_{};        // the first one of that kind is still to come
    int mastersUntilGuarantee_ = 0;               // masters, before the next one is among the best
    WeakRef<DrawResultPopup> newHeroesPopup_;
};
