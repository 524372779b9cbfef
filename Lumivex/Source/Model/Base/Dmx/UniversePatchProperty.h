#pragma once

#include <cstdint>
#include <span>

#include "Model/Base/Dmx/DmxUniverse.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

class Project;

// Where a device is patched: a universe and the first of its channels there.
//
//   UniversePatchProperty Patch{this, 0x1000C, project};
class UniversePatchProperty : public DocumentNodeReferenceProperty<DmxUniverse> {
public:
    UniversePatchProperty(DocumentNode* owner, uint32_t id, Project* project)
        : DocumentNodeReferenceProperty(owner, id), Channel(owner, id), project(project) {}

    void Set(DmxUniverse* universe, uint16_t channel, bool recordUndo);

    // Tells the old universe and the new one that the devices patched there are others now. The
    // device calls it for its own news of its patch and channels, once it is attached, and with
    // `leaving` before it is detached.
    void TellUniverses(PropertyChange change, bool leaving = false);

    // Whether news of a node that the attached device refers to is that of new levels.
    bool BringsLevels(PropertyChange change) const;
    // From the device's first channel on; 0 past the end of the universe. False when unpatched.
    bool GetLevels(std::span<uint8_t> levels) const;

    // u16 channel, then the universe's identifier, nil when unpatched. What is read is told to
    // nobody, as the device is not in use yet.
    void Serialize(Core::IO::StreamWriter& writer) const;
    static void WriteUnpatched(Core::IO::StreamWriter& writer);
    void Deserialize(Core::IO::StreamReader& reader);
    // From "Channel" and "Universe", or from "DMXPatchChannel" and "DMXPatchUniverse".
    void DeserializeBlockTree(Core::IO::StreamingContext& context,
                              const Core::IO::BlockTree& element);

    DocumentProperty<uint16_t> Channel;  // 0 to 511; 0 when unpatched

private:
    void Resolve(const Core::Types::Uuid& universe, uint16_t channel);

    Project* const project;
    DmxUniverse* told = nullptr;  // while the device is attached
};

}  // namespace Model::Base
