/*
 * Starts the study of a manual and merges the server's replies about it into the player's data.
 * The preview reply serves twice: it updates the stored manual and becomes the first state of the
 * popup. The popup passes its own replies through applyManualStudyReply too, so both ways keep the
 * same data current.
 */
#include "game/Manual/Manuals.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Manual/ManualStudyPopup.h"
#include "game/Owned/Growth.h"
#include "net/Sender.h"
#include "net/requests/Skill.h"
#include "ui/Toast.h"

void openManualStudy(Scope& owner, const OwnedItem& manual, std::function<void()> onClosed) {
    // A record without a floor counts as floor 1. A fully studied manual gets a toast here,
    // without a request or a popup.
    if (nextManualAction(manual.id, manual.record["floor"].toInt(1), manual.level) == ManualAction::NothingLeft)
        return showToast(errorText(ManualStudyPopup::fullyStudiedErrorCode));
    const auto then = [=, &owner](const Json& reply) {
        openPopup<ManualStudyPopup>({manual, reply}).setCloseHandler(owner.onlyWhileAlive(onClosed));
    };
    send(owner, request::manualStudyPreview, {{"id", manual.instanceId}},
         {.updateModels = [manual](const Json& reply) { applyManualStudyReply(manual, reply); }, .then = then});
}

void applyManualStudyReply(const OwnedItem& manual, const Json& reply) {
    // The line-up may know the manual before the list of manuals does.
    const CheckedPointer<const OwnedItem> ownedManual = player().manuals().find(manual.instanceId);
    // A copy is needed because the update below may change the stored entry, while its old slot
    // number is still read afterwards.
    const OwnedItem manualBefore = ownedManual ? *ownedManual : manual;
    // Either number may show the growth: a point raises the level, a breakthrough changes the
    // floor. The comparison has to come before the update.
    const bool hasGrown =
        reply["floor"].toInt() != manualBefore.record["floor"].toInt() || reply["level"].toInt() != manualBefore.level;
    player().manuals().addOrUpdate(Json::array({manualBefore.record.with({{"id", manualBefore.instanceId},
                                                                          {"floor", reply["floor"]},
                                                                          {"level", reply["level"]},
                                                                          {"props", reply["props"]}})}));
    player().removeOwnedItems(ItemKind::Manual, reply["removeIds"]);
    if (hasGrown && manualBefore.lineUpSlotNumber > 0) player().markLineUpAndStatsOutdated();
    postNotice(growthNotice);
}
