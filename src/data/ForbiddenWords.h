#pragma once
#include <string>

#include "data/Json.h"

// Words that players may not use. Some stand in a table; others are kept by those who watch over the chat, and come
// with the login.

// For names and notices: either of these.
bool isForbidden(const std::string& text);
bool hasBlockedWord(
    const std::string& text);  // blanks between the letters do not hide a word, and blanks alone are no text
bool hasWatchedWord(const std::string& text);  // has a word of the watchers

bool hasEmoji(const std::string& text);  // which servers cannot keep

// For the chat: stars in the place of blocked words, and of those on a list that came with the channel.
std::string withWordsMasked(std::string text, const Json& extraWords = {});

void saveWatchedWords(const Json& wordLists);  // [{"content": one word a line}]
bool hasWatchedWordList();                     // their list has come, and was not damaged since
