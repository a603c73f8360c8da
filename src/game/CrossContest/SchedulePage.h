#pragma once
#include "ui/Page.h"

// Shows the schedule of the knockout rounds, with buttons for the bracket, the prizes and the defending heroes.
class SchedulePage : public Page {
public:
    explicit SchedulePage(Size size);
    void refetch() override;

private:
    void checkThenEditDefence();
    void openBracketIfDrawn();
};
