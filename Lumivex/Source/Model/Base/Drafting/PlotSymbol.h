#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Hash.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

class ProjectDeserializationContext;
class ProjectSerializationContext;

// The drawing that stands for a fixture or a symbol in plans. Copies with one identifier follow
// each other's edits.
//
// A point (x, y) of a shape lies at u = Scale * x, v = -Scale * y - VerticalOffset, in metres; v
// runs down the sheet.
class PlotSymbol final : public RecordedItem<PlotSymbol> {
public:
    static constexpr uint32_t appearanceChanged = 0x54F001;  // anything but the name
    static constexpr uint32_t riggingPointType = 22004;

    struct Shape {
        enum class Types : int32_t { Area, Polyline };

        Types Type = Types::Area;
        Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector2f> Points;
    };
    enum class AnnotationPositions : int32_t { Below, Right, Left };

    explicit PlotSymbol(Project* project, uint32_t type = 0);
    // The library's own symbol for a number in an older file, to be cloned; null when it has none.
    static const PlotSymbol* CreateFromLegacyType(uint32_t type);

    void NotifyPropertyChanged(PropertyChange change) override;

    void VisitRecord(RecordVisitor& record);
    // Null also for an element of another name.
    static std::unique_ptr<PlotSymbol> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Project* project, const Core::Types::String& name = U"PlotSymbol");

    // Tells nobody: for a symbol that nothing draws yet. Leaves out shapes that are not finite.
    void SetShapes(std::vector<Shape> newShapes);
    const std::vector<Shape>& GetShapes() const { return shapes; }
    uint32_t GetContentHash() const { return contentHash; }  // of the shapes

    Core::Types::BoundingBox GetScaledBounds() const;  // (u, v, 0); zeros without any point
    // The room that it takes along v on a fixture with this aperture, which may be 0.
    float GetExtent(float aperture) const;
    Core::Types::Composite::Vector3f GetAnnotationAnchor() const;  // (u, v, 0)
    // Of the points (u, v, 0). With a drop, they move by the least v less that.
    Core::Types::BoundingBox GetTransformedBounds(
        float drop, const Core::Types::Composite::Matrix4f& matrix) const;

    uint32_t Type;  // by which older files know a symbol of the library; else 0
    Core::Types::Uuid LibraryIdentifier = Core::Types::Uuid::CreateRandom();
    bool Synchronizing = false;

    DocumentProperty<Core::Types::String> Name{this, 0x540001, U""};
    DocumentProperty<float> Scale{this, 0x540002, 1.0f};
    DocumentProperty<float> VerticalOffset{this, 0x540003};
    DocumentProperty<float> FixtureApertureWidth{this, 0x540004, 0.3f};  // that it was drawn for
    DocumentProperty<bool> FixtureShowOptics{this, 0x540005};
    DocumentProperty<bool> FixtureShowInstrumentNumber{this, 0x540006, true};
    DocumentProperty<float> FixtureInstrumentNumberY{this, 0x540007};
    DocumentProperty<bool> FixtureShowWattage{this, 0x540008};
    DocumentProperty<float> FixtureWattageY{this, 0x540009, -0.15f};
    DocumentProperty<AnnotationPositions> AnnotationPosition{this, 0x54000A};

private:
    void VisitShapes(RecordVisitor& record);
    void RecogniseRiggingPoint();

    std::vector<Shape> shapes;
    uint32_t contentHash = Core::Types::Hash::contentSeed;
    Core::Types::BoundingBox bounds;  // of the points (x, y, 0)
};

}  // namespace Model::Base
