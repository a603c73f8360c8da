/*
 * Gives the pages about a single gift their common look. The constructor fits the pictures to the
 * background's size and hides what depends on the state, and showGift later sets the items and
 * exactly those state-dependent parts.
 */
#include "game/Activity/SingleGiftPage.h"

#include "data/Texts.h"
#include "ui/RewardsView.h"

namespace {
constexpr float titleAreaHeight = 84, fullEmblemHeight = 200;
}

SingleGiftPage::SingleGiftPage(Size size, const Style& style) : Page(size, "activity/offer") {
    const Size backgroundSize = ui["backSprite"].size();
    ui.setPicture("backSprite",
                  fmt::format("{}?w={}&h={}", style.backgroundPicture, backgroundSize.width, backgroundSize.height));
    ui.setPicture("emblemSprite", style.emblemPicture);
    // On low screens the emblem is made smaller to fit below the title.
    const float heightBelowTitle = backgroundSize.height - titleAreaHeight;
    for (const char* part : {"glowSprite", "emblemSprite"}) {
        ui[part].setY(heightBelowTitle / 2);
        // The limit of 1 keeps the pictures at full size on high screens. With 184 of background
        // height, 100 remain below the title, which gives a scale of 0.5 and a centre at 50.
        ui[part].setScale(std::min(1.f, heightBelowTitle / fullEmblemHeight));
    }
    ui.setText("titleLabel", tr(style.titleKey));
    ui.setVisible("takeBtn", false);
    ui.setVisible("takenSprite", false);
}

void SingleGiftPage::showGift(const List<ItemStack>& items, GiftState state) {
    ui.get<RewardsView>("rewards").setRewards(items);
    ui.setVisible("takeBtn", state == GiftState::Claimable);
    ui.setVisible("takenSprite", state == GiftState::Claimed);
}

List<ItemStack> multipliedByReplyRate(List<ItemStack> items, const Json& reply) {
    // The factor falls back to 1 when the reply has no rate, so the gift keeps its plain counts.
    // With rate 2, a stack of 30 becomes 60.
    for (ItemStack& item : items) item.count *= reply["rate"].toInt(1);
    return items;
}
