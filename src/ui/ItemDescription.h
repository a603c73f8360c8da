#pragma once
#include <string>
#include <vector>

#include "data/Item.h"
#include "data/Json.h"
#include "ui/RichText.h"

// Builds the text that describes an item in popups, section by section.
struct ItemDescription {
    RichString content;

    void addSection(std::string_view titleKey);
    // Adds nothing if the text is empty.
    void addSection(std::string_view titleKey, const std::string& text);
    void addEntry(const std::string& name, const std::string& text, bool isActive = true);

    enum SkillKind { OrdinaryAttack, RageAttack, JointAttack };
    void addSkill(const Json& skillId, SkillKind kind, const std::string& descriptionSuffix = "", bool isActive = true);
    void addFate(const Json& fateId, bool isActive = true);
    void addTalentWithMaxGradeText(const Json& talentId);
    // Adds a section with what the manual teaches on the given floor.
    void addManualAbilitySection(int manualId, int floor, bool isActive = true);

    // Describes the talents and skills of a costume. Those that need a higher level are grey if the costume is the
    // player's own.
    void addCostumeAbilitySections(const Item& costume, int level, bool isOwn = true);
};

// Lists the bonuses of a fate: "，攻击+18%".
std::string fateBonusSuffix(const Json& fateRow);
