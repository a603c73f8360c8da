#pragma once

class Navigator;

void registerScreens(Navigator& navigator);  // all that the navigator can open
