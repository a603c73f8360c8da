#include "game/Campaign/WorldScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/ScrollView.h"
#include "engine/Sound.h"
#include "game/Campaign/FieldScene.h"
#include "game/Campaign/Opened.h"
#include "game/Campaign/WorldPicture.h"
#include "game/Core/Navigator.h"
#include "game/Player/Campaign.h"
#include "game/Story/Story.h"
#include "ui/Badges.h"
#include "ui/Toast.h"

namespace {

constexpr float belowFurthest = 182;  // of the map is in view
constexpr Color dimmed = {120, 120, 120, 255};

Value worldRow(int id) {
    return table("data_world_world").find(id);
}

// What is in the air there.
struct Weather {
    int world;
    const char* effect;
};
constexpr Weather weathers[] = {{11, "home_day"}, {12, "maple_fall"}, {15, "home_night"}, {16, "snow"}};

List<int> allWorlds() {
    List<int> ids;
    for (const Value& world : table("data_world_world").rows()) ids.push_back(world["id"].toInt());
    std::ranges::sort(ids);
    return ids;
}

// Once he has come further, he looks there.
std::string placeName(int world) {
    const Campaign::Place& furthest = campaign().furthest();
    return worldRow(world)["background"].toString() + std::to_string(furthest.world == world ? furthest.field : 0);
}

}  // namespace

WorldScene::WorldScene(int world, bool marks)
    : BaseScene({.subTop = "campaign/worlds", .content = "campaign/world", .background = ""}), marks_(marks) {
    if (world == 0) world = campaign().shownWorld;
    world_ = world ? world : campaign().furthest().world;
    worlds_.open(ui["worlds"], {.rows = allWorlds,
                                .layout = "campaign/world_tile",
                                .bind =
                                    [this](Ui& tile, int id) {
                                        const bool open = id <= campaign().furthest().world, shown = id == world_;
                                        tile.picture("landSprite", worldRow(id)["icon"].toString() + ".png");
                                        tile.text("nameLabel", worldRow(id)["name"].toString());
                                        tile.show("lockSprite", !open);
                                        tile.show("chosenSprite", shown);
                                        tile["landSprite"].setColor(shown ? Color() : dimmed);
                                        setBadge(tile["markNode"], marks_ && campaign().hasWaitingChests(id));
                                    },
                                .tap = [this](int id) { go(id); },
                                .scrolled = [this] { hideArrow(); },
                                .place = "big_map_up_icon",
                                .gap = 6});
    showWorld(world_);
}

void WorldScene::onEnter() {
    sound().music("sound/" + worldRow(world_)["bgm"].toString());
    announceWorld();
}

void WorldScene::keepPlace() {
    auto& map = ui.get<ScrollView>("map");
    player().places()[placeName(world_)] = map.furthest() - map.offset();
}

void WorldScene::showWorld(int world) {
    campaign().shownWorld = world_ = world;
    auto& map = ui.get<ScrollView>("map");
    map.content().removeChildren();
    auto& land = map.content().make<WorldPicture>(
        WorldPicture::Options{.world = world, .visit = [this](int field) { visit(field); }, .badges = marks_});
    map.setContentSize(land.size());
    placeView();
    if (weather_) weather_->remove();
    if (const auto* here = std::ranges::find(weathers, world, &Weather::world); here != std::end(weathers)) {
        weather_ = ui["sky"].make<Effect>(here->effect);
        weather_->place({.from = Point{0.5f, 0.5f}});
    }
    worlds_.refresh();
    worlds_.show(int(std::ranges::find(worlds_.records(), world) - worlds_.records().begin()), false);
}

// Where the player has left it, counted from below since windows change their height, or where he is. Worlds that lie
// behind him show how far he came.
void WorldScene::placeView() {
    auto& map = ui.get<ScrollView>("map");
    const Campaign::Place& furthest = campaign().furthest();
    const auto left = player().places().find(placeName(world_));
    if (left != player().places().end()) return map.setOffset(map.furthest() - left->second);
    const float bottom = WorldPicture::placeOf(furthest.field).y - belowFurthest;
    map.setOffset({0, furthest.world == world_ ? map.furthest().y - bottom : 0});
}

