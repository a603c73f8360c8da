#include "tests/TestGame.h"

#include <iostream>

#include "engine/Http.h"
#include "engine/Log.h"

namespace {

Options alone(Options options, const std::string& data) {
    options.offscreen = true;
    if (options.data.empty()) options.data = data;
    if (options.seed == 0) options.seed = 1;
    if (options.now == 0) options.now = TestGame::date;
    return options;
}

}  // namespace

TestGame::TestGame(Options options) : context_(alone(std::move(options), folder_)), pilot(folder_ / "shots") { app(); }

TestGame::~TestGame() {
    if (!testing::Test::HasFailure() && !std::uncaught_exceptions()) return;
    for (const std::string& line : theLog().lines()) std::cout << "logged: " << line << '\n';
}

TestGame& TestGame::frames(int count) {
    for (int i = 0; i < count; ++i) app().frame();
    return *this;
}

TestGame& TestGame::seconds(double time) {
    pilot.wait(time);
    return *this;
}
