#pragma once
#include "data/GameTime.h"
#include "data/GuildTypes.h"
#include "data/Price.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// What the guild does for its members: a gift each week, and the feast that its leaders give.
class WelfareBox : public Popup {
public:
    struct Options {
        Value reply;  // of union/enterWelfare
    };
    explicit WelfareBox(const Options& options);

private:
    struct Welfare {
        Value told;
        bool taken = false;
        GUILD_FULI_OPEN_TYPE state = GUILD_FULI_OPEN_TYPE::notOpen;
        Moment until;
    };
    void load(const Value& reply);
    void renew() override;
    void bind(Ui& row, const Welfare& one);
    void take(const Welfare& one);
    void give(const Welfare& one);
    Welfare& of(int id);
    static Price costOf(const Welfare& one);     // of the weekly gift
    static bool lacksFunds(const Welfare& one);  // the guild, for a feast
    static bool lacksLevel(const Welfare& one);  // the player for his gift, its hall for a feast

    List<Welfare> all_;
    RowList<Welfare> rows_;
};

void visitWelfare(class Scope& asking);
