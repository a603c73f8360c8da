#pragma once

class Navigator;

// The battles of the campaign. They are opened with {levelData: {id}, grade, star, needPower, isPassed}.
void registerBattleScreens(Navigator& navigator);
