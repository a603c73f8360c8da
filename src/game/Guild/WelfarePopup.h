#pragma once
#include "data/GuildTypes.h"
#include "data/Price.h"
#include "data/ServerClock.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lists what the guild offers its members: the weekly gift, and the feast that leaders can start.
class WelfarePopup : public Popup {
public:
    // `welfareReply` answers `request::guildWelfare`.
    explicit WelfarePopup(const Json& welfareReply);

private:
    struct Welfare {
        Json record;
        bool isClaimed = false;
        GuildWelfareStatus openingStatus = GuildWelfareStatus::NotOpen;
        TimePoint feastEndsAt;
    };
    void loadAndShow(const Json& reply);
    void refetch() override;
    void fillRow(Ui& row, const Welfare& welfare);
    void claimOrBuyReward(const Welfare& welfare);
    void startFeast(const Welfare& welfare);
    Welfare& welfareById(int id);
    // Only the weekly gift costs the player something. A feast is paid from the guild's funds.
    static Price weeklyGiftPriceOf(const Welfare& welfare);
    static bool exceedsGuildFunds(const Welfare& welfare);
    // The weekly gift needs a level of the player, and a feast needs a level of the main hall.
    static bool isBelowRequiredLevel(const Welfare& welfare);

    List<Welfare> welfares_;
    RowList<Welfare> rows_;
};

void openWelfare(class Scope& owner);
