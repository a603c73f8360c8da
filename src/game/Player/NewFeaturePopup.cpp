#include "game/Player/NewFeaturePopup.h"

#include <algorithm>

#include "data/Levels.h"
#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guide/NewPlayerGuide.h"
#include "ui/RichText.h"

namespace {

const OptionalColumns someOpens{"data_open_open",
                                {"glyph", "prompt", "prama1", "prama2", "prama3", "prama4", "arr_needLevel"}};
constexpr std::size_t many = 4;
constexpr const char* lessonButton = "gongnengkaifang_btn_confirm";

}  // namespace

NewFeaturePopup::NewFeaturePopup(Feature feature, std::size_t more, const Handler& skip)
    : Popup({.layout = "shengji/new_feature", .closesOnTapBeside = false, .hasGlow = true}) {
    const Json rule =
        table("data_open_open").firstWhere([&](const Json& row) { return row["system"].toInt() == int(feature); });
    ui.setPicture("iconSprite", fmt::format("seal/red?w=110&h=112&glyph={}", rule["glyph"].toString()));
    RichString text{rule["prama1"].toString()};
    if (rule["prama_num"].toInt() == 4)
        text = {rule["prama1"].toString(),
                {rule["prama2"].toString(), paletteColor("bad")},
                rule["prama3"].toString() + "\n" + rule["prama4"].toString()};
    ui.get<RichText>("textLabel").setText(text);

    onTap("confirmBtn", [this] { close(); });
    onTap("goBtn", [this] {
        onClosed({});
        close();
        navigator().goToScreen(ScreenId::HomeScreen);
    });
    ui.setVisible("skipBtn", more >= many);
    ui.setText("skipBtn", tr("@SkipNewFeatures", more));
    onTap("skipBtn", [this, skip] {
        skip();
        close();
    });
    const bool guided = more == 0 && ::newPlayerGuide().isWaitingForPress();
    ui.setVisible("confirmBtn", !guided);
    ui.setVisible("goBtn", guided);
    nameForGuide(lessonButton, "goBtn");
}

namespace {

// The guide continues from the feature that this level has opened, so that one is announced last.
void putLessonLast(List<Feature>& features) {
    const auto isNew = [](Feature feature) { return slotUnlockLevel(feature, 0) == player().level(); };
    const auto taught = std::ranges::find_if(features, isNew);
    if (taught != features.end() && newPlayerGuide().isWaitingForPress())
        std::rotate(taught, taught + 1, features.end());
}

void announceNext(List<Feature> features, Scope::Handler done) {
    if (features.empty()) {
        if (done) done();
        return;
    }
    const auto left = std::make_shared<List<Feature>>(features.begin() + 1, features.end());
    const auto skip = [left] {
        left->clear();
        newPlayerGuide().completeStepFor(lessonButton);
    };
    auto popup = std::make_unique<NewFeaturePopup>(features.front(), left->size(), skip);
    popup->onClosed([left, done] { announceNext(*left, done); });
    openPopup(std::move(popup));
}

}  // namespace

void announceFeatures(List<Feature> features, Scope::Handler then) {
    putLessonLast(features);
    announceNext(std::move(features), std::move(then));
}
