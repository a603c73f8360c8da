#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Value.h"

// What assets/pictures/*.json says about pictures. A line tells of one picture or, with *, of a whole family. An exact
// name wins, then the family that spells out most of the name. Names may come with a leading # and without
// ".png"; those written with it here may also come without their folders.
class PictureBook {
public:
    struct Line {
        Value says;         // nothing if nobody tells of that name
        std::string name;   // in full, if it is told of one by one
        std::string star;   // what the first * stands for, or the first that is a number
        std::string state;  // "down" for a name that only its released twin tells of, and so on
    };

    void readFolder(const std::string& folder);
    void read(std::string_view json, const std::string& source);
    Line find(std::string_view name) const;
    const std::unordered_map<std::string, Value>& exact() const { return exact_; }

    static std::string plainName(std::string_view name);

private:
    struct Family {
        std::vector<std::string> parts;  // between the stars
        std::size_t told = 0;            // letters in them
        Value says;
    };
    struct Match {
        const Family* family = nullptr;
        std::string star;
    };
    void add(std::string_view name, const Value& says);
    const std::pair<const std::string, Value>* named(const std::string& name) const;
    void match(std::string_view name, Match& best) const;

    std::unordered_map<std::string, Value> exact_;
    std::unordered_map<std::string, std::string> withoutFolder_;     // the full names
    std::unordered_map<std::string, std::vector<Family>> families_;  // by what stands before the first star
    std::size_t longest_ = 0;                                        // of those beginnings
};
