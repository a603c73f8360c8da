/*
 * Builds the common frame of a screen, stacking bars from the top and bottom edges and giving the
 * content what remains between them. It keeps the top bar's labels up to date, runs optional pages
 * behind tabs, and translates the open tab to and from a location. The back button and the back
 * key share one path, which ends in goBack and, unless the game is about to be quit, lets the
 * screen object through confirmLeaving.
 */
#include "game/Core/BaseScene.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Core/BottomBar.h"
#include "game/Core/Broadcast.h"
#include "game/Core/LeaveOrGoHome.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "ui/Wallet.h"

BaseScene::BaseScene(const FrameOptions& options) : UiController(static_cast<Widget&>(*this)) {
    const float middle = size().width / 2;
    float top = size().height, bottom = 0;
    // Each bar hangs from the current top edge and then lowers it, so the order of the calls is
    // the order on screen. An empty name leaves the edge where it is.
    const auto addBar = [&](const std::string& layout, int z) {
        if (layout.empty()) return;
        Node& bar = addLayout(layout, *this, {size().width, 0});
        bar.place({.offset = Point{middle, top - bar.size().height / 2}, .zOrder = z});
        top -= bar.size().height;
    };
    addBar(options.topLayout, 3);
    // Taken between the two bars, so that the background reaches up behind the second one.
    const float backgroundTop = top;
    addBar(options.secondBarLayout, 2);
    if (!options.bottomLayout.empty()) {
        // Only the default layout gets a BottomBar, whose ways out pass through confirmLeaving.
        const bool isBottomBar = options.bottomLayout == FrameOptions().bottomLayout;
        Node& bar = isBottomBar
                        ? addChild(std::make_unique<BottomBar>([this](const Handler& leave) { confirmLeaving(leave); }))
                        : addLayout(options.bottomLayout, *this, {size().width, 0});
        bar.place({.offset = Point{middle, 0}, .anchor = Point{0.5f, 0}, .zOrder = 3});
        bottom = bar.size().height;
    }
    // At height 1000 with bars of 100 and 50 above and 120 below, the content starts at 120 and is
    // 1000 - 150 - 120 = 730 high; the background, which ignores the second bar, is 780.
    contentArea_ = {0, bottom, size().width, top - bottom};

    if (!options.backgroundPicture.empty()) {
        // The picture's name may already carry parameters, in which case the size is appended with
        // "&" instead of starting a new "?" part.
        const char separator = options.backgroundPicture.find('?') == std::string::npos ? '?' : '&';
        makeChild<Picture>(
            fmt::format("{}{}w={}&h={}", options.backgroundPicture, separator, size().width, backgroundTop - bottom))
            .place({.offset = Point{middle, (backgroundTop + bottom) / 2}, .zOrder = -1});
    }
    // This happens before the content is added, which may have a `goldLabel` of its own.
    setUpTopBar(options.showsStaminaInsteadOfMoney);
    if (!options.contentLayout.empty())
        addLayout(options.contentLayout, *this, {contentArea_.width, contentArea_.height})
            .place({.offset = Point{middle, bottom + contentArea_.height / 2}, .zOrder = 1});

    if (ui.has("backBtn"))
        onTap("backBtn", [this] { leaveOrGoHomeIfRefused([this] { goBack(); }); }, {.soundName = sfx::close});
}

