#pragma once

#include <span>
#include <vector>

#include "Core/Destructable.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Communication::Base {

// A console that records a cue when we ask it to: the look that the user has worked out here.
//
// Recorders are in the list of the communication manager while their console offers to record. A
// menu shows entries; by the time that the user has chosen, the console may have gone:
//
//   const auto list = manager.LockCueRecorders();
//   if (CueRecorder* recorder = manager.FindCueRecorder(entry.Identifier))
//       recorder->RecordCue(values);
class CueRecorder {
public:
    struct RecordingOption {  // texts of the console
        Core::Types::String Name, Choices, Help;
    };
    struct RecordingValue {
        Core::Types::String Name, Value;
    };
    struct Entry {
        Core::Types::Uuid Identifier;
        Core::Types::String Name;
        bool RecordingAvailable;
        std::vector<RecordingOption> Options;
        bool SupportsClearing;
        bool CanClearNow;
    };

    // The first two return at once; the console does as it likes.
    virtual void RecordCue(std::span<const RecordingValue> values) = 0;
    virtual void ClearRecorder() = 0;
    virtual Core::Types::String GetName() const = 0;
    virtual bool IsRecordingAvailable() const = 0;
    virtual std::vector<RecordingOption> GetRecordingOptions() const = 0;
    virtual bool SupportsClearing() const = 0;
    virtual bool CanClearNow() const = 0;

    const Core::Types::Uuid Identifier = Core::Types::Uuid::CreateRandom();

protected:
    ~CueRecorder() = default;
};

}  // namespace Communication::Base
