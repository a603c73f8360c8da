#include "game/Activity/ActivityScene.h"
#include "game/Activity/ChallengesScene.h"
#include "game/Arena/ArenaScene.h"
#include "game/Bag/BagScene.h"
#include "game/Battle/StageBattle.h"
#include "game/Boss/WorldBoss.h"
#include "game/Campaign/WorldScene.h"
#include "game/Carnival/CarnivalBox.h"
#include "game/Chat/ChatLayer.h"
#include "game/Collection/Collection.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/CrossContest.h"
#include "game/Dungeon/Dungeons.h"
#include "game/Equip/EquipScene.h"
#include "game/Equip/TemperingScene.h"
#include "game/Escort/EscortScene.h"
#include "game/Favour/FavourScene.h"
#include "game/Friend/FriendScene.h"
#include "game/Furnace/FurnaceScene.h"
#include "game/Gift/OnlineGift.h"
#include "game/Gift/RewardCentre.h"
#include "game/Gift/StepGifts.h"
#include "game/Guild/GuildScene.h"
#include "game/GuildBattle/CityScene.h"
#include "game/Hero/HeroesScene.h"
#include "game/Home/HomeScene.h"
#include "game/LineUp/LineUpScene.h"
#include "game/Mail/MailScene.h"
#include "game/Manual/ManualsScene.h"
#include "game/Meridian/MeridiansScene.h"
#include "game/Pet/PetsScene.h"
#include "game/Ranks/RanksScene.h"
#include "game/Recharge/RechargeBox.h"
#include "game/Roaming/RoamingScene.h"
#include "game/Setting/SettingBox.h"
#include "game/Shop/HighShop.h"
#include "game/Shop/ShopScene.h"
#include "game/Spirit/SpiritScene.h"
#include "game/Story/Story.h"
#include "game/Task/TaskBox.h"
#include "game/Tournament/Tournament.h"
#include "game/Tower/TowerScene.h"
#include "game/Treasure/TreasureScene.h"

void registerScreens(Navigator& navigator) {
    // One line a feature, in any order.
    addActivities(navigator);
    addArena(navigator);
    addBagScreens(navigator);
    addBattleScreens(navigator);
    addCampaignScreens(navigator);
    addCarnival(navigator);
    addCrossContest(navigator);
    addDungeonScreens(navigator);
    addEquipmentScreens(navigator);
    addChallenges(navigator);
    addCollectionScreens(navigator);
    addHeroScreens(navigator);
    addChat(navigator);
    addFavourScreen(navigator);
    addFriendScreens(navigator);
    addTemperingScreen(navigator);
    addFurnace(navigator);
    addGuild(navigator);
    addGuildBattle(navigator);
    addHomeScreen(navigator);
    addMailScreen(navigator);
    addManualScreens(navigator);
    addMeridians(navigator);
    addSettings(navigator);
    addLineUpScreens(navigator);
    addPetScreens(navigator);
    addSpiritScreen(navigator);
    addStepGifts(navigator);
    addOnlineGift(navigator);
    addRewardCentre(navigator);
    addTasks(navigator);
    addTournament(navigator);
    addTreasures(navigator);
    addTower(navigator);
    addEscorts(navigator);
    addRanks(navigator);
    addRoaming(navigator);
    addRecharge(navigator);
    addHighShop(navigator);
    addWorldBoss(navigator);
    addShop(navigator);
    tellBattleStories();
}
