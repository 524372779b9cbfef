/*
 * Gives CommandLine one argument list per row and compares the directory, project path and
 * end-at-once flag that it takes from each. Rows that name no directory or project expect null
 * there, and of two projects in a row the last one wins, unless "-genDat" stands between them.
 */
#include "Application/Settings/CommandLine.h"

#include <gtest/gtest.h>

#include <vector>

#include "Support/PrintString.h"

namespace Application {

TEST(CommandLineTests, TellsOptionsFromTheProject) {
    const struct {
        std::vector<const char*> arguments;
        Core::Types::String directory, project;
        bool endAtOnce = false;
    } cases[] = {
        {{"-mru"}, nullptr, nullptr},
        {{"My show.v9p"}, nullptr, U"My show.v9p"},
        {{"a.v9p", "b.v9p"}, nullptr, U"b.v9p"},
        {{"-applicationDirectory", "/a b", "c.v9p"}, U"/a b", U"c.v9p"},
        {{"-applicationDirectory", "-genDat"}, U"-genDat", nullptr},
        {{"a.v9p", "-applicationDirectory"}, nullptr, U"a.v9p"},
        {{"a.v9p", "-genDat", "b.v9p"}, nullptr, U"a.v9p", true},
        {{"-unknown"}, nullptr, U"-unknown"},
        {{"-session", "10abc_123", "-name", "lumivex"}, nullptr, nullptr},
        {{"B\xFChne.v9p"}, nullptr, U"B\xDCFChne.v9p"},
    };
    for (auto [arguments, directory, project, endAtOnce] : cases) {
        // With "-genDat" in place zero, each row also shows that the program name is skipped, as
        // EndAtOnce would otherwise be true everywhere.
        arguments.insert(arguments.begin(), "-genDat");  // the program itself
        const CommandLine commandLine(int(arguments.size()), arguments.data());
        EXPECT_EQ(commandLine.ApplicationDirectory, directory) << arguments[1];
        EXPECT_EQ(commandLine.ProjectPath, project) << arguments[1];
        EXPECT_EQ(commandLine.EndAtOnce, endAtOnce) << arguments[1];
    }
}

}  // namespace Application
