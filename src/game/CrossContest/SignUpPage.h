#pragma once
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Where the player signs up for the knockout, and then says who fights for him there. It names the sixteen best and his
// own place.
class SignUpPage : public Page {
public:
    explicit SignUpPage(Size size);
    void refetch() override;

private:
    void show(const Json& reply);
    std::string signUpRuleText() const;  // who may sign up
    void showState();
    void editDefence();
    void confirmSignUp();
    void sendSignUp();

    List<Contestant> topPlayers_;
    RowList<Contestant> list_;
    int ownPosition_ = 0;  // 0: it is not known
    bool isSignedUp_ = false;
};
