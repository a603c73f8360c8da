#pragma once

// What kind of thing a reward, a price or a row of the item table is.
enum class ITEM_TYPE {
    zhuangbei = 1,        // equipment
    shizhuang,            // costumes
    zhuangbei_suipian,    // fragments of equipment
    wuxue,                // books of martial arts
    canhun,               // souls of heroes
    zhenqi,               // spirits
    daoju,                // props
    xiake,                // heroes
    neigong_suipian,      // fragments of books about the inner arts
    waigong_suipian,      // and about the outer ones
    lipin,                // gifts
    cailiao,              // materials
    chongwu_suipian,      // fragments of pets
    chongwu,              // pets
    zhenshen,             // true bodies of heroes
    cheats = 17,          // manuals
    xinfa_suipian,        // fragments of manuals for talents
    juexue_suipian,       // and for skills
    chongwu_jineng = -1,  // skills of pets: shown like things, but no server and no table names them so
};

// The bags of the server: what a bag request asks for, and which bag is full. Above 10 they differ from ITEM_TYPE.
enum class BAG_TYPE {
    zhuangbei = 1,      // equipment
    shizhuang,          // costumes
    zhuangbei_suipian,  // fragments of equipment
    wuxue,              // books of martial arts
    canhun,             // souls of heroes
    zhenqi,             // spirits
    daoju,              // props
    xiake,              // heroes
    neigong_suipian,    // fragments of books about the inner arts
    waigong_suipian,    // and about the outer ones
    chongwu = 12,       // pets
    chongwu_suipian,    // fragments of pets
    lipin,              // gifts
    cheats,             // manuals
    cheats_suipian,     // fragments of manuals
};

enum class LIAN_HUA_TYEP { HERO = 1, EQUIP, SKILL, PET, SHIZHUANG, CHEATS };  // what the furnace takes
