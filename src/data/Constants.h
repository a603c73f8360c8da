#pragma once
#include <variant>

// The names and numbers through which features, tables and servers speak of the same things. The numbers stand in
// tables and requests and may not change. Each family is a type of its own, since some share names but not numbers.
// What one feature alone speaks of stays in its folder: whatever changes here is compiled into everything.

// Screens, as the navigator and the jumps in tables name them.
enum class GAME_STATE {
    STATE_NONE,
    STATE_LOGO,
    STATE_MAIN_MENU,
    STATE_ZHENRONG,
    STATE_FUBEN,
    STATE_HUODONG,
    STATE_BEIBAO,
    STATE_SHOP,
    STATE_HEROS,
    STATE_EQUIPMENT,
    STATE_FRIENDS = 11,
    STATE_SETTING,
    STATE_LIANHUALU,
    STATE_JINGYUAN,
    STATE_XIAKE,
    STATE_JIANGHULU,
    STATE_TIAOZHAN,
    STATE_ARENA,
    STATE_ARENA_BATTLE,
    STATE_JINGYING_BATTLE,
    STATE_DUOBAO,
    STATE_DUOBAO_BATTLE,
    STATE_JINGCAI_HUODONG,
    STATE_MAIL,
    STATE_NORMAL_BATTLE,
    STATE_HUODONG_BATTLE,
    STATE_JINGMAI,
    STATE_SUBMAP,
    STATE_LOGIN,
    STATE_VERSIONCHECK,
    DRAMA_SCENE,
    DRAMA_BATTLE,
    STATE_WORLD_BOSS_NORMAL,
    STATE_WORLD_BOSS,
    STATE_HUASHAN,
    STATE_HANDBOOK,
    STATE_GUILD,
    STATE_GUILD_GUILDLIST,
    STATE_GUILD_MAINSCENE,
    STATE_GUILD_ALLMEMBER,
    STATE_GUILD_VERIFY,
    STATE_GUILD_DADIAN,
    STATE_GUILD_DYNAMIC,
    STATE_HUASHAN_SHOP,
    STATE_BIWU,
    STATE_BIWU_BATTLE,
    STATE_GUILD_QL_BOSS,
    STATE_RANK_SCENE,
    STATE_GUILD_SHOP,
    STATE_YABIAO_SCENE,
    STATE_YABIAO_BATTLE_SCENE,
    STATE_GUILD_FUBEN,
    STATE_FRIEND_PK,
    STATE_CULIAN_MAIN,
    STATE_BATTLE_FISRT,
    STATE_PET,
    STATE_KUAFU_MAIN,
    STATE_GUILD_BATTLE,
    STATE_MIJI,
    STATE_CHUANGDANG,
    STATE_HANDBOOK_CHEATS,
    STATE_HANDBOOK_PET,
};

// Popups that several screens open. Those below 0 are this program's own.
enum class RewardLayerMgrType {
    chat = 1,
    dailyLogin,
    kaifuReward,
    levelReward,
    onlineReward,
    rewardCenter,
    dailyTask,
    chatGuild,
    settings = -1,
    recharge = -2,
    carnival = -3,      // with a `KUANGHUAN_TYPE`
    carnivalShop = -4,  // with the kind that the server names
    highShop = -5,
};

// Where a button leads.
using Destination = std::variant<GAME_STATE, RewardLayerMgrType>;

// The column `system` of the unlock rules. "Tiaoguo" ones allow skipping a battle.
enum class OPENCHECK_TYPE {
    DengJiLiBao = 1,
    QianDao,
    JiYing_FuBen,
    ShenMiShangDian,
    LianJuaLu,
    QunxiaLu,
    JunTuan,
    JingMai,
    HuoDong_FuBen,
    XiLian,
    MeiRi_RenWu,
    ZhenQi,
    ChongWu,
    ZhenRong,
    XiaoHuoBan,
    JingJiChang,
    DuoBao,
    NeiWaiGong_JingLian,
    ZhenRong_XiTong,
    XiaKe_JinJie,
    ShenTong,
    ZhaoMu_XiaKe,
    ZhuangBei_QiangHua,
    ZhenQi_XiTong,
    ShenMi_Shop,
    Tiaoguo_NormalFuben,
    LianShici_Zhenqi,
    WorldBoss_AutoBattle,
    Chat_Touxiang,
    Tiaoguo_HuodongFuben,
    JiefuJipin,
    XingxiaZhangyi,
    ChubaoAnliang,
    ShilianZhan_FuBen,
    Tiaoguo_JingyingFuben,
    Tiaoguo_HuashanLunjian,
    HuashanLunjian,
    DengjiTouzi_buy,
    Mail,
    Guild,
    LimitHero,
    BiWu,
    DailyTask,
    RANK_LIST,
    YABIAO,
    TanBao,
    WaBao,
    SHOP,
    Tiaoguo_guildFuben,
    ZHUANGBEICULIAN = 51,
    QIANGHUADASHI,
    TianJiangMengChong = 54,
    Diaoyu,
    ZhenShen_FuBen,
    KuaFuZhan,
    Zhenqi_ZhuanHuan,
    Tiaoguo_ZhenShenFuben,
    Fashion,
    ZhuZhen,
    Cheats,
    ChuangDang,
    CheatsOpen,
};

