#include "game/Shop/RecruitChoice.h"

#include "data/Texts.h"

RecruitChoice::RecruitChoice(Options options) : Popup({.layout = "shop/recruit_choice", .closers = {"tag_close"}}) {
    ui.get<RichText>("tag_left_times").setWords(options.promise);
    ui.text("tokensLabel", tr("@greatTokensHeld", options.greatTokens));
    ui.text("oneBtn", tr("@recruitOne"));
    ui.text("tenBtn", tr("@recruitTen"));
    showPrice(ui, "one", options.one);
    showPrice(ui, "ten", options.ten);
    for (const auto& [button, heroes] : {std::pair{"oneBtn", 1}, {"tenBtn", 10}})
        onTap(button, [this, choose = options.choose, heroes] {
            tell(choose, heroes);
            close();
        });
}
