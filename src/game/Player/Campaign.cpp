#include "game/Player/Campaign.h"

#include <algorithm>

#include "data/Freshness.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Platform.h"
#include "net/requests/Campaign.h"

namespace {

const SomeRows someWorlds{"data_world_world", {"preworld"}};

constexpr int mostSweeps = 10;

Value stageRow(int id) {
    return table("data_battle_battle").find(id);
}
Value fieldRow(int id) {
    return table("data_field_field").find(id);
}
Value worldRow(int id) {
    return table("data_world_world").find(id);
}

// 0 after the last one.
int next(const Value& list, int id) {
    for (int i = 0; i + 1 < int(list.size()); ++i)
        if (list[i].toInt() == id) return list[i + 1].toInt();
    return 0;
}

int newer(int& told, int now) {
    return std::exchange(told, now) < now ? now : 0;
}

}  // namespace

void Campaign::loadWorld(int world, const Value& reply) {
    furthest_ = {reply["1"].toInt(), reply["2"].toInt(), reply["3"].toInt()};
    if (toldWorld_ == 0)
        std::tie(toldWorld_, toldField_, toldStage_) = std::tie(furthest_.world, furthest_.field, furthest_.stage);
    worlds_.insert(world);
    for (const auto& [field, stars] : reply["4"].entries()) stars_[field.toInt()] = stars.toInt();
    for (const Value& field : worldRow(world)["arr_field"]) waiting_.erase(field.toInt());
    for (const auto& [field, waits] : reply["7"].entries())
        if (waits.toInt() == 1) waiting_.insert(field.toInt());
    waitingWorlds_.clear();
    for (const auto& [id, waits] : reply["6"].entries())
        if (waits.toInt() == 1) waitingWorlds_.insert(id.toInt());
}

void Campaign::loadField(int id, const Value& reply) {
    const List<Chest> before = fields_[id].chests;
    Field& field = fields_[id] = {};
    for (const auto& [stage, state] : reply["1"].entries()) {
        const int most = stageRow(stage.toInt())["number"].toInt();
        if (most == 0) continue;  // no such stage
        const int tries = state["cnt"].toInt();
        if (tries > most) tellTesters(fmt::format("{}{}/{}", tr("@ServerLeftTimeError"), tries, most));
        if (tries < 0) tellTesters(fmt::format("{}{}", tr("@ServerLeftTimeErrorDesc2"), tries));
        field.stages[stage.toInt()] = {std::clamp(tries, 0, most), state["max"].toInt(), state["star"].toInt()};
    }
    field.stars = reply["2"]["stars"].toInt();
    for (const Value& told : reply["2"]["box"]) {
        const std::size_t place = field.chests.size();
        Chest chest = Chest(told.toInt());
        if (chest < Chest::Closed || chest > Chest::Taken) {
            tellTesters(tr("@ServerStageStatusError") + told.toString());
            chest = place < before.size() ? before[place] : Chest::Closed;
        }
        field.chests.push_back(chest);
    }
    field.restedAt = Moment::in(reply["2"]["secWait"]);
    field.restCost = reply["2"]["cdClrCnt"].toInt();
    fullBags.load(reply["3"]);
    markChests(id);
}

// On the map the mark of a field goes with its last chest, and that of a world with its last field.
void Campaign::markChests(int id) {
    const List<Chest>& chests = fields_[id].chests;
    const Value world = fieldRow(id)["world"], all = worldRow(world.toInt())["arr_field"];
    if (std::ranges::count(chests, Chest::Waiting) > 0) {
        waiting_.insert(id);
        waitingWorlds_.insert(world.toInt());
        return;
    }
    waiting_.erase(id);
    if (std::none_of(all.begin(), all.end(), [&](const Value& field) { return waiting_.contains(field.toInt()); }))
        waitingWorlds_.erase(world.toInt());
}

void Campaign::take(int id, int chest) {
    const auto known = fields_.find(id);
    if (known == fields_.end() || chest > int(known->second.chests.size())) return;
    known->second.chests[std::size_t(chest) - 1] = Chest::Taken;
    markChests(id);
}

