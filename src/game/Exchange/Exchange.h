#pragma once

void addExchange();  // its pages, to the activities
