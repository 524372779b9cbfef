#include "Core/Imaging/ImageEXR.h"

#include <ImfAttribute.h>
#include <ImfChannelList.h>
#include <ImfFrameBuffer.h>
#include <ImfHeader.h>
#include <ImfIO.h>
#include <ImfOutputFile.h>
#include <ImfRgbaFile.h>
#include <ImfStandardAttributes.h>
#include <ImfThreading.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <vector>

#include "Core/IO/File.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Thread.h"

namespace Core::Imaging::ImageEXR {

using Types::Ref;
using Types::String;
using Types::Uuid;

namespace {

// OpenEXR has threads of its own only while somebody decodes or encodes.
class ThreadBracket {
public:
    ThreadBracket() {
        std::lock_guard lock(mutex);
        static const uint32_t cores = Thread::GetProcessorCoreCount();
        if (users++ == 0 && cores > 1)
            Imf::setGlobalThreadCount(int(cores));
    }
    ~ThreadBracket() {
        std::lock_guard lock(mutex);
        if (--users == 0)
            Imf::setGlobalThreadCount(0);
    }

private:
    static inline std::mutex mutex;
    static inline uint32_t users = 0;
};

// Not "memory mapped", for then OpenEXR would read uncompressed rows in place, and beyond the end
// where damaged ones are too short.
class MemoryIStream : public Imf::IStream {
public:
    explicit MemoryIStream(std::span<const uint8_t> bytes) : IStream("(memory)"), bytes(bytes) {}

    bool read(char* target, int count) override {
        // Damaged files send us anywhere.
        if (count < 0 || position > bytes.size() || size_t(count) > bytes.size() - position)
            throw std::out_of_range("The file ends too early");
        std::memcpy(target, bytes.data() + position, count);
        position += count;
        return position < bytes.size();
    }
    uint64_t tellg() override { return position; }
    void seekg(uint64_t target) override { position = target; }

private:
    std::span<const uint8_t> bytes;
    uint64_t position = 0;
};

// OpenEXR takes memory for whatever a header claims, and loses its way where a value is longer or
// shorter than stated. So each is read here by itself first:
//
//   name, 0 | type, 0 | u32 size | value        an empty name ends a header, two end several
//
// Throws for a damaged header. Gives the first one, which is that of the picture.
Imf::Header ReadHeader(std::span<const uint8_t> bytes) {
    constexpr uint32_t severalHeaders = 0x1000;

    Imf::Header header;
    IO::MemoryStreamReader reader(bytes.data(), static_cast<uint32_t>(bytes.size()));
    reader.ReadUInt32();  // the signature
    const uint32_t version = reader.ReadUInt32();
    const int endLength = version & severalHeaders ? 2 : 1;
    bool isFirst = true;
    for (int emptyNames = 0; emptyNames < endLength;) {
        const auto name = reader.ReadUcs1Text().ToUcs1();
        if (name && !name[0]) {
            ++emptyNames;
            isFirst = false;
            continue;
        }
        emptyNames = 0;
        const auto type = reader.ReadUcs1Text().ToUcs1();
        const uint32_t size = reader.ReadUInt32();
        const uint8_t* const value = reader.ReadInPlace(size);
        if (!value)
            throw std::out_of_range("The header ends too early");
        if (!Imf::Attribute::knownType(type.get()))
            continue;
        const std::unique_ptr<Imf::Attribute> attribute(Imf::Attribute::newAttribute(type.get()));
        MemoryIStream stream({value, size});
        attribute->readValueFrom(stream, static_cast<int>(size), static_cast<int>(version));
        if (stream.tellg() != size)
            throw std::length_error("A value in the header has a wrong size");
        if (isFirst)
            header.insert(name.get(), *attribute);
    }
    return header;
}

// OpenEXR keeps tables of all rows, and two blocks of rows or tiles for each thread. Gives the
// number of threads for which there is room, and throws when there is none even for a single block.
int GetThreadCount(const Imf::Header& header) {
    constexpr int64_t maxSide = 1'000'000;
    constexpr double maxBlockMemory = 1 << 29;

    const Imath::Box2i window = header.dataWindow();
    const int64_t width = int64_t{window.max.x} - window.min.x + 1;
    const int64_t height = int64_t{window.max.y} - window.min.y + 1;
    if (width > maxSide || height > maxSide || !Image::IsSizeAllowed(width, height))
        throw std::length_error("The picture is too large");
    double blockSize = double(width) * (header.compression() == Imf::DWAB_COMPRESSION ? 256 : 32);
    if (header.hasTileDescription())
        blockSize = double(header.tileDescription().xSize) * header.tileDescription().ySize;
    double pixelSize = 0;
    for (auto i = header.channels().begin(); i != header.channels().end(); ++i)
        pixelSize += i.channel().type == Imf::HALF ? 2 : 4;
    const double blocks = maxBlockMemory / (blockSize * pixelSize);
    if (!(blocks >= 1))
        throw std::length_error("The blocks are too large");
    return int(std::min<double>(Imf::globalThreadCount(), blocks / 2));
}

class MemoryOStream : public Imf::OStream {
public:
    MemoryOStream() : OStream("(memory)") {}

