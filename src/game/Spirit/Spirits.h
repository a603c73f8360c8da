#pragma once
#include <functional>
#include <set>

#include "data/Owned.h"
#include "engine/List.h"
#include "net/Sender.h"

// How far the player has come in gathering spirits. The spirits themselves are in player().spirits().
class Spirits : public Freshness {
public:
    // All of it and the spirits, as far as they are outdated.
    List<Question> questions();
    void renew(Scope& asking, std::function<void()> then);

    // What replies tell.
    void gathered(const Value& reply);   // new spirits, and where the next one comes from
    void raised(const Value& reply);     // the next one comes from higher up
    void converted(const Value& reply);  // many at once, of which some have become experience
    void exchanged(const Value& reply);  // that experience has become spirits again

    int way() const { return way_; }            // of the five to gather them, the one that is next
    long long pills() const { return pills_; }  // that lead higher up
    long long spare() const { return spare_; }  // experience of those that were not kept

private:
    int way_ = 1;
    long long pills_ = 0, spare_ = 0;
};

inline Spirits& spirits() {
    return context().model<Spirits>();
}

// Those that have come since: an answer may get lost after all was done.
std::set<ObjectId> spiritsHeld();
List<Owned> spiritsSince(const std::set<ObjectId>& held);

constexpr int waysToGather = 5;
long long gatheringPrice(int way);  // of one spirit, in silver
long long priceOfTen();
int spiritPlacesLeft();
