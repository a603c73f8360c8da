#pragma once
#include "engine/List.h"
#include "game/Contest/PlayerRow.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Where the player signs up for the knockout, and then says who fights for him there. It names the sixteen best and his
// own place.
class SignUpPage : public Page {
public:
    explicit SignUpPage(Size size);
    void renew() override;

private:
    void show(const Value& reply);
    std::string rule() const;  // who may sign up
    void showState();
    void arrange();
    void offer();
    void signUp();

    List<PlayerRow> best_;
    RowList<PlayerRow> list_;
    int place_ = 0;  // 0: it is not known
    bool signed_ = false;
};
