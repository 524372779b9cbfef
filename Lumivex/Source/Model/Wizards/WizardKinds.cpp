// Makes and reads stage objects of every kind.

#include <algorithm>
#include <iterator>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/Arch.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/Polygon.h"
#include "Model/Wizards/Proscenium.h"
#include "Model/Wizards/Speaker.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"
#include "Model/Wizards/Triangle.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

using namespace Base;

namespace {

// Ties the number and the element name of a kind to its class. Both create and size must name the
// same class, as Clone makes the copy with one and hands the other to the record.
struct KnownKind {
    Wizard::Kinds kind;
    Core::Types::String element;  // null for what is newer than tagged files
    std::unique_ptr<Wizard> (*create)(Project*);
    size_t size;
};

// A constructor has no address, so the table points to instances of this function, which share one
// signature.
template <typename T>
std::unique_ptr<Wizard> Make(Project* project) {
    return std::make_unique<T>(project);
}

// Rows are found by value, so their order is free. Every kind needs one, since Clone uses the
// result of FindKind without a check.
constexpr KnownKind knownKinds[] = {
    {Wizard::Kinds::Actor, U"Actor", Make<Actor>, sizeof(Actor)},
    {Wizard::Kinds::Arch, U"Arch", Make<Arch>, sizeof(Arch)},
    {Wizard::Kinds::BlackBox, U"BlackBox", Make<BlackBox>, sizeof(BlackBox)},
    {Wizard::Kinds::Box, U"Box", Make<Box>, sizeof(Box)},
    {Wizard::Kinds::Curtain, U"Curtain", Make<Curtain>, sizeof(Curtain)},
    {Wizard::Kinds::Cylinder, U"Cylinder", Make<Cylinder>, sizeof(Cylinder)},
    {Wizard::Kinds::CylinderHull, U"CylinderHull", Make<CylinderHull>, sizeof(CylinderHull)},
    {Wizard::Kinds::Panel, U"Panel", Make<Panel>, sizeof(Panel)},
    {Wizard::Kinds::FlatScreen, U"FlatScreen", Make<FlatScreen>, sizeof(FlatScreen)},
    {Wizard::Kinds::Proscenium, U"Proscenium", Make<Proscenium>, sizeof(Proscenium)},
    {Wizard::Kinds::Speaker, U"Speaker", Make<Speaker>, sizeof(Speaker)},
    {Wizard::Kinds::Staircase, U"Staircase", Make<Staircase>, sizeof(Staircase)},
    {Wizard::Kinds::StageDeck, U"StageDeck", Make<StageDeck>, sizeof(StageDeck)},
    {Wizard::Kinds::SphereHull, U"SphereHull", Make<SphereHull>, sizeof(SphereHull)},
    {Wizard::Kinds::Triangle, U"Triangle", Make<Triangle>, sizeof(Triangle)},
    {Wizard::Kinds::Polygon, {}, Make<Polygon>, sizeof(Polygon)},
};

// The result points into the table and so stays valid; it is null for a number without a row.
const KnownKind* FindKind(Wizard::Kinds kind) {
    const auto known = std::ranges::find(knownKinds, kind, &KnownKind::kind);
    return known == std::end(knownKinds) ? nullptr : known;
}

}  // namespace

// Deserialize casts whatever number it reads to Kinds, so an unknown one has to end as null here.
std::unique_ptr<Wizard> Wizard::Create(Kinds kind, Project* project) {
    const KnownKind* known = FindKind(kind);
    return known ? known->create(project) : nullptr;
}

std::unique_ptr<Object> Wizard::Clone(Project* target) const {
    const KnownKind& known = *FindKind(WizardKind);
    auto copy = known.create(target);
    // Assign brings the common settings, the materials and the annotation, and the record then
    // brings the parameters. The bodies come last, because they follow from the final values and
    // the copy has no parent yet whose Attach would have built them.
    copy->Assign(*this, AssignForClone);
    WizardRecord record(*copy, *this, known.size);
    copy->VisitRecord(record);
    copy->BuildBodyModel();
    return copy;
}

std::unique_ptr<Wizard> Wizard::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project* project) {
    auto wizard = Create(Kinds(reader.ReadUInt32()), project);
    if (!wizard)
        return nullptr;
    // From here on the order is that of SerializeRecord. The call names Object because the static
    // Deserialize of Wizard hides the inherited one.
    wizard->Object::Deserialize(context, reader);
    wizard->Annotation->Deserialize(context, reader);
    WizardRecord record(context, reader);
    wizard->VisitRecord(record);
    // One check after all the reads is enough: a damaged record may have left odd values in the
    // object, but it is dropped before any body is built from them.
    if (context.HasFailedWith(reader))
        return nullptr;
    wizard->BuildBodyModel();
    return wizard;
}

std::unique_ptr<Wizard> Wizard::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& element,
                                                     Project* project) {
    const auto known = std::ranges::find_if(knownKinds, [&](const KnownKind& candidate) {
        // The test for null keeps a kind without an element name, such as Polygon, from matching
        // an element whose name is empty.
        return !candidate.element.IsNull() && candidate.element == element.GetName();
    });
    if (known == std::end(knownKinds))
        return nullptr;
    auto wizard = known->create(project);
    wizard->Object::DeserializeBlockTree(context, element);
    wizard->Annotation->DeserializeBlockTree(context, element, U"UnitAnnotation");
    // The VisitRecord that serves streams and copies reads from the element here, so a new
    // parameter needs its line only there.
    WizardRecord record(context, element);
    wizard->VisitRecord(record);
    if (context.HasFailed())
        return nullptr;
    wizard->BuildBodyModel();
    return wizard;
}

}  // namespace Model::Wizards
