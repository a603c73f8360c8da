/*
 * Shows what a field's chest gives for stars and takes it on a tap. The constructor reads the
 * rewards from the table, while `show` reads the chest's state from the campaign and sets the
 * button and the mark accordingly. `take` first has room made for the rewards, then sends the
 * request, and the views change only after the campaign does.
 */
#include "game/Player/StarChest.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "game/Player/Campaign.h"
#include "game/Player/Gains.h"
#include "net/requests/Campaign.h"
#include "ui/RewardView.h"

StarChest::StarChest(Options options)
    : Popup({.layout = "campaign/chest"}),
      options_(std::move(options)),
      row_(table("data_field_field").find(options_.field)) {
    // The number is part of the column names: chest 2 reads "star2", "arr_reward2" and "arr_num2".
    const std::string number = std::to_string(options_.chest);
    ui.text("starsLabel", row_["star" + number].toString());
    const Value ids = row_["arr_reward" + number], counts = row_["arr_num" + number];
    for (int i = 0; i < int(ids.size()); ++i) rewards_.push_back({Thing::item(ids[i].toInt()), counts[i].toLong()});
    ui.get<RewardView>("rewards").set(rewards_);
    onTap("rewardBtn", [this] { take(); });
    guide("guankajiangli_lingqu", "rewardBtn");
    guide("lingqu_confirm", "closeBtn");
    show();
}

void StarChest::show() {
    using enum Campaign::Chest;
    const Maybe<const Campaign::Field> field = campaign().field(options_.field);
    // Chests count from 1. A chest number of 0 would wrap to a huge place and end up as `Closed`
    // below.
    const std::size_t place = std::size_t(options_.chest) - 1;
    // An unknown field counts as `Closed`, which leaves the button visible but disabled.
    const Campaign::Chest state = field && place < field->chests.size() ? field->chests[place] : Closed;
    ui.show("rewardBtn", state != Taken);
    ui.enable("rewardBtn", state == Waiting);
    ui.show("takenSprite", state == Taken);
}

void StarChest::take() {
    // This copies all it needs and does without `this`, unlike the two handlers below.
    const auto keep = [field = options_.field, chest = options_.chest, rewards = rewards_](const Value& reply) {
        campaign().take(field, chest);
        player().setBadge(Badge::CampaignChests, reply["3"]);
        won(rewards);
    };
    const auto then = [this](const Value&) {
        show();
        ui["takenSprite"].setScale(1.6f);
        run(ui["takenSprite"], scaleTo(0.12, 1, Ease::In));
        tell(options_.taken);
    };
    // Without an answer it may have been taken all the same.
    const auto failed = [this](const Refusal&) {
        Question question = campaign().ask(options_.field);
        // `taken` is called after this answer whatever the chest's state turns out to be.
        question.answer.then = [this](const Value&) {
            show();
            tell(options_.taken);
        };
        sendAll(*this, {std::move(question)});
    };
    campaign().fullBags.whenRoom(*this, rewards_, [=, this] {
        campaign().fullBags.send(*this, request::takeStarChest, {{"id", options_.field}, {"t", options_.chest}},
                                 {.keep = keep, .then = then, .failed = failed});
    });
}