void Campaign::rest(int field, const Value& seconds) {
    fields_[field].restedAt = Moment::in(seconds);
    fields_[field].restKnown = true;
}

Maybe<const Campaign::Field> Campaign::field(int id) const {
    const auto found = fields_.find(id);
    return found == fields_.end() ? nullptr : &found->second;
}

int Campaign::stars(int field) const {
    const auto found = stars_.find(field);
    return found == stars_.end() ? 0 : found->second;
}

void Campaign::won(int id, int grade, int times) {
    const int place = stageRow(id)["field"].toInt();
    const auto known = fields_.find(place);
    if (known == fields_.end()) return;
    Field& field = known->second;
    const auto stage = field.stages.find(id), after = field.stages.find(id + 1);
    if (after != field.stages.end() && after->second.tries == 0 && after->second.stars == 0)
        after->second.tries = after->second.sweeps = stageRow(id + 1)["number"].toInt();
    if (stage == field.stages.end()) return;

    if (grade > stage->second.stars) {
        stage->second.stars = grade;
        stars_[place] = ++field.stars;
        openChest(place, field);
        moveOn(id);
    }
    stage->second.tries = std::max(0, stage->second.tries - times);
    stage->second.sweeps = std::min(mostSweeps, stage->second.tries);
}

void Campaign::swept(int id, int grade, int times) {
    won(id, grade, times);
    const auto known = fields_.find(stageRow(id)["field"].toInt());
    if (known != fields_.end()) known->second.restKnown = false;
}

// One at a time, in their order.
void Campaign::openChest(int id, Field& field) {
    const auto closed = std::ranges::find(field.chests, Chest::Closed);
    if (closed == field.chests.end()) return;
    const Value needed = fieldRow(id)[fmt::format("star{}", closed - field.chests.begin() + 1)];
    if (needed.isNull() || field.stars < needed.toInt()) return;
    *closed = Chest::Waiting;
    markChests(id);
}

void Campaign::moveOn(int stage) {
    if (furthest_.stage == 0 || furthest_.stage > stage) return;
    const auto begin = [this](int world, int field) {
        furthest_ = {world, field, fieldRow(field)["arr_battle"][0].toInt()};
    };
    if (const int nextStage = next(fieldRow(stageRow(stage)["field"].toInt())["arr_battle"], stage))
        furthest_.stage = nextStage;
    else if (const int nextField = next(worldRow(furthest_.world)["arr_field"], furthest_.field))
        begin(furthest_.world, nextField);
    else if (const Value world = worldRow(furthest_.world + 1); !world.isNull()) {
        begin(furthest_.world + 1, world["arr_field"][0].toInt());
        shownWorld = 0;
    }
}

int Campaign::tellNewWorld() {
    return newer(toldWorld_, furthest_.world);
}

int Campaign::tellNewField() {
    return newer(toldField_, furthest_.field);
}

int Campaign::tellNewStage() {
    return newer(toldStage_, furthest_.stage);
}

Question Campaign::ask(int field) const {
    const auto keep = [field](const Value& reply) { campaign().loadField(field, reply); };
    return {request::fieldState, {{"id", field}}, {.keep = keep}};
}

List<Question> Campaign::questions(int id) {
    const long lost = ::questions().lastLost();
    if (std::exchange(lost_, lost) != lost || unsure) fields_.clear();
    if (std::exchange(unsure, false)) worlds_.clear();
    const int world = fieldRow(id)["world"].toInt();
    if (world == 0) return {};
    List<Question> questions = worldQuestions(world);
    if (!questions.empty() || !fields_.contains(id)) questions.push_back(ask(id));
    return questions;
}

List<Question> Campaign::worldQuestions(int world) const {
    if (world ? worlds_.contains(world) : furthest_.world > 0) return {};
    const auto keep = [world](const Value& reply) { campaign().loadWorld(world ? world : reply["1"].toInt(), reply); };
    return {{request::worldState, {{"id", world ? Value(world) : Value()}}, {.keep = keep}}};
}
