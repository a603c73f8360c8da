#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "data/Reward.h"
#include "net/Sender.h"

// Taking a gift, wherever it waits: what it brings is shown and money follows. After a refusal it can be tried again.
struct Claim {
    std::vector<Reward> things;
    std::function<void(const Value& reply)> taken = {};  // what else has changed; also when the screen is gone
    std::function<void()> show = {};                     // on the screen, before the things are shown
    std::function<void()> doubtful = {};                 // no answer came: it may have been taken all the same
    std::string title = {};                              // over the things; else the usual one
    bool insists = false;                                // a refusal has to be read
};
void claim(Scope& asking, const Request& request, std::vector<Value::Entry> values, Claim how);

// They are in the player's bags now, and what only the servers count has grown.
void receive(const std::vector<Reward>& things);

// Gold and silver among them reach the player's money, where a reply does not tell how much he has now.
void earn(const std::vector<Reward>& things);

// Whether the player's bags have room for gifts, as the server has told along with them.
class GiftRoom {
public:
    void load(const Value& full, const Value& bags);
    bool enough() const;  // else he has read so, and may make room

private:
    std::shared_ptr<bool> full_ = std::make_shared<bool>(false);
    Value bags_;
};
