#pragma once

void addMarket();  // its pages, to the activities
