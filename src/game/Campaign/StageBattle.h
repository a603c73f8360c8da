#pragma once

class Navigator;

// Registers the battles of the campaign. Their argument is {levelData: {id}, grade, star, needPower, isPassed}.
void registerCampaignBattles(Navigator& navigator);
