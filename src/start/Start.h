#pragma once

void startGame();          // puts the first scene on the stage
void endGame();            // once it has been left in order
void tellOfOtherWindow();  // the same, where one plays with this data folder already
