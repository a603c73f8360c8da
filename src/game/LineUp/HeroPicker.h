#pragma once
#include "data/Modes.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Player/Squad.h"
#include "ui/RowList.h"

// Who fights where a mode has a line-up of its own: up to six heroes and their places. Whoever opens it does so with
//     stage().push(*this, std::make_unique<HeroPicker>(HeroPicker::Options{
//         .mode = …, .heroes = candidatesFrom(reply["1"])}));
// and gets what was chosen as a text for his request: squadText(squad).
class HeroPicker : public BaseScene {
public:
    struct Options {
        FormSettingType mode;
        List<Candidate> heroes;
        std::optional<Question> again = {};  // tells them anew: some are rested while he chooses
        std::optional<Squad> squad = {};     // who is chosen at first; else those of the last time,
        std::string memory = {};             // which the settings keep under this key
        bool needsLead = false;              // the player's own figure cannot be taken out
        std::string hint = {};               // what has to be thought of; else a usual one
        std::string start = {};              // the title of the start button; else a usual one
        int dungeon = 0, system = 0;         // of activity dungeons and those of a true body

        // The start button; the picker stays until it is popped.
        std::function<void(HeroPicker& picker, const Squad& squad)> done = {};
        std::function<void(const Squad& squad, long long power)> saved = {};  // of an activity dungeon
    };
    explicit HeroPicker(Options options);
    std::unique_ptr<BaseScene> again() const override;

protected:
    void onEnter() override;
    void leave(const Handler& go) override;

private:
    Maybe<const Candidate> find(const std::string& object) const;
    HERO_STATE stateOf(const Candidate& hero) const;
    std::string refusal(const Candidate& hero) const;

    void leaveOutSupporters();
    void begin();
    void showGroup(int group);
    void refresh();
    void join(const Candidate& hero);
    void takeOut(int place);
    void arrange();
    void start();
    void save();

    Options options_;
    int wanted_ = 0;  // the card without which nobody may go
    Squad squad_;
    Squad kept_;  // as the server has it
    RowList<Candidate> list_;
    int group_ = 0;
};
