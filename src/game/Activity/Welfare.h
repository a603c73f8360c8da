#pragma once

// The pages of what runs all the time.
void addFirstRecharge();
void addInn();
void addInvestment();
void addMonthCard();
void addMonthSignIn();
void addRechargeSignIn();
void addVipWelfare();
