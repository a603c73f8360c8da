#pragma once
#include <string>
#include <vector>

#include "standin/Account.h"

// The parts of chat and friends that other features use.
bool hasBlocked(const Account& account, const std::string& other);
// In seconds since 1970.
long long lastSeen(const Account& account);
// The client sends a heartbeat every five minutes, so a player counts as online for as long after the last one.
bool isOnline(const Account& account);
int unreadMessagesFrom(const Account& account, const std::string& other);
// The number of gifts, requests and friends with new messages.
int waitingSocialCount(Account& account);
// The chat writes accounts with their server, as "liu##7".
std::string accountWithoutServer(const Json& account);
// The names of all accounts that can be met.
std::vector<std::string> allAccounts(const Account& account);

// A letter in the player's mailbox. Its text is a row of data_mail_mail, whose gaps are filled with `values`: texts, or
// the objects from the functions below.
enum class LetterKind { Battle = 1, Friend, System };
void sendLetter(Account& account, LetterKind kind, int textId, std::vector<Json> values);
Json playerLetterValue(const Account& person);
Json itemLetterValue(ItemKind kind, int id, long long count);
