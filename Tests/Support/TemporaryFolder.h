/*
 * Creates a uniquely named folder among the system's temporary files and removes it with its
 * contents at the end. Put and Take write and read whole files as binary, so line ends and zeros
 * stay as they are.
 */
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "Core/Types/String.h"

// A folder that is there for one test or benchmark.
class TemporaryFolder {
public:
    TemporaryFolder() {
        // mkdtemp replaces the six X in place, so it needs a writable string.
        std::string name = std::filesystem::temp_directory_path() / "lumivex-test-XXXXXX";
        path = mkdtemp(name.data());
    }
    // A copy would remove the folder while the other still uses it.
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder() { std::filesystem::remove_all(path); }

    std::filesystem::path operator/(const std::string& name) const { return path / name; }
    Core::Types::String Get(const std::string& name) const {
        return Core::Types::String::FromUtf8((path / name).c_str());
    }

    void Put(const std::string& name, const std::string& content) const {
        std::ofstream(path / name, std::ios::binary) << content;
    }
    std::string Take(const std::string& name) const {
        std::ifstream file(path / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    size_t CountEntries() const {
        return std::distance(std::filesystem::directory_iterator(path), {});
    }

    std::filesystem::path path;
};
