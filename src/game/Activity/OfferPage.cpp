#include "game/Activity/OfferPage.h"

#include "data/Texts.h"
#include "ui/RewardView.h"

namespace {
constexpr float aroundTitle = 84, emblemRoom = 200;
}

OfferPage::OfferPage(Size size, const Look& look) : Page(size, "activity/offer") {
    const Size room = ui["backSprite"].size();
    ui.picture("backSprite", fmt::format("{}?w={}&h={}", look.scene, room.width, room.height));
    ui.picture("emblemSprite", look.emblem);
    const float below = room.height - aroundTitle;  // on low screens the emblem gets smaller
    for (const char* part : {"glowSprite", "emblemSprite"}) {
        ui[part].setY(below / 2);
        ui[part].setScale(std::min(1.f, below / emblemRoom));
    }
    ui.text("titleLabel", tr(look.title));
    ui.show("takeBtn", false);
    ui.show("takenSprite", false);
}

void OfferPage::show(const List<Reward>& things, Gift gift) {
    ui.get<RewardView>("rewards").set(things);
    ui.show("takeBtn", gift == Gift::Waiting);
    ui.show("takenSprite", gift == Gift::Taken);
}

List<Reward> giftOf(const Value& row) {
    return rewardsOf(row, {"arr_type", "arr_item", "arr_num"});
}

List<Reward> timesRate(List<Reward> things, const Value& reply) {
    for (Reward& thing : things) thing.count *= reply["rate"].toInt(1);
    return things;
}
