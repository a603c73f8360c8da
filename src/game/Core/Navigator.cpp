#include "game/Core/Navigator.h"

#include <algorithm>

#include "data/FighterDefinition.h"
#include "data/Freshness.h"
#include "data/Levels.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Clock.h"
#include "engine/HandlerErrors.h"
#include "engine/HttpClient.h"
#include "engine/Log.h"
#include "game/Core/BaseScene.h"
#include "game/Core/LeaveOrGoHome.h"
#include "game/Core/Platform.h"
#include "net/PlayerStatsRefetch.h"
#include "net/Wire.h"
#include "ui/FeatureLock.h"
#include "ui/PopupDeferral.h"
#include "ui/Prefetch.h"
#include "ui/ScrollOffsets.h"
#include "ui/Toast.h"
#include "ui/TypedText.h"

namespace {

// The window has to keep its size for this time before screens are rebuilt.
constexpr double resizePauseSeconds = 0.5;
constexpr double dayCheckSeconds = 1;
// After this time without a touch, popups may be closed at midnight.
constexpr double idleSeconds = 30;
// A screen that takes longer to load does not open if the player has gone elsewhere meanwhile.
constexpr double maxChangeSeconds = 20;

struct LeavingState {
    // This is true while `leaveOrGoHomeIfRefused` calls its function.
    bool isLeaving = false;
};

// Newer servers may refer to screens that this client does not have.
void reportUnknown(const char* kindName, int number) {
    logDefect("unknown {} {}", kindName, number);
    showToast(tr("@OpenSoon"));
}

// Calls `then` unless another player has logged in or the player has gone elsewhere meanwhile.
auto unlessPlayerLeft(std::function<void(const List<Json>&)> then) {
    return [then = std::move(then), from = WeakRef<Scene>(scenes().topScene()), login = sessionScope().aliveCheck(),
            askedAt = theClock().realSecondsSinceStart()](const List<Json>& replies) {
        if (login() &&
            (theClock().realSecondsSinceStart() - askedAt <= maxChangeSeconds || scenes().topScene() == from.get()))
            then(replies);
    };
}

}  // namespace

Navigator::Navigator() {
    registerScreensAndHandlers(*this);
    // A scene that was covered during a resize may have the wrong size.
    for (const char* notice : {"window.resized", "scene.changes"})
        timers_.onNotice(notice, [this] {
            windowFitTimer_.stop();
            scheduleWindowFit();
        });
    timers_.runEvery(dayCheckSeconds, [this] { refreshAfterMidnight(); }, {.usesRealTime = true});
    timers_.onNotice("app.handlerFailed", [this] { goHomeOrRestartAfterError(); });
    // Newer servers may use cards that this client does not have.
    timers_.onNotice(FighterDefinition::unknownCardFoundNotice,
                     [](const std::any& id) { showToast(tr("@CardUnknown", std::any_cast<std::string>(id))); });
}

// After an error the player is sent home. If another one happens before the next touch, the game restarts at the title;
// after that it stays where it is, to avoid an endless loop.
void Navigator::goHomeOrRestartAfterError() {
    if (scenes().lastTouchStartedAtRealSeconds() > lastErrorAtRealSeconds_) errorCountSinceTouch_ = 0;
    lastErrorAtRealSeconds_ = theClock().realSecondsSinceStart();
    const bool isLoggedOut = player().id().empty();
    if (++errorCountSinceTouch_ == 1 && !isLoggedOut) return openNewScreen(ScreenId::HomeScreen);
    if (errorCountSinceTouch_ == (isLoggedOut ? 1 : 2)) openNewScreen(ScreenId::VersionCheckAndLoginScreen);
}

void Navigator::scheduleWindowFit() {
    windowFitTimer_ =
        timers_.runAfter(resizePauseSeconds, [this] { rebuildScreenIfResized(); }, {.usesRealTime = true});
}

CheckedPointer<const Navigator::OpenScreen> Navigator::newestOpenScreen() const {
    for (auto screen = openScreens_.rbegin(); screen != openScreens_.rend(); ++screen)
        if (screen->scene) return &*screen;
    return nullptr;
}

ScreenId Navigator::currentScreenId() const {
    const CheckedPointer<const OpenScreen> screen = newestOpenScreen();
    return screen ? screen->screenId : ScreenId::LogoScreen;
}

