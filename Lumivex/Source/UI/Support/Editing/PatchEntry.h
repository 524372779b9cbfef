#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Core/Windows/DragAndDrop.h"

namespace Model::Base {
class Fixture;
class Project;
}  // namespace Model::Base

namespace UI::Support {

// What a console knows of one fixture. The project is held for writing while it is used.
struct PatchEntry {
    using Vector3f = Core::Types::Composite::Vector3f;

    // A new fixture on the current layer, at the origin and not yet added. Null without a type.
    std::unique_ptr<Model::Base::Fixture> CreateFixture(Model::Base::Project& project) const;
    Core::Types::Composite::Matrix4f GetPlacement(const Model::Base::Fixture& fixture) const;
    // With undo. Of the texts and the channel the fixture keeps those that it has.
    void AssignTo(Model::Base::Fixture& fixture) const;

    uint32_t ConsoleIdentifier = 0;
    Core::Types::Uuid Universe;  // nil for unpatched
    uint16_t Address = 0;        // from 0
    uint16_t ChannelCount = 0;
    Core::Types::Uuid Mode;  // nil for the first with so many channels
    Core::Types::String Unit;
    uint16_t Channel = 0;
    Core::Types::String Circuit, Note;
    Vector3f Position;
    // Euler angles in radians: of the fixture itself, and of the direction in which its pan rests
    std::optional<Vector3f> Angles, PanReferenceAngles;
    const Model::Base::Fixture* Type = nullptr;  // as the library has loaded it; may be null
};

class PatchEntriesDragAndDrop final : public Core::Windows::DragAndDrop {
public:
    static constexpr int32_t kind = 0x436F5061;  // "CoPa"

    explicit PatchEntriesDragAndDrop(std::vector<PatchEntry> entries)
        : DragAndDrop(kind), Entries(std::move(entries)) {}

    const std::vector<PatchEntry> Entries;
};

}  // namespace UI::Support
