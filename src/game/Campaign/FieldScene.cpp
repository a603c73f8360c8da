/*
 * Shows one field of the campaign with its stages and star chests, drawn from what the campaign
 * model already knows. show() paints that knowledge at once, and ask() gets newer data and has
 * show() paint again. Until one answer has arrived, or if the field came fresh with the options,
 * taps on stages and chests only lead to a toast and a question. The stage panel and the chest
 * popup report back through callbacks that repaint the screen.
 */
#include "game/Campaign/FieldScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Sound.h"
#include "game/Campaign/Opened.h"
#include "game/Campaign/StagePanel.h"
#include "game/Campaign/WorldPicture.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/PlacesBox.h"
#include "game/Player/StarChest.h"
#include "game/Story/Story.h"
#include "ui/Badges.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"
#include "ui/Toast.h"

namespace {

using Listed = FieldScene::Listed;

constexpr int chests = 3;

Value stageRow(int id) {
    return table("data_battle_battle").find(id);
}

// The newest one first.
List<Listed> stagesOf(int field) {
    List<Listed> all;
    // A field that was not asked for yet is null here and gives an empty list, which show() fills
    // after the answer.
    if (const Maybe<const Campaign::Field> known = campaign().field(field))
        for (const auto& [id, stage] : known->stages)
            if (id <= campaign().furthest().stage) all.push_back({id, stage});
    // The map runs through its ids in ascending order. With stages 11 to 15 and 13 as the
    // furthest, 11, 12 and 13 are collected and then turned into 13, 12, 11.
    std::ranges::reverse(all);
    return all;
}

void bindStage(Ui& ui, const Listed& listed) {
    const auto& [id, stage] = listed;
    const Value row = stageRow(id);
    const bool isNew = stage.stars == 0;
    ui.picture("headIcon", bossPicture(row["icon"].toString(), row["type"].toInt()));
    ui.text("nameLabel", row["name"].toString());
    ui.get<Stars>("stars").set(std::min(stage.stars, 3), row["star"].toInt());
    ui.text("triesLabel", fmt::format("{}/{}", stage.tries, row["number"].toInt()));
    ui.get<Button>("okBtn").setPicture(isNew ? "button/lacquer" : "button/jade");
    ui.show("newSprite", isNew);
    beckon(ui["okBtn"], isNew);
}

}  // namespace

// row_ is looked up with field_, so field_ has to stay declared before row_ in the class.
FieldScene::FieldScene(const Options& options)
    : BaseScene({.content = "campaign/field", .bottom = "", .stamina = true}),
      field_(options.field),
      row_(table("data_field_field").find(field_)),
      fresh_(options.fresh) {
    // Above the list one looks at the field on the map.
    Node& view = ui["view"];
    auto& land = view.make<WorldPicture>(WorldPicture::Options{.world = row_["world"].toInt(), .badges = false});
    // The map's offset at which its far edge meets the edge of the view. With the limit of 0 at
    // the other end, the view stays filled even for a field near the rim of the map.
    const float lowest = view.size().height - land.size().height;
    land.place({.at = Point{0, std::clamp(view.size().height * 0.44f - WorldPicture::placeOf(field_).y, lowest, 0.f)},
                .z = -1});
    view.setClip(true);

    for (int chest = 1; chest <= chests; ++chest)
        onTap(fmt::format("box_{}", chest), [this, chest] { openChest(chest); });
    onTap("zhenrongBtn", [this] { arrangeOwnLineUp(*this); });
    guide("submap_btn_zhenrong", "zhenrongBtn");
    guide("submap_back_btn", "backBtn");
    guide("submap_baoxiang_box", "box_1");

    const std::string place = fmt::format("submap_{}", field_);
    if (campaign().tellNewStage()) player().places().erase(place);
    // The rows are given as a function, not as a finished list, so that stages_.refresh() can pick
    // up stages that were opened since.
    stages_.open(ui["listView"], {.rows = [this] { return stagesOf(field_); },
                                  .layout = "campaign/stage_row",
                                  .bind = bindStage,
                                  .touch = {{"okBtn", [this](const Listed& stage) { visit(stage.id); }}},
                                  .tap = [this](const Listed& stage) { visit(stage.id); },
                                  .place = place});
    show();
    // The question is quiet because the known state is already on the screen. If it fails, fresh_
    // stays false and the next tap asks again, this time not quietly.
    if (!fresh_) ask(true);
    if (options.stage && options.stage <= campaign().furthest().stage) openStage(options.stage);
}

