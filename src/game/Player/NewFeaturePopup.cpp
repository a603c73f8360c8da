/*
 * Announces opened features one popup at a time and lets the new player guide take over at the
 * end. `announceFeatures` first moves the guided feature to the last place, then `announceNext`
 * opens a popup whose close handler calls it again with the remaining ones. When none remain,
 * `then` runs, unless the last popup sent the player to the home screen.
 */
#include "game/Player/NewFeaturePopup.h"

#include <algorithm>

#include "data/Levels.h"
#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guide/NewPlayerGuide.h"
#include "ui/RichText.h"

namespace {

const OptionalColumnsRegistrar someOpens{"data_open_open",
                                         {"glyph", "prompt", "prama1", "prama2", "prama3", "prama4", "arr_needLevel"}};
constexpr std::size_t minCountForSkipButton = 4;
constexpr const char* guideButton = "gongnengkaifang_btn_confirm";

}  // namespace

NewFeaturePopup::NewFeaturePopup(Feature feature, std::size_t remainingFeatureCount, const Handler& onSkipAll)
    : Popup({.layout = "shengji/new_feature", .closesOnTapOutside = false, .hasGlow = true}) {
    const Json rule =
        table("data_open_open").firstWhere([&](const Json& row) { return row["system"].toInt() == int(feature); });
    ui.setPicture("iconSprite", fmt::format("seal/red?w=110&h=112&glyph={}", rule["glyph"].toString()));
    RichString text{rule["prama1"].toString()};
    // With four parts, the second is coloured and the fourth starts a new line. Otherwise the
    // first part is the whole text.
    if (rule["prama_num"].toInt() == 4)
        text = {rule["prama1"].toString(),
                {rule["prama2"].toString(), paletteColor("bad")},
                rule["prama3"].toString() + "\n" + rule["prama4"].toString()};
    ui.get<RichText>("textLabel").setText(text);

    onTap("confirmBtn", [this] { close(); });
    onTap("goBtn", [this] {
        // Removed before closing, because the handler would otherwise call `then` while the player
        // is being sent home.
        setCloseHandler({});
        close();
        navigator().goToScreen(ScreenId::HomeScreen);
    });
    ui.setVisible("skipBtn", remainingFeatureCount >= minCountForSkipButton);
    ui.setText("skipBtn", tr("@SkipNewFeatures", remainingFeatureCount));
    onTap("skipBtn", [this, onSkipAll] {
        onSkipAll();
        close();
    });
    const bool isLast = remainingFeatureCount == 0;
    // The guide is brought up to date before it is asked for a due step. Earlier popups skip this,
    // since they lead to the next popup and not home.
    if (isLast) ::newPlayerGuide().updateProgressFromGame();
    const bool isGuided = isLast && ::newPlayerGuide().hasDueStep();
    ui.setVisible("confirmBtn", !isGuided);
    ui.setVisible("goBtn", isGuided);
    nameForGuide(guideButton, "goBtn");
}

namespace {

// The guide continues from the feature that this level has opened, so that one is announced last.
void putGuidedFeatureLast(List<Feature>& features) {
    const auto isFromThisLevel = [](Feature feature) {
        return unlockLevelIfSlotExists(feature, 0) == player().level();
    };
    const auto guidedFeature = std::ranges::find_if(features, isFromThisLevel);
    // Without a feature from this level the order stays, and the guide isn't consulted.
    if (guidedFeature == features.end()) return;
    newPlayerGuide().updateProgressFromGame();
    // With A, B, C and D, of which B is guided, the order becomes A, C, D, B, so the others keep
    // their sequence.
    if (newPlayerGuide().hasDueStep()) std::rotate(guidedFeature, guidedFeature + 1, features.end());
}

void announceNext(List<Feature> features, Scope::Handler then) {
    if (features.empty()) {
        if (then) then();
        return;
    }
    const auto remaining = std::make_shared<List<Feature>>(features.begin() + 1, features.end());
    // The popup calls this before it closes. Its close handler then sees the same list, now empty,
    // and calls `then` without another popup.
    const auto skipAll = [remaining] {
        remaining->clear();
        newPlayerGuide().skipStepIfDue(guideButton);
    };
    auto popup = std::make_unique<NewFeaturePopup>(features.front(), remaining->size(), skipAll);
    popup->setCloseHandler([remaining, then] { announceNext(*remaining, then); });
    openPopup(std::move(popup));
}

}  // namespace

void announceFeatures(List<Feature> features, Scope::Handler then) {
    putGuidedFeatureLast(features);
    announceNext(std::move(features), std::move(then));
}
