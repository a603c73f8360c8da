#pragma once

#include "data/Activities.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "net/Sender.h"

class Navigator;
class Offers;

// The hub of the game: who one is, what waits, and the ways to everything else, before a landscape that knows day and
// night. While it is shown it keeps asking the server what is new.
class HomeScene : public BaseScene {
public:
    struct Options {
        bool justLoggedIn = false;
        bool older = false;  // as it was before pets, manuals and carnivals; the demo menu leads to it
    };
    explicit HomeScene(Options options);

protected:
    void onEnter() override;
    void onExit() override;

private:
    void fillBoard();
    void openWays();
    void addShortcut(const Shortcut& shortcut);
    void showWays();
    void fold(bool folded);
    void refresh();
    void keepUp();
    void askAhead();
    void askForNews();
    void showNotices();

    const bool older_;
    Offers& offers_;
    const bool atNight_;
};

// What it tells of offers, shortcuts and badges. Whoever has it asked before stands at once before all that is there.
List<Question> newsOfHome();

void addHomeScreen(Navigator& navigator);
