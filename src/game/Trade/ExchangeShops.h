#pragma once
#include "data/Modes.h"
#include "game/Trade/ShopPage.h"

// Returns the settings for the shops of arena, tower, cross-server contest and guild battle, where the rewards of these
// modes are exchanged for items.
ShopConfig exchangeShopConfig(ExchangeShopKind kind);

// Reads an offer from a row of the shop's table. The remaining values come from the server.
ShopOffer exchangeOfferFromRow(const Json& row, Currency currency);
