#pragma once
#include <string>
#include <vector>

#include "standin/Account.h"

// What chat and friends know of each other.
bool hasBlocked(Account& account, const std::string& other);
long long lastSeen(Account& account);  // in seconds since 1970
bool isOnline(Account& account);       // his heart beats every five minutes: until then nobody knows that he is gone
int unreadMessagesFrom(Account& account, const std::string& other);  // lines of a friend
int waitingSocialCount(Account& account);                            // gifts, requests and friends who have written
std::string accountWithoutServer(const Json& account);   // the chat names accounts with their server: "liu##7"
std::vector<std::string> allAccounts(Account& account);  // by account: who can be met, and who has been here

// A letter in his box: the text is one of data_mail_mail, filled with words, or with other values as the client reads
// them.
enum class LetterKind { Battle = 1, Friend, System };
void sendLetter(Account& account, LetterKind kind, int textId, std::vector<Json> values);
Json playerLetterValue(Account& person);
Json itemLetterValue(ItemKind kind, int id, long long count);
