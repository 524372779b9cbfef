#pragma once

#include "Core/Types/String.h"

namespace Model::Base {

// Measures the texts of labels in the font that they are drawn in.
class TextMetrics {
public:
    virtual float GetTextWidth(const Core::Types::String& text) const = 0;  // in heights of a line

protected:
    ~TextMetrics() = default;
};

// Without metrics a text has no width.
inline float GetTextWidth(const TextMetrics* metrics, const Core::Types::String& text) {
    return metrics ? metrics->GetTextWidth(text) : 0;
}

}  // namespace Model::Base
