#include <spdlog/spdlog.h>

#include "engine/Context.h"
#include "fuzz/Fuzz.h"

const TemporaryFolder& fuzzFolder() {
    static const TemporaryFolder folder;
    return folder;
}

// SDL_image leaks some bytes for each picture that it cannot read.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libSDL2";
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
    constexpr int inputsPerRun = 2000;
    static std::unique_ptr<Context> run;
    static int count = 0;
    if (count++ % inputsPerRun == 0) {  // Logs and caches grow with each input, which would look like a leak.
        spdlog::set_level(spdlog::level::off);
        run.reset();
        run =
            std::make_unique<Context>(LaunchOptions{.dataFolder = fuzzFolder(), .isOffscreen = true, .randomSeed = 1});
    }
    fuzz({reinterpret_cast<const char*>(data), size});
    return 0;
}
