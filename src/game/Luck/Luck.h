#pragma once

void addLuck();  // its pages, to the activities