ScreenEntry Navigator::screenEntry(ScreenId screenId) const {
    const auto found = screenEntries_.find(screenId);
    return found == screenEntries_.end() ? ScreenEntry() : found->second;
}

List<Destination> Navigator::knownDestinations() const {
    List<Destination> destinations;
    for (const auto& [screenId, entry] : screenEntries_)
        if (entry.build) destinations.push_back(screenId);
    for (const auto& [popupId, entry] : popupEntries_) destinations.push_back(popupId);
    return destinations;
}

bool Navigator::isUnlocked(ScreenId screenId, const Json& argument) const {
    const ScreenEntry entry = screenEntry(screenId);
    const auto isFeatureOpen = [](Feature rule) { return accessTo(rule).isOpen; };
    return entry.sufficientFeatures.empty() || (entry.requiresFeature && !entry.requiresFeature(argument)) ||
           std::ranges::any_of(entry.sufficientFeatures, isFeatureOpen);
}

void Navigator::open(Destination destination, const Json& argument) {
    std::visit([&](auto target) { openDestination(target, argument); }, destination);
}

void Navigator::openDestination(PopupId popupId, const Json& argument) {
    const auto found = popupEntries_.find(popupId);
    if (found == popupEntries_.end()) return reportUnknown("popup", int(popupId));
    const PopupEntry entry = found->second;
    Scene& scene = *scenes().topScene();
    prefetchOrShowError(scene, entry.requests ? entry.requests(argument) : List<Request>(),
                        unlessPlayerLeft([&scene, entry, argument](const List<Json>& replies) {
                            if (entry.buildSceneInstead)
                                return scenes().push(scene, entry.buildSceneInstead(argument, replies));
                            if (std::unique_ptr<Popup> popup = entry.build(argument, replies))
                                scene.addChild(std::move(popup));
                        }));
}

void Navigator::goToScreen(ScreenId screenId, const Json& argument) {
    if (screenId != currentScreenId()) return openNewScreen(screenId, argument);
    screenChange_.cancelAll();
    closeAllAboveCurrentScreen();
    retryFailedFetches();
    auto* const openScene = dynamic_cast<BaseScene*>(scenes().topScene());
    if (openScene && !argument.isNull()) openScene->goToLocationInScreen(argument);
}

void Navigator::openNewScreen(ScreenId screenId, const Json& argument) {
    const ScreenEntry& entry = screenEntries_[screenId];
    if (!entry.build) return reportUnknown("screen", int(screenId));
    const auto onRefused = [this, goesHome = std::exchange(context().service<LeavingState>().isLeaving, false) &&
                                             screenId != ScreenId::HomeScreen] {
        if (goesHome) openNewScreen(ScreenId::HomeScreen);
    };
    if (!isUnlocked(screenId, argument) && !checkAccess(entry.sufficientFeatures.front())) return onRefused();
    screenChange_.cancelAll();
    const auto pendingChange = std::make_shared<char>();
    pendingChange_ = pendingChange;
    prefetchOrShowError(screenChange_, entry.requests ? entry.requests(argument) : List<Request>(),
                        unlessPlayerLeft([=, this](const List<Json>& replies) {
                            // The lambda owns `pendingChange`, which ends with the last request.
                            static_cast<void>(pendingChange);
                            buildAndShowScreen(screenId, argument, replies);
                        }),
                        [onRefused](const RequestError& error) {
                            if (error.kind == RequestError::Rejected && !endsSession(error)) onRefused();
                        });
}

void leaveOrGoHomeIfRefused(const std::function<void()>& leave) {
    bool& isLeaving = context().service<LeavingState>().isLeaving;
    isLeaving = true;
    callAndRecordException(leave);
    isLeaving = false;
}

