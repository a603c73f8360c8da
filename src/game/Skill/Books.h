#pragma once
#include <functional>
#include <string>

#include "data/OwnedItem.h"
#include "engine/List.h"

class Scope;

// All other books teach outer arts.
bool isInnerArt(const OwnedItem& book);
// No hero can wear such a book.
bool isOnlyFood(const OwnedItem& book);
// Returns false for books of the highest level and for the simplest books, which have no levels.
bool canGainLevels(const OwnedItem& book);

// For books that are only food, this is the experience that they give.
List<std::string> bookPropertyTexts(const OwnedItem& book);

// Opens the details of one of the player's own books.
void openOwnBookInfo(Scope& owner, const OwnedItem& book, std::function<void()> onClosed);

// These functions ask the server whether the book can be improved, and open a popup if so. `onOpened` is called then,
// and `onClosed` when the popup closes, unless `owner` has ended. By then `player().books()` is up to date, and other
// lists that changed are marked as outdated.
void openBookFeeding(Scope& owner, const OwnedItem& book, std::function<void()> onClosed,
                     std::function<void()> onOpened = {});
void openBookRefining(Scope& owner, const OwnedItem& book, std::function<void()> onClosed,
                      std::function<void()> onOpened = {});