    void write(const char* data, int count) override {
        if (position + count > bytes.size())
            bytes.resize(position + count);
        std::memcpy(bytes.data() + position, data, count);
        position += count;
    }
    uint64_t tellp() override { return position; }
    void seekp(uint64_t target) override { position = target; }

    std::vector<uint8_t> bytes;

private:
    uint64_t position = 0;
};

}  // namespace

Ref<Image> Decode(const Uuid& identifier, std::span<const uint8_t> bytes) {
    const ThreadBracket bracket;
    try {
        MemoryIStream stream(bytes);
        Imf::RgbaInputFile file(stream, GetThreadCount(ReadHeader(bytes)));
        const Imath::Box2i window = file.dataWindow();
        const int64_t width = int64_t{window.max.x} - window.min.x + 1;
        Ref<Image> image =
            Image::Create(identifier, uint32_t(width), uint32_t(window.max.y - window.min.y + 1),
                          false, PixelFormat::RgbaHalf);
        if (!image)
            return nullptr;
        // OpenEXR wants to know where the pixel (0, 0) would be, which may lie outside the image.
        const uint64_t origin = reinterpret_cast<uintptr_t>(image->GetPixels()) -
                                (window.min.y * width + window.min.x) * sizeof(Imf::Rgba);
        file.setFrameBuffer(reinterpret_cast<Imf::Rgba*>(origin), 1, width);
        file.readPixels(window.min.y, window.max.y);
        return image;
    } catch (const std::exception&) {
        return nullptr;
    }
}

bool Encode(const String& path, const uint16_t* pixels, uint32_t width, uint32_t height) {
    const ThreadBracket bracket;
    // OpenEXR would not tell that the last bytes found no room on the disk.
    MemoryOStream stream;
    try {
        Imf::Header header{int(width), int(height)};
        header.compression() = Imf::ZIP_COMPRESSION;
        Imf::addChromaticities(
            header, {{0.713f, 0.293f}, {0.165f, 0.830f}, {0.128f, 0.044f}, {0.32168f, 0.33767f}});
        Imf::FrameBuffer frame;
        char* channel = reinterpret_cast<char*>(const_cast<uint16_t*>(pixels));  // only read
        const size_t pixelSize = 4 * sizeof *pixels;
        for (const char* name : {"R", "G", "B"}) {
            header.channels().insert(name, Imf::Channel(Imf::HALF));
            frame.insert(name, Imf::Slice(Imf::HALF, channel, pixelSize, width * pixelSize));
            channel += sizeof *pixels;
        }
        Imf::OutputFile file(stream, header, Imf::globalThreadCount());
        file.setFrameBuffer(frame);
        file.writePixels(int(height));
    } catch (const std::exception&) {
        return false;
    }
    IO::File file(path);
    return file.OpenForWriting() && file.Write(stream.bytes.data(), stream.bytes.size()) &&
           file.Close();
}

}  // namespace Core::Imaging::ImageEXR
