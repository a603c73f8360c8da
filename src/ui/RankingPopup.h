#pragma once
#include <functional>
#include <string>

#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// Shows a ranking, either from given entries or from a server's reply.
//     open<RankingPopup>({.title = tr("@Damage"),
//                        .request = {request::worldBossRanking},
//                        .readEntries = readRanks,
//                        .onShowLineUp = openLineUp});
class RankingPopup : public Popup {
public:
    struct Entry {
        // Whoever killed a boss has a highlighted row of their own, above the first position.
        static constexpr int bossKillerPosition = 0;
        int position = 1;
        std::string name, guildName = {};
        // A row with level 0 shows no level.
        int level = 0;
        RichString details = {};
        // A row without an account has no button for the player's line-up.
        std::string account = {};
    };
    struct Options {
        std::string title;
        std::string noteBelowTitle = {};
        List<Entry> entries = {};
        // The reply to this request replaces `entries`.
        std::optional<Request> request = {};
        std::function<List<Entry>(const Json& reply)> readEntries = {};
        // Returns the text about the player's own position.
        std::function<RichString(const Json& reply)> ownPositionText = {};
        // Missing entries are shown as empty positions.
        int minShownPositions = 0;
        std::function<void(const Entry& entry)> onShowLineUp = {};
    };
    explicit RankingPopup(Options options);

private:
    void showEntries(List<Entry> entries);

    const Options options_;
};
