/*
 * Reads a Wavefront model line by line and hands its geometry to a conveyor. ParseModel has
 * ForEachLine cut the text, lets a Statement split each line, and ReadModelStatement acts on the
 * keyword. Positions, texture coordinates and normals gather in lists that later faces and lines
 * refer to by index, so they must come before their use. The current material is state too and
 * goes along with each face and line. A broken statement is reported with its line number, and
 * reading goes on.
 */
#include "Interoperability/WaveFront/Importer.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <utility>

#include "Core/IO/Path.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Interoperability/WaveFront/ImportConveyor.h"
#include "Interoperability/WaveFront/Statement.h"

namespace Interoperability::WaveFront {

using Core::Types::String;

namespace {

// Cuts off the first line with its break and drops leading blanks. "\r\n" is one break, so "  v
// 1\r\nf" gives "v 1" and leaves "f". Text that is not empty gets shorter with each call, which
// ForEachLine needs to come to an end.
std::string_view TakeLine(std::string_view& text) {
    const auto end = std::ranges::find_if(text, [](char c) { return c == '\n' || c == '\r'; });
    std::string_view line(text.begin(), end);
    text.remove_prefix(line.size());
    text.remove_prefix(text.starts_with("\r\n") ? 2 : !text.empty());
    line.remove_prefix(std::min(line.find_first_not_of("\t "), line.size()));
    return line;
}

// The next field of "vertex/texture coordinate/normal". What is no number of 32 bits gives 0, which
// is no index.
void TakeIndex(std::string_view& fields, int32_t& index) {
    std::string_view field = fields.substr(0, fields.find('/'));
    fields.remove_prefix(std::min(field.size() + 1, fields.size()));
    // An empty field leaves the index as it was: of "3//7" the first call takes 3, the second
    // changes nothing, and the third takes 7.
    if (field.empty())
        return;
    index = 0;
    // from_chars accepts a minus sign but no plus.
    field.remove_prefix(field.starts_with('+'));
    std::from_chars(field.data(), field.data() + field.size(), index);
}

// Indexes count from 1, so a list of three has 1, 2 and 3, and callers subtract 1 after this
// check. Zero and negative numbers are refused.
template <typename T>
bool IsIndexOf(int32_t index, const std::vector<T>& list) {
    return index >= 1 && size_t(index) <= list.size();
}

}  // namespace

bool Importer::ImportResource(const String& name) {
    ReportInformation(String::FormatWithString(U"Loading model file '{0}'..", name).ToString());
    const auto text = FindResource(name);
    if (!text)
        return false;
    // Paths of material libraries are taken relative to the directory of the resource.
    const bool isRead =
        ParseModel(ImportSource::Resource, *text, Core::IO::Path::GetDirectory(name));
    Idle();
    return isRead;
}

std::optional<std::string_view> Importer::FindResource(const String& name) {
    // The view refers to the resource's own data, with no copy made.
    if (const Core::Resource::Entry* entry = Core::Resource::Find(name.ToAscii().get()))
        return std::string_view(reinterpret_cast<const char*>(entry->data), entry->size);
    ReportError(String::FormatWithString(U"Failed to locate resource '{0}'.", name).ToString());
    return std::nullopt;
}

bool Importer::ParseModel(ImportSource source, std::string_view text, const String& directory) {
    using Clock = std::chrono::steady_clock;
    Clock::time_point lastIdle = Clock::now();
    bool hasWarned = false;
    Statement statement;
    const bool isRead = ForEachLine(text, [&](std::string_view line) {
        // The clock is read only at every thousandth line, and Idle follows when more than a
        // second has passed since the last time.
        if (lineNumber % 1000 == 0 && Clock::now() - lastIdle > std::chrono::seconds(1)) {
            Idle();
            lastIdle = Clock::now();
        }
        // Once a warning is out, the remaining lines are no longer looked at for this.
        hasWarned = hasWarned || WarnOfExporter(line);
        statement.Parse(line);
        ReadModelStatement(statement, source, directory);
    });
    // The conveyor is told of the end after a cancellation too. Only the return value tells the
    // two apart.
    conveyor.Finish();
    return isRead;
}

bool Importer::ForEachLine(std::string_view text,
                           const std::function<void(std::string_view)>& read) {
    // The count is kept in a local variable, so a nested call that sets lineNumber while `read`
    // runs does not upset it.
    for (uint32_t number = 1; !text.empty(); ++number) {
        if (IsCanceled())
            return false;
        // Must be set before `read`, because ReportErrorInLine takes the number from here.
        lineNumber = number;
        read(TakeLine(text));
    }
    return true;
}

void Importer::ReportErrorInLine(const String& format) {
    ReportError(String::FormatWithUnsigned(format, lineNumber).ToString());
}

// The comments at the top may name the program that wrote the file. False while they go on.
bool Importer::WarnOfExporter(std::string_view line) {
    // The first line that is no comment, even a blank one, settles the matter with the general
    // warning.
    if (!line.starts_with('#')) {
        ReportWarning(
            U"This file was exported to Wavefront (OBJ) format. We recommend exporting to glTF "
            U"instead, for better compatibility.");
        return true;
    }
    // Both sides are put in lower case, so the spelling of the tool in the file does not matter.
    const String comment = String::FromUcs1(line.data(), line.size()).ToLower();
    for (const String& tool : {String(U"Blender"), String(U"SketchUp"), String(U"Cinema 4D")}) {
        if (comment.View().find(tool.ToLower().View()) == std::u32string_view::npos)
            continue;
        ReportWarning(String::FormatWithString(
                          U"{0} exported this file to Wavefront (OBJ) format. We recommend "
                          U"exporting to glTF instead, for better compatibility.",
                          tool)
                          .ToString());
        return true;
    }
    return false;
}

void Importer::ReadModelStatement(Statement& statement, ImportSource source,
                                  const String& directory) {
    const std::string_view keyword = statement.Keyword;
    if (keyword == "mtllib" || keyword == "usemtl")
        statement.JoinQuotedArguments();
    // Counted only now, since joining quoted arguments can change their number.
    const size_t count = statement.Arguments.size();
    if (keyword == "v") {
        if (count != 3)
            return ReportErrorInLine(U"Broken vertex 'v' statement on line {0}.");
        positions.push_back(
            {statement.GetNumber(0), statement.GetNumber(1), statement.GetNumber(2)});
    } else if (keyword == "vt") {
        if (count != 2 && count != 3)
            return ReportErrorInLine(
                U"Broken or unsupported texture coordinate 'vt' statement on line {0}.");
        // A third coordinate is allowed but dropped.
        textureCoordinates.push_back({statement.GetNumber(0), statement.GetNumber(1)});
    } else if (keyword == "vn") {
        if (count != 3)
            return ReportErrorInLine(U"Broken normal 'vn' statement on line {0}.");
        normals.push_back({statement.GetNumber(0), statement.GetNumber(1), statement.GetNumber(2)});
    } else if (keyword == "f") {
        if (count < 3)
            return ReportErrorInLine(U"Broken or unsupported face 'f' statement on line {0}.");
        ReadReferences(statement);
        AddFaces();
    } else if (keyword == "l") {
        if (count < 2)
            return ReportErrorInLine(U"Broken or unsupported line 'l' statement on line {0}.");
        ReadReferences(statement);
        AddLines();
    } else if (keyword == "g") {
        conveyor.BeginGroup(String::FromUcs1(statement.Rest.data(), statement.Rest.size()));
        // A group starts without a material, so a 'usemtl' before the 'g' has no effect on what
        // follows it.
        currentMaterial = nullptr;
    } else if (keyword == "usemtl") {
        if (count != 1)
            return ReportErrorInLine(U"Broken material reference 'usemtl' statement on line {0}.");
        UseMaterial(statement.GetText(0));
    } else if (keyword == "mtllib") {
        if (count != 1)
            return ReportErrorInLine(U"Broken material library 'mtllib' statement on line {0}.");
        LoadMaterialLibrary(source, Core::IO::Path::Join(directory, statement.GetText(0)));
        Idle();
    }
}

void Importer::UseMaterial(const String& name) {
    const auto found = std::ranges::find(Materials, name, &Material::Name);
    // An unknown name clears the material instead of keeping the previous one, so what follows
    // comes without any.
    currentMaterial = found == Materials.end() ? nullptr : &*found;
    if (!currentMaterial)
        ReportError(String::FormatWithString(U"Missing material '{0}'.", name).ToString());
}

void Importer::ReadReferences(const Statement& statement) {
    // Refilled for each face or line statement. AddFaces and AddLines work on what the last call
    // left here.
    references.clear();
    for (std::string_view fields : statement.Arguments) {
        Reference& reference = references.emplace_back();
        TakeIndex(fields, reference.vertex);
        TakeIndex(fields, reference.textureCoordinate);
        TakeIndex(fields, reference.normal);
    }
}

void Importer::AddLines() {
    for (size_t next = 1; next < references.size(); ++next) {
        const int32_t start = references[next - 1].vertex, end = references[next].vertex;
        if (IsIndexOf(start, positions) && IsIndexOf(end, positions)) {
            conveyor.AddLine(currentMaterial, positions[start - 1], positions[end - 1]);
            ++LineCounter;
        } else {
            ReportErrorInLine(
                U"Broken or unsupported vertex indexes in line 'l' statement on line {0}.");
        }
    }
}

void Importer::AddFaces() {
    // One corner without a normal is enough to make the whole face go without.
    const bool withNormals =
        std::ranges::count(references, Reference::notGiven, &Reference::normal) == 0;
    if (references.size() == 4)
        return AddFace({references[0], references[1], references[2], references[3]}, withNormals);
    // Five corners give the triangles 0-1-2, 0-2-3 and 0-3-4, all sharing the first corner.
    for (size_t next = 2; next < references.size(); ++next)
        AddFace({references[0], references[next - 1], references[next]}, withNormals);
}

// Takes three or four corners, for which the array has room. One bad index drops the whole face,
// since nothing reaches the conveyor before all corners are checked.
void Importer::AddFace(std::initializer_list<Reference> face, bool withNormals) {
    ImportConveyor::Corner corners[4] = {};
    ImportConveyor::Corner* corner = corners;
    for (const auto& [vertex, coordinate, normal] : face) {
        if (!IsIndexOf(vertex, positions) ||
            (coordinate != Reference::notGiven && !IsIndexOf(coordinate, textureCoordinates)) ||
            (normal != Reference::notGiven && !IsIndexOf(normal, normals)))
            return ReportErrorInLine(
                U"Broken or unsupported vertex indexes in face 'f' statement on line {0}.");
        corner->Position = positions[vertex - 1];
        // With normals, none is missing, and the check above has confirmed the index.
        if (withNormals)
            corner->Normal = normals[normal - 1];
        if (coordinate != Reference::notGiven)
            corner->TextureCoordinate = textureCoordinates[coordinate - 1];
        if (currentMaterial) {
            // A coordinate of 0.5 with a scale of 4 becomes 2. Corners without a coordinate stay
            // at zero.
            corner->TextureCoordinate.x *= currentMaterial->TextureScale.x;
            corner->TextureCoordinate.y *= currentMaterial->TextureScale.y;
        }
        ++corner;
    }
    // Covers only the corners filled in, and is valid only during the call, as the array is local.
    conveyor.AddFace(currentMaterial, {corners, corner});
    ++FaceCounter;
}

}  // namespace Interoperability::WaveFront
