#pragma once

// The pages of what runs all the time.
void addFirstRecharge();
void addInn();
