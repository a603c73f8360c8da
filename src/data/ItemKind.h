#pragma once

// What kind of thing a reward, a price or a row of the item table is.
enum class ItemKind {
    Equipment = 1,         // equipment
    Costume,               // costumes
    EquipmentFragment,     // fragments of equipment
    Book,                  // books of martial arts
    Soul,                  // souls of heroes
    Spirit,                // spirits
    Prop,                  // props
    Hero,                  // heroes
    InnerBookFragment,     // fragments of books about the inner arts
    OuterBookFragment,     // and about the outer ones
    Gift,                  // gifts
    Material,              // materials
    PetFragment,           // fragments of pets
    Pet,                   // pets
    TrueBody,              // true bodies of heroes
    Manual = 17,           // manuals
    TalentManualFragment,  // fragments of manuals for talents
    SkillManualFragment,   // and for skills
    PetSkill = -1,         // skills of pets: shown like things, but no server and no table names them so
};

// The bags of the server: what a bag request asks for, and which bag is full. Above 10 they differ from ITEM_TYPE.
enum class BagKind {
    Equipment = 1,      // equipment
    Costume,            // costumes
    EquipmentFragment,  // fragments of equipment
    Book,               // books of martial arts
    Soul,               // souls of heroes
    Spirit,             // spirits
    Prop,               // props
    Hero,               // heroes
    InnerBookFragment,  // fragments of books about the inner arts
    OuterBookFragment,  // and about the outer ones
    Pet = 12,           // pets
    PetFragment,        // fragments of pets
    Gift,               // gifts
    Manual,             // manuals
    ManualFragment,     // fragments of manuals
};

enum class FurnaceInputKind { Hero = 1, Equipment, Book, Pet, Costume, Manual };  // what the furnace takes
