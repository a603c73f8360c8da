/*
 * Lays out the parts shared by pages about one gift and switches them between the states of that
 * gift. The constructor draws the fixed parts; a derived page then calls show whenever the items
 * or the state change.
 */
#include "game/Activity/OfferPage.h"

#include "data/Texts.h"
#include "ui/RewardView.h"

namespace {
constexpr float aroundTitle = 84, emblemRoom = 200;
}

OfferPage::OfferPage(Size size, const Style& look) : Page(size, "activity/offer") {
    const Size room = ui["backSprite"].size();
    ui.setPicture("backSprite", fmt::format("{}?w={}&h={}", look.backgroundPicture, room.width, room.height));
    ui.setPicture("emblemSprite", look.emblemPicture);
    // On low screens the emblem is made smaller to fit below the title.
    const float below = room.height - aroundTitle;
    for (const char* part : {"glowSprite", "emblemSprite"}) {
        ui[part].setY(below / 2);
        // The emblem shrinks but does not grow. A background 244 high leaves 160, so the scale is
        // 0.8; one 384 high leaves 300, and the scale stays 1.
        ui[part].setScale(std::min(1.f, below / emblemRoom));
    }
    ui.setText("titleLabel", tr(look.title));
    // Both stay hidden until show is called with the first state. For NotReached, show keeps both
    // hidden as well.
    ui.setVisible("takeBtn", false);
    ui.setVisible("takenSprite", false);
}

void OfferPage::show(const List<ItemStack>& items, GiftState state) {
    ui.get<RewardView>("rewards").setRewards(items);
    ui.setVisible("takeBtn", state == GiftState::Claimable);
    ui.setVisible("takenSprite", state == GiftState::Claimed);
}

List<ItemStack> rewardsOfRow(const Json& row) {
    return itemStacksInRow(row, {"arr_type", "arr_item", "arr_num"});
}

List<ItemStack> multipliedByReply(List<ItemStack> items, const Json& reply) {
    // Without a rate in the reply the factor is 1. A stack of 5 with rate 3 becomes 15; the list
    // is a parameter by value, so the caller's own stays unchanged.
    for (ItemStack& thing : items) thing.count *= reply["rate"].toInt(1);
    return items;
}
