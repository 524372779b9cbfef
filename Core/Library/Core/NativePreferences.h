#pragma once

#include "Core/PreferencesFile.h"

namespace Core {

// Settings that belong to the user rather than to an installation of the program. They lie in one
// file among the product's data; each call reads it anew, and each change is saved at once.
class NativePreferences : public Preferences {
public:
    // The group may be null.
    NativePreferences(const Types::String& company, const Types::String& product,
                      const Types::String& group);

    bool GetBinary(const Types::String& name, Bytes& data) const override;
    bool SetString(const Types::String& name, const Types::String& text) override;  // null is empty
    bool Remove(const Types::String& name) override;

protected:
    bool Store(const Types::String& name, Kind kind, const void* data, uint32_t size) override;

private:
    Types::Ref<PreferencesFile> Load() const;

    Types::String path;
    Types::String group;
};

}  // namespace Core
