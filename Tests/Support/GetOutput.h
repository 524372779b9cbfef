#pragma once

#include <gtest/gtest.h>
#include <stdio.h>

#include <string>

// What a command writes. It must succeed.
inline std::string GetOutput(const std::string& command) {
    std::string output;
    FILE* pipe = popen(command.c_str(), "r");
    for (int c; (c = getc(pipe)) != EOF;)
        output += char(c);
    EXPECT_EQ(pclose(pipe), 0) << command;
    return output;
}
