#pragma once

#include <string>

namespace Platform::System {

// Writing to a connection that the other side has closed becomes a failure of that write. Until
// then it ends the process.
void IgnoreBrokenPipes();

// Lets malloc serve the main thread from pages of 2 MiB, where the system has them. The system
// steps in at the first use of each page, and pictures, meshes and, where the processor draws,
// textures are a hundred thousand of the usual 4 KiB.
void PreferLargePages();

// The file of the running program; empty when the system does not tell.
std::u32string GetProgramPath();

// This user's home, and where programs keep what they store for this user. The second need not
// exist yet. Empty for a user without a home.
std::u32string GetHomeFolder();
std::u32string GetDataFolder();

// Confidential: fit to be hashed under a key of the program's own, not to be stored or sent. Empty
// when the machine has none.
std::string GetMachineIdentifier();

}  // namespace Platform::System
