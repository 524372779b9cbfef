// The part of the importer that reads MTL files.

#include <algorithm>
#include <string>

#include "Core/IO/File.h"
#include "Core/IO/Path.h"
#include "Core/Types/StringFormatter.h"
#include "Interoperability/WaveFront/Importer.h"
#include "Interoperability/WaveFront/Statement.h"

namespace Interoperability::WaveFront {

using Core::Types::Color;
using Core::Types::String;
namespace Path = Core::IO::Path;

namespace {

// One row for each keyword: the member of a material that takes the color, and the two messages
// for a line that cannot be used.
struct ColorStatement {
    std::string_view keyword;
    Color Importer::Material::*color;
    String unsupported, broken;
};
const ColorStatement colorStatements[] = {
    {"Ka", &Importer::Material::AmbientColor,
     U"Unsupported ambient reflection 'Ka' statement on line {0}.",
     U"Broken ambient reflection 'Ka' statement on line {0}."},
    {"Kd", &Importer::Material::DiffuseColor,
     U"Unsupported diffuse reflection 'Kd' statement on line {0}.",
     U"Broken diffuse reflection 'Kd' statement on line {0}."},
    {"Ks", &Importer::Material::SpecularColor,
     U"Unsupported specular reflection 'Ks' statement on line {0}.",
     U"Broken specular reflection 'Ks' statement on line {0}."},
};

// Gives nothing when no file is found or it does not open. An empty file gives an empty text,
// which is no failure.
std::optional<std::string> ReadFile(const String& path) {
    const String found = Path::FindFile(path);
    Core::IO::File file(found);
    if (found.IsNull() || !file.OpenForReading())
        return std::nullopt;
    std::string text(uint32_t(file.GetSize()), 0);
    // Read may give fewer bytes than the size promised; without the cut the text would end in zero
    // bytes.
    text.resize(file.Read(text.data(), uint32_t(text.size())));
    return text;
}

}  // namespace

void Importer::LoadMaterialLibrary(ImportSource source, const String& path) {
    ReportInformation(
        String::FormatWithString(U"Loading material library '{0}'..", path).ToString());
    if (source == ImportSource::Resource) {
        if (const auto text = FindResource(path))
            ParseMaterialLibrary(*text, Path::GetDirectory(path));
    } else if (const auto text = ReadFile(path)) {
        // The names of textures in a library count from the library's own directory, not from that
        // of the model.
        ParseMaterialLibrary(*text, Path::GetDirectory(path));
    } else {
        ReportError(String::FormatWithString(U"Failed to read file '{0}'.", path).ToString());
    }
}

// Colors and textures go to the material of the last "newmtl". The pointer to it stays good while
// more are added, because adding at the end of a deque moves no element.
void Importer::ParseMaterialLibrary(std::string_view text, const String& directory) {
    Material* material = nullptr;
    Statement statement;
    ForEachLine(text, [&](std::string_view line) {
        statement.Parse(line);
        if (statement.Keyword == "newmtl") {
            statement.JoinQuotedArguments();
            // Cleared before the check, so that after a broken "newmtl" the colors that follow do
            // not overwrite the material before it.
            material = nullptr;
            if (statement.Arguments.size() != 1)
                return ReportErrorInLine(U"Broken material 'newmtl' statement on line {0}.");
            material = &Materials.emplace_back(Material{statement.GetText(0)});
        } else if (statement.Keyword == "map_Kd" && material) {
            ReadDiffuseMap(statement, *material, directory);
        } else {
            ReadColor(statement, material);
        }
    });
}

// Passes over statements of other kinds.
void Importer::ReadColor(const Statement& statement, Material* material) {
    const auto* kind =
        std::ranges::find(colorStatements, statement.Keyword, &ColorStatement::keyword);
    if (kind == std::end(colorStatements))
        return;
    if (statement.Arguments.size() != 3)
        return ReportErrorInLine(kind->broken);
    if (statement.Arguments[0] == "spectral")
        return ReportErrorInLine(kind->unsupported);
    const auto getByte = [&](size_t argument) {
        // The clamp keeps the product within a byte, and the fraction is dropped: 0.5 gives 127,
        // and 1.5 gives 255 just as 1 does.
        return uint8_t(std::clamp(statement.GetNumber(argument), 0.0f, 1.0f) * 255);
    };
    // Checked last, so that a broken color is reported even where no material takes it.
    if (material)
        material->*kind->color = {getByte(0), getByte(1), getByte(2)};
}

// Options, then the name of the picture. Of the options only the scale "-s u v" counts.
void Importer::ReadDiffuseMap(Statement& statement, Material& material, const String& directory) {
    statement.JoinQuotedArguments();
    const auto& arguments = statement.Arguments;
    // The bound leaves room for two numbers and the name: in "-s 2 3 oak.png" only option 0 is
    // tried, and the scale becomes 2, 3. A later "-s" overrides an earlier one.
    for (size_t option = 0; option + 3 < arguments.size(); ++option) {
        if (arguments[option] == "-s" && !arguments[option + 2].starts_with('-'))
            material.TextureScale = {statement.GetNumber(option + 1),
                                     statement.GetNumber(option + 2)};
    }
    // The first texture that loads stays; after a failed one a later "map_Kd" gets its turn. The
    // scale above is taken either way.
    if (material.DiffuseTexture)
        return;
    const String name = arguments.empty() ? U"map_Kd" : statement.GetText(arguments.size() - 1);
    const String path = Path::Join(directory, name);
    if (const String found = Path::FindFile(path); !found.IsNull())
        material.DiffuseTexture = Core::Imaging::ImageData::LoadFromFile(found);
    if (material.DiffuseTexture)
        ReportInformation(String::FormatWithString(U"Loaded texture file '{0}'.", path).ToString());
    else
        ReportError(
            String::FormatWithString(U"Failed to load texture file '{0}'.", path).ToString());
}

}  // namespace Interoperability::WaveFront
