#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

// Of two things with one name the linker takes either for both, and says nothing. Whatever only one file needs stands
// in a namespace without a name.
TEST(Sources, EveryNameIsDefinedInOneFile) {
    const std::regex type(R"(^(?:class|struct|union|enum class|enum) (\w+)(?: [:{].*)?$)"),
        function(R"(^inline [^=]*?(\w+\([^)]*\))[^;]*\{.*)"),
        constant(R"(^inline constexpr (?:[\w:<>*]+ )+(\w+)(?:\[| = |\{).*)");
    std::map<std::string, std::string> definedIn;
    for (const char* folder : {"src", "standin", "tests"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            const std::string path = file.path().string();
            if (!path.ends_with(".h") && !path.ends_with(".cpp")) continue;
            std::vector<std::string> spaces;
            std::ifstream source(path);
            for (std::string line; std::getline(source, line);) {
                if (line.starts_with("namespace ") && line.ends_with("{")) spaces.push_back(line.substr(10));
                if (line.starts_with("}  // namespace") && !spaces.empty()) spaces.pop_back();
                std::smatch found;
                const bool named = std::regex_match(line, found, type) || std::regex_match(line, found, function) ||
                                   std::regex_match(line, found, constant);
                if (!named || std::ranges::find(spaces, "{") != spaces.end()) continue;
                const std::string name = fmt::format("{}{}", fmt::join(spaces, ""), found[1].str());
                const std::string& first = definedIn.emplace(name, path).first->second;
                EXPECT_EQ(first, path) << "both define " << name;
            }
        }
    EXPECT_GT(definedIn.size(), 500u);
}
