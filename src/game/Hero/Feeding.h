#pragma once
#include "data/Owned.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/LevelBar.h"

// A hero gains experience: up to five others are fed to him, or souls are. Each choice shows at once what it would
// bring.
class Feeding : public BaseScene {
public:
    explicit Feeding(ObjectId hero);  // by object
    std::unique_ptr<BaseScene> again() const override;

private:
    void turnTo(int page);
    void ask();

    // Others
    void pick();
    void showHeroes();
    void pickByItself();
    void choose(List<ObjectId> foods);
    void preview();
    void showPreview(const Value& hero);
    void showFoods();
    void feed();

    // Souls
    void askForSouls();
    void showSouls(const Value& hero);
    void feedSouls(int steps);

    void celebrateLevel(const Progress& now, const Value& base, Handler next);

    const ObjectId hero_;
    int page_ = 0;                        // 0: others, 1: souls
    List<ObjectId> foods_;                // by object, in the order in which they were picked
    Value reply_, souls_;                 // the last answers, about the hero as he is and as he would be
    Scope growing_{this}, asking_{this};  // what comes next, and what it would take
};

void openFeeding(const Node& over, const ObjectId& hero);  // over the screen that asked, which then shows him as he is