void FieldScene::onEnter() {
    const Value world = table("data_world_world").find(row_["world"].toInt());
    sound().music("sound/" + world["bgm"].toString());
    const int opened = campaign().tellNewField();
    if (opened > 0)
        tellOpened(*this, tr("@NewDungeonUnlock"), table("data_field_field").find(opened)["name"].toString());
}

void FieldScene::back() {
    navigator().changeState(GAME_STATE::STATE_FUBEN, Value::object({{"bigMapID", row_["world"]}}));
}

void FieldScene::show() {
    const Maybe<const Campaign::Field> field = campaign().field(field_);
    if (!field) return;
    int all = 0;
    for (const Value& stage : row_["arr_battle"]) all += stageRow(stage.toInt())["star"].toInt();
    ui.text("curStarLabel", std::to_string(field->stars));
    ui.text("allStarLabel", fmt::format("/{}", all));
    ui.share("starGauge", float(field->stars) / float(std::max(all, 1)));

    const Node& gauge = ui["starGauge"];
    for (int chest = 1; chest <= chests; ++chest) {
        const std::string box = fmt::format("box_{}", chest);
        const int needed = row_[fmt::format("star{}", chest)].toInt();
        ui.show(box, needed > 0);
        // A chest that needs 0 stars was just hidden. One without a known state keeps its old
        // picture, and the check also keeps the index below within the list.
        if (needed == 0 || chest > int(field->chests.size())) continue;
        const Campaign::Chest state = field->chests[std::size_t(chest) - 1];
        const char* look = state == Campaign::Chest::Waiting ? "open"
                           : state == Campaign::Chest::Taken ? "end"
                                                             : "close";
        ui.get<Button>(box).setPicture(fmt::format("submap_box_{}_{}.png?w=72&h=66", look, chest));
        ui.text(fmt::format("needed{}", chest), std::to_string(needed));
        // With the gauge at 50, a width of 200 and 45 of 60 stars needed, the chest goes to 200.
        // The lower bound of 1 avoids a division by zero when the stages give no stars.
        ui[box].setX(gauge.box().x + gauge.size().width * std::min(1.f, float(needed) / float(std::max(all, 1))));
        beckon(ui[box], state == Campaign::Chest::Waiting);
    }
    if (campaign().hasWaitingChest(field_) && !player().badge(Badge::CampaignChests))
        player().setBadge(Badge::CampaignChests, 1);

    stages_.refresh();
    // Row 0 is the newest stage. Its Ui can be null even if the list has rows, so the guide's name
    // is set only when there is one, and anew after each refresh.
    if (stages_.count() > 0)
        if (Ui* newest = stages_.rowUi(0)) guide("putongfuben_btn_niujiacunliebiao1", (*newest)["okBtn"]);
}

void FieldScene::ask(bool quiet) {
    // One question at a time: a call while another is open does nothing, even if it is not quiet
    // and the open one is.
    if (std::exchange(asking_, true)) return;
    Question question = campaign().ask(field_);
    question.answer.quiet = quiet;
    question.answer.then = [this](const Value&) {
        fresh_ = true;
        asking_ = false;
        show();
        // The panel may be closed by the time the answer comes, so it is checked before use.
        if (panel_) panel_->show();
    };
    question.answer.failed = [this](const Refusal&) { asking_ = false; };
    sendAll(*this, {std::move(question)});
}

// More than a query: when the data is not fresh, it also shows a toast and sends a question. Call
// it only in response to the player.
bool FieldScene::isFresh() {
    if (fresh_) return true;
    toast(tr("@DataInRequest"));
    ask(false);
    return false;
}

void FieldScene::visit(int stage) {
    if (isFresh()) tellBeforeStage(*this, stage, [this, stage] { openStage(stage); });
}

void FieldScene::openStage(int stage) {
    // After a change the screen is first repainted from the model, then the server is asked, so
    // the player does not wait for the answer to see a win.
    panel_ = openOnce<StagePanel>({.stage = stage, .changed = [this] {
                                       show();
                                       ask(true);  // the rest after a row of fights, and full bags
                                   }});
}

// Taking a chest only repaints from the model; unlike a change in the stage panel, it asks the
// server nothing further from here.
void FieldScene::openChest(int chest) {
    if (isFresh()) openOnce<StarChest>({.field = field_, .chest = chest, .taken = [this] { show(); }});
}
