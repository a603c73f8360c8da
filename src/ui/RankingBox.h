#pragma once
#include <functional>
#include <string>

#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// Who did most, best or longest: a list that the servers are asked for, or that is known already.
//     open<RankingBox>({.title = tr("@Damage"), .ask = {request::bossRanks}, .read = ranked, .look = showThatLineUp});
class RankingBox : public Popup {
public:
    struct Place {
        int rank = 0;  // 0: he stands out among them, as who gave the last blow
        std::string name, guild = {};
        int level = 0;  // 0: it says nothing
        Words facts = {};
        std::string account = {};  // "": nobody to be looked at
    };
    struct Options {
        std::string title;
        std::string heading = {};
        List<Place> places = {};  // or, if the servers tell them:
        std::optional<Question> ask = {};
        std::function<List<Place>(const Value& reply)> read = {};
        std::function<Words(const Value& reply)> own = {};  // how the player himself stands
        int least = 0;                                      // so many lines; those that nobody holds say so
        std::function<void(const Place& place)> look = {};  // at his line-up
    };
    explicit RankingBox(Options options);

private:
    void show(List<Place> places);

    const Options options_;
};
