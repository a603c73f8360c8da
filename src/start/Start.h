#pragma once

void startGame();          // puts the first scene on the stage
void tellOfOtherWindow();  // the same, where one plays with this data folder already
