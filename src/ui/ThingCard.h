#pragma once
#include <string>

#include "data/Thing.h"
#include "engine/Scope.h"

// Something of one's own as a tall card: its figure on the colour of its quality, its stars and its name. Layouts have
// it as <card name="card" width="220"/>; its height follows.
class ThingCard : public Widget {
public:
    ThingCard();
    void show(const Thing& thing, const std::string& note = {});  // behind the name: "+3"
    Node& stars() { return *stars_; }                             // once it shows something

private:
    void onSize() override;

    Thing thing_;
    std::string note_;
    Ref<Node> stars_;
    bool shown_ = false;
};
