#pragma once
#include "data/Json.h"
#include "ui/RichText.h"

// Returns null if the tables have no template for the letter.
Json mailTemplateRow(const Json& mail);

// Fills the letter's template with the names and items that the server sends. Returns an empty text if there is no
// template.
RichString mailText(const Json& mail);
