#pragma once
#include "data/Owned.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/ChangeView.h"
#include "ui/LevelBar.h"

class PetSkillView;

// A pet gets stronger: fed with pills it gains levels, and its skills are raised one by one. Each pill shows at once
// what it would bring.
class PetFeeding : public BaseScene {
public:
    explicit PetFeeding(ObjectId pet);  // by object
    std::unique_ptr<BaseScene> again() const override;

private:
    void turnTo(int page);

    // Levels
    bool mayRise() const;  // it has said why not
    bool mayAdd() const;   // another pill; the same
    void fill();           // as many as it still needs and he can pay
    void choose(int pills);
    void preview();
    void showPet(List<Change> values, const Progress& next);
    void showPreview(const Value& reply);
    void showPills();
    void showCost(long long silver);  // of those that are chosen, and how many there are
    void feed();
    void celebrateMeal(const Progress& now, const Value& base);

    void mark(int skill);  // of the four, from 1

    Owned pet_;             // as it was last
    int pills_ = 0;         // that are chosen
    bool filling_ = false;  // by themselves
    Value reply_;           // the last preview
    PetSkillView* skill_ = nullptr;
    int marked_ = 1;
    Scope growing_{this}, asking_{this};  // the next meal, and what it would bring
};

void openPetFeeding(const Node& over, const ObjectId& pet);  // over the screen that asked, which then shows it as it is
