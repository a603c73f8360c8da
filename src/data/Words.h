#pragma once
#include <string>

#include "data/Value.h"

// Words that players may not use. Some stand in a table; others are kept by those who watch over the chat, and come
// with the login.

// For names and notices. Blanks between the letters do not hide a word, and blanks alone are no text.
bool isBlocked(const std::string& text);

// For the chat: stars in the place of blocked words, and of those on a list that came with the channel.
std::string masked(std::string text, const Value& more = {});

bool isWatched(const std::string& text);  // has a word of the watchers
void setWatchedWords(const Value& list);  // [{"content": one word a line}]
