#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>

using Words = std::map<std::string, std::string, std::less<>>;

// A text with holes in double braces, filled from named words:
//   {{w / 2 - 4}}  {{mix(light, '#000000', 0.3)}}                  a number, a colour or a word
//   {{if label}} … {{else}} … {{end}}   {{each i 12}} … {{end}}    parts that are left out or repeated
//   {{let x = random(0, w, 1)}}   {{use pagoda}}                   a word of its own, another stencil inside this one
// Random numbers depend on the word `seed` alone, so the same words always give the same text.
class Stencil {
public:
    using Find = std::function<std::string(std::string_view name)>;
    Stencil(Words words, const Words& common, Find stencils);
    std::string fill(std::string_view text);  // throws std::runtime_error where the text makes no sense

private:
    friend class Sum;
    std::string_view word(std::string_view name) const;

    struct Reading;
    void block(Reading& text, bool write);
    void choose(Reading& text, std::string_view condition, bool write);
    void repeat(Reading& text, std::string_view head, bool write);
    void fillHole(Reading& text, std::string_view hole);

    Words words_;
    const Words& common_;
    Find stencils_;
    int depth_ = 0, level_ = 0, parts_ = 0;
};
