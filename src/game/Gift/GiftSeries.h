#pragma once
#include <functional>
#include <set>
#include <string>

#include "engine/Life.h"
#include "engine/List.h"
#include "game/Gift/Claim.h"

class Node;
class CollectedRewards;

// Gifts that wait side by side, so that a whole page of them needs one confirmation. The popup that shows what the
// first one brought offers to claim the others, and adds up what they bring. Each is claimed as if its button were
// touched.
class GiftSeries {
public:
    struct Options {
        std::function<List<int>()> waiting;   // the ids of the gifts that need nothing but a touch
        std::function<void(int gift)> claim;  // joins the series
    };
    void open(Node& list, Options options);  // the series ends with the list that shows the gifts

    void join(Claim& how, int gift);

private:
    List<int> others() const;
    void show(const List<Reward>& things, const std::string& title);
    void claimNext();

    Options options_;
    Ref<Node> list_;
    Ref<CollectedRewards> popup_;
    std::set<int> claimed_;  // since the popup opened, whatever became of them
};
