#pragma once
#include <set>

#include "data/Owned.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// A spirit is fed with others, as many as it can digest. Each choice shows at once what it would bring.
class SpiritFeeding : public BaseScene {
public:
    explicit SpiritFeeding(ObjectId object);
    std::unique_ptr<BaseScene> again() const override;

private:
    void onEnter() override;
    void renew() override;
    void refresh();
    void showFoods();
    long long gain() const;  // from what is chosen

    void choose(const Owned& food);  // or leave it again
    void chooseByStars(const std::set<int>& stars);
    void feed();
    void fly(const List<ObjectId>& eaten);

    const ObjectId object_;
    Owned spirit_;
    List<ObjectId> chosen_;  // by object
    RowList<Owned> foods_;
};