// What kind of thing a reward, a price or a row of the item table is.
enum class ITEM_TYPE {
    zhuangbei = 1,
    shizhuang,
    zhuangbei_suipian,
    wuxue,
    canhun,
    zhenqi,
    daoju,
    xiake,
    neigong_suipian,
    waigong_suipian,
    lipin,
    cailiao,
    chongwu_suipian,
    chongwu,
    zhenshen,
    cheats = 17,
    xinfa_suipian,
    juexue_suipian,
    chongwu_jineng = -1,  // skills of pets: shown like things, but no server and no table names them so
};

// The bags of the server: what a bag request asks for, and which bag is full. Above 10 they differ from ITEM_TYPE.
enum class BAG_TYPE {
    zhuangbei = 1,
    shizhuang,
    zhuangbei_suipian,
    wuxue,
    canhun,
    zhenqi,
    daoju,
    xiake,
    neigong_suipian,
    waigong_suipian,
    chongwu = 12,
    chongwu_suipian,
    lipin,
    cheats,
    cheats_suipian,
};

// The pages of the activities screen.
enum class nbActivityShowType {
    VipShouchong = 1,
    VipFuli,
    MonthCard,
    VipLibao,
    KeZhan,
    CaiQuan,
    ShenMi,
    LeijiLogin,
    Yueqian,
    DengjiTouzi,
    LimitHero,
    DialyActivity,
    xianshiDuiHuan,
    huanggongTanBao,
    migongWaBao,
    xianshiShop,
    chongzhihuikui,
    tuanGousai,
    chongzhiqiandao,
    creditShop,
    chongwuchouka,
    luckyPool,
    diaoyu,
    xianShiChongZhi = 30,
};

// The shortcuts that the home screen shows while there is something to do.
enum class QuickAccess {
    SLEEP = 1,
    BOSS,
    LIMITCARD,
    CAIQUAN,
    GUILD_BOSS,
    GUILD_BBQ,
    YABIAO,
    TANBAO,
    WABAO,
    SHOP,
    CREDIT_SHOP,
    LUCKY_POOL,
    DIAOYU_ACT,
};

enum class BattleKind {
    NORMAL_FUBEN = 1,
    JINGYING_FUBEN,
    HUODONG_FUBEN,
    ARENA_FUBEN,  // contests and escorts too
    DUOBAO_FUBEN,
    DRAMA_FUBEN,
    WORLDBOSS_FUBEN,
    LUNJIAN,
    GUILD_QLBOSS_FUBEN,
    GUILD_FUBEN,
    FRIEND_PK,
    ZHENSHEN_FUBEN,
    KUAFU_ZHAN,
    GUILD_BATTLE_WALL_BOSS,
    GUILD_BATTLE_WALL_FIGHT,
};

// Shops that take a currency of their own.
enum class ExchangeShop {
    ARENA_SHOP_TYPE = 1,
    HUASHAN_SHOP_TYPE,
    ENUM_GUILD_SHOP_TYPE,
    CREDIT_SHOP_TYPE,
    ENUM_KUAFU_SHOP_TYPE,
    ENUM_GUILDBATTLE_SHOP_TYPE,
    BIWU_SHOP_TYPE,
    XIANSHI_SHOP_TYPE,
    ZHENQIDAN_EXCHANGE_TYPE,
};

enum class GUILD_SHOP_TYPE { gem = 1, prop, all };  // the pages of the guild's shop
enum class CHAT_TYPE { world = 1, private_, guild, gm, friend_ };
enum class KUANGHUAN_TYPE { KAIFU, HEFU, CHUNJIE };  // carnivals: new server, merged servers, festival
enum class CHALLENGE_TYPE { JINGYING_VIEW = 1, HUODONG_VIEW, ZHENSHEN_VIEW };
enum class HEROINFOLAYER_FROM { FROM_NORMAL = 1, FROM_ZHENWEI };
enum class HelpLineDesType { HPType = 1, AttackType, DefType };
enum class HERO_STATE { unselected = -1, dead, selected, hasJoined = 3, zhuzhen };
enum class LIAN_HUA_TYEP { HERO = 1, EQUIP, SKILL, PET, SHIZHUANG, CHEATS };

// The modes for which a line-up of their own is chosen.
enum class FormSettingType {
    HuaShanType = 1,
    KuaFuZhanType,
    BangPaiZhanType,
    BangPaiFuBenType,
    HuoDongFuBenType,
    ZhenShenFuBenType,
};

// The properties that the base values of a skill book and of a piece of equipment stand for.
inline constexpr int BASE_PROP_MAPPPING[] = {31, 32, 33, 34, 77, 78};
inline constexpr int EQUIP_BASE_PROP_MAPPPING[] = {21, 22, 23, 24, 77, 78};
inline constexpr int POS_SHIZHUANG = 16;    // the place of the costume in the line-up of somebody else
inline constexpr int MonthCardTYPE = 2000;  // among the things that can be recharged

// Notices for `post` and `on`.
namespace NoticeKey {
using Name = const char*;

// Sent by the player's data whenever it changes; nobody else needs to send them.
inline constexpr Name CommonUpdate_Label_Gold = "CommonUpdate_Label_Gold";
inline constexpr Name CommonUpdate_Label_Silver = "CommonUpdate_Label_Silver";
inline constexpr Name CommonUpdate_Label_Tili = "CommonUpdate_Label_Tili";
inline constexpr Name CommonUpdate_Label_Naili = "CommonUpdate_Label_Naili";
inline constexpr Name MainMenuScene_Update = "MainMenuScene_Update";  // name, level, power, shortcuts
inline constexpr Name MainMenuScene_Shouchong = "MainMenuScene_Shouchong";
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
