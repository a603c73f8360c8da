#pragma once
#include <functional>
#include <string>

#include "data/OwnedItem.h"
#include "engine/List.h"

class Scope;

// Books of martial arts: what each is for, and the ways to make it better.
bool isInnerArt(const OwnedItem& book);  // inner arts, or outer ones
bool isOnlyFood(const OwnedItem& book);  // nobody can study it
bool canBeStrengthened(
    const OwnedItem& book);  // false at the highest level, and for the simplest, which have no levels

List<std::string> propertiesOf(const OwnedItem& book);  // what it gives to those who study it, or to another book

// All about one of the player's own books.
void openBook(Scope& owner, const OwnedItem& book, std::function<void()> onChanged);

// What makes a book of martial arts better. The server is asked first; if it allows it, a popup opens. `changed` comes
// when that is closed, if the asking screen is still there; the book is then up to date in player().books(), and what
// else it cost is marked as outdated. `opened` comes when the popup does.
void openBookFeeding(Scope& owner, const OwnedItem& book, std::function<void()> onChanged,
                     std::function<void()> onOpened = {});
void openBookRefining(Scope& owner, const OwnedItem& book, std::function<void()> onChanged,
                      std::function<void()> onOpened = {});
