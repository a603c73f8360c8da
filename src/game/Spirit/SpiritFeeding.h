#pragma once
#include <set>

#include "data/Owned.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// A spirit is fed with others, as many as it can digest. Each choice shows at once what it would bring.
class SpiritFeeding : public BaseScene {
public:
    explicit SpiritFeeding(std::string object);

private:
    void onEnter() override;
    void renew();
    void refresh();
    void showFoods();
    long long gain() const;  // from what is chosen

    void choose(const Owned& food);  // or leave it again
    void chooseByStars(const std::set<int>& stars);
    void feed();
    void fly(const std::vector<std::string>& eaten);

    const std::string object_;
    Owned spirit_;
    std::vector<std::string> chosen_;  // by object
    RowList<Owned> foods_;
};
