#pragma once

// Notices for `post` and `on`.
namespace NoticeKey {
using Name = const char*;

// Sent by the player's data whenever it changes; nobody else needs to send them.
inline constexpr Name CommonUpdate_Label_Gold = "CommonUpdate_Label_Gold";
inline constexpr Name CommonUpdate_Label_Silver = "CommonUpdate_Label_Silver";
inline constexpr Name CommonUpdate_Label_Tili = "CommonUpdate_Label_Tili";
inline constexpr Name CommonUpdate_Label_Naili = "CommonUpdate_Label_Naili";
inline constexpr Name MainMenuScene_Update = "MainMenuScene_Update";  // name, level, power, shortcuts, first payment
inline constexpr Name MainMenuScene_ChengZhangZhilu = "MainMenuScene_ChengZhangZhilu";
inline constexpr Name MainMenuScene_DengjiLibao = "MainMenuScene_DengjiLibao";
inline constexpr Name MainMenuScene_KaifuLibao = "MainMenuScene_KaifuLibao";
inline constexpr Name MainMenuScene_OnlineReward = "MainMenuScene_OnlineReward";
inline constexpr Name MainMenuScene_Qiandao = "MainMenuScene_Qiandao";
inline constexpr Name MainMenuScene_RewardCenter = "MainMenuScene_RewardCenter";
inline constexpr Name MainMenuScene_challenge = "MainMenuScene_challenge";
inline constexpr Name MainMenuScene_chatNewNum = "MainMenuScene_chatNewNum";
inline constexpr Name MainMenuScene_kaifukuanghuan = "MainMenuScene_kaifukuanghuan";
inline constexpr Name BottomLayer_Chouka = "BottomLayer_Chouka";
inline constexpr Name BottomLayer_JiangHu = "BottomLayer_JiangHu";
inline constexpr Name BottomLayer_ZhenRong = "BottomLayer_ZhenRong";
inline constexpr Name MAIL_TIP_UPDATE = "mail_tip_update";
inline constexpr Name CHECK_GUILD_APPLY_NUM = "CHECK_GUILD_APPLY_NUM";
inline constexpr Name UP_FRIEND_ICON_ACT = "UP_FRIEND_ICON_ACT";

inline constexpr Name LOCK_TABLEVIEW = "LOCK_TABLEVIEW";  // while the guided start points at something
inline constexpr Name UNLOCK_TABLEVIEW = "UNLOCK_TABLEVIEW";
inline constexpr Name REMOVE_MASKLAYER = "REMOVE_MASKLAYER";

// The home screen.
inline constexpr Name MainMenuScene_Music = "MainMenuScene_Music";
inline constexpr Name APP_ENTER_FOREGROUND_EVENT_IN_GAME = "APP_ENTER_FOREGROUND_EVENT_IN_GAME";

inline constexpr Name CommonUpdate_PAY_RESULT = "CommonUpdatePayResult";  // a purchase has ended
}  // namespace NoticeKey
