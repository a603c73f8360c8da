#pragma once

#include "data/Modes.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

// The dungeons beside the campaign: which are open, and how often the player may still fight there today.
class Dungeons {
public:
    struct Tries {
        int remaining = 0, bought = 0;
        int maxPurchases = -1;  // of purchases a day; less than 0: only the server knows
        int nextCostGold = 0;   // of the next one, in gold
    };
    struct Activity {
        int id = 0;
        bool isOpen = false;  // today
        Tries tries;
        int passItemId = 0;  // an item that lets in when no try is left; 0: none
        long long passCount = 0;
    };
    struct TrueBody {
        int id = 0;
        bool isOpen = false;
    };

    Request pageRequest(DungeonKind page);  // how it is now

    int clearedEliteCount() const { return clearedEliteCount_; }      // elite dungeons, one after the other
    const List<Activity>& activities() const { return activities_; }  // those that are open come first
    const List<TrueBody>& trueBodies() const { return trueBodies_; }
    Activity activity(int id) const;                         // an unknown one is closed
    const Tries& eliteTries() const { return eliteTries_; }  // shared by all of them, as are those of the true bodies
    const Tries& trueBodyTries() const { return trueBodyTries_; }

    void loadPurchase(DungeonKind page, int activity, const Json& reply);
    void useTry(DungeonKind page, int activity = 0);  // which takes a try

    static constexpr const char* eliteScrollKey = "elite_dungeons";  // where the player has left their list

private:
    void load(DungeonKind page, const Json& reply);
    Tries& triesOf(DungeonKind page, int activity);
    void updateBadge(DungeonKind page);  // for the badges

    int clearedEliteCount_ = 0;
    Tries eliteTries_, trueBodyTries_, unknownTries_;
    List<Activity> activities_;
    List<TrueBody> trueBodies_;
};

inline Dungeons& dungeons() {
    return context().model<Dungeons>();
}

inline constexpr int robTheRichDungeon = 1;            // the activity that asks for a level,
bool isFightable(const Dungeons::Activity& activity);  // all others for the right day

class Navigator;
void registerDungeonScreens(Navigator& navigator);
