#pragma once
#include "engine/List.h"
#include "game/Dungeon/Dungeons.h"
#include "game/Player/Squad.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// One activity: who goes there for the player, and on how many levels it can be fought.
class ActivityBox : public Popup {
public:
    struct Options {
        int dungeon;
        Value reply;  // of actbattle/actDetail
    };
    explicit ActivityBox(const Options& options);

    void renew() override;

private:
    struct Grade {
        int number, level;  // of the player, for which it is open
        long long power;
    };
    List<Grade> grades() const;
    bool isOpen(const Grade& grade) const;
    void bindGrade(Ui& row, const Grade& grade) const;
    void showTries();
    void showLineUp();
    void chooseHeroes();
    void buyTries();
    void fight(int grade);

    const int dungeon_;
    const Value row_;
    const int level_;  // as the server knows it
    long long power_;
    const List<Candidate> heroes_;  // who may go,
    Squad squad_;                   // and who does
    RowList<Grade> list_;
};

// What an activity may bring, on each of its levels.
class DropsBox : public Popup {
public:
    struct Options {
        int dungeon;
    };
    explicit DropsBox(const Options& options);

private:
    RowList<int> list_;
};
