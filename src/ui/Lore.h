#pragma once
#include <string>
#include <vector>

#include "data/Thing.h"
#include "data/Value.h"
#include "ui/RichText.h"

// What is told about a thing, part after part, for a text that scrolls.
struct Lore {
    Words text;

    void part(std::string_view name);                            // its heading
    void part(std::string_view name, const std::string& words);  // nothing, where there are no words
    void entry(const std::string& name, const std::string& words, bool active = true);

    enum SkillKind { Normal, Angry, Joint };
    void skill(const Value& id, SkillKind kind, const std::string& note = "", bool active = true);  // of a fight
    void fate(const Value& id, bool active = true);
    void talent(const Value& id);                            // at its best: what it can become
    void manual(int manual, int floor, bool active = true);  // with a heading: what it teaches on that floor

    // What a costume teaches, and from which level on. It is greyed until then, if it is the player's own.
    void costume(const Thing& costume, int level, bool own = true);
};

std::string bonusOf(const Value& fate);  // "，攻击+18%"
