#pragma once
#include <gtest/gtest.h>

#include "engine/Context.h"
#include "engine/Log.h"
#include "tests/TemporaryFolder.h"

// For tests that need the program's own tables and texts, but no running game. Each line in the log fails the test.
class OwnFiles : public testing::Test {
protected:
    void TearDown() override {
        for (const std::string& line : theLog().recentLines()) ADD_FAILURE() << "logged: " << line;
    }

private:
    const TemporaryFolder dataFolder_;
    const Context context_{LaunchOptions{.dataFolder = dataFolder_, .isOffscreen = true}};
};
