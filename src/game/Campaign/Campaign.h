#pragma once
#include <map>
#include <set>
#include <vector>

#include "engine/Context.h"
#include "net/Sender.h"

class Navigator;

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
        std::vector<Chest> chests;
        int stars = 0;
    };

    void loadWorld(int world, const Value& reply);
    void loadField(int field, const Value& reply);
    void won(int stage, int grade, int times = 1);

    const Place& furthest() const { return furthest_; }
    const Field* field(int id) const;  // null: not asked for yet
    int stars(int field) const;
    bool hasWaitingChest(int field) const { return waiting_.contains(field); }

    std::vector<Question> questions(int field) const;  // what is not known of it and its world

private:
    void openChest(int id, Field& field);
    void moveOn(int stage);

    Place furthest_;
    std::set<int> worlds_;      // that have been told
    std::map<int, int> stars_;  // of all their fields
    std::set<int> waiting_;     // fields with a chest to take
    std::map<int, Field> fields_;
};

inline Campaign& campaign() {
    return context().model<Campaign>();
}

void addCampaignScreens(Navigator& navigator);
