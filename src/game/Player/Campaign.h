#pragma once
#include <map>
#include <set>

#include "data/ServerClock.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/FullBags.h"
#include "net/Sender.h"

// These functions return the rows of the tables, or null for unknown ids.
Json stageRow(int stageId);
Json chapterRow(int chapterId);
Json worldRow(int worldId);

// The player's progress in the campaign, as far as servers have been asked for it. Wins are recorded at once, before
// the server confirms them.
class Campaign {
public:
    struct StagePath {
        int worldId = 0, chapterId = 0, stageId = 0;
        friend bool operator==(const StagePath&, const StagePath&) = default;
    };
    struct StageProgress {
        int remainingTriesToday = 0;
        int bestStars = 0;
    };
    enum class Chest { Closed = 1, Claimable, Claimed };
    struct ChapterProgress {
        std::map<int, StageProgress> stagesById;
        List<Chest> chests;
        int earnedStars = 0;
        // Until then, no stage of the chapter can be swept.
        TimePoint sweepCooldownEndsAt;
        int skipCooldownGold = 0;
        bool isCooldownKnown = true;
    };

    void loadWorld(int worldId, const Json& reply);
    void loadChapter(int chapterId, const Json& reply);
    void recordWin(int wonStageId, int difficultyNumber, int winCount = 1);
    // Records battles that were won by sweeping, which starts a cooldown of unknown length.
    void recordSweep(int sweptStageId, int difficultyNumber, int winCount);
    void markChestClaimed(int chestChapterId, int chestNumber);
    void endSweepCooldown(int chapterId);

    const StagePath& furthestOpenStage() const { return furthestOpenStage_; }
    // Returns null until the chapter has been loaded.
    CheckedPointer<const ChapterProgress> chapter(int chapterId) const;
    int chapterStars(int chapterId) const;
    bool hasClaimableChest(int chapterId) const { return chaptersWithClaimableChest_.contains(chapterId); }
    bool worldHasClaimableChest(int worldId) const { return worldsWithClaimableChest_.contains(worldId); }

    Request chapterRequest(int chapterId) const;
    // Forgets what a lost reply or a new day may have changed, so that it is requested again.
    void forgetOutdatedData();
    // Returns the requests for what is unknown about the chapter and its world.
    List<Request> requestsForMissingChapter(int chapterId) const;
    // World 0 stands for the furthest one.
    List<Request> requestsForMissingWorld(int worldIdOrZeroForFurthest) const;

    // Each of these returns what has opened since its last call, or 0.
    int takeNewChapterId();
    int takeNewWorldId();
    int takeNewStageId();

    // A battle got no reply, so it may have been won.
    bool isBattleResultUnknown = false;
    // World 0 stands for the furthest one.
    int lastShownWorldId = 0;
    // These bags have no space for rewards.
    FullBagsReport fullBags;

private:
    void makeEarnedChestClaimable(int chapterId, ChapterProgress& chapter);
    void updateClaimableChestSets(int chapterId);
    void advanceProgress(int wonStageId);

    StagePath furthestOpenStage_;
    int announcedWorldId_ = 0, announcedChapterId_ = 0, announcedStageId_ = 0;
    std::set<int> loadedWorlds_;
    std::map<int, int> starsByChapter_;
    std::set<int> chaptersWithClaimableChest_;
    std::set<int> worldsWithClaimableChest_;
    std::map<int, ChapterProgress> loadedChapters_;
    // The chapters are outdated once `requestCounter()` has another number.
    long chaptersOutdatedSinceRequestNumber_ = 0;
};

inline Campaign& campaign() {
    return context().model<Campaign>();
}