// Layouts may leave out any of these nodes, so each is looked up before use.
void BaseScene::setUpTopBar(bool showsStaminaInsteadOfMoney) {
    for (const auto& [row, shown] :
         {std::pair{"moneyRow", !showsStaminaInsteadOfMoney}, {"staminaRow", showsStaminaInsteadOfMoney}})
        if (ui.has(row)) ui.setVisible(row, shown);
    bindWalletLabels(*this, ui);

    const auto bindNamedLabel = [this](const char* label, const char* notice, std::string (*text)()) {
        if (Node* node = ui.find(label)) bindLabel(*this, *node, notice, text);
    };
    bindNamedLabel("playerNameLabel", NoticeKey::playerChanged, [] { return player().name(); });
    bindNamedLabel("playerLevelLabel", NoticeKey::playerChanged, [] { return levelText(player().level()); });
    bindNamedLabel("zhandouliLabel", NoticeKey::playerChanged,
                   [] { return abbreviateAboveFiveDigits(player().power()); });
    if (ui.has("headSprite")) {
        const auto updatePicture = [this] { ui.setPicture("headSprite", player().avatarPictureName() + "?w=54&h=54"); };
        // Drawn once now, since the notice comes only with the next change.
        updatePicture();
        onNotice(NoticeKey::playerChanged, updatePicture);
    }
    if (Node* slot = ui.find("broadcast_tag"))
        slot->makeChild<NewsTicker>(broadcast(), slot->size(), TextStyle{.fontSize = 18});
    if (ui.has("nowTimeLabel")) {
        const auto updateTime = [this] { ui.setText("nowTimeLabel", currentHourMinuteText()); };
        updateTime();
        runEvery(1, updateTime, {.usesRealTime = true});
    }
}

PageArea& BaseScene::addPageArea() {
    // A node named "page" in the layout decides place and size; otherwise the area covers the
    // whole content area.
    if (Node* pageNode = ui.find("page")) return pageNode->makeChild<PageArea>(pageNode->size());
    PageArea& pageArea = makeChild<PageArea>(Size{contentArea_.width, contentArea_.height});
    pageArea.place({.offset = Point{contentArea_.x, contentArea_.y}, .zOrder = 1});
    return pageArea;
}

PageArea& BaseScene::addPages(List<PageEntry> pages, int firstPageNumber, const List<Json>& firstPageReplies) {
    PageArea& pageArea = addPageArea();
    // Needs at least one page, as the upper bound of the clamp must not be below 1. With 3 pages,
    // number 9 gives index 2 and number 0 gives index 0.
    const int firstIndex = std::clamp(firstPageNumber, 1, int(pages.size())) - 1;
    if (!firstPageReplies.empty()) pageArea.buildAndShowPage(pages[std::size_t(firstIndex)].build, firstPageReplies);
    List<std::string> titles;
    for (const PageEntry& page : pages) titles.push_back(tr(page.titleKey));
    showTitledTabs(ui, titles);
    // The pages move into the handler here, so the first page and the titles have to be read
    // before.
    const auto openPage = [this, &pageArea, pages = std::move(pages)](int tabIndex) {
        // The tab is marked only when the page area calls back, and without the handler, which
        // would otherwise fetch the page again.
        pageArea.fetchAndShowPage(pages[std::size_t(tabIndex)],
                                  [this, tabIndex] { tabs().selectWithoutHandler(tabIndex); });
        return false;
    };
    // If the first page is not built yet, no tab is selected; the direct call below then fetches
    // it and marks its tab.
    setUpTabs({"tab1", "tab2", "tab3", "tab4"}, openPage, pageArea.page() ? firstIndex : -1);
    if (!pageArea.page()) openPage(firstIndex);
    return pageArea;
}

Json BaseScene::locationInScreen() const {
    // Index 2 becomes 3; with no tab selected the location is a null value.
    return tabs().currentIndex() < 0 ? Json() : Json(tabs().currentIndex() + 1);
}

void BaseScene::goToLocationInScreen(const Json& location) {
    // The reverse step: 3 taps the tab at index 2, and numbers without a tab are ignored.
    if (const int tabIndex = location.toInt() - 1; tabIndex >= 0 && tabIndex < tabs().count())
        tabs().triggerTap(tabIndex);
}

bool BaseScene::handleKey(Key key) {
    if (key != Key::Back) return false;
    leaveOrGoHomeIfRefused([this] { goBack(); });
    return true;
}

void BaseScene::goBack() {
    // Home with no scene below has nowhere to go back to, so the platform asks about quitting and
    // confirmLeaving is skipped.
    if (navigator().currentScreenId() == ScreenId::HomeScreen && scenes().sceneCount() == 1) {
        platform().confirmExit();
        return;
    }
    // An override may call the handler much later, so the scenes are counted inside it, at the
    // moment of leaving.
    confirmLeaving([this] {
        if (scenes().sceneCount() > 1)
            scenes().pop(*this);
        else
            navigator().goToScreen(ScreenId::HomeScreen);
    });
}
