/*
 * Builds the curtain from upright strips along a sine wave. BuildPart walks from left to right and
 * keeps the last hem vertex, so that neighbouring strips share position, normal and texture
 * coordinate and look smooth.
 */
#include "Model/Wizards/Curtain.h"

#include <cmath>

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

namespace {

constexpr float stripsPerFold = 10;
constexpr float depthOfFolds = 0.2f;  // of their length

}  // namespace

void Curtain::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitCurtain(*this))
        Wizard::Accept(visitor);
}

void Curtain::VisitRecord(WizardRecord& record) {
    record.Visit(Width, U"Width");
    record.Visit(Height, U"Height");
    record.Visit(WaveLength, U"WaveLength");
    record.VisitMaterial(Surface);
    record.VisitOldestColor(Surface);
}

void Curtain::AddToKey(Base::BodyModelKey& key) const {
    key.Add(Width, Height, WaveLength);
}

void Curtain::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    // The defaults give 10 / 0.3 * 4 = 133.3, so 133 strips. A wave length or width that is not
    // positive gives none, and nothing is built.
    const uint32_t strips = WaveLength > 0 ? LimitCount(stripsPerFold / WaveLength * Width) : 0;
    if (strips == 0)
        return;
    // The index is signed because getHem also asks for the neighbours beyond both ends, -1 and
    // strips + 1.
    const auto getPoint = [&](int32_t index) {
        const float x = index * (Width / strips) - Width / 2;
        const double phase = std::numbers::pi * x / WaveLength;
        return Vector3f{x, -Height / 2, float(depthOfFolds * WaveLength * std::sin(phase))};
    };
    const auto getHem = [&](int32_t index, float u) {
        // The line between both neighbours gives the slope; turned by a right angle it is the
        // normal, +z where the sheet runs along x.
        const Vector3f along = (getPoint(index + 1) - getPoint(index - 1)).Normalized();
        return FaceBuilder::Vertex{
            getPoint(index), {-along.z, 0, along.x}, Vector4f::From(along, 1), {u, 0}};
    };
    const auto atTop = [&](FaceBuilder::Vertex vertex) {
        vertex.position.y = Height / 2;
        vertex.texCoord.y = Height;
        return vertex;
    };
    FaceBuilder faces(builder);
    FaceBuilder::Vertex left = getHem(0, 0);
    for (uint32_t strip = 1; strip <= strips; ++strip) {
        const FaceBuilder::Vertex right =
            getHem(strip, left.texCoord.x + (getPoint(strip) - left.position).GetLength());
        // Top and bottom are edges of each strip, the right side only of the last and the left
        // only of the first: of 133 strips the first has 0b1101, the last 0b0111, the others
        // 0b0101.
        constexpr uint8_t hems = 0b0101;
        faces.AddSmooth({atTop(left), atTop(right), right, left},
                        hems | (strip == strips) << 1 | (strip == 1) << 3);
        left = right;
    }
    builder.DetectEdges(true);
}

}  // namespace Model::Wizards
