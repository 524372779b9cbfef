/*
 * Gives tests a project with one DMX universe and runs the frames of the program by hand. A test
 * adds fixtures, sends levels and runs frames, then reads the resulting beam with Look or GetRay.
 * SaveAndOpen replaces the project by its stored copy midway, after which fixtures have to be
 * fetched anew with Get.
 */
#pragma once

#include <gtest/gtest.h>

#include "Communication/Base/CommunicationManager.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Lumivex/Model/Base/Fixtures/SampleFixtures.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/SourceInput.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Support/PrintString.h"

namespace Model::Base::Samples {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

#define EXPECT_AT(actual, x, y, z)                                                 \
    do {                                                                           \
        const Vector3f found = (actual);                                           \
        EXPECT_LT((found - Vector3f{x, y, z}).GetLength(), 2e-3f) << Print(found); \
    } while (false)

inline testing::Message Print(const Vector3f& v) {
    return testing::Message() << v.x << ' ' << v.y << ' ' << v.z;
}

struct Ray {
    Vector3f origin, direction;
};

// Returns a copy of the state, which later frames leave as it is. The lamp must have a beam of
// that index.
inline LightBeamState Look(const LightingFixture& lamp, size_t beam = 0) {
    LightBeamState state;
    lamp.GetBeams()[beam]->Snapshot(state);
    return state;
}

inline Ray GetRay(const LightingFixture& lamp) {
    const LightBeamState state = Look(lamp);
    // The centre is transformed as a point and the direction as a vector, which is then brought
    // back to length one.
    const Matrix4f& toWorld = state.Parameters.Transform;
    return {toWorld.TransformPoint(state.Center),
            toWorld.TransformVector(state.Direction).Normalized()};
}

// A project with one universe, and the frames of the program at a clock of the test's own.
class Stage : public testing::Test {
protected:
    Stage() {
        universe =
            project->DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
        universe->PatchBase.SetWithoutUndo(1);
        universe->Name.SetWithoutUndo(U"A");
        sources.emplace(*project, network);
    }

    // Channel 0 is the default, and no channel at all leaves the fixture without a patch. A
    // patched fixture needs a controller. The project owns the fixture, and the reference ends
    // with it.
    template <typename T>
    T& Add(std::unique_ptr<T> fixture, std::optional<uint16_t> channel = 0,
           const Vector3f& position = {}) {
        fixture->SetSceneTransformation(Matrix4f::FromTranslation(position), false);
        if (channel)
            fixture->Controllers[0]->Patch.Set(universe, *channel, false);
        return *project->Objects.AddWithoutUndo(std::move(fixture));
    }

    // The levels go to consecutive channels and are applied together: Send(dimmer, {255, 0}) sets
    // channel 4 to 255 and channel 5 to 0.
    void Send(uint16_t channel, std::initializer_list<int> levels) {
        DmxUniverseFeedbackBuffer buffer;
        for (const int level : levels)
            buffer.SetLevel(*universe, channel++, uint8_t(level));
        buffer.ApplyToUniverses();
    }

    void RunFrame(int milliseconds) {
        // The clock moves first, then the input is taken in, so the frame sees both the new time
        // and the latest levels.
        now += milliseconds;
        sources->Update();
        manager.RunFrame();
    }

    // Until everything has arrived, also what is carried.
    void Settle() {
        for (int frame = 0; frame < 3; ++frame)
            RunFrame(5000);
    }

    void SaveAndOpen(uint32_t version = ProjectSerializationContext::newestVersion) {
        Core::IO::Buffer bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        ProjectSerializationContext writing;
        writing.Version = version;
        project->Serialize(writing, writer);
        // The sources refer to the project, so they go before it is replaced and are made again
        // for the new one.
        sources.reset();

        Core::IO::MemoryStreamReader reader(bytes.data, bytes.length);
        Project::LoadResult result;
        auto opened = Project::Deserialize(reading, reader, result);
        ASSERT_TRUE(opened);
        project = std::move(opened);
        // The old universe went with the old project.
        universe = project->DmxUniverses[0];
        sources.emplace(*project, network);
    }

    // A wrong type throws std::bad_cast, which fails the test.
    template <typename T>
    T& Get(uint32_t index) {
        return dynamic_cast<T&>(*project->Objects[index]);
    }

    // Static, so that the clock function below needs no capture. It runs on from one test to the
    // next and is not set back.
    static inline int64_t now = 0;
    Communication::Base::CommunicationManager network;
    RealTime::RealTimeManager manager{network, [] { return now; }};
    std::unique_ptr<Project> project = std::make_unique<Project>();
    // Declared after the project, and so destroyed before it.
    std::optional<SourceInput> sources;
    DmxUniverse* universe;
    ProjectDeserializationContext reading;
};

}  // namespace Model::Base::Samples
