#pragma once
#include <functional>
#include <string>

#include "data/Reward.h"
#include "engine/List.h"
#include "game/Player/FullBags.h"
#include "net/Sender.h"

// Taking a gift, wherever it waits: the player has what it brings and sees it. Full bags come first, and the gift once
// there is room. After a refusal it can be tried again.
struct Claim {
    List<Reward> things;
    std::function<List<Reward>(const Value& reply)> told = {};  // where the answer says what it was
    std::function<void(const Value& reply)> taken = {};         // what else has changed; also when the screen is gone
    std::function<void(const Value& reply)> show = {};          // on the screen, before the things are shown
    std::function<void()> doubtful = {};                        // it may have been taken, or be gone: to be looked up
    std::string title = {};                                     // over the things; else the usual one
    // Shows the things; else the usual popup does.
    std::function<void(const List<Reward>& things, const std::string& title)> present = {};
    bool insists = false;  // a refusal has to be read
    FullBags full = {};    // as the servers have told along with the gifts
};
void claim(Scope& asking, const Request& request, List<Value::Entry> values, Claim how);
