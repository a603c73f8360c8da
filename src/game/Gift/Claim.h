#pragma once
#include <functional>
#include <memory>
#include <string>

#include "data/Reward.h"
#include "engine/List.h"
#include "net/Sender.h"

// Whether the player's bags have room for gifts, as the server has told along with them.
class GiftRoom {
public:
    void load(const Value& full, const Value& bags);
    bool enough() const;  // else he has read so, and may make room

private:
    std::shared_ptr<bool> full_ = std::make_shared<bool>(false);
    Value bags_;
};

// Taking a gift, wherever it waits: the player has what it brings and sees it. Full bags come first, and the gift once
// there is room. After a refusal it can be tried again.
struct Claim {
    List<Reward> things;
    std::function<List<Reward>(const Value& reply)> told = {};  // where the answer says what it was
    std::function<void(const Value& reply)> taken = {};         // what else has changed; also when the screen is gone
    std::function<void(const Value& reply)> show = {};          // on the screen, before the things are shown
    std::function<void()> doubtful = {};                        // it may have been taken, or be gone: to be looked up
    std::string title = {};                                     // over the things; else the usual one
    bool insists = false;                                       // a refusal has to be read
    GiftRoom room = {};
};
void claim(Scope& asking, const Request& request, List<Value::Entry> values, Claim how);
