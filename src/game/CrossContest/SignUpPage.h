#pragma once
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Lists the best sixteen players and lets the player sign up for the knockout rounds.
class SignUpPage : public Page {
public:
    explicit SignUpPage(Size size);
    void refetch() override;

private:
    void loadAndShowIsSignedUp(const Json& reply);
    std::string signUpRequirementText() const;
    void refreshSignUpLabel();
    void editDefence();
    void confirmSignUp();
    void sendSignUp();

    List<Contestant> selectionTopPlayers_;
    RowList<Contestant> topPlayerRows_;
    // The value is 0 while the position is unknown.
    int ownSelectionPosition_ = 0;
    bool isSignedUp_ = false;
};
