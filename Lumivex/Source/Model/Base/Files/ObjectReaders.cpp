/*
 * Reads an object of whichever class a project file holds next. A table pairs each kind with its
 * reading functions: binary records are looked up by their kind number, tagged elements are tried
 * against the rows in turn. Both ways share the depth counter of the context, which goes up around
 * each read and stops nested ones at maxDepth.
 */
#include <algorithm>
#include <iterator>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/Snapper.h"
#include "Model/Base/Drafting/Symbol.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Base {

using Core::IO::BlockTree;
using Core::IO::StreamReader;

namespace {

// Far more than anybody nests groups. Damaged files must not use up the stack.
constexpr uint32_t maxDepth = 256;

struct ObjectReader {
    using Result = std::unique_ptr<Object>;
    using Context = ProjectDeserializationContext;

    ObjectKind kind;
    // Plain function pointers, which lambdas without captures convert to, let the whole table be a
    // compile-time constant.
    Result (*read)(Context&, StreamReader&, Project*);
    Result (*readElement)(Context&, const BlockTree&, Project*);  // null when none is its own
};

// The class has `Deserialize`, which gives null when it fails. If there are such objects in tagged
// files, it also has `DeserializeBlockTree`, which leaves the elements of others alone.
template <typename T>
constexpr ObjectReader MakeReader(ObjectKind kind) {
    // The lambdas are needed for the result: they turn the pointer to T into one to Object, which
    // the address of T's own function would not do.
    ObjectReader reader{kind,
                        [](ObjectReader::Context& context, StreamReader& stream,
                           Project* project) -> ObjectReader::Result {
                            return T::Deserialize(context, stream, project);
                        },
                        nullptr};
    // Tests whether T can read tagged elements at all. For a class that cannot, the pointer stays
    // null and the tagged search passes over its row.
    if constexpr (requires(ObjectReader::Context & context, const BlockTree& element,
                           Project* project) {
                      T::DeserializeBlockTree(context, element, project);
                  })
        reader.readElement = [](ObjectReader::Context& context, const BlockTree& element,
                                Project* project) -> ObjectReader::Result {
            return T::DeserializeBlockTree(context, element, project);
        };
    return reader;
}

// Every class that files hold as an object of its own, in a line each.
constexpr ObjectReader readers[] = {
    MakeReader<Camera>(ObjectKind::Camera),
    MakeReader<EnvironmentImage>(ObjectKind::EnvironmentImage),
    MakeReader<Fixture>(ObjectKind::Fixture),
    MakeReader<FocusPlane>(ObjectKind::FocusPlane),
    MakeReader<Group>(ObjectKind::Group),
    MakeReader<Measure>(ObjectKind::Measure),
    MakeReader<RasterImage>(ObjectKind::RasterImage),
    MakeReader<ReflectionPlane>(ObjectKind::ReflectionPlane),
    MakeReader<ReportItem>(ObjectKind::ReportItem),
    MakeReader<Smoke>(ObjectKind::Smoke),
    MakeReader<Snapper>(ObjectKind::Snapper),
    MakeReader<Static>(ObjectKind::Static),
    MakeReader<Symbol>(ObjectKind::Symbol),
    MakeReader<Truss>(ObjectKind::Truss),
    MakeReader<Wizards::Wizard>(ObjectKind::Wizard),
};

}  // namespace

std::unique_ptr<Object> ProjectDeserializationContext::DeserializeObject(StreamReader& reader,
                                                                         Project* project) {
    // Older files put a number before each object. If it is not zero, a group follows at once
    // without a kind; after a zero comes the kind. Newer files start with the kind, and the short
    // circuit keeps the extra number from being read there.
    const bool isOldGroup = Version < firstVersionWithGroupRecords && reader.ReadUInt32() != 0;
    const auto kind = isOldGroup ? ObjectKind::Group : ObjectKind(reader.ReadUInt32());
    const auto found = std::ranges::find(readers, kind, &ObjectReader::kind);
    std::unique_ptr<Object> object;
    // The stream is checked before the kind is trusted, as a failed read leaves no usable number.
    // A failed stream, an unknown kind and too deep a nesting all leave the object null and end in
    // the error below.
    if (!HasFailedWith(reader) && found != std::end(readers) && depth < maxDepth) {
        ++depth;
        object = found->read(*this, reader, project);
        --depth;
    }
    // The rest would be misread.
    if (!object)
        SetError();
    return object;
}

std::unique_ptr<Object> ProjectDeserializationContext::DeserializeObjectBlockTree(
    const BlockTree& element, Project* project) {
    // Another name is no error, just not an object, so the caller may try the element as something
    // else.
    if (element.GetName() != U"Selectable")
        return nullptr;
    if (depth >= maxDepth) {
        SetError();
        return nullptr;
    }
    ++depth;
    // A group is given the whole element, while the rows of the table get its first child.
    std::unique_ptr<Object> object = Group::DeserializeBlockTree(*this, element, project);
    for (const ObjectReader& reader : readers) {
        // Once an object is found or an error is set, the remaining rows do nothing. If no row
        // takes the child, the result is null without an error from here.
        if (!object && !HasFailed() && reader.readElement && !element.GetChildren().empty())
            object = reader.readElement(*this, *element.GetChildren().front(), project);
    }
    // The accessories of a lighting fixture stand next to its own element, so it needs the
    // enclosing one to find them.
    if (auto* lamp = As<LightingFixture>(object.get()))
        lamp->ReadAccessoriesBeside(*this, element);
    // No return may come between the increment and this line, or the context would keep counting a
    // level that has ended.
    --depth;
    return object;
}

}  // namespace Model::Base
