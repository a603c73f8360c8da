#pragma once
#include "data/Value.h"
#include "ui/RichText.h"

Value mailForm(const Value& mail);  // its row of the templates; nothing if there is none

// What a mail says: its template, filled with the names and things that the server sends along. Without a template it
// says nothing.
Words mailText(const Value& mail);
