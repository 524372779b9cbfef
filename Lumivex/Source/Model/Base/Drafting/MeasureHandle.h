#pragma once

#include "Model/Base/Drafting/Handle.h"

namespace Model::Base {

class Measure;

class MeasureHandle final : public Handle {
public:
    explicit MeasureHandle(Base::Measure& measure);

    void Accept(ProjectVisitor& visitor) override;
    // Of its point, or of the mark that the measure has there.
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;

    Base::Measure& Measure;
};

}  // namespace Model::Base
