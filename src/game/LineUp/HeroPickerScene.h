#pragma once
#include "data/Modes.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Player/Squad.h"
#include "ui/RowList.h"

// The player chooses up to six heroes and their cells for a mode that has its own squads. Example:
//     scenes().push(*this, std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
//         .mode = TowerSquad, .candidates = candidatesFrom(reply["1"]), .onStart = …}));
// `squadToText` writes the chosen squad for the request.
class HeroPickerScene : public BaseScene {
public:
    struct Options {
        SquadMode mode;
        List<Candidate> candidates;
        // This is sent regularly to update the candidates, because heroes may revive while the player chooses.
        std::optional<Request> candidatePollRequest = {};
        // Without an initial squad, the last one is loaded from the settings under `savedSquadSettingsKey`.
        std::optional<Squad> initialSquad = {};
        std::string savedSquadSettingsKey = {};
        bool mustIncludePlayerCharacter = false;
        std::string hintTextOverride = {};          // An empty text stands for the usual hint.
        std::string startButtonTitleOverride = {};  // An empty text stands for the usual title.
        // This is only set for activity dungeons and true-body dungeons.
        int dungeonId = 0;

        // The start button calls this. The picker stays open until the handler pops it.
        std::function<void(HeroPickerScene& picker, const Squad& squad)> onStart = {};
        std::function<void(const Squad& squad, long long power)> onActivityDungeonSquadSaved = {};
    };
    explicit HeroPickerScene(Options options);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

protected:
    void onEnterActiveScene() override;
    void confirmLeaving(const Handler& leave) override;

private:
    CheckedPointer<const Candidate> candidate(const std::string& instanceId) const;
    HeroSelectionState stateOf(const Candidate& hero) const;
    std::string obstacleText(const Candidate& hero) const;

    void removeOtherCopiesOfSupporters();
    void loadInitialSquad();
    void filterByJob(int jobOrZeroForAll);
    void refresh();
    void addHero(const Candidate& hero);
    void removeHero(int squadIndex);
    void openFormation();
    void startWithSquad();
    void sendSquadAndClose();

    Options options_;
    // A true-body dungeon requires this card; elsewhere it is 0.
    int requiredCardId_ = 0;
    Squad squad_;
    // This squad is the one that the server knows.
    Squad savedSquad_;
    RowList<Candidate> list_;
    int jobFilterOrZero_ = 0;
};
