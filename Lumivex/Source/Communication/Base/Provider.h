#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "Core/Comparer.h"
#include "Core/Destructable.h"
#include "Core/Preferences.h"
#include "Core/Types/Property.h"
#include "Core/Types/Ref.h"

namespace Communication::Base {

class CommunicationManager;
class Universe;
class VCPDevice;

// A protocol or device that brings levels, positions or pictures from outside.
//
// Settings are members, a line each. They are loaded before the first start and stored when the
// user edits them; like every property they belong to the main thread, so Initialize copies what
// the provider's own thread needs.
//
//   Setting<IntProperty> port{*this, U"PortNumber", Translate(...), 24002, 1, 65535};
class Provider : public Core::Destructable, protected Core::Types::PropertyHandler {
public:
    enum class Status { Running, InitFailed, NetworkInitFailed, PotentiallyBlocked };
    struct AlphabeticComparer;

    // The name never changes: the group of its settings in the file bears it.
    Provider(CommunicationManager& manager, Core::Types::String name)
        : Manager(manager), Name(std::move(name)) {}
    Provider(const Provider&) = delete;
    Provider& operator=(const Provider&) = delete;

    // All of these are called on the main thread.
    virtual bool Initialize() = 0;
    virtual void Cleanup() = 0;  // also when it has not started
    virtual Status GetStatus() const = 0;
    virtual bool IsReceiving() const = 0;  // whether something has arrived lately
    virtual void LoadSettings(Core::Types::Ref<Core::Preferences> preferences);
    std::vector<Core::Types::Property*> GetProperties() const;  // for the user to edit

    // The levels of any provider's universe were written, on the thread that wrote them. With a
    // mask of Universe::Changes.
    virtual void HandleUniverseChanged(const Universe& /*universe*/, uint8_t /*changes*/) {}

    // An adapter has been found. Who may know what is connected to it joins its handlers and asks;
    // who knows the answer claims it. On the thread of the adapters, as all that concerns them.
    virtual void HandleVCPDeviceDetected(VCPDevice& /*device*/) {}

    CommunicationManager& Manager;
    const Core::Types::String Name;

protected:
    // A property that is kept under a key of the provider's settings.
    template <typename Kind>
    struct Setting : Kind {
        template <typename... Value>
        Setting(Provider& owner, Core::Types::String key, Value&&... value)
            : Kind(std::forward<Value>(value)..., &owner) {
            owner.settings.push_back({std::move(key), this});
        }
    };

    // For providers that depend on a socket.
    Status GetNetworkStatus(bool started) const;

    void OnPropertyEdited(Core::Types::Property& property) override;

private:
    struct StoredSetting {
        Core::Types::String key;
        Core::Types::Property* property;
    };

    std::vector<StoredSetting> settings;
    Core::Types::Ref<Core::Preferences> preferences;
};

struct Provider::AlphabeticComparer : Core::Comparer<Provider> {
    int Compare(const Provider* a, const Provider* b) const override {
        return a->Name.Compare(b->Name);
    }
};

// As the user is shown them.
std::vector<Provider*> GetProvidersByName(const CommunicationManager& manager);

}  // namespace Communication::Base
