#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "Platform/Graphics/Format.h"

namespace Platform::Graphics {

class Device;

// The objects that a Device makes. Each is freed with its owner's pointer, on the main thread and
// before the device; what was bound then counts as unbound.

class Buffer {
public:
    ~Buffer();
    uint32_t GetSize() const { return size; }

private:
    friend Device;
    Buffer(Device& device, uint32_t name, uint32_t size) : device(device), name(name), size(size) {}

    Device& device;
    uint32_t name;
    uint32_t size;
};

enum class TextureKind : uint32_t { Flat, Array, Volume, Cube, CubeArray };

struct TextureDescription {
    TextureKind kind = TextureKind::Flat;
    Format format = Format::Unknown;
    uint32_t width = 0;
    uint32_t height = 0;
    uint32_t depth = 1;   // of a volume
    uint32_t levels = 1;  // 0: down to one texel
    uint32_t layers = 1;  // slices of an array, cubes of a cube array
    uint32_t samples = 1;
};

// Row 0 is the top. Slices of cubes are faces: cube * 6 + face.
class Texture {
public:
    ~Texture();
    const TextureDescription& GetDescription() const { return description; }
    uint32_t GetSliceCount() const;  // layers, faces or, of a volume, its depth
    uint32_t GetLevelWidth(uint32_t level) const {
        return std::max(description.width >> level, 1u);
    }
    uint32_t GetLevelHeight(uint32_t level) const {
        return std::max(description.height >> level, 1u);
    }

private:
    friend Device;
    Texture(Device& device, const TextureDescription& description, uint32_t name, uint32_t target)
        : device(device), description(description), name(name), target(target) {}

    Device& device;
    TextureDescription description;
    uint32_t name;
    uint32_t target;
    std::vector<uint32_t> cubes;  // views of single cubes of an array, made when first drawn into
};

enum class Address : uint8_t { Clamp, Wrap, Border };

struct SamplerDescription {
    bool linearMinify = true;
    bool linearMagnify = true;
    bool linearLevels = true;
    Address address = Address::Clamp;
    float anisotropy = 1;
    float levelBias = 0;
    std::array<float, 4> border = {1, 1, 1, 1};
};

class Sampler {
public:
    ~Sampler();

private:
    friend Device;
    explicit Sampler(uint32_t name) : name(name) {}

    uint32_t name;
};

enum class Stage : uint8_t { Vertex, Pixel };

// The slots of a sampler that a program uses.
struct SamplerBinding {
    static constexpr uint32_t noSampler = 0xFF;  // texels are fetched, not sampled
    uint32_t texture;
    uint32_t sampler = noSampler;
    bool operator==(const SamplerBinding&) const = default;
};

struct LinkedProgram {
    uint32_t name = 0;  // 0: the shaders do not fit together
    std::vector<SamplerBinding> samplers;
};

class Shader {
public:
    ~Shader();

private:
    friend Device;
    Shader(Device& device, Stage stage, uint32_t name) : device(device), stage(stage), name(name) {}

    Device& device;
    Stage stage;
    uint32_t name;
    std::vector<SamplerBinding> samplers;  // that its text names
    // Of a vertex shader, by the pixel shader's name, 0 for none.
    std::map<uint32_t, LinkedProgram> programs;
};

// A point in the stream of commands whose time can be read once the device has reached it.
class Timestamp {
public:
    ~Timestamp();

private:
    friend Device;
    explicit Timestamp(uint32_t name) : name(name) {}

    uint32_t name;
};

}  // namespace Platform::Graphics
