#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

// A zip archive on its way into a folder of its own, a little in each frame. It is all there in the end or not at all:
// the folder is emptied first and goes again on failure, or when this object ends too early. Whoever wants the files
// elsewhere moves them then: files().move("update.new", "updateres").
class Unpacking {
public:
    enum class State { Working, Done, Failed };

    Unpacking(const std::string& archive, std::string folder, std::uint64_t largest = 2ull << 30);  // paths; in bytes
    ~Unpacking();

    State step(double seconds = 0.006);           // works for about so long
    std::uint64_t done() const { return done_; }  // bytes
    std::uint64_t total() const { return total_; }

private:
    struct Zip;
    std::string refusal(std::uint64_t largest);
    State unpackSome();
    State fail(const std::string& why);

    std::string name_, folder_;
    std::unique_ptr<Zip> zip_;
    State state_ = State::Working;
    std::uint64_t done_ = 0, total_ = 0;
};

// All of it at once.
bool unpack(const std::string& archive, const std::string& folder,
            const std::function<void(std::uint64_t done, std::uint64_t total)>& progress = {});
