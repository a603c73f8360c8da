#include "game/Manual/ManualStudyPopup.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Manual/ManualFloorView.h"
#include "game/Manual/Manuals.h"
#include "game/Owned/Growth.h"
#include "net/requests/Skill.h"
#include "ui/Celebration.h"

namespace {
constexpr int insight = 19, tooLittleInsight = 100022;
constexpr std::size_t mostThings = 5;
}  // namespace

ManualStudyPopup::ManualStudyPopup(Options options)
    : Popup({.layout = "manual/study"}), manual_(std::move(options.manual)), state_(std::move(options.state)) {
    Node& room = ui["sky"];
    floorView_ = &room.makeChild<ManualFloorView>(room.size());
    ui.setText("nameLabel", manual_.name(), manual_.color());
    onTap("jingLianBtn", [this] { sendStep(); });
    floorView_->show(manual_.id, floor(), level());
    refresh();
}

// The first cost is insight, which is earned by playing; the others are items.
List<ItemCost> ManualStudyPopup::costs() const {
    List<ItemCost> all{{Item::byId(insight), state_["costXiuwei"].toLong(), state_["xiuwei"].toLong()}};
    for (const Json& one : state_["cost"]) {
        if (all.size() > mostThings) break;
        ItemCost cost{Item::byId(one["id"].toInt()), one["n2"].toLong(), one["n1"].toLong()};
        cost.kind = ItemKind(one["t"].toInt());
        all.push_back(cost);
    }
    return all;
}

void ManualStudyPopup::refresh() {
    const ManualStep next = nextManualStep(manual_.id, floor(), level());
    const Json row = manual_.row();
    ui.setText("floorLabel", tr("@ManualProgress", floor(), row["height"], level(), row["number"]));
    ui.setText("jingLianBtn", tr(next == ManualStep::BreakThrough ? "@CheatsTupo" : "@CheatsStudy"));
    ui.setEnabled("jingLianBtn", next != ManualStep::NothingLeft);
    ui.get<CostView>("costs").setCosts(next == ManualStep::NothingLeft ? List<ItemCost>() : costs());
    const auto lesson = [this](int floor) {
        const ManualSkill taught = manualSkillAt(manual_.id, floor);
        return fmt::format("{}　{}", taught.titleWithKind(), taught.description);
    };
    ui.setText("lessonLabel", lesson(floor()));
    const bool goesOn = floor() < row["height"].toInt();
    ui.setText("nextLessonLabel", goesOn ? tr("@AfterBreakThrough", lesson(floor() + 1)) : std::string());
}

void ManualStudyPopup::sendStep() {
    const List<ItemCost> all = costs();
    const List<Gate> gates = {
        {std::none_of(all.begin() + 1, all.end(), [](const ItemCost& cost) { return cost.isInsufficient(); }),
         tr("@LackRes")},
        {!all.front().isInsufficient(), errorText(tooLittleInsight)},
    };
    const auto keep = [manual = manual_](const Json& reply) {
        player().markOutdated(ItemKind::Material);
        applyManualGrowth(manual, reply);
        // Studying costs silver.
        player().markOutdated();
    };
    const auto then = [this](const Json& reply) {
        const int before = floor();
        state_ = reply;
        playStep(before);
    };
    if (!checkGates(gates)) return;
    confirmUsingUp(*this, all, manual_.instanceId, [=, this] {
        send(request::studyManual, {{"id", manual_.instanceId}},
             {.updateModels = keep, .then = then, .onLostReply = [this] { refetchState(); }});
    });
}

// The button stays blocked until the effect has finished.
void ManualStudyPopup::playStep(int floorBefore) {
    const auto show = [this, busy = ui.get<Button>("jingLianBtn").blockInput()] { refresh(); };
    if (floor() == floorBefore) return floorView_->lightStar(level(), show);
    playCelebration(*this, *floorView_, "ui_mijiyanxi_bg", "u_xiakejingjie", [this, show] {
        floorView_->show(manual_.id, floor(), level());
        show();
    });
}

void ManualStudyPopup::refetchState() {
    ui.setEnabled("jingLianBtn", false);
    const auto show = [this](const Json& reply) {
        applyManualGrowth(manual_, reply);
        state_ = reply;
        floorView_->show(manual_.id, floor(), level());
        refresh();
    };
    afterPendingStep(*this, [=, this] {
        fetchWithRetries(*this, request::manualStudyPreview, {{"id", manual_.instanceId}}, show, [this] { close(); });
    });
}
