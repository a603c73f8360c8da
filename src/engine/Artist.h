#pragma once
#include <functional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Canvas.h"
#include "engine/Context.h"
#include "engine/Geometry.h"
#include "engine/Glossary.h"
#include "engine/PictureBook.h"
#include "engine/Stencil.h"
#include "engine/Value.h"

// A picture as the client draws it: pixels at the screen's scale, and what a layout needs to know of it.
struct Drawn {
    Pixels pixels;  // ARGB8888, straight alpha
    Size size;      // in design points
    Edges stretch;  // what a nine-part picture keeps unstretched, in design points
};

// The name of a picture with one more detail: "tab" with "selected" is "tab?selected".
std::string withDetail(const std::string& picture, const std::string& detail);

// Draws every picture of the game by its name, sharp at any scale: from an image file of that name if somebody has
// painted one, else from what assets/pictures says. It never fails; an unknown name is a plain tile.
// A name can carry details: "seal/red?glyph=剑&label=装备", "button/jade?w=200&down".
class Artist {
public:
    Artist();
    Drawn draw(const std::string& name, float scale);  // scale: pixels per design point
    Size sizeOf(const std::string& name);              // without drawing
    bool isPainted(const std::string& name) { return !plan(name).file.empty(); }
    const PictureBook& book() const { return book_; }
    void reload();  // after an update

    // Where families find the rows that tell of their members: the package's files, unless somebody has read them
    // already.
    std::function<Value(const std::string& table)> tables;

private:
    struct Shape {
        Words usual;  // what its first line says
        std::string body;
    };
    struct Plan {
        std::string file;  // a painted picture, or
        const Shape* shape = nullptr;
        Words words;
        Size size;
        Edges stretch;
    };
    struct Row {
        Value columns;
        std::size_t index = 0;  // in the list where the name was found
    };

    Plan plan(const std::string& name);
    Plan plan(const PictureBook::Line& line, const std::string& name, const Words& details);
    Plan painted(const std::string& file, const Value& says, const Words& details);
    std::string paintedFile(std::string_view name);
    Value whole(Value says) const;
    void describe(Words& words, const Value& says, const PictureBook::Line& line, const std::string& name);
    void tint(Words& words) const;
    const Shape* shape(const std::string& name);
    const Row* row(const Value& columns, const std::string& text);

    Drawn draw(const Plan& plan, const std::string& name, float scale);
    Pixels drawShape(const Plan& plan, const std::string& name, int width, int height);

    PictureBook book_;
    Glossary glossary_;
    Words common_;                      // all tints, as "jade.light"
    std::vector<std::string> quality_;  // the tints of quality 1 to 6
    std::unordered_map<std::string, Shape> shapes_;
    std::unordered_map<std::string, Value> read_;                                 // tables
    std::unordered_map<std::string, std::unordered_map<std::string, Row>> rows_;  // by "table.column"
    std::unordered_map<std::string, std::set<std::string>> painted_;              // files by their folder
    std::unordered_map<std::string, Size> sizes_;
};

inline Artist& artist() {
    return context().service<Artist>();
}
