#pragma once

#include <cstdint>
#include <vector>

namespace Model::Base {
class DmxUniverse;
class Project;
class UniversePatchable;
}  // namespace Model::Base

namespace Model::Operations {

// Gives the selected devices consecutive addresses, on into the universe with the next number.
//
//   PatchOperation(project).Execute(prompt);
class PatchOperation {
public:
    class PromptHandler {
    public:
        enum class Overflow {
            ContinueOnce,
            Continue,  // and ask only when there is no next universe
            Stop,      // the remaining devices end unpatched
            Abandon,   // nothing changes
        };

        // Lets the user edit the settings of the operation. False to cancel.
        virtual bool Confirm(PatchOperation& operation) = 0;
        // Without a next universe, to continue is to stop.
        virtual Overflow AskOverflow(const PatchOperation& operation, const Base::DmxUniverse& full,
                                     const Base::DmxUniverse* next) = 0;

    protected:
        ~PromptHandler() = default;
    };

    // For the selection, going on from where the last patch of the project has ended.
    explicit PatchOperation(Base::Project& project);

    // Asks first and writes afterwards, so the caller must not hold the project. With a universe
    // it begins at that address, and a single device needs no confirmation.
    void Execute(PromptHandler& prompt, Base::DmxUniverse* universe = nullptr,
                 uint16_t address = 0);

    uint32_t GetRequiredChannelCount() const;

    Base::Project& Project;
    std::vector<Base::UniversePatchable*> Patchables;
    Base::DmxUniverse* Universe = nullptr;  // without one nothing is patched
    uint16_t Address = 0;                   // from 0
    uint32_t FixturesPerChannel = 1;        // so many in a row share an address
    uint16_t ChannelOffset = 0;             // from one address to the next; 0 leaves no gaps
};

// All controllers of the selected fixtures, and the other selected devices.
void UnpatchSelection(Base::Project& project);

}  // namespace Model::Operations