void WorldScene::hideArrow() {
    if (arrow_) arrow_->remove();
}

void WorldScene::go(int world) {
    if (world == world_) return;
    if (world > campaign().furthest().world) return toast(tr("@WorldAhead", worldRow(world - 1)["name"].toString()));
    sendAll(*this, campaign().worldQuestions(world), [this, world](const List<Value>&) {
        if (!campaign().worldQuestions(world).empty()) return;  // the player has read why
        keepPlace();
        hideArrow();
        showWorld(world);
        sound().music("sound/" + worldRow(world)["bgm"].toString());
        leadOn();
    });
}

void WorldScene::visit(int field) {
    const Value row = table("data_field_field").find(field);
    const std::string name = row["name"].toString();
    if (player().level() < row["level"].toInt())
        return toast(fmt::format("[{}] {}{}", name, row["level"].toInt(), tr("@GuildShopUnlock")));
    if (field > campaign().furthest().field) {
        const Value before = table("data_field_field").find(campaign().furthest().field);
        return toast(tr("@FieldAhead", before["name"].toString()));
    }
    tellBeforeField(*this, field, [field] {
        navigator().changeState(GAME_STATE::STATE_SUBMAP, Value::object({{"submapID", field}}));
    });
}

void WorldScene::announceWorld() {
    const int opened = campaign().tellNewWorld();
    if (opened == 0) return leadOn();
    tellOpened(*this, tr("@NewWorldMapUnlock"), worldRow(opened)["name"].toString());
    if (marks_) pointTo(opened);
    if (const auto at = middleOf(opened))
        showEffect(*this, *this, "kaiqidaguankadonghua", {.at = *at, .z = 4, .scale = 0.6f});
}

// Where his level closes all of the newest world, he goes on in the one before.
void WorldScene::leadOn() {
    const Value field = table("data_field_field").find(WorldPicture::goesOnAt());
    if (marks_ && world_ == campaign().furthest().world) pointTo(field["world"].toInt(world_));
}

void WorldScene::pointTo(int world) {
    if (world == world_) return;
    const auto& all = worlds_.records();
    worlds_.show(int(std::ranges::find(all, world) - all.begin()), false);
    hideArrow();
    const auto at = middleOf(world);
    if (!at) return;
    arrow_ = showEffect(*this, *this, "guide_arrow", {.at = *at - Point{0, 90}, .z = 4, .loop = true});
    arrow_->setRotation(180);
}

// Of its tile, if that is in view.
std::optional<Point> WorldScene::middleOf(int world) {
    const auto& all = worlds_.records();
    Ui* tile = worlds_.rowUi(int(std::ranges::find(all, world) - all.begin()));
    return tile ? std::optional(local((*tile)["landSprite"].middle())) : std::nullopt;
}

void addCampaignScreens(Navigator& navigator) {
    const auto worldOf = [](const Value& arg) { return arg["bigMapID"].toInt(campaign().shownWorld); };
    const auto map = [worldOf](const Value& arg, const List<Value>&) {
        return std::make_unique<WorldScene>(worldOf(arg));
    };
    navigator.add(
        GAME_STATE::STATE_FUBEN,
        {.fetch = [worldOf](const Value& arg) { return campaign().worldQuestions(worldOf(arg)); }, .build = map});

    // Opened with {submapID, battleId}: a field, and perhaps a stage of it.
    const auto field = [](const Value& arg, const List<Value>& replies) {
        return std::make_unique<FieldScene>(FieldScene::Options{
            .field = arg["submapID"].toInt(), .stage = arg["battleId"].toInt(), .fresh = !replies.empty()});
    };
    navigator.add(
        GAME_STATE::STATE_SUBMAP,
        {.fetch = [](const Value& arg) { return campaign().questions(arg["submapID"].toInt()); }, .build = field});
}
