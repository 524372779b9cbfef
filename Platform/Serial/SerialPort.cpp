/*
 * Finds USB serial adapters in the system's description of its terminals and exchanges raw bytes
 * with one of them. FindAdapters gives the nodes, and a Port built from such a node opens it
 * through OpenRaw. A failed opening leaves the descriptor at -1, on which CountWaiting gives no
 * value and Read gives 0.
 */
#include "Platform/Serial/SerialPort.h"

#include <fcntl.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>

namespace Platform::Serial {

namespace fs = std::filesystem;

namespace {

// A file that is missing gives an empty string, so a terminal without a USB chip simply fails the
// vendor comparison.
std::string ReadLine(const fs::path& file) {
    std::string line;
    std::getline(std::ifstream(file), line);
    return line;
}

// Of a line KEY=value.
std::string ReadValue(const fs::path& file, const std::string& key) {
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with(key + "="))
            return line.substr(key.size() + 1);
    }
    return {};
}

int OpenRaw(const fs::path& node) {
    // O_NOCTTY keeps the adapter from becoming the controlling terminal of this process.
    const int descriptor = open(node.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    termios settings;
    if (tcgetattr(descriptor, &settings) == 0) {
        cfmakeraw(&settings);
        // CLOCAL ignores the modem lines, and CREAD turns the receiver on.
        settings.c_cflag |= CLOCAL | CREAD;
        // For us alone: of two programs, each would read half of the bytes.
        if (tcsetattr(descriptor, TCSANOW, &settings) == 0 && ioctl(descriptor, TIOCEXCL) == 0 &&
            tcflush(descriptor, TCIOFLUSH) == 0)
            return descriptor;
    }
    if (descriptor >= 0)
        close(descriptor);
    return -1;
}

}  // namespace

std::vector<Adapter> FindAdapters(const fs::path& folder) {
    std::vector<Adapter> adapters;
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(folder, error)) {
        // The terminal belongs to a port, that to an interface of the chip, that to the chip.
        const fs::path port = fs::canonical(entry.path() / "device", error);
        // Terminals with no device behind them end here.
        if (error)
            continue;
        // For example .../1-2/1-2:1.0/ttyUSB0 gives the interface 1-2:1.0 and the chip 1-2.
        const fs::path interface = port.parent_path(), chip = interface.parent_path();
        if (ReadLine(chip / "idVendor") != "0403")
            continue;
        Adapter adapter{.node = "/dev/" + ReadValue(entry.path() / "uevent", "DEVNAME"),
                        .serialNumber = ReadLine(chip / "serial")};
        // With 2 interfaces, number 01 adds 'A' + 1, which is B; a chip with one interface keeps
        // its plain serial number.
        if (std::atoi(ReadLine(chip / "bNumInterfaces").c_str()) > 1)
            adapter.serialNumber +=
                char('A' + std::atoi(ReadLine(interface / "bInterfaceNumber").c_str()));
        // The rights to a new node come a little later than the node.
        if (access(adapter.node.c_str(), R_OK | W_OK) == 0)
            adapters.push_back(std::move(adapter));
    }
    return adapters;
}

Port::Port(const fs::path& node) : descriptor(OpenRaw(node)) {}

Port::~Port() {
    if (IsOpen())
        close(descriptor);
}

std::optional<uint32_t> Port::CountWaiting() const {
    int count;
    return ioctl(descriptor, FIONREAD, &count) == 0 ? std::optional(uint32_t(count)) : std::nullopt;
}

uint32_t Port::Read(void* data, uint32_t size) const {
    // The -1 for an error or for nothing waiting becomes 0.
    return uint32_t(std::max<ssize_t>(read(descriptor, data, size), 0));
}

void Port::Write(std::span<const uint8_t> data) const {
    [[maybe_unused]] const ssize_t taken = write(descriptor, data.data(), data.size());
}

}  // namespace Platform::Serial
