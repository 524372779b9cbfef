#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "Core/Imaging/ImageData.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

namespace Interoperability::WaveFront {

class ImportConveyor;
class Statement;

enum class ImportSource { File, Resource };  // where material libraries are looked for

// Reads one Wavefront OBJ model with its MTL material libraries, and hands the geometry to a
// conveyor. What is wrong in a line is reported, and the import goes on.
//
// For the models of the resource pack only: a model may name any file as its library or texture.
class Importer {
public:
    using String = Core::Types::String;

    struct Material {
        String Name;
        Core::Types::Color AmbientColor{255, 255, 255};
        Core::Types::Color DiffuseColor{255, 255, 255};
        Core::Types::Color SpecularColor{255, 255, 255};
        Core::Types::Ref<Core::Imaging::ImageData> DiffuseTexture;
        Core::Types::Composite::Vector2f TextureScale{1, 1};
    };

    explicit Importer(ImportConveyor& conveyor) : conveyor(conveyor) {}
    virtual ~Importer() = default;

    // False when the pack has no such entry, or the import was canceled.
    bool ImportResource(const String& name);
    // The text is in ISO 8859-1. False when the import was canceled.
    bool ParseModel(ImportSource source, std::string_view text, const String& directory);

    std::deque<Material> Materials;  // of all libraries, in their order
    uint32_t FaceCounter = 0;        // triangles and quads that the conveyor got
    uint32_t LineCounter = 0;

protected:
    virtual bool IsCanceled() { return false; }
    virtual void Idle() {}  // about once a second
    virtual void ReportInformation(const String&) {}
    virtual void ReportWarning(const String&) {}
    virtual void ReportError(const String&) {}

private:
    // A corner of a face or a line: indexes from 1 on.
    struct Reference {
        static constexpr int32_t notGiven = -1;
        int32_t vertex = notGiven, textureCoordinate = notGiven, normal = notGiven;
    };

    std::optional<std::string_view> FindResource(const String& name);
    // Without leading white space. False when the import was canceled.
    bool ForEachLine(std::string_view text, const std::function<void(std::string_view)>& read);
    void ReportErrorInLine(const String& format);
    bool WarnOfExporter(std::string_view line);

    void ReadModelStatement(Statement& statement, ImportSource source, const String& directory);
    void UseMaterial(const String& name);
    void ReadReferences(const Statement& statement);
    void AddLines();
    void AddFaces();
    void AddFace(std::initializer_list<Reference> face, bool withNormals);

    // In MaterialLibrary.cpp.
    void LoadMaterialLibrary(ImportSource source, const String& path);
    void ParseMaterialLibrary(std::string_view text, const String& directory);
    void ReadColor(const Statement& statement, Material* material);
    void ReadDiffuseMap(Statement& statement, Material& material, const String& directory);

    ImportConveyor& conveyor;
    std::vector<Core::Types::Composite::Vector3f> positions, normals;
    std::vector<Core::Types::Composite::Vector2f> textureCoordinates;
    std::vector<Reference> references;  // of the line that is being read
    const Material* currentMaterial = nullptr;
    uint32_t lineNumber = 0;
};

}  // namespace Interoperability::WaveFront
