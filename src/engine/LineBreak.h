#pragma once

bool mayBreak(char32_t before, char32_t after);  // whether a line may end between these two characters
