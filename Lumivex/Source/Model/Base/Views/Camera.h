#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/Color.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Dmx/UniversePatchProperty.h"
#include "Model/Base/Dmx/UniversePatchable.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/RecordedObject.h"
#include "Model/Base/Views/CameraPose.h"

namespace Model::Base {

class CameraMotion;
class FilterSet;

// A view that shows a camera.
class CameraHandler {
public:
    virtual void SelectFilterSet(FilterSet* filterSet) = 0;  // as the console asks, without undo

protected:
    ~CameraHandler() = default;
};

// A viewpoint with all that decides how its picture looks. Cameras stand in the scene, or belong to
// a view; a console can fly either.
class Camera final : public RecordedObject<Camera>, public UniversePatchable {
public:
    enum class AspectRatios : int32_t {
        View,  // of the window that shows it
        Ratio4To3,
        Ratio16To9,
        Ratio185To100,
        Ratio21To10,
        Ratio7To3,
    };
    enum class AspectRatioMaskings : int32_t { Transparent, Black };
    // What the channels of a patched camera do.
    enum class PatchModes : int32_t {
        Legacy8BitStandard,
        Legacy8BitExtended,
        Legacy16BitStandard,
        Legacy16BitExtended,
        Standard,
        Extended,
    };

    explicit Camera(Project* project);
    ~Camera() override;

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;
    std::unique_ptr<Object> Clone(Project*) const override { return nullptr; }  // never copied
    static constexpr Core::Types::String elementName = U"Camera";
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    void Assign(const Object& source, uint32_t flags) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;

    Core::Types::Uuid GetFixtureIdentifier() const override { return Identifier; }
    UniversePatchProperty& GetPatchProperty() override { return Patch; }
    Core::Types::String GetMake() const override { return U"Lumivex"; }
    Core::Types::String GetName() const override { return U"Camera"; }
    Core::Types::Uuid GetModeIdentifier() const override;
    uint16_t GetChannelCount() const override;
    void GetChannels(std::vector<PatchChannel>& channels) const override;

    // Without undo, as all that navigates.
    CameraPose GetPose() const { return {GetSceneTransformation(), FocalDistance}; }
    void SetPose(const CameraPose& pose);
    Core::Types::Composite::Matrix4f GetViewMatrix() const;  // from the world to the camera
    float GetViewHeight() const;  // of its picture at the focus point, in metres

    // These do nothing when the focus point would come too near or go too far.
    void SetFocus(const Core::Types::Composite::Matrix4f& orientation,
                  const Core::Types::Composite::Vector3f& focusPoint, float distance);
    void Zoom(float backwards);               // the focus point stays
    void MoveAlongViewAxis(float backwards);  // it comes along
    // Towards a point of the focal plane, given from the focus point, without turning.
    void ZoomTowards(float step, const Core::Types::Composite::Vector3f& offset);
    void MoveInViewPlane(float right, float up);

    static bool IsFieldOfView(float degrees) { return degrees > 0.0f && degrees < 180.0f; }

    bool IsTopView() const { return GetPose().IsTopView(viewTolerance); }
    bool IsFrontView() const { return GetPose().IsFrontView(viewTolerance); }
    bool IsSideView() const { return GetPose().IsSideView(viewTolerance); }
    bool IsAxisAlignedView() const { return IsTopView() || IsFrontView() || IsSideView(); }
    void SetTopView();
    void SetFrontView();
    void SetSideView();

    DocumentProperty<float> VerticalFieldOfView{this, 0x10001, 45.0f};  // degrees
    DocumentProperty<AspectRatios> AspectRatio{this, 0x10002};
    DocumentProperty<AspectRatioMaskings> AspectRatioMasking{this, 0x10012};
    DocumentProperty<float> WhiteBalance{this, 0x10004, 6500.0f};  // kelvin
    DocumentProperty<float> HueClamp{this, 0x10005, 0.25f};
    DocumentProperty<float> BloomAmount{this, 0x10006, 0.1f};
    DocumentProperty<bool> LaserFlickerEffect{this, 0x10007, true};
    DocumentProperty<bool> AutomaticExposure{this, 0x10008, true};
    DocumentProperty<float> ExposureAdjustment{this, 0x10009};
    DocumentProperty<float> AmbientLighting{this, 0x1000A};
    DocumentProperty<Core::Types::Color> AmbientLightingColor{
        this, AmbientLighting.GetId(), {255, 255, 255, 255}};
    DocumentProperty<float> FillLighting{this, 0x1000B, 1.0f};
    UniversePatchProperty Patch;
    DocumentProperty<PatchModes> PatchMode{this, 0x1000D, PatchModes::Standard};
    DocumentProperty<float> PatchPositionRange{this, 0x1000E, 100.0f};  // metres
    DocumentProperty<float> PatchAngleRange{this, 0x1000F, 360.0f};     // degrees
    DocumentProperty<float> PatchMinVerticalFoV{this, 0x10010, 5.0f};
    DocumentProperty<float> PatchMaxVerticalFoV{this, 0x10011, 90.0f};
    DocumentNodeProperty<Base::Body> Body{this, PatchPositionRange.GetId()};  // there always is one

    float FocalDistance = CameraPose::defaultFocalDistance;
    float ViewAspectRatio = 1.0f;  // width by height of the window, which sets it
    Core::Types::String ViewName;  // of the view that owns it; not stored
    Core::Types::Collections::PtrList<CameraHandler> Handlers;

private:
    static constexpr float viewTolerance = 0.008726646f;  // half a degree

    void VisitPicture(RecordVisitor& record);
    void VisitPatch(RecordVisitor& record);
    void ReadTagged(RecordVisitor& record);
    void Repair();
    void FollowConsole();

    std::unique_ptr<CameraMotion> motion;  // from the first patch on; 4 KB that most never need
};

}  // namespace Model::Base
