/*
 * Chooses the questions to send to the server for a kind of reward layer or chat, at most one for
 * each kind. Both chats share one helper and differ only in the channel number.
 */
#include "game/Core/Popups.h"

#include "data/Channels.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "net/requests/Social.h"
#include "net/requests/Welfare.h"
#include "ui/Ask.h"

namespace {

// The server knows by itself what it has delivered, so that the time is always the same.
Question chat(CHAT_TYPE channel) {
    return {request::chatLines, {{"type", int(channel)}, {"name", player().name()}, {"lasttime", "1000000000000"}}};
}

// Handed over as a plain function, so it captures nothing; the text is looked up when the refusal
// arrives.
void insistOnIt(const Refusal& refusal) {
    insist(refusal, tr("@wangluoyc"));
}

}  // namespace

List<Question> questionsFor(RewardLayerMgrType kind) {
    switch (kind) {
        case RewardLayerMgrType::chat:
            return {chat(CHAT_TYPE::world)};
        case RewardLayerMgrType::chatGuild:
            return {chat(CHAT_TYPE::guild)};
        case RewardLayerMgrType::dailyLogin:
            return {{request::dailySignIn}};
        case RewardLayerMgrType::kaifuReward:
            return {{request::openingGifts}};
        case RewardLayerMgrType::levelReward:
            // The empty braces stand for no arguments; they are needed to reach the options, which
            // come third.
            return {{request::levelGifts, {}, {.failed = insistOnIt}}};
        case RewardLayerMgrType::onlineReward:
            return {{request::onlineGift}};
        case RewardLayerMgrType::rewardCenter:
            return {{request::rewardCentre}};
        case RewardLayerMgrType::dailyTask:
            return {{request::taskList, {{"missionType", 1}}}};
        default:
            // An empty list is a valid answer: these kinds have nothing to ask.
            return {};
    }
}
