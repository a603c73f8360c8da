#pragma once
#include <string>

#include "data/Value.h"

// Words that players may not use. Some stand in a table; others are kept by those who watch over the chat, and come
// with the login.

// For names and notices: either of these.
bool isForbidden(const std::string& text);
bool isBlocked(const std::string& text);  // blanks between the letters do not hide a word, and blanks alone are no text
bool isWatched(const std::string& text);  // has a word of the watchers

bool hasEmoji(const std::string& text);  // which servers cannot keep

// For the chat: stars in the place of blocked words, and of those on a list that came with the channel.
std::string masked(std::string text, const Value& more = {});

void setWatchedWords(const Value& list);  // [{"content": one word a line}]
bool hasWatchedWords();                   // their list has come, and was not damaged since
