/*
 * Finds the class that a stored fixture belongs to and lets it read the rest. Binary records name
 * their kind in a leading byte, while tagged elements are offered to one class after another.
 */
#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

namespace Model::Base {

std::unique_ptr<Fixture> Fixture::Deserialize(ProjectDeserializationContext& context,
                                              Core::IO::StreamReader& reader, Project* project) {
    // The byte is used up here, so the readers of the classes start right after it.
    switch (FixtureKinds(reader.ReadUInt8())) {
        case FixtureKinds::Lighting:
            return LightingFixture::Deserialize(context, reader, project);
        case FixtureKinds::Motion:
            return Base::MotionFixture::Deserialize(context, reader, project);
        case FixtureKinds::Effect:
            return EffectFixture::Deserialize(context, reader, project);
        case FixtureKinds::Shape:
            return LightingShape::Deserialize(context, reader, project);
    }
    // A byte that is none of the four kinds gets here, and nothing tells how to read what follows
    // it.
    context.SetError();
    return nullptr;
}

// The first class that returns a fixture wins. A null only passes the element on, and when the
// last class returns null too, the caller gets it without an error being set here.
std::unique_ptr<Fixture> Fixture::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                       const Core::IO::BlockTree& element,
                                                       Project* project) {
    if (auto lighting = LightingFixture::DeserializeBlockTree(context, element, project))
        return lighting;
    if (auto shape = LightingShape::DeserializeBlockTree(context, element, project))
        return shape;
    if (auto motion = Base::MotionFixture::DeserializeBlockTree(context, element, project))
        return motion;
    return EffectFixture::DeserializeBlockTree(context, element, project);
}

}  // namespace Model::Base
