#include "game/Manual/Manuals.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/LineUp/OwnLineUp.h"
#include "game/Manual/ManualStudy.h"
#include "net/Sender.h"
#include "net/requests/Skill.h"
#include "ui/Toast.h"

namespace {
constexpr int ask = 1;  // how things stand; 2 does the next step
}

void studyManual(Scope& asking, const Owned& manual, std::function<void()> changed) {
    if (nextStep(manual.id, manual.record["floor"].toInt(1), manual.level) == ManualStep::Complete)
        return toast(errorText(ManualStudy::complete));
    const auto then = [=, &asking](const Value& reply) {
        auto popup = std::make_unique<ManualStudy>(ManualStudy::Options{manual, reply});
        popup->onClosed(asking.guard(changed));
        openPopup(std::move(popup));
    };
    send(asking, request::studyManual, {{"op", ask}, {"id", manual.object}},
         {.keep = [manual](const Value& reply) { manualGrew(manual, reply); }, .then = then});
}

void manualGrew(const Owned& manual, const Value& reply) {
    const bool grew =
        reply["floor"].toInt() != manual.record["floor"].toInt() || reply["level"].toInt() != manual.level;
    player().manuals().update(Value::array({Value::object(
        {{"id", manual.object}, {"floor", reply["floor"]}, {"level", reply["level"]}, {"props", reply["props"]}})}));
    if (reply["removeIds"].size() > 0) player().manuals().remove(reply["removeIds"]);
    if (grew && manual.place > 0) ownLineUp().outdate();
}
