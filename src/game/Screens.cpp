/*
 * Makes the game's screens and popups available to the navigator by calling the registration
 * function of one part after another. These functions share one navigator, while the last two
 * calls take none and set up behaviour apart from it. In registerSettings, for example, an entry
 * is added under PopupId::Settings with a callback that builds a SettingsPopup, so the navigator
 * holds a way to build the popup and not the popup itself. Entries must be in place before
 * something asks for their ids, so this has to run before the first navigation.
 */
#include "game/Activity/ChallengesScene.h"
#include "game/Activity/HubScene.h"
#include "game/Arena/ArenaScene.h"
#include "game/Bag/BagScene.h"
#include "game/Boss/WorldBoss.h"
#include "game/Campaign/StageBattle.h"
#include "game/Campaign/WorldScene.h"
#include "game/Carnival/CarnivalPopup.h"
#include "game/Chat/ChatPopup.h"
#include "game/Collection/CollectionAlbum.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/CrossContest.h"
#include "game/Dungeon/Dungeons.h"
#include "game/Equip/EquipScene.h"
#include "game/Equip/TemperingScene.h"
#include "game/Escort/EscortScene.h"
#include "game/Favour/FavourScene.h"
#include "game/Friend/FriendScene.h"
#include "game/Furnace/FurnaceScene.h"
#include "game/Gift/MilestoneGiftsPopup.h"
#include "game/Gift/OnlineGiftPopup.h"
#include "game/Gift/RewardCentrePopup.h"
#include "game/Guild/BaseGuildScene.h"
#include "game/GuildBattle/CityScene.h"
#include "game/Hero/HeroesScene.h"
#include "game/Home/HomeScene.h"
#include "game/LineUp/LineUpScene.h"
#include "game/Mail/MailScene.h"
#include "game/Manual/ManualsScene.h"
#include "game/Meridian/MeridiansScene.h"
#include "game/Pet/PetsScene.h"
#include "game/Player/FullBags.h"
#include "game/Ranks/RankingsScene.h"
#include "game/Recharge/RechargePopup.h"
#include "game/Roaming/RoamingScene.h"
#include "game/Setting/SettingsPopup.h"
#include "game/Shop/RechargeMilestoneShopScene.h"
#include "game/Shop/ShopScene.h"
#include "game/Spirit/SpiritScene.h"
#include "game/Story/StoryPopup.h"
#include "game/Task/TasksPopup.h"
#include "game/Tournament/Tournament.h"
#include "game/Tower/TowerScene.h"
#include "game/Treasure/BookVolumesScene.h"

// A new part of the game needs both its include above and its call in this list. With the include
// alone the code still compiles, but the entry is not added.
void registerScreensAndHandlers(Navigator& navigator) {
    registerHubScreen(navigator);
    registerArena(navigator);
    registerBagScreen(navigator);
    registerCampaignBattles(navigator);
    registerCampaignScreens(navigator);
    registerCarnival(navigator);
    registerCrossContest(navigator);
    registerDungeonsScreen(navigator);
    registerEquipmentScreen(navigator);
    registerChallengesScreen(navigator);
    registerCollectionScreens(navigator);
    registerHeroesScreen(navigator);
    registerChat(navigator);
    registerFavourScreen(navigator);
    registerFriendScreens(navigator);
    registerTemperingScreen(navigator);
    registerFurnace(navigator);
    registerGuild(navigator);
    registerGuildBattle(navigator);
    registerHomeScreen(navigator);
    registerMailScreen(navigator);
    registerManualsScreen(navigator);
    registerMeridians(navigator);
    registerSettings(navigator);
    registerLineUpScreen(navigator);
    registerPetsScreen(navigator);
    registerSpiritScreen(navigator);
    registerMilestoneGifts(navigator);
    registerOnlineGift(navigator);
    registerRewardCentre(navigator);
    registerTasks(navigator);
    registerTournament(navigator);
    registerBookVolumes(navigator);
    registerTower(navigator);
    registerEscorts(navigator);
    registerRankings(navigator);
    registerRoaming(navigator);
    registerRecharge(navigator);
    registerRechargeMilestoneShop(navigator);
    registerWorldBoss(navigator);
    registerShopScreen(navigator);
    enableBattleStories();
    // Passes the function itself and does not call it, so the player is asked nothing during
    // registration.
    setFullBagsHandler(askToMakeSpace);
}
