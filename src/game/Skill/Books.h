#pragma once
#include <functional>
#include <string>

#include "data/Owned.h"
#include "engine/List.h"

class Scope;

// Books of martial arts: what each is for, and the ways to make it better.
bool isInner(const Owned& book);            // inner arts, or outer ones
bool onlyFeedsOthers(const Owned& book);    // nobody can study it
bool canBeStrengthened(const Owned& book);  // false at the highest level, and for the simplest, which have no levels

List<std::string> propertiesOf(const Owned& book);  // what it gives to those who study it, or to another book

// All about one of the player's own books.
void showBook(Scope& asking, const Owned& book, std::function<void()> changed);

// What makes a book of martial arts better. The server is asked first; if it allows it, a popup opens. `changed` comes
// when that is closed, if the asking screen is still there; the book is then up to date in player().books(), and what
// else it cost is marked as outdated. `opened` comes when the popup does.
void strengthenBook(Scope& asking, const Owned& book, std::function<void()> changed, std::function<void()> opened = {});
void refineBook(Scope& asking, const Owned& book, std::function<void()> changed, std::function<void()> opened = {});
