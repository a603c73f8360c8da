#pragma once
#include "data/Value.h"
#include "ui/RichText.h"

// What a mail says: its template, filled with the names and things that the server sends along. Without a template it
// says nothing.
Words mailText(const Value& mail);
