#include "start/Start.h"

#include "engine/Stage.h"

void startGame() {
    stage().replace(std::make_unique<Scene>());
}
