#include "game/Core/PopupRequests.h"

#include "data/ChatKind.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "net/requests/Social.h"
#include "net/requests/Welfare.h"
#include "ui/QuestionPopup.h"

namespace {

// The server knows by itself what it has delivered, so that the time is always the same.
Request chatRequest(ChatKind channel) {
    return {request::chatLines, {{"type", int(channel)}, {"name", player().name()}, {"lasttime", "1000000000000"}}};
}

void showRequestErrorOrTrouble(const RequestError& error) {
    showRequestError(error, tr("@wangluoyc"));
}

}  // namespace

List<Request> popupRequests(PopupId popupId) {
    switch (popupId) {
        case PopupId::Chat:
            return {chatRequest(ChatKind::World)};
        case PopupId::GuildChat:
            return {chatRequest(ChatKind::Guild)};
        case PopupId::DailySignIn:
            return {{request::dailySignInState}};
        case PopupId::OpeningGifts:
            return {{request::openingGifts}};
        case PopupId::LevelGifts:
            return {{request::levelGifts, {}, {.onFailure = showRequestErrorOrTrouble}}};
        case PopupId::OnlineGift:
            return {{request::onlineGiftState}};
        case PopupId::RewardCentre:
            return {{request::rewardCentreList}};
        case PopupId::DailyTasks:
            return {{request::taskList, {{"missionType", 1}}}};
        default:
            return {};
    }
}
