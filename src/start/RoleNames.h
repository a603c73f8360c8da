#pragma once
#include <string>

std::string randomRoleName(int characterCardId);

// Tells the player why a name can't be used. The result is empty if it can. Random names are not checked for forbidden
// words.
std::string nameProblemText(const std::string& name, bool allowsForbiddenWords);
