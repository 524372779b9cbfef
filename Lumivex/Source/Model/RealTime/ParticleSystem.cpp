/*
 * Simulates a jet of particles and turns them into sprites with a bounding sphere. Particles are
 * never moved: each keeps its birth time, origin and velocity, and its position, size and opacity
 * are computed from its age. Update removes those that are gone, emits new ones for the time that
 * passed and rebuilds the sprites, all under the lock that SetEmitter and readers also take.
 */
#include "Model/RealTime/ParticleSystem.h"

#include <algorithm>
#include <cmath>

#include "Core/Types/BoundingBox.h"
#include "Model/RealTime/NewRandom.h"
#include "Model/RealTime/RealTimeManager.h"

namespace Model::RealTime {

using Core::Types::Composite::Vector3f;

namespace {

struct Behaviour {
    float fall;             // metres in the first second
    float jitter;           // sideways, metres a second at most
    float defaultDiameter;  // metres
};

// Half of the gravity, because the distance fallen is this times the square of the age.
constexpr float freeFall = 9.80665f / 2;
constexpr Behaviour behaviours[] = {{freeFall, 2.5f, 0.8f},     // gas
                                    {0.0980665f, 2.5f, 0.1f},   // fire
                                    {freeFall, 0.06f, 0.05f}};  // water

// Else the drops of a minute in a file dialog would appear kilometres below the stage.
constexpr int32_t longestEmission = 1000;  // milliseconds

float GetAge(uint32_t birthTime, uint32_t now) {
    // The unsigned difference stays right when the millisecond count wraps around: from 0xFFFFFFFF
    // to 1 is 2 ms.
    return (now - birthTime) * 0.001f;
}

}  // namespace

ParticleSystem::ParticleSystem(Kind kind) : kind(kind), random(NewRandom()) {
    emitter.Diameter = behaviours[int(kind)].defaultDiameter;
    particles.reserve(maxParticleCount);
    sprites.reserve(maxParticleCount);
    // Last, since the tick may call Update as soon as the system is added.
    if (RealTimeManager* manager = RealTimeManager::GetInstance())
        manager->AddParticleSystem(this);
}

ParticleSystem::~ParticleSystem() {
    if (RealTimeManager* manager = RealTimeManager::GetInstance())
        manager->RemoveParticleSystem(this);
}

void ParticleSystem::SetEmitter(const Emitter& newEmitter) {
    const RealTimeManager* manager = RealTimeManager::GetInstance();
    const std::lock_guard guard(lock);
    const bool wasOff = emitter.Velocity == Vector3f();
    emitter = newEmitter;
    // One infinite or NaN term makes the whole sum not finite, so a single test covers them all.
    if (!emitter.Origin.IsFinite() ||
        !std::isfinite(emitter.Velocity.GetLength() + emitter.Diameter + emitter.Limit))
        emitter.Velocity = {};
    // Otherwise the first update would also emit for the time before the jet was turned on.
    if (wasOff && manager)
        lastUpdateTime = manager->GetTime();
}

ParticleSystem::Emitter ParticleSystem::GetEmitter() const {
    const std::lock_guard guard(lock);
    return emitter;
}

void ParticleSystem::Update(uint32_t now) {
    const std::lock_guard guard(lock);
    std::erase_if(particles, [&](const Particle& particle) { return IsGone(particle, now); });
    // The first update has no earlier time to count from and emits nothing. A jet turned on after
    // the tick took its time can give a negative difference, which counts as 0.
    if (lastUpdateTime)
        Emit(now, std::clamp(int32_t(now - *lastUpdateTime), 0, longestEmission));
    lastUpdateTime = now;
    BuildSprites(now);
}

Vector3f ParticleSystem::GetPosition(const Particle& particle, float age) const {
    Vector3f position = particle.origin + particle.velocity * age;
    position.y -= behaviours[int(kind)].fall * age * age;
    return position;
}

bool ParticleSystem::IsGone(const Particle& particle, uint32_t now) const {
    const float age = GetAge(particle.birthTime, now);
    // Written as a negation so that a height that is NaN also removes the drop.
    return kind == Kind::Water ? !(GetPosition(particle, age).y > emitter.Limit)
                               : age > particle.lifetime;
}

ParticleSystem::Sprite ParticleSystem::GetSprite(const Particle& particle, uint32_t now) const {
    const float age = GetAge(particle.birthTime, now);
    const Vector3f position = GetPosition(particle, age);
    // After one second a drop is twice as large and has a quarter of its opacity.
    if (kind == Kind::Water)  // the same water, spread over a larger drop
        return {position, (age + 1) * particle.startSize, 1 / ((age + 1) * (age + 1))};

    // Growth takes a quarter of a second: a start size of 0.1 ends at 1.6.
    const float grown = std::min(4 * age, 1.f);
    const float size = (5 * particle.startSize + 1.1f) * grown + (1 - grown) * particle.startSize;
    // The comparison also keeps a lifetime of 0 from being divided by. At a sixteenth of its life
    // fire has already lost half its opacity, while gas has hardly faded.
    const float spent = age < particle.lifetime ? age / particle.lifetime : 1;
    return {position, size, 1 - (kind == Kind::Fire ? std::sqrt(std::sqrt(spent)) : spent * spent)};
}

float ParticleSystem::GetRandom(float from, float to) {
    return from + (to - from) * (random.Next() & 0x7FFF) / 0x7FFF;
}

// Water at 5 m/s with drops of 0.05 m leaves every 10 ms; the clamp keeps the interval between 1
// and 1000 ms. Gas and fire leave every 5 ms.
void ParticleSystem::Emit(uint32_t now, int32_t elapsed) {
    const float speed = emitter.Velocity.GetLength();
    // The negated test also turns away NaN, and it protects the divisions by speed and diameter
    // below.
    if (!(speed > 0 && emitter.Diameter > 0))
        return;
    // Drops follow each other at the distance of their diameter.
    const int32_t interval =
        kind == Kind::Water
            ? 1000 / int32_t(std::clamp(speed / emitter.Diameter + 0.5f, 1.f, 1000.f))
            : 5;
    // A limit of 10 m at 5 m/s gives 1.9 to 2.1 seconds, drawn once for all particles of this
    // call.
    const float lifetime = emitter.Limit / speed * GetRandom(0.95f, 1.05f);
    const float jitter = behaviours[int(kind)].jitter;

    // The remainder carries over to the next call. With 12 ms and an interval of 5, particles are
    // born 7 and 2 ms ago and 2 ms remain, so a jet stays even at any frame rate.
    for (unusedTime += elapsed; unusedTime > interval;) {
        unusedTime -= interval;
        const Vector3f sideways{GetRandom(-jitter, jitter), 0, GetRandom(-jitter, jitter)};
        const Particle particle{now - unusedTime, emitter.Origin, emitter.Velocity + sideways,
                                emitter.Diameter, lifetime};
        // At the maximum the particle is dropped but its time is still used up, so no backlog
        // builds. The limit also keeps the reserved vectors from growing.
        if (particles.size() < maxParticleCount && (kind == Kind::Water || !IsGone(particle, now)))
            particles.push_back(particle);
    }
}

void ParticleSystem::BuildSprites(uint32_t now) {
    sprites.clear();
    Core::Types::BoundingBox box;
    float largestSize = 0;
    for (const Particle& particle : particles) {
        const Sprite& sprite = sprites.emplace_back(GetSprite(particle, now));
        box.IncludePoint(sprite.Position);
        largestSize = std::max(largestSize, sprite.Size);
    }
    boundingRadius = 0;
    if (box.valid) {
        boundingCenter = (box.minimum + box.maximum) / 2;
        // The box holds only the centres, so half the largest sprite is added: a diagonal of 6 and
        // a size of 2 give a radius of 4.
        boundingRadius = ((box.maximum - box.minimum).GetLength() + largestSize) / 2;
    }
}

}  // namespace Model::RealTime
