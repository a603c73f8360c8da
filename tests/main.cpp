#include <gtest/gtest.h>
#include <spdlog/spdlog.h>

#include <cstdlib>

// The same result on every machine: nothing of its devices, proxies, language or time zone gets in.
int main(int count, char** words) {
    for (const char* name : {"SDL_VIDEODRIVER", "SDL_AUDIODRIVER"}) setenv(name, "dummy", 1);
    for (const char* name : {"http_proxy", "https_proxy", "all_proxy", "HTTP_PROXY", "HTTPS_PROXY", "ALL_PROXY"})
        unsetenv(name);
    setenv("LC_ALL", "C.UTF-8", 1);
    setenv("TZ", "Asia/Shanghai", 1);
    spdlog::set_level(spdlog::level::off);  // a failed test prints its own log

    testing::InitGoogleTest(&count, words);
    return RUN_ALL_TESTS();
}
