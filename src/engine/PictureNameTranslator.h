#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// Characters for the words that picture names are made of: a picture that nobody has described can still say what it is
// about. They stand in assets/shapes/words.json: "beibao": "背包 囊" is what to write, and the one character to draw.
class PictureNameTranslator {
public:
    void readFile(const std::string& fileName);
    std::string chineseLabel(
        std::string_view pictureName) const;  // "背包", or nothing if no word of the name has characters
    std::string singleGlyph(std::string_view pictureName) const;  // "囊", or its first letters

private:
    std::string lastTranslation(const std::vector<std::string>& nameParts, bool isFullLabel) const;
    std::string translatePart(std::string_view namePart, bool isFullLabel) const;

    std::unordered_map<std::string, std::string> translations_;
};
