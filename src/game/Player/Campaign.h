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
    struct Progress {
        int world = 0, chapter = 0, stage = 0;
        friend bool operator==(const Progress&, const Progress&) = default;
    };
    struct Stage {
        int remainingTries = 0, remainingSweeps = 0;  // left today
        int bestStars = 0;                            // the best grade won
    };
    enum class Chest { Closed = 1, Claimable, Claimed };
    struct Chapter {
        std::map<int, Stage> stages;
        List<Chest> chests;
        int stars = 0;
        TimePoint sweepCooldownEnd;  // until then nothing can be fought in a row,
        int skipCooldownGold = 0;    // unless this is paid
        bool isCooldownKnown = true;
    };

    void loadWorld(int world, const Json& reply);
    void loadChapter(int chapter, const Json& reply);
    void recordWin(int stage, int stars, int winCount = 1);
    void recordSweep(int stage, int stars, int winCount);  // won in a row, after which all need a rest
    void markChestClaimed(int chapter, int chestNumber);   // from 1
    void startSweepCooldown(int chapter, const Json& seconds);

    const Progress& furthestProgress() const { return furthestProgress_; }
    CheckedPointer<const Chapter> chapter(int chapterId) const;  // null: not asked for yet
    int chapterStars(int chapter) const;
    bool hasClaimableChest(int chapter) const { return claimableChapters_.contains(chapter); }
    bool worldHasClaimableChest(int world) const { return claimableWorlds_.contains(world); }

    Request chapterRequest(int chapter) const;            // how it is now
    List<Request> missingRequests(int chapter);           // what is not known of it and its world
    List<Request> missingWorldRequests(int world) const;  // 0: the furthest

    // What has opened since it was told last; 0: nothing.
    int takeNewChapter();
    int takeNewWorld();
    int takeNewStage();

    bool isResultUnknown = false;  // a fight was asked for and not answered: it may have been won
    int lastShownWorld = 0;        // on the map, last time; 0: the furthest
    FullBags fullBags;             // that would not hold what is won

private:
    void makeNextChestClaimable(int chapterId, Chapter& chapter);
    void updateChestMarks(int chapterId);
    void advanceProgress(int wonStage);

    Progress furthestProgress_;
    int announcedWorld_ = 0, announcedChapter_ = 0, announcedStage_ = 0;
    std::set<int> loadedWorlds_;         // that have been told
    std::map<int, int> starsByChapter_;  // of all their fields
    std::set<int> claimableChapters_;    // fields with a chest to take,
    std::set<int> claimableWorlds_;      // and worlds with such fields
    std::map<int, Chapter> chapters_;
    long lastLostRequest_ = 0;  // the last question that was, when they were told
};

inline Campaign& campaign() {
    return context().model<Campaign>();
}
