#pragma once

#include <memory>
#include <vector>

#include "Core/Types/Color.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"

namespace Model::Base {

class ImageStoredImageData;
class Material;
class Project;

// Makes materials of the colours that older files keep in their objects, during one read. Equal
// requests share a material, which joins the list of the project, if there is one. Each result is
// a copy for a slot. It goes before the project.
class MaterialConverter {
public:
    MaterialConverter();
    MaterialConverter(MaterialConverter&&);
    MaterialConverter& operator=(MaterialConverter&&);
    ~MaterialConverter();

    // For a block of a mesh.
    std::unique_ptr<Material> ConvertLegacyMaterial(
        Project* project, const Core::Types::Ref<ImageStoredImageData>& image,
        Core::Types::Color color, float roughness, float metallic);
    // The source, or without one the default material, with this colour and transparency.
    std::unique_ptr<Material> ConvertMaterial(Project* project, const Material* source,
                                              Core::Types::Color color, float transparency);

    // Takes the sources of converted materials out of the project's list, without undo.
    void RemoveSources(Project& project) const;

private:
    struct Request {
        bool isOfBlock = false;
        Core::Types::Uuid source;  // the image of a block, else the material; nil for none
        Core::Types::Color color;
        float roughness = 0, metallic = 0, transparency = 0;

        bool operator==(const Request&) const = default;
    };
    struct Conversion {
        Request request;
        std::unique_ptr<Material> material;
    };

    std::unique_ptr<Material> Find(Project* project, const Request& request) const;
    std::unique_ptr<Material> Add(const Request& request, std::unique_ptr<Material> material,
                                  const Material* namesake);

    std::vector<Conversion> conversions;
};

}  // namespace Model::Base
