#pragma once

#include "data/Activities.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "net/Sender.h"

class Navigator;
class HomeOffers;

// The hub of the game: who one is, what waits, and the ways to everything else, before a landscape that knows day and
// night. While it is shown it keeps asking the server what is new.
class HomeScene : public BaseScene {
public:
    struct Options {
        bool justLoggedIn = false;
        bool usesOldForm = false;  // as it was before pets, manuals and carnivals; the demo menu leads to it
    };
    explicit HomeScene(Options options);

protected:
    void onEnter() override;
    void onExit() override;

private:
    void fillPlayerBoard();
    void connectButtons();
    void addShortcut(const HomeShortcut& shortcut);
    void showShortcuts();
    void setShortcutsFolded(bool isFolded);
    void askForPlayer();
    void startPolling();
    void prefetchScreens();
    void fetchNews();
    void showAnnouncementsOnce();

    const bool usesOldForm_;
    HomeOffers& offers_;
    const bool isNight_;
};

// What it tells of offers, shortcuts and badges. Whoever has it asked before stands at once before all that is there.
List<Request> homeNewsRequests();

void registerHomeScreen(Navigator& navigator);
