#include "game/Manual/Manuals.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Manual/ManualStudy.h"
#include "game/Owned/Growth.h"
#include "net/Sender.h"
#include "net/requests/Skill.h"
#include "ui/Toast.h"

void studyManual(Scope& asking, const Owned& manual, std::function<void()> changed) {
    if (nextStep(manual.id, manual.record["floor"].toInt(1), manual.level) == ManualStep::Complete)
        return toast(errorText(ManualStudy::complete));
    const auto then = [=, &asking](const Value& reply) {
        openPopup<ManualStudy>({manual, reply}).onClosed(asking.guard(changed));
    };
    send(asking, request::studyPreview, {{"id", manual.object}},
         {.keep = [manual](const Value& reply) { manualGrew(manual, reply); }, .then = then});
}

void manualGrew(const Owned& manual, const Value& reply) {
    const Maybe<const Owned> known =
        player().manuals().find(manual.object);  // the line-up may have been quicker than their list
    const Owned before = known ? *known : manual;
    const bool grew =
        reply["floor"].toInt() != before.record["floor"].toInt() || reply["level"].toInt() != before.level;
    player().manuals().update(Value::array({before.record.with(
        {{"id", before.object}, {"floor", reply["floor"]}, {"level", reply["level"]}, {"props", reply["props"]}})}));
    player().lose(ITEM_TYPE::cheats, reply["removeIds"]);
    if (grew && before.place > 0) player().outdateStrength();
    post(somethingGrew);
}
