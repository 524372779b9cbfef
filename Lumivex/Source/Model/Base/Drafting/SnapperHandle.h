#pragma once

#include "Model/Base/Drafting/Handle.h"

namespace Model::Base {

class Snapper;

// An end of a line snapper. Other snappers have two as well, which take no room.
class SnapperHandle final : public Handle {
public:
    explicit SnapperHandle(Base::Snapper& snapper);

    void Accept(ProjectVisitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;

    Base::Snapper& Snapper;
};

}  // namespace Model::Base
