#pragma once

#include <cstdint>

#include "Core/IO/BlockTree.h"
#include "Core/Types/Property.h"

namespace Core::Types {

// Base of those that settings and block trees keep as four bytes, lowest first.
class BinaryProperty : public Property, public IO::BlockTree::Unstreamable {
public:
    using Property::Property;

    bool LoadFrom(const Preferences& preferences, const String& key) override;
    bool SaveTo(Preferences& preferences, const String& key) const override;
    bool Unstream(IO::StreamingContext& context, const IO::BlockTree& node) override;

protected:
    virtual uint32_t GetStored() const = 0;
    virtual void SetStored(uint32_t stored) = 0;  // silently
};

}  // namespace Core::Types
