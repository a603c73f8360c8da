#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// Characters for the words that picture names are made of: a picture that nobody has described can still say what it is
// about. They stand in assets/shapes/words.json: "beibao": "背包 囊" is what to write, and the one character to draw.
class Glossary {
public:
    void read(const std::string& file);
    std::string label(std::string_view name) const;  // "背包", or nothing if no word of the name has characters
    std::string glyph(std::string_view name) const;  // "囊", or its first letters

private:
    std::string telling(const std::vector<std::string>& parts, bool whole) const;
    std::string spelled(std::string_view part, bool whole) const;

    std::unordered_map<std::string, std::string> characters_;
};
