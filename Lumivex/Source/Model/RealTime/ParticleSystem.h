#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "Core/Destructable.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Random.h"

namespace Model::RealTime {

// The jet of an effect fixture, in world coordinates and metres. The tick updates it from its
// construction to its end. It allocates nothing meanwhile.
class ParticleSystem : public Core::Destructable {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    enum class Kind { Gas, Fire, Water };
    static constexpr uint32_t maxParticleCount = 14000;

    struct Emitter {
        Vector3f Origin;
        float Diameter = 0;  // of a new particle
        Vector3f Velocity;   // zero shuts it off
        // Gas and fire: how far they travel. Water: the height at which it disappears.
        float Limit = 0;
    };
    struct Sprite {
        Vector3f Position;
        float Size;
        float Opacity;
    };

    explicit ParticleSystem(Kind kind);
    ~ParticleSystem() override;
    ParticleSystem(const ParticleSystem&) = delete;
    ParticleSystem& operator=(const ParticleSystem&) = delete;

    // A jet that is turned on emits from this moment. One that is not finite is shut off.
    void SetEmitter(const Emitter& newEmitter);
    Emitter GetEmitter() const;

    void Update(uint32_t now);  // milliseconds

    // To be held while reading what follows.
    [[nodiscard]] std::unique_lock<std::mutex> Lock() const { return std::unique_lock(lock); }
    std::span<const Sprite> GetSprites() const { return sprites; }  // the oldest first
    const Vector3f& GetBoundingCenter() const { return boundingCenter; }
    float GetBoundingRadius() const { return boundingRadius; }  // 0 without sprites

private:
    struct Particle {
        uint32_t birthTime;
        Vector3f origin, velocity;
        float startSize;
        float lifetime;  // seconds; water has none
    };

    Vector3f GetPosition(const Particle& particle, float age) const;
    Sprite GetSprite(const Particle& particle, uint32_t now) const;
    bool IsGone(const Particle& particle, uint32_t now) const;
    void Emit(uint32_t now, int32_t elapsed);
    void BuildSprites(uint32_t now);
    float GetRandom(float from, float to);

    const Kind kind;
    mutable std::mutex lock;
    Emitter emitter;
    Core::Types::Random random;
    std::optional<uint32_t> lastUpdateTime;
    int32_t unusedTime = 0;  // milliseconds since the last particle left
    std::vector<Particle> particles;
    std::vector<Sprite> sprites;
    Vector3f boundingCenter;
    float boundingRadius = 0;
};

}  // namespace Model::RealTime
