#pragma once

// Names of notices.
namespace NoticeKey {
using Name = const char*;

// `Player` posts these when its data changes.
inline constexpr Name goldChanged = "CommonUpdate_Label_Gold";
inline constexpr Name silverChanged = "CommonUpdate_Label_Silver";
inline constexpr Name staminaChanged = "CommonUpdate_Label_Tili";
inline constexpr Name energyChanged = "CommonUpdate_Label_Naili";
inline constexpr Name playerChanged = "MainMenuScene_Update";  // name, level, power, shortcuts and others
inline constexpr Name growthRoadChanged = "MainMenuScene_ChengZhangZhilu";
inline constexpr Name levelGiftsChanged = "MainMenuScene_DengjiLibao";
inline constexpr Name openingGiftsChanged = "MainMenuScene_KaifuLibao";
inline constexpr Name onlineGiftChanged = "MainMenuScene_OnlineReward";
inline constexpr Name signInChanged = "MainMenuScene_Qiandao";
inline constexpr Name rewardCentreChanged = "MainMenuScene_RewardCenter";
inline constexpr Name dungeonTriesChanged = "MainMenuScene_challenge";
inline constexpr Name unreadChatChanged = "MainMenuScene_chatNewNum";
inline constexpr Name carnivalsChanged = "MainMenuScene_kaifukuanghuan";
inline constexpr Name recruitingChanged = "BottomLayer_Chouka";
inline constexpr Name campaignChestsChanged = "BottomLayer_JiangHu";
inline constexpr Name betterEquipmentChanged = "BottomLayer_ZhenRong";
inline constexpr Name unreadMailChanged = "mail_tip_update";
inline constexpr Name guildApplicationsChanged = "CHECK_GUILD_APPLY_NUM";
inline constexpr Name friendBadgeChanged = "UP_FRIEND_ICON_ACT";

// The beginner's guide locks scrolling while it points at something.
inline constexpr Name lockListScrolling = "LOCK_TABLEVIEW";
inline constexpr Name unlockListScrolling = "UNLOCK_TABLEVIEW";
inline constexpr Name removeGuideMask = "REMOVE_MASKLAYER";

inline constexpr Name playHomeMusic = "MainMenuScene_Music";

inline constexpr Name purchaseEnded = "CommonUpdatePayResult";
// Prices, tries and gifts may have changed, since a payment has arrived or a new day has begun.
inline constexpr Name offersChanged = "offers.changed";
inline constexpr Name walletResumed = "wallet.goesOn";  // See `pauseWalletUpdates`.

// A request has failed, and the player has read why. The argument is the server's error code, or 0.
inline constexpr Name requestFailed = "net.failed";
// A request that may have changed something has ended.
inline constexpr Name changingRequestEnded = "net.done";
}  // namespace NoticeKey
