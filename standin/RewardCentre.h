#pragma once
#include <vector>

#include "data/Activities.h"
#include "standin/Account.h"

// The reward centre keeps rewards until the player takes them, for fourteen days on which the player is online.

// `items` are in the format of `rewardCentreItems`. `reason` is a row of data_lingjiang_lingjiang, whose text is
// completed with `textValues`.
void addToRewardCentre(Account& account, int reason, const std::vector<Json>& items,
                       const std::vector<Json>& textValues = {});
// The reason for gifts of an activity that a player has reached, but not claimed while it ran.
int unclaimedGiftReason(HubPageId activity);
// Gives rewards that the player has not asked for, such as those of a battle. If bags are full, they go to the reward
// centre.
void addOrSetAside(Account& account, const Json& rewards);

// Returns [whether rewards wait, how many], for the home screen.
Json rewardCentreBadge(Account& account);
