#pragma once
#include "ui/Popup.h"

class Picture;

// A part of the story, told over whatever is shown: pages that move by themselves, and pages on which somebody speaks.
// A touch leads on, unless a page wants to be seen.
class Story : public Popup {
public:
    struct Options {
        Value pages = {};   // their numbers in the table
        bool skips = true;  // the player may leave out the rest
        std::function<void(bool skipped)> done = {};
    };
    explicit Story(Options options);

    void touchEnded(const Touch&) override;
    bool key(Key key) override;  // Enter leads on, too

protected:
    void back() override;

private:
    void turn();  // to the next page, or back to the screen
    void speak(const Value& page);
    void stand(const char* name, const Value& page, const std::string& who);
    void end(bool skipped);

    const Options options_;
    int page_ = 0;        // that is shown, from 1
    bool waits_ = false;  // for a touch
    Node& shade_;
    const float ground_;  // on which they stand
    Ref<Node> picture_;   // that moves
    std::string figure_;  // of who speaks
};

void tellBattleStories();  // from now on, battles have them

// What is told before a field or a stage of the campaign is entered, once for each player. Then, or at once, comes
// `next`.
void tellBeforeField(Scope& asking, int field, Scope::Handler next);
void tellBeforeStage(Scope& asking, int stage, Scope::Handler next);
