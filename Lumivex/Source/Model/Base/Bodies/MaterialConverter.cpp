/*
 * Makes materials from older descriptions and remembers them, so that equal requests share one
 * material. Both Convert methods first ask Find and, failing that, build a material and pass it to
 * Add, which names it, colours it, lists it in the project and keeps it. Callers get clones with
 * the kept material's identifier. RemoveSources then takes the replaced materials out of the
 * project.
 */
#include "Model/Base/Bodies/MaterialConverter.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using Application::Translator;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;

// Defaulted here, where Material is a complete type, as deleting the kept materials requires.
MaterialConverter::MaterialConverter() = default;
MaterialConverter::MaterialConverter(MaterialConverter&&) = default;
MaterialConverter& MaterialConverter::operator=(MaterialConverter&&) = default;
MaterialConverter::~MaterialConverter() = default;

std::unique_ptr<Material> MaterialConverter::ConvertLegacyMaterial(Project* project,
                                                                   const Material::Texture& image,
                                                                   Color color, float roughness,
                                                                   float metallic) {
    // Here the source is the identifier of an image, nil without one. The flag keeps such requests
    // apart from those whose source is a material.
    const Request request{.isOfBlock = true,
                          .source = image ? image->GetData()->identifier : Uuid(),
                          .color = color,
                          .roughness = roughness,
                          .metallic = metallic};
    if (auto known = Find(project, request))
        return known;
    auto material = std::make_unique<Material>(project);
    material->BaseColorTexture.Edit() = image;
    material->Roughness.Edit() = roughness;
    material->Metallic.Edit() = metallic;
    return Add(request, std::move(material), nullptr);
}

std::unique_ptr<Material> MaterialConverter::ConvertMaterial(Project* project,
                                                             const Material* source, Color color,
                                                             float transparency) {
    // Roughness and the like are not part of this request, because they come with the source.
    const Request request{.source = source ? source->Identifier : Uuid(),
                          .color = color,
                          .transparency = transparency};
    if (auto known = Find(project, request))
        return known;
    // The clone gets an identity of its own, so that later changes do not touch the source.
    auto material = source ? source->Clone(project, true) : std::make_unique<Material>(project);
    material->Transparency.Edit() = transparency;
    return Add(request, std::move(material), source);
}

std::unique_ptr<Material> MaterialConverter::Find(Project* project, const Request& request) const {
    // Compares whole requests, floats exactly; the slightest difference in colour or roughness
    // makes another material.
    const auto found = std::ranges::find(conversions, request, &Conversion::request);
    return found == conversions.end() ? nullptr : found->material->Clone(project, false);
}

std::unique_ptr<Material> MaterialConverter::Add(const Request& request,
                                                 std::unique_ptr<Material> material,
                                                 const Material* namesake) {
    const String name = namesake ? namesake->Name.Get()
                                 : Translator::Translate(U"MaterialsToolPane", U"NewMaterialName");
    material->Name.Edit() = String::Formatter(U"{0} ({1})")
                                .AddArgument(name)
                                .AddArgument(Translator::Translate(U"Common", U"Converted"))
                                .ToString();
    // Replaces the colour that a clone has brought from its source.
    material->BaseColor.Edit() = MaterialColor::FromRgb(request.color);
    Project* const project = material->GetProject();
    // The project owns a clone, as the original stays in conversions. Without a project there is
    // no list to join.
    if (project)
        project->Materials.AddWithoutUndo(material->Clone(project, false));
    conversions.push_back({request, std::move(material)});
    // The pointer has been moved from, so the material is reached through the list.
    return conversions.back().material->Clone(project, false);
}

void MaterialConverter::RemoveSources(Project& project) const {
    for (const auto& [request, material] : conversions) {
        // Several requests may name one source, in different colours. Once it is deleted, the
        // lookup finds nothing for the rest, just as for a request without a source.
        const Material* replaced = project.Materials.FindByIdentifier(request.source);
        if (replaced && !request.isOfBlock)
            project.Materials.DeleteAt(project.Materials.IndexOf(replaced));
    }
}

}  // namespace Model::Base
