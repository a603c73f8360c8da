#pragma once
#include "data/Modes.h"
#include "game/Trade/ShopPage.h"

// The shops where what arena, tower, cross-server contest and guild battle bring is exchanged for things.
ShopConfig exchangeShop(ExchangeShopKind shop);

// What the row of a shop's table says of a ware; the servers tell the rest.
ShopOffer exchangeOffer(const Json& row, Currency currency);
