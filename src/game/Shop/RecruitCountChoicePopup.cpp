#include "game/Shop/RecruitCountChoicePopup.h"

#include "data/Texts.h"

RecruitCountChoicePopup::RecruitCountChoicePopup(Options options)
    : Popup({.layout = "shop/recruit_choice", .closeButtonNames = {"tag_close"}}) {
    ui.get<RichText>("tag_left_times").setText(options.guaranteeText);
    ui.setText("tokensLabel", tr("@greatTokensHeld", options.tenHeroTokenCount));
    ui.setText("oneBtn", tr("@recruitOne"));
    ui.setText("tenBtn", tr("@recruitTen"));
    showDrawPrice(ui, "one", options.priceOfOne);
    showDrawPrice(ui, "ten", options.priceOfTen);
    for (const auto& [button, heroes] : {std::pair{"oneBtn", 1}, {"tenBtn", 10}})
        onTap(button, [this, choose = options.onChoose, heroes] {
            notifyOpener(choose, heroes);
            close();
        });
}
