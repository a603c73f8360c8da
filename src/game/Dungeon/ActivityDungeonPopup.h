#pragma once
#include "engine/List.h"
#include "game/Dungeon/Dungeons.h"
#include "game/Player/Squad.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Shows an activity dungeon: the player's squad for it, and a row with a fight button for each difficulty.
class ActivityDungeonPopup : public Popup {
public:
    struct Options {
        int dungeonId;
        // The reply to `request::activityDungeonDetails`.
        Json detailsReply;
    };
    explicit ActivityDungeonPopup(const Options& options);

    void refetch() override;

private:
    struct Difficulty {
        int number, minPlayerLevel;
        long long recommendedPower;
    };
    List<Difficulty> allDifficulties() const;
    bool isOpenForPlayer(const Difficulty& difficulty) const;
    void fillDifficultyRow(Ui& row, const Difficulty& difficulty) const;
    void showTriesAndDifficulties();
    void showSquad();
    void chooseHeroes();
    void confirmBuyingTry();
    void fight(int difficultyNumber);

    const int dungeonId_;
    const Json dungeonRow_;
    // The server's value, which the client's own copy may lag behind.
    const int serverPlayerLevel_;
    long long squadPower_;
    const List<Candidate> candidates_;
    Squad squad_;
    RowList<Difficulty> list_;
};

// Lists the possible rewards of an activity dungeon for each difficulty.
class ActivityDungeonDropsPopup : public Popup {
public:
    explicit ActivityDungeonDropsPopup(int dungeonId);

private:
    RowList<int> difficultyIndexList_;
};
