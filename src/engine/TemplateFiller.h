#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>

using TemplateValues = std::map<std::string, std::string, std::less<>>;

// A small template language, used for the SVG files of pictures. Placeholders are replaced by named values:
//   {{w / 2 - 4}}  {{mix(light, '#000000', 0.3)}}                  The result of an expression.
//   {{if label}} … {{else}} … {{end}}   {{each i 12}} … {{end}}    Conditional and repeated blocks.
//   {{let x = random(0, w, 1)}}   {{use pagoda}}                   A new value, and another template.
// Random numbers depend only on the value "seed", so the same values always give the same text.
class TemplateFiller {
public:
    using FindTemplate = std::function<std::string(std::string_view name)>;
    TemplateFiller(TemplateValues values, const TemplateValues& commonValues, FindTemplate findTemplate);
    std::string fill(std::string_view templateText);  // Throws std::runtime_error if the text is invalid.

private:
    friend class Expression;
    std::string_view value(std::string_view name) const;

    struct Cursor;
    void processBlock(Cursor& cursor, bool writesOutput);
    void processIf(Cursor& cursor, std::string_view condition, bool writesOutput);
    void processEach(Cursor& cursor, std::string_view counterAndTimes, bool writesOutput);
    void processPlaceholder(Cursor& cursor, std::string_view placeholder);

    TemplateValues values_;
    const TemplateValues& commonValues_;
    FindTemplate findTemplate_;
    int includeDepth_ = 0, blockDepth_ = 0, blockCount_ = 0;
};
