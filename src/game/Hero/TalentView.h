#pragma once
#include "data/Owned.h"
#include "engine/List.h"
#include "ui/Screen.h"

Ink talentColor(const Value& line);  // a row of the talent lines

// The talents of a hero, how far each of them is, and what the next level takes of his points. They are raised and
// reset here.
class TalentView : public Widget, public Screen {
public:
    // A hero by object; whether they can be reset. `changed` comes whenever he is worth something else.
    TalentView(float width, ObjectId hero, bool resets, std::function<void()> changed);

private:
    Value hero() const;
    void refresh();
    void ask();
    void showTalent(int place);
    void raise(int place);
    void reset();

    const ObjectId hero_;
    const std::function<void()> changed_;
    List<std::unique_ptr<Ui>> rows_;
};
