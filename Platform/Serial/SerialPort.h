#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Platform::Serial {

struct Adapter {
    std::filesystem::path node;
    std::string serialNumber;  // of a chip with several ports, with a letter for each: A, B...
};

// The USB serial adapters of the kind that lighting devices have built in (FTDI), as long as we may
// open them. The folder is where the system describes its terminals.
std::vector<Adapter> FindAdapters(const std::filesystem::path& folder = "/sys/class/tty");

// An open adapter, for raw bytes. Nothing waits.
class Port {
public:
    explicit Port(const std::filesystem::path& node);
    Port(const Port&) = delete;
    Port& operator=(const Port&) = delete;
    ~Port();

    bool IsOpen() const { return descriptor >= 0; }
    // How many bytes can be read now. Only this tells that the adapter is unplugged: by no value.
    std::optional<uint32_t> CountWaiting() const;
    uint32_t Read(void* data, uint32_t size) const;   // returns how many it has read
    void Write(std::span<const uint8_t> data) const;  // what the adapter does not take is lost

private:
    const int descriptor;
};

}  // namespace Platform::Serial
