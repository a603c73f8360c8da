#pragma once
#include "data/GameTime.h"
#include "data/GuildTypes.h"
#include "data/Price.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// What the guild does for its members: a gift each week, and the feast that its leaders give.
class WelfarePopup : public Popup {
public:
    struct Options {
        Json reply;  // of union/enterWelfare
    };
    explicit WelfarePopup(const Options& options);

private:
    struct Welfare {
        Json record;
        bool isClaimed = false;
        GuildWelfareStatus state = GuildWelfareStatus::NotOpen;
        TimePoint changesAt;
    };
    void load(const Json& reply);
    void refetch() override;
    void fillRow(Ui& row, const Welfare& welfare);
    void claimWeeklyGift(const Welfare& welfare);
    void startFeast(const Welfare& welfare);
    Welfare& welfareById(int id);
    static Price costOf(const Welfare& welfare);     // of the weekly gift
    static bool lacksFunds(const Welfare& welfare);  // the guild, for a feast
    static bool lacksLevel(const Welfare& welfare);  // the player for his gift, its hall for a feast

    List<Welfare> welfares_;
    RowList<Welfare> rows_;
};

void openWelfare(class Scope& owner);
