#include "start/Start.h"

#include "engine/Files.h"
#include "engine/Settings.h"
#include "engine/Stage.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "net/Connection.h"
#include "start/Demo.h"
#include "start/LogoScene.h"
#include "start/Reminders.h"
#include "start/Updates.h"
#include "start/VersionCheckScene.h"
#include "ui/WaitFace.h"

void startGame() {
    if (isDesktop()) files().setEdition(settings()["language"].toString("Inland_android_tavro"));
    checkUpdates();
    connection().version = clientVersion();
    remindWhileAway();
    navigator().add(GAME_STATE::STATE_VERSIONCHECK, {.build = [](const Value&, const std::vector<Value>&) {
                        return std::make_unique<VersionCheckScene>();
                    }});
    setNetFace(std::make_unique<WaitFace>([] { navigator().setState(GAME_STATE::STATE_VERSIONCHECK); }));

    // A switch for developers: the examples of the toolkit instead of the game.
    if (settings()["demo"].toBool()) return stage().replace(std::make_unique<Demo>());
    stage().replace(std::make_unique<LogoScene>());
}
