#pragma once
#include <string>

#include "data/Tables.h"

// The tables of the game's design as the servers read them: beside the game, on threads of their own.
const Table& designTable(const std::string& name);
Json itemRow(const Json& thing);                  // the row of something that somebody owns
int percentFromText(const std::string& text);     // the number before its percent sign; 100 if there is none
void setDesignFolder(const std::string& assets);  // the folder they lie in

// Broken lines, and columns that were asked for and that no row has, since the last question. They fail each test.
std::vector<std::string> takeDesignErrors();
