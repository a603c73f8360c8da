#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Action.h"
#include "engine/Context.h"
#include "engine/Geometry.h"
#include "engine/PictureBook.h"

// A number in the course of a movement, whose time goes from 0 to 1.
struct Track {
    struct Key {
        float time, value;
    };
    std::vector<Key> keys;
    Ease ease = Ease::Linear;
    float at(float time) const;
};

// What can change about a picture. Angles are in degrees, clockwise from above.
enum class Trait { X, Y, Angle, Turn, Reach, Scale, Wide, High, Fade, Head, Tail };
inline constexpr std::size_t traitCount = 11;

struct Course {
    Course();
    std::array<Track, traitCount> tracks;
    Track& operator[](Trait trait) { return tracks[std::size_t(trait)]; }
    float at(Trait trait, float time) const;
};

// One picture of a figure, or many copies of it that differ by chance and come one after the other.
struct Layer {
    std::string picture;  // none: a plain area of one point, to be made `wide` and `high`
    Course course;
    std::array<float, traitCount> vary{}, step{};  // by chance to both sides; from one copy to the next
    int z = 0, copies = 1;
    float from = 0, to = 1;  // when it is there
    float over = 0;          // the share of this time over which the copies set out,
    float life = 1;          // and that in which each runs its course
    bool again = false;      // each starts anew while there is time
    bool ahead = false;      // turned the way it goes
    float flat = 1;          // how high the circle of `Angle` and `Reach` is for its width
    Point pivot{0.5f, 0.5f};
    Color color, later;
};

struct Movement {
    struct Event {
        std::string name;
        float at;  // seconds
    };
    std::string name;
    float seconds = 0.5f;
    bool loop = false;
    bool stays = false;  // the figure keeps its last pose, instead of going back to its first movement
    std::vector<Event> events;
    Course body;  // of the whole figure with all that hangs on it
    std::vector<Layer> layers;
};

// An effect as assets/effects describes it.
struct Figure {
    Size drawn{100, 100};  // the room that its numbers are meant for
    Size size{100, 100};   // and that it takes: places spread, pictures stay as they are
    bool fillsScreen = false;
    float scale = 1;
    std::string word;
    std::map<std::string, Point, std::less<>> parts;  // from the middle
    std::vector<Movement> movements;                  // at least one
};

// All that assets/effects/*.json says.
class Figures {
public:
    Figures() { reload(); }
    std::shared_ptr<const Figure> get(const std::string& name);
    void reload();  // after an update

private:
    std::shared_ptr<const Figure> read(const std::string& name);

    PictureBook book_;
    std::unordered_map<std::string, std::shared_ptr<const Figure>> known_;
};

inline Figures& figures() {
    return context().service<Figures>();
}
