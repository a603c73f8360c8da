/*
 * Shows how far a manual has been studied and sends the request for its next step. The last server
 * reply, kept in `state_`, supplies the floor, the point count and the costs, and each new reply
 * replaces it whole. A tap leads through confirmNextStep to a request; its reply goes into the
 * player's data and into `state_`, then playStep animates the change and ends in refresh. If the
 * reply is lost, it is unknown whether the step was taken, so refetchState asks for the state
 * again.
 */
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
constexpr int insightId = 19, tooLittleInsightError = 100022;
constexpr std::size_t maxMaterials = 5;
}  // namespace

ManualStudyPopup::ManualStudyPopup(Options options)
    : Popup({.layout = "manual/study"}), manual_(std::move(options.manual)), state_(std::move(options.state)) {
    Node& container = ui["sky"];
    floorView_ = &container.makeChild<ManualFloorView>(container.size());
    ui.setText("nameLabel", manual_.name(), manual_.color());
    onTap("jingLianBtn", [this] { confirmNextStep(); });
    floorView_->showFloor(manual_.id, floorNumber(), learnedPointCount());
    refresh();
}

// The first cost is insight, which is earned by playing; the others are items.
List<ItemCost> ManualStudyPopup::costs() const {
    // This entry is added whatever the reply holds, so confirmNextStep can use front() and begin()
    // + 1 without checking for an empty list.
    List<ItemCost> costs{{Item::fromItemTable(insightId), state_["costXiuwei"].toLong(), state_["xiuwei"].toLong()}};
    for (const Json& record : state_["cost"]) {
        // The insight is already in the list, so the size passes 5 after five materials: a sixth
        // record finds 6 entries and is dropped.
        if (costs.size() > maxMaterials) break;
        ItemCost cost{Item::fromItemTable(record["id"].toInt()), record["n2"].toLong(), record["n1"].toLong()};
        cost.kind = ItemKind(record["t"].toInt());
        costs.push_back(cost);
    }
    return costs;
}

void ManualStudyPopup::refresh() {
    const ManualAction next = nextManualAction(manual_.id, floorNumber(), learnedPointCount());
    const Json row = manual_.row();
    ui.setText("floorLabel", tr("@ManualProgress", floorNumber(), row["height"], learnedPointCount(), row["number"]));
    ui.setText("jingLianBtn", tr(next == ManualAction::BreakThrough ? "@CheatsTupo" : "@CheatsStudy"));
    ui.setEnabled("jingLianBtn", next != ManualAction::NothingLeft);
    // When nothing is left to study there is no next step, so the costs are cleared even if the
    // reply lists some.
    ui.get<CostView>("costs").setCosts(next == ManualAction::NothingLeft ? List<ItemCost>() : costs());
    const auto skillText = [this](int floor) {
        const ManualAbility skill = manualAbilityAt(manual_.id, floor);
        return fmt::format("{}　{}", skill.titleWithSkillKind(), skill.description);
    };
    ui.setText("lessonLabel", skillText(floorNumber()));
    // The next floor's ability is looked up only if that floor exists. With a height of 9, floor 8
    // shows the text of floor 9, while floor 9 gets an empty label.
    const bool hasNextFloor = floorNumber() < row["height"].toInt();
    ui.setText("nextLessonLabel",
               hasNextFloor ? tr("@AfterBreakThrough", skillText(floorNumber() + 1)) : std::string());
}

void ManualStudyPopup::confirmNextStep() {
    const List<ItemCost> allCosts = costs();
    const List<Condition> conditions = {
        {std::none_of(allCosts.begin() + 1, allCosts.end(),
                      [](const ItemCost& cost) { return cost.exceedsOwnedCount(); }),
         tr("@LackRes")},
        {!allCosts.front().exceedsOwnedCount(), errorText(tooLittleInsightError)},
    };
    // The manual is captured as a copy and `this` is not, so updating the player's data does not
    // depend on the popup.
    const auto updateModels = [manual = manual_](const Json& reply) {
        player().markItemsOutdated(ItemKind::Material);
        applyManualStudyReply(manual, reply);
        // The step to the next floor costs silver.
        player().markStatsOutdated();
    };
    const auto then = [this](const Json& reply) {
        // The floor must be read before `state_` is replaced, as floorNumber() reads from it.
        // Otherwise a step from floor 2 to 3 would compare 3 with 3, and a star would be lit
        // instead of the new floor being celebrated.
        const int floorBefore = floorNumber();
        state_ = reply;
        playStep(floorBefore);
    };
    if (!checkConditions(conditions)) return;
    // The handlers and costs are local, so the lambda copies them; the player may confirm after
    // this method has returned.
    confirmUsingUp(*this, allCosts, manual_.instanceId, [=, this] {
        send(request::studyManual, {{"id", manual_.instanceId}},
             {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetchState(); }});
    });
}

// The button stays blocked until the effect has finished.
void ManualStudyPopup::playStep(int floorBefore) {
    // The callback owns the input block, so the button is freed when the last copy of the callback
    // is gone. Whoever stores a copy for longer also keeps the button blocked.
    const auto onFinished = [this, inputBlock = ui.get<Button>("jingLianBtn").blockInput()] { refresh(); };
    if (floorNumber() == floorBefore) return floorView_->lightStar(learnedPointCount(), onFinished);
    // The stars are redrawn for the new floor inside the celebration's callback, and the labels
    // follow through onFinished.
    playBlockingCelebration(*this, *floorView_, "ui_mijiyanxi_bg", "u_xiakejingjie", [this, onFinished] {
        floorView_->showFloor(manual_.id, floorNumber(), learnedPointCount());
        onFinished();
    });
}

void ManualStudyPopup::refetchState() {
    // No further step may start from an unknown state. The refresh in showState enables the button
    // again if a step is left.
    ui.setEnabled("jingLianBtn", false);
    const auto showState = [this](const Json& reply) {
        // The lost request may have succeeded, so this reply must also update the player's
        // manuals, not just the popup.
        applyManualStudyReply(manual_, reply);
        state_ = reply;
        floorView_->showFloor(manual_.id, floorNumber(), learnedPointCount());
        refresh();
    };
    runAfterChangingRequests(*this, [=, this] {
        fetchUntilSuccessful(*this, request::manualStudyPreview, {{"id", manual_.instanceId}}, showState,
                             [this] { close(); });
    });
}
