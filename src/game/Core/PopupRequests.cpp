/*
 * Maps a popup to the requests whose replies it is built from; the list is made at each call, so
 * the chat requests carry the player's current name.
 */
#include "game/Core/PopupRequests.h"

#include "data/ChatKind.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "net/requests/Social.h"
#include "net/requests/Welfare.h"
#include "ui/QuestionPopup.h"

namespace {

// The server knows which messages it has already sent, so that the time is constant.
Request chatRequest(ChatKind kind) {
    return {request::chatLines, {{"type", int(kind)}, {"name", player().name()}, {"lasttime", "1000000000000"}}};
}

// Only the level gifts use this handler; the other requests keep their default handling of
// failures.
void showErrorPopup(const RequestError& error) {
    showRequestError(error, tr("@wangluoyc"));
}

}  // namespace

List<Request> defaultPopupRequests(PopupId popupId) {
    switch (popupId) {
        case PopupId::Chat:
            return {chatRequest(ChatKind::World)};
        case PopupId::GuildChat:
            return {chatRequest(ChatKind::Guild)};
        case PopupId::DailySignIn:
            // The outer braces are the list, the inner ones a single request without arguments.
            return {{request::dailySignInState}};
        case PopupId::OpeningGifts:
            return {{request::openingGifts}};
        case PopupId::LevelGifts:
            return {{request::levelGifts, {}, {.onFailure = showErrorPopup}}};
        case PopupId::OnlineGift:
            return {{request::onlineGiftState}};
        case PopupId::RewardCentre:
            return {{request::rewardCentreList}};
        case PopupId::DailyTasks:
            return {{request::taskList, {{"missionType", 1}}}};
        default:
            // Popups not named above ask the server nothing, so a new one that needs data needs a
            // case here.
            return {};
    }
}
