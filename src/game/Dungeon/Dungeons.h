#pragma once

#include "data/Modes.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

// The dungeons beside the campaign: which are open, and how often the player may still fight there today.
class Dungeons {
public:
    struct Tries {
        int left = 0, bought = 0;
        int limit = -1;  // of purchases a day; less than 0: only the server knows
        int cost = 0;    // of the next one, in gold
    };
    struct Activity {
        int id = 0;
        bool isOpen = false;  // today
        Tries tries;
        int pass = 0;  // an item that lets in when no try is left; 0: none
        long long passes = 0;
    };
    struct TrueBody {
        int id = 0;
        bool isOpen = false;
    };

    Question ask(CHALLENGE_TYPE page);  // how it is now

    int cleared() const { return cleared_; }                          // elite dungeons, one after the other
    const List<Activity>& activities() const { return activities_; }  // those that are open come first
    const List<TrueBody>& trueBodies() const { return trueBodies_; }
    Activity activity(int id) const;               // an unknown one is closed
    const Tries& elite() const { return elite_; }  // shared by all of them, as are those of the true bodies
    const Tries& bodies() const { return bodies_; }

    void bought(CHALLENGE_TYPE page, int activity, const Value& reply);
    void won(CHALLENGE_TYPE page, int activity = 0);  // which takes a try

    static constexpr const char* elitePlace = "elite_dungeons";  // where the player has left their list

private:
    void load(CHALLENGE_TYPE page, const Value& reply);
    Tries& tries(CHALLENGE_TYPE page, int activity);
    void count(CHALLENGE_TYPE page);  // for the badges

    int cleared_ = 0;
    Tries elite_, bodies_, unknown_;
    List<Activity> activities_;
    List<TrueBody> trueBodies_;
};

inline Dungeons& dungeons() {
    return context().model<Dungeons>();
}

inline constexpr int robTheRich = 1;                // the activity that asks for a level,
bool mayFight(const Dungeons::Activity& activity);  // all others for the right day

class Navigator;
void addDungeonScreens(Navigator& navigator);
