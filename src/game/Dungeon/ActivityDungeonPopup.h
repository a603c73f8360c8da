#pragma once
#include "engine/List.h"
#include "game/Dungeon/Dungeons.h"
#include "game/Player/Squad.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// One activity: who goes there for the player, and on how many levels it can be fought.
class ActivityDungeonPopup : public Popup {
public:
    struct Options {
        int dungeonId;
        Json reply;  // of actbattle/actDetail
    };
    explicit ActivityDungeonPopup(const Options& options);

    void refetch() override;

private:
    struct Difficulty {
        int number, minPlayerLevel;  // of the player, for which it is open
        long long recommendedPower;
    };
    List<Difficulty> difficulties() const;
    bool isOpen(const Difficulty& difficulty) const;
    void fillDifficultyRow(Ui& row, const Difficulty& difficulty) const;
    void showTries();
    void showLineUp();
    void chooseHeroes();
    void offerTries();
    void fight(int difficulty);

    const int dungeonId_;
    const Json dungeonRow_;
    const int playerLevel_;  // as the server knows it
    long long lineUpPower_;
    const List<Candidate> candidates_;  // who may go,
    Squad squad_;                       // and who does
    RowList<Difficulty> list_;
};

// What an activity may bring, on each of its levels.
class DungeonDropsPopup : public Popup {
public:
    struct Options {
        int dungeonId;
    };
    explicit DungeonDropsPopup(const Options& options);

private:
    RowList<int> list_;
};
