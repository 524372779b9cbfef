/*
 * Plays a USB widget for the tests without any hardware. One end of a pseudo-terminal stays with
 * the test, and a folder tree made to look like the system's device tree leads the program to the
 * other end. Construction plugs the widget in and destruction pulls it out; in between, Send and
 * Receive exchange the framed messages that MakeWidgetMessage builds.
 */
#pragma once

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <stdlib.h>
#include <unistd.h>

#include <filesystem>
#include <string>

#include "Support/TemporaryFolder.h"

// Start byte, label, length with the low byte first, data, end byte: 514 bytes of data give the
// length bytes 2 and 2, and 519 bytes in all.
inline std::string MakeWidgetMessage(int label, const std::string& data) {
    return "\x7E" + std::string{char(label), char(data.size()), char(data.size() >> 8)} + data +
           "\xE7";
}

// A widget on a pseudo-terminal, described as the system describes those on USB.
class DmxWidget {
public:
    explicit DmxWidget(const TemporaryFolder& system, const std::string& name = "ttyUSB0")
        : terminal(system / ("tty/" + name)) {
        namespace fs = std::filesystem;
        const std::string chip = "chip " + name;
        EXPECT_EQ(grantpt(own), 0);
        EXPECT_EQ(unlockpt(own), 0);
        const std::string node = ptsname(own);
        peer = open(node.c_str(), O_RDWR | O_NOCTTY);

        fs::create_directories(terminal);
        fs::create_directories(system / (chip + "/interface/port"));
        // The link ends two folders below the chip, so idVendor and serial are found by going up
        // from it.
        fs::create_directory_symlink(system / (chip + "/interface/port"), terminal / "device");
        system.Put(chip + "/idVendor", "0403\n");
        system.Put(chip + "/serial", "EN " + name + "\n");
        // DEVNAME goes without the leading "/dev/", which is five characters long.
        system.Put("tty/" + name + "/uevent", "MAJOR=188\nDEVNAME=" + node.substr(5) + "\n");
    }
    // A copy would close the same descriptors a second time.
    DmxWidget(const DmxWidget&) = delete;
    ~DmxWidget() {
        std::filesystem::remove_all(terminal);
        close(peer);
        close(own);
    }

    void Send(const std::string& bytes) const {
        EXPECT_EQ(write(own, bytes.data(), bytes.size()), ssize_t(bytes.size()));
    }
    // Waits up to 20 seconds for each byte and returns what has come by then, so a short result
    // means a timeout. Reading single bytes leaves whatever follows for the next call.
    std::string Receive(size_t size) const {
        std::string bytes;
        pollfd ready{.fd = own, .events = POLLIN};
        while (bytes.size() < size && poll(&ready, 1, 20'000) == 1) {
            char byte;
            if (read(own, &byte, 1) == 1)
                bytes += byte;
        }
        return bytes;
    }

private:
    const std::filesystem::path terminal;
    const int own = posix_openpt(O_RDWR | O_NOCTTY);
    int peer;  // open, so that what is sent waits for the program
};
