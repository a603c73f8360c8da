/*
 * Lets the player learn a manual point by point and break through to its next floor. state_ holds
 * the server's latest answer, from which costs reads what the next step takes. study checks these
 * costs, sends the request and passes the old floor to celebrateStep, which picks the animation.
 * refresh brings the labels up to date once that has ended, and ask fetches the state again when
 * the outcome of a request is in doubt.
 */
#include "game/Manual/ManualStudy.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Manual/Constellation.h"
#include "game/Manual/Manuals.h"
#include "game/Owned/Growth.h"
#include "net/requests/Skill.h"
#include "ui/Celebration.h"

namespace {
constexpr int insight = 19, tooLittleInsight = 100022;  // an item, and an error
constexpr std::size_t mostThings = 5;
}  // namespace

ManualStudy::ManualStudy(Options options)
    : Popup({.layout = "manual/study"}), manual_(std::move(options.manual)), state_(std::move(options.state)) {
    Node& room = ui["sky"];
    sky_ = &room.make<Constellation>(room.size());
    ui.text("nameLabel", manual_.name(), manual_.color());
    onTap("jingLianBtn", [this] { study(); });
    sky_->show(manual_.id, floor(), level());
    refresh();
}

// What has been learnt on the way, then things.
List<Cost> ManualStudy::costs() const {
    // Insight must stay first and be present even if nothing else is needed, because study treats
    // the front of this list differently from the rest.
    List<Cost> all{{Thing::item(insight), state_["costXiuwei"].toLong(), state_["xiuwei"].toLong()}};
    for (const Value& one : state_["cost"]) {
        // Insight is already in the list, so the loop stops at six entries: insight and five
        // things.
        if (all.size() > mostThings) break;
        // The order is the same as for insight above: n2 stands in the place of costXiuwei, and n1
        // in that of xiuwei.
        Cost cost{Thing::item(one["id"].toInt()), one["n2"].toLong(), one["n1"].toLong()};
        cost.kind = ITEM_TYPE(one["t"].toInt());
        all.push_back(cost);
    }
    return all;
}

void ManualStudy::refresh() {
    const ManualStep next = nextStep(manual_.id, floor(), level());
    const Value row = manual_.row();
    ui.text("floorLabel", tr("@ManualProgress", floor(), row["height"], level(), row["number"]));
    ui.text("jingLianBtn", tr(next == ManualStep::BreakThrough ? "@CheatsTupo" : "@CheatsStudy"));
    // A complete manual has no further step, so the button is disabled and the list of costs is
    // empty.
    ui.enable("jingLianBtn", next != ManualStep::Complete);
    ui.get<CostView>("costs").set(next == ManualStep::Complete ? List<Cost>() : costs());
    const auto lesson = [this](int floor) {
        const Teaching taught = taughtBy(manual_.id, floor);
        return fmt::format("{}　{}", taught.title(), taught.text);
    };
    ui.text("lessonLabel", lesson(floor()));
    // On floor 3 of 3 there is no next lesson and the label is emptied. On floor 2 it shows the
    // lesson of floor 3.
    const bool goesOn = floor() < row["height"].toInt();
    ui.text("nextLessonLabel", goesOn ? tr("@AfterBreakThrough", lesson(floor() + 1)) : std::string());
}

void ManualStudy::study() {
    const List<Cost> all = costs();
    // The first gate covers the things and the second the insight, each with its own message.
    // Skipping the first entry is possible because costs always returns at least one.
    const List<Gate> gates = {
        {std::none_of(all.begin() + 1, all.end(), [](const Cost& cost) { return cost.missing(); }), tr("@LackRes")},
        {!all.front().missing(), errorText(tooLittleInsight)},
    };
    // This handler works on its own copy of the manual and does not touch the popup, unlike the
    // one below.
    const auto keep = [manual = manual_](const Value& reply) {
        player().outdate(ITEM_TYPE::cailiao);
        manualGrew(manual, reply);
        player().outdate();  // there is less silver
    };
    const auto then = [this](const Value& reply) {
        // The old floor has to be read before the reply replaces state_, or celebrateStep could
        // not tell a breakthrough from a learned point.
        const int before = floor();
        state_ = reply;
        celebrateStep(before);
    };
    if (!mayGrow(gates)) return;
    useUp(*this, all, manual_.object, [=, this] {
        send(request::studyManual, {{"id", manual_.object}},
             {.keep = keep, .then = then, .doubtful = [this] { ask(); }});
    });
}

// The button waits until all is to be seen.
void ManualStudy::celebrateStep(int before) {
    // The hold on the button is part of this handler, so it lasts as long as the animation keeps
    // the handler.
    const auto show = [this, busy = ui.get<Button>("jingLianBtn").hold()] { refresh(); };
    // On the same floor one point was learned, and its star has the number of the new level: level
    // 4 lights star 4. A new floor needs a whole new sky instead.
    if (floor() == before) return sky_->light(level(), show);
    celebrate(*this, *sky_, "ui_mijiyanxi_bg", "u_xiakejingjie", [this, show] {
        sky_->show(manual_.id, floor(), level());
        show();
    });
}

// The button stays off until the server has said where the manual stands, so that the step is not
// paid for twice. refresh then decides whether to enable it, and if no answer can be had the popup
// closes.
void ManualStudy::ask() {
    ui.enable("jingLianBtn", false);
    const auto show = [this](const Value& reply) {
        manualGrew(manual_, reply);
        state_ = reply;
        sky_->show(manual_.id, floor(), level());
        refresh();
    };
    afterStep(*this, [=, this] {
        fetch(*this, request::studyPreview, {{"id", manual_.object}}, show, [this] { close(); });
    });
}
