#include "game/Player/NewFeature.h"

#include "data/SomeRows.h"
#include "data/Tables.h"
#include "game/Core/Navigator.h"
#include "game/Guide/Guide.h"
#include "ui/RichText.h"

namespace {
const SomeRows someOpens{"data_open_open",
                         {"glyph", "prompt", "prama1", "prama2", "prama3", "prama4", "arr_needLevel"}};
}

NewFeature::NewFeature(OPENCHECK_TYPE feature, bool last) : Popup({.layout = "shengji/new_feature"}) {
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
        onClosed({});
        close();
        navigator().changeState(GAME_STATE::STATE_MAIN_MENU);
    });
    const bool guided = last && ::guide().waits();
    ui.show("confirmBtn", !guided);
    ui.show("goBtn", guided);
    guide("gongnengkaifang_btn_confirm", "goBtn");
}

void announce(List<OPENCHECK_TYPE> features, Scope::Handler done) {
    if (features.empty()) {
        if (done) done();
        return;
    }
    auto popup = std::make_unique<NewFeature>(features.front(), features.size() == 1);
    features.erase(features.begin());
    popup->onClosed([features, done] { announce(features, done); });
    openPopup(std::move(popup));
}
