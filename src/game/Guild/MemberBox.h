#pragma once
#include <functional>
#include <string>

#include "data/Value.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// What the player may do about a member of his guild, by the posts of both; of himself, whether he stays.
class MemberBox : public Popup {
public:
    struct Options {
        Value member;
        std::string deputyName = {};                   // of the guild's present deputy leader; empty if there is none
        std::function<void(Keep place)> changed = {};  // his post, or he is gone, or was asked for friendship
    };
    explicit MemberBox(Options options);

private:
    void appoint(int job);
    void appointDeputy();
    void dismiss();
    void befriend();
    void leaveGuild();

    const Options options_;
    int friendship_ = 0;
};
