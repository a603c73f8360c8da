#pragma once

void startGame();  // puts the first scene on the stage
