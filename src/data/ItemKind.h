#pragma once

// Kinds of items, as servers and tables number them.
enum class ItemKind {
    Equipment = 1,
    Costume,
    EquipmentFragment,
    Book,
    Soul,
    Spirit,
    Prop,
    Hero,
    InnerBookFragment,
    OuterBookFragment,
    Gift,
    Material,
    PetFragment,
    Pet,
    TrueBody,
    Manual = 17,
    TalentManualFragment,
    SkillManualFragment,
    PetSkill = -1,  // Servers and tables don't use this number.
};

// Bags, as servers number them in bag requests. The numbers above 10 differ from those of `ItemKind`.
enum class BagKind {
    Equipment = 1,
    Costume,
    EquipmentFragment,
    Book,
    Soul,
    Spirit,
    Prop,
    Hero,
    InnerBookFragment,
    OuterBookFragment,
    Pet = 12,
    PetFragment,
    Gift,
    Manual,
    ManualFragment,
};

// What the furnace can melt.
enum class FurnaceInputKind { Hero = 1, Equipment, Book, Pet, Costume, Manual };
