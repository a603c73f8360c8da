#pragma once
#include <functional>
#include <string>

#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// Who did most, best or longest: a list that the servers are asked for, or that is known already.
//     open<RankingPopup>({.title = tr("@Damage"), .ask = {request::bossRanks}, .read = ranked, .look =
//     showThatLineUp});
class RankingPopup : public Popup {
public:
    struct Entry {
        int position = 0;  // 0: he stands out among them, as who gave the last blow
        std::string name, guildName = {};
        int level = 0;  // 0: it says nothing
        RichString details = {};
        std::string accountId = {};  // "": nobody to be looked at
    };
    struct Options {
        std::string title;
        std::string heading = {};
        List<Entry> entries = {};  // or, if the servers tell them:
        std::optional<Request> request = {};
        std::function<List<Entry>(const Json& reply)> readEntries = {};
        std::function<RichString(const Json& reply)> ownPositionText = {};  // how the player himself stands
        int minEntryCount = 0;                                      // so many lines; those that nobody holds say so
        std::function<void(const Entry& place)> onShowLineUp = {};  // at his line-up
    };
    explicit RankingPopup(Options options);

private:
    void showEntries(List<Entry> entries);

    const Options options_;
};