void Navigator::buildAndShowScreen(ScreenId screenId, const Json& argument, const List<Json>& replies) {
    const ScreenEntry& entry = screenEntries_[screenId];
    const Scope::AliveCheck isNewestChange = screenChange_.aliveCheck();
    const PopupDeferral deferral;
    std::unique_ptr<Scene> scene = entry.build(argument, replies);
    // Building a screen may open another one instead.
    if (!scene || !isNewestChange()) return;
    if (screenId == currentScreenId()) copyTypedTextAndFocus(*newestOpenScreen()->scene, *scene);

    std::erase_if(openScreens_, [&](const OpenScreen& screen) { return !screen.scene || !entry.opensAbove; });
    openScreens_.push_back({screenId, *scene});
    if (!entry.opensAbove) return scenes().replaceAll(std::move(scene));
    scenes().popToRoot();
    scenes().push(*scenes().topScene(), std::move(scene));
}

bool Navigator::isPlayerBusy() const {
    Scene* const openScene = scenes().topScene();
    if (!dynamic_cast<BaseScene*>(openScene) || !newestOpenScreen()) return true;
    // The next screen may be loading.
    if (!pendingChange_.expired()) return true;
    // A scene above the current screen may be waiting for a reply.
    if (newestOpenScreen()->scene.get() != openScene && httpClient().hasPendingRequests()) return true;
    // Popups and animations that end with a popup lie above the screen.
    const auto liesOver = [](const auto& child) {
        return child->zOrder() == zLevel::popup || dynamic_cast<const Popup*>(child.get());
    };
    // On phones, the keyboard changes the size of the window.
    const bool isTyping = scenes().focusedNode() && !isDesktop();
    return isTyping || scenes().isScreenInputBlocked() || std::ranges::any_of(openScene->children(), liesOver);
}

void Navigator::rebuildTopScene() {
    const auto [screenId, scene] = *newestOpenScreen();
    auto& openScene = dynamic_cast<BaseScene&>(*scenes().topScene());
    saveScrollOffsetsForRebuild();
    if (scene.get() == &openScene) {
        openNewScreen(screenId, openScene.locationInScreen());
    } else if (std::unique_ptr<Scene> copy = openScene.makeResizedCopy()) {
        copyTypedTextAndFocus(openScene, *copy);
        scenes().replaceTop(openScene, std::move(copy));
    }
}

void Navigator::rebuildScreenIfResized() {
    if (scenes().topScene()->size() == scenes().sizeForNewScene()) return;
    if (isPlayerBusy())
        scheduleWindowFit();
    else
        rebuildTopScene();
}

// At midnight, prices, tries and gifts change. The open screen is rebuilt as soon as nothing lies above it; until then
// it requests its data again, as popups do.
void Navigator::refreshAfterMidnight() {
    if (!isTodayInPhoneZone(std::exchange(lastDayCheckAt_, TimePoint::in(0)))) {
        requestCounter().markAllDataOutdated();
        playerStatsRefetch().refetchIfOutdated();
        if (!openScreens_.empty()) sceneFromYesterday_ = openScreens_.front().scene;
        isNewDayNoticePosted_ = false;
    }
    if (!sceneFromYesterday_) return;
    // Returns false during fights and while the player is typing.
    const auto isIdleScreen = [] {
        const auto* const openScene = dynamic_cast<BaseScene*>(scenes().topScene());
        return openScene && !scenes().focusedNode() && !httpClient().hasPendingRequests() && !hasTypedText(*openScene);
    };
    if (isIdleScreen() && theClock().realSecondsSinceStart() - scenes().lastTouchStartedAtRealSeconds() > idleSeconds)
        closeAllAboveCurrentScreen();
    const auto isFree = [&] {
        return scenes().topScene() == sceneFromYesterday_.get() && isIdleScreen() && !isPlayerBusy();
    };
    if (!isFree() && !std::exchange(isNewDayNoticePosted_, true)) postNotice(NoticeKey::offersChanged);
    // The notice may have closed a popup that was in the way.
    if (isFree()) rebuildTopScene();
}

void Navigator::closeAllAboveCurrentScreen() {
    const CheckedPointer<const OpenScreen> screen = newestOpenScreen();
    if (!screen) return;
    for (int depthAbove = scenes().sceneCount() - 1; depthAbove > 0 && scenes().topScene() != screen->scene.get();
         --depthAbove)
        scenes().pop(scenes().topScene());
    List<WeakRef<Popup>> popups;
    for (const auto& child : screen->scene->children())
        if (auto* popup = dynamic_cast<Popup*>(child.get())) popups.emplace_back(popup);
    for (const WeakRef<Popup>& popup : popups)
        if (popup) popup->close();
}
