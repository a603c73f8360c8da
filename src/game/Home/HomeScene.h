#pragma once

#include "data/Activities.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "net/Sender.h"

class Navigator;
class HomeOffers;

// The main screen of the game, with the player's values and buttons to all other screens. Its background depends on the
// time of day. While it is open, it asks the server for news every minute.
class HomeScene : public BaseScene {
public:
    struct Options {
        bool justLoggedIn = false;
        // The old home screen lacks pets, manuals and carnivals. Only the demo menu opens it.
        bool isOldHomeScreen = false;
    };
    explicit HomeScene(Options options);

protected:
    void onEnterActiveScene() override;
    void onExitActiveScene() override;

private:
    void setUpAvatarAndBars();
    void connectButtons();
    void addShortcut(const HomeShortcut& shortcut);
    void refreshButtons();
    void setMoreButtonsFolded(bool isFolded);
    void refetchPlayerStats();
    void showLevelUpOrDaytimeChange();
    void prefetchCommonData();
    void refetchShortcutsAndRedPacket();
    void fetchAndShowAnnouncements();

    const bool isOldHomeScreen_;
    HomeOffers& offers_;
    const bool showsNight_;
};

// Returns the requests for offers, shortcuts and badges. If they are sent before the home screen opens, it is complete
// at once.
List<Request> homeDataRequests();

void registerHomeScreen(Navigator& navigator);
