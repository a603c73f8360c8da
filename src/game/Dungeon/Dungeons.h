#pragma once

#include "data/Modes.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

// Knows which dungeons beside the campaign are open, and how many tries the player has left in them today.
class Dungeons {
public:
    struct Tries {
        int remaining = 0, purchasedToday = 0;
        // Without a value, only the server knows the limit.
        std::optional<int> maxDailyPurchasesIfKnown;
        int nextPurchaseGold = 0;
    };
    struct ActivityDungeonState {
        int id = 0;
        bool isOpen = false;
        Tries tries;
        // The item that allows a fight when no tries are left; 0 if there is none.
        int extraTryItemId = 0;
        long long ownedExtraTryItemCount = 0;
    };
    struct TrueBodyDungeonState {
        int id = 0;
        bool isOpen = false;
    };

    Request pageRequest(DungeonKind dungeonKind);

    int clearedEliteCount() const { return clearedEliteCount_; }
    // Open dungeons come first.
    const List<ActivityDungeonState>& activityDungeons() const { return activityDungeons_; }
    const List<TrueBodyDungeonState>& trueBodyDungeons() const { return trueBodyDungeons_; }
    // An unknown id gives a closed dungeon without tries.
    ActivityDungeonState activityDungeon(int id) const;
    // All elite dungeons share their tries, and so do all true bodies.
    const Tries& eliteTries() const { return eliteTries_; }
    const Tries& trueBodyTries() const { return trueBodyTries_; }

    // Takes over the reply to a purchase of tries.
    void loadPurchase(DungeonKind dungeonKind, int activityDungeonId, const Json& reply);
    // Counts one try less after a fight, without asking the server.
    void countUsedTry(DungeonKind dungeonKind, int activityDungeonId = 0);

    // The key in `player().scrollOffsets()` for the list of elite dungeons.
    static constexpr const char* eliteScrollKey = "elite_dungeons";

private:
    void load(DungeonKind dungeonKind, const Json& reply);
    Tries& triesOf(DungeonKind dungeonKind, int activityDungeonId);
    void updateTriesBadge(DungeonKind dungeonKind);

    int clearedEliteCount_ = 0;
    Tries eliteTries_, trueBodyTries_, unknownDungeonTries_;
    List<ActivityDungeonState> activityDungeons_;
    List<TrueBodyDungeonState> trueBodyDungeons_;
};

inline Dungeons& dungeons() {
    return context().model<Dungeons>();
}

inline constexpr int robTheRichDungeonId = 1;
// The server's id for all true body dungeons together.
inline constexpr int trueBodiesId = 7;

// Returns the table row of an activity dungeon.
Json activityDungeonRow(int dungeonId);

class Navigator;
void registerDungeonsScreen(Navigator& navigator);
