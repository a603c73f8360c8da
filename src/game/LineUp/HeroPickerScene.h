#pragma once
#include "data/Modes.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Player/Squad.h"
#include "ui/RowList.h"

// Who fights where a mode has a line-up of its own: up to six heroes and their places. Whoever opens it does so with
//     stage().opensAbove(*this, std::make_unique<HeroPickerScene>(HeroPickerScene::LaunchOptions{
//         .mode = …, .heroes = candidatesFrom(reply["1"])}));
// and gets what was chosen as a text for his request: squadText(squad).
class HeroPickerScene : public BaseScene {
public:
    struct Options {
        SquadMode mode;
        List<Candidate> candidates;
        std::optional<Request> refetchRequest = {};  // tells them anew: some are rested while he chooses
        std::optional<Squad> initialSquad = {};      // who is chosen at first; else those of the last time,
        std::string settingsKey = {};                // which the settings keep under this key
        bool needsPlayerFigure = false;              // the player's own figure cannot be taken out
        std::string hintText = {};                   // what has to be thought of; else a usual one
        std::string startTitle = {};                 // the title of the start button; else a usual one
        int dungeonId = 0, dungeonKind = 0;          // of activity dungeons and those of a true body

        // The start button; the picker stays until it is popped.
        std::function<void(HeroPickerScene& picker, const Squad& squad)> onStart = {};
        std::function<void(const Squad& squad, long long power)> onSaved = {};  // of an activity dungeon
    };
    explicit HeroPickerScene(Options options);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

protected:
    void onEnter() override;
    void confirmLeaving(const Handler& go) override;

private:
    CheckedPointer<const Candidate> candidate(const std::string& instanceId) const;
    HeroSelectionState stateOf(const Candidate& hero) const;
    std::string obstacleText(const Candidate& hero) const;

    void removeSupporters();
    void openWithSavedSquad();
    void showGroup(int groupIndex);
    void refresh();
    void addHero(const Candidate& hero);
    void removeHero(int squadIndex);
    void openFormation();
    void confirmStart();
    void saveSquad();

    Options options_;
    int requiredHeroId_ = 0;  // the card without which nobody may go
    Squad squad_;
    Squad savedSquad_;  // as the server has it
    RowList<Candidate> list_;
    int groupIndex_ = 0;
};
