#pragma once
#include <string>
#include <vector>

#include "data/Item.h"
#include "data/Json.h"
#include "ui/RichText.h"

// What is told about a thing, part after part, for a text that scrolls.
struct ItemDescription {
    RichString content;

    void addSection(std::string_view titleKey);                           // its heading
    void addSection(std::string_view titleKey, const std::string& text);  // nothing, where there are no words
    void addEntry(const std::string& name, const std::string& text, bool isActive = true);

    enum SkillKind { Normal, Angry, Joint };
    void addSkill(const Json& skillId, SkillKind kind, const std::string& suffix = "",
                  bool isActive = true);  // of a fight
    void addFate(const Json& fateId, bool isActive = true);
    void addTalent(const Json& talentId);                           // at its best: what it can become
    void addManual(int manualId, int floor, bool isActive = true);  // with a heading: what it teaches on that floor

    // What a costume teaches, and from which level on. It is greyed until then, if it is the player's own.
    void addCostume(const Item& costume, int level, bool isOwn = true);
};

std::string fateBonusText(const Json& fate);  // "，攻击+18%"
