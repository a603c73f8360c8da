#pragma once
#include "ui/Page.h"

// When the knockout takes place, and the ways to it.
class SchedulePage : public Page {
public:
    explicit SchedulePage(Size size);
    void refetch() override;

private:
    void editDefence();
    void openBracket();
};
