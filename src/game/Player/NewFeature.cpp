/*
 * Shows a chain of popups, one for each opened feature. `announceNext` opens the first, and its
 * close handler continues with the rest until the list is empty and `done` runs. The chain is cut
 * short if the player skips the rest, and it ends without `done` if the last popup leads to the
 * main menu. `announce` settles the order beforehand.
 */
#include "game/Player/NewFeature.h"

#include <algorithm>

#include "data/Levels.h"
#include "data/Player.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guide/Guide.h"
#include "ui/RichText.h"

namespace {

const SomeRows someOpens{"data_open_open",
                         {"glyph", "prompt", "prama1", "prama2", "prama3", "prama4", "arr_needLevel"}};
constexpr std::size_t many = 4;                                      // more than anybody wants to confirm one by one
constexpr const char* lessonButton = "gongnengkaifang_btn_confirm";  // at the last one

}  // namespace

NewFeature::NewFeature(OPENCHECK_TYPE feature, std::size_t more, const Handler& skip)
    : Popup({.layout = "shengji/new_feature", .closesOnShade = false, .shines = true}) {
    const Value rule =
        table("data_open_open").first([&](const Value& row) { return row["system"].toInt() == int(feature); });
    ui.picture("iconSprite", fmt::format("seal/red?w=110&h=112&glyph={}", rule["glyph"].toString()));
    Words text{rule["prama1"].toString()};
    if (rule["prama_num"].toInt() == 4)
        text = {rule["prama1"].toString(),
                {rule["prama2"].toString(), palette("bad")},
                rule["prama3"].toString() + "\n" + rule["prama4"].toString()};
    ui.get<RichText>("textLabel").setWords(text);

    onTap("confirmBtn", [this] { close(); });
    onTap("goBtn", [this] {
        // Drops the handler that would continue the chain and call `done`, as the player leaves
        // for the main menu instead.
        onClosed({});
        close();
        navigator().changeState(GAME_STATE::STATE_MAIN_MENU);
    });
    ui.show("skipBtn", more >= many);
    ui.text("skipBtn", tr("@SkipNewFeatures", more));
    onTap("skipBtn", [this, skip] {
        // This comes before closing: it empties the shared list, so the close handler finds
        // nothing left and goes straight to `done`.
        skip();
        close();
    });
    // The global `guide` has to be qualified, since the popup has a method of that name.
    const bool guided = more == 0 && ::guide().waits();
    ui.show("confirmBtn", !guided);
    ui.show("goBtn", guided);
    guide(lessonButton, "goBtn");
}

namespace {

// The lesson of a level is about what it opens first. That is told last, since from there the way leads on.
void putLessonLast(List<OPENCHECK_TYPE>& features) {
    const auto isNew = [](OPENCHECK_TYPE feature) { return placeLevel(feature, 0) == player().level(); };
    const auto taught = std::ranges::find_if(features, isNew);
    // If the first of A, B and C is the taught one, the order becomes B, C, A.
    if (taught != features.end() && guide().waits()) std::rotate(taught, taught + 1, features.end());
}

void announceNext(List<OPENCHECK_TYPE> features, Scope::Handler done) {
    if (features.empty()) {
        if (done) done();
        return;
    }
    // The skip and close handlers share this list, so that clearing it in one is seen by the
    // other.
    const auto left = std::make_shared<List<OPENCHECK_TYPE>>(features.begin() + 1, features.end());
    const auto skip = [left] {
        left->clear();
        guide().pass(lessonButton);
    };
    auto popup = std::make_unique<NewFeature>(features.front(), left->size(), skip);
    popup->onClosed([left, done] { announceNext(*left, done); });
    openPopup(std::move(popup));
}

}  // namespace

void announce(List<OPENCHECK_TYPE> features, Scope::Handler done) {
    putLessonLast(features);
    announceNext(std::move(features), std::move(done));
}
