#pragma once
#include <gtest/gtest.h>

#include "engine/Context.h"
#include "engine/Log.h"
#include "tests/TemporaryFolder.h"

// The tables and texts that come with the program, with no game around them. Whatever they make it log is a fault.
class OwnFiles : public testing::Test {
protected:
    void TearDown() override {
        for (const std::string& line : theLog().recentLines()) ADD_FAILURE() << "logged: " << line;
    }

    const TemporaryFolder own;
    const Context run{LaunchOptions{.dataFolder = own, .isOffscreen = true}};
};
