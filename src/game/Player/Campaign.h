#pragma once
#include <map>
#include <set>

#include "data/GameTime.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/FullBags.h"
#include "net/Sender.h"

// How far the player has come in the campaign. Worlds hold fields, fields hold stages, and a stage is won in up to
// three grades. What has not been asked for yet is not known here; wins count at once, before the server says so again.
class Campaign {
public:
    struct Place {
        int world = 0, field = 0, stage = 0;
        friend bool operator==(const Place&, const Place&) = default;
    };
    struct Stage {
        int tries = 0, sweeps = 0;  // left today
        int stars = 0;              // the best grade won
    };
    enum class Chest { Closed = 1, Waiting, Taken };
    struct Field {
        std::map<int, Stage> stages;
        List<Chest> chests;
        int stars = 0;
        Moment restedAt;   // until then nothing can be fought in a row,
        int restCost = 0;  // unless this is paid
        bool restKnown = true;
    };

    void loadWorld(int world, const Value& reply);
    void loadField(int field, const Value& reply);
    void won(int stage, int grade, int times = 1);
    void swept(int stage, int grade, int times);  // won in a row, after which all need a rest
    void take(int field, int chest);              // from 1
    void rest(int field, const Value& seconds);

    const Place& furthest() const { return furthest_; }
    Maybe<const Field> field(int id) const;  // null: not asked for yet
    int stars(int field) const;
    bool hasWaitingChest(int field) const { return waiting_.contains(field); }
    bool hasWaitingChests(int world) const { return waitingWorlds_.contains(world); }

    Question ask(int field) const;                   // how it is now
    List<Question> questions(int field);             // what is not known of it and its world
    List<Question> worldQuestions(int world) const;  // 0: the furthest

    // What has opened since it was told last; 0: nothing.
    int tellNewField();
    int tellNewWorld();
    int tellNewStage();

    bool unsure = false;  // a fight was asked for and not answered: it may have been won
    int shownWorld = 0;   // on the map, last time; 0: the furthest
    FullBags fullBags;    // that would not hold what is won

private:
    void openChest(int id, Field& field);
    void markChests(int id);
    void moveOn(int stage);

    Place furthest_;
    int toldWorld_ = 0, toldField_ = 0, toldStage_ = 0;
    std::set<int> worlds_;         // that have been told
    std::map<int, int> stars_;     // of all their fields
    std::set<int> waiting_;        // fields with a chest to take,
    std::set<int> waitingWorlds_;  // and worlds with such fields
    std::map<int, Field> fields_;
    long lost_ = 0;  // the last question that was, when they were told
};

inline Campaign& campaign() {
    return context().model<Campaign>();
}
