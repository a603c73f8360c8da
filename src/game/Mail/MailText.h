#pragma once
#include "data/Json.h"
#include "ui/RichText.h"

Json mailTemplateRow(const Json& mail);  // its row of the templates; nothing if there is none

// What a mail says: its template, filled with the names and things that the server sends along. Without a template it
// says nothing.
RichString mailText(const Json& mail);
