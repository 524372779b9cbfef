// Corners, tees and crosses: follows the recipes of TrussRecipes.h.

#include <charconv>

#include "Core/Assert.h"
#include "Model/Base/Scenery/TrussBuilder.h"
#include "Model/Base/Scenery/TrussRecipes.h"

namespace Model::Base {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

// Doubles as the index into shape.LegLengths and into legs below, so the order of the three must
// agree. Down and Up come last, which lets leg >= Down stand for an upright leg.
enum Leg { MinusZ, PlusX, PlusZ, MinusX, Down, Up };

constexpr struct {
    std::string_view name;
    Vector3f direction;
} legs[] = {{"-Z", {0, 0, -1}}, {"+X", {1, 0, 0}},  {"+Z", {0, 0, 1}},
            {"-X", {-1, 0, 0}}, {"-Y", {0, -1, 0}}, {"+Y", {0, 1, 0}}};

// Reads its recipe from front to back and shortens rest as it goes, so one Junction can build one
// time.
class Junction {
public:
    explicit Junction(TrussBuilder& truss)
        : truss(truss), shape(truss.Shape), rest(FindTrussRecipe(shape.Type)) {}

    // The first letter of an entry picks its reader, with chords and braces as the remainder. An
    // empty recipe builds nothing. A recipe must stop right at its last ";", since trailing blanks
    // would be read as one more member.
    void Build() {
        while (!rest.empty()) {
            if (Take("L"))
                AddSnapLine();
            else if (Take("E"))
                AddEndPieces();
            else
                AddMember();
            Expect(";");
        }
    }

private:
    float GetLegLength(Leg leg) const {
        // Older files have no legs for a box corner. Others join it at its faces.
        const float length = shape.LegLengths[leg];
        return length == 0 && shape.Type == TrussType::BoxCorner ? shape.SectionWidth / 2 : length;
    }

    Vector3f GetPoint(int kind, int corner) const {
        // For the point "1.6", 6 % 4 = 2 is the quadrant on the left and in front, and 6 / 4 = 1
        // picks the height -h. Kind 1 then gives (-w, -h, zEnd), where zEnd comes from the leg
        // towards +z.
        const bool isLeft = corner % 4 == 1 || corner % 4 == 2, isFront = corner % 4 >= 2;
        const float w = shape.GetHalfWidth(), h = shape.GetHalfHeight();
        const float inset = truss.GetFrameInset();
        const float xEnd = GetLegLength(isLeft ? MinusX : PlusX), xFrame = xEnd - inset;
        const float zEnd = GetLegLength(isFront ? PlusZ : MinusZ), zFrame = zEnd - inset;
        // The leg down has the profile's height where the others have its width.
        const float upright = w - (shape.SectionWidth - shape.SectionHeight);
        const float top = TrussBuilder::doubleTopOffset * shape.TubeDiameter;
        // clang-format off
        const Vector2f kinds[] = {  // x and -z
            {0, zEnd},    {w, zEnd},                              //  0  end of the leg along z
            {0, w},       {w, w},        {0, 0},       {w, 0},    //  2  the block in the centre
            {xEnd, w},    {xEnd, 0},                              //  6  end of the leg along x
            {0, zFrame},  {w, zFrame},   {xFrame, w},  {xFrame, 0},  //  8  their end frames
            {0, upright}, {w, upright},  {upright, 0},            // 12  as 2, 3 and 5
            {top, zEnd},  {top, zFrame}, {top, w},     {top, top},  // 15  a double top along z
            {w, top},     {xFrame, top}, {xEnd, top},             // 19  and along x
        };
        // clang-format on
        const float heights[] = {
            h, -h, -GetLegLength(Down), inset - GetLegLength(Down), GetLegLength(Up), 0};
        // Both numbers index tables directly, so a recipe must keep kinds within 0 to 21 and
        // corners within 0 to 23.
        const Vector2f& place = kinds[kind];
        return {isLeft ? -place.x : place.x, heights[corner / 4], isFront ? place.y : -place.y};
    }

    void SkipBlanks() {
        while (rest.starts_with(' '))
            rest.remove_prefix(1);
    }
    // A missing word leaves the rest as it is, apart from leading blanks, so callers can try one
    // word after another. The empty word always fits, which ReadNumber needs for its default.
    bool Take(std::string_view word) {
        SkipBlanks();
        const bool isThere = rest.starts_with(word);
        if (isThere)
            rest.remove_prefix(word.size());
        return isThere;
    }
    void Expect(std::string_view word) {
        // Taken outside the assertion, so that the reading does not depend on whether the macro
        // evaluates its condition.
        const bool isThere = Take(word);
        CORE_ASSERT("Lumivex/Source/Model/Base/Scenery/TrussJunction", isThere);
    }
    int ReadNumber(std::string_view before = "") {
        // The separator must go first, because from_chars would take the "-" of "p-q" for a sign.
        // Without digits the number stays 0 and nothing is consumed.
        Expect(before);
        SkipBlanks();
        int number = 0;
        const char* end = std::from_chars(rest.data(), rest.data() + rest.size(), number).ptr;
        rest.remove_prefix(size_t(end - rest.data()));
        return number;
    }
    Vector3f ReadPoint(std::string_view before = "") {
        const int kind = ReadNumber(before);
        return GetPoint(kind, ReadNumber("."));
    }
    Leg ReadLeg() {
        // Stops short of Up, so that a direction which fits no name ends in Expect.
        for (int leg = MinusZ; leg < Up; ++leg) {
            if (Take(legs[leg].name))
                return Leg(leg);
        }
        Expect(legs[Up].name);
        return Up;
    }

    void AddSnapLine() {
        const Vector3f first = ReadPoint(), second = ReadPoint("+");
        truss.Mesh.AddSnapLine((first + second) / 2, legs[ReadLeg()].direction);
    }

    void AddEndPieces() {
        // Braces evaluate their elements from left to right, as the reading needs. The points and
        // the leg are read before the test below, so a leg that is too short still uses up its
        // entry.
        const std::array corners{ReadPoint(), ReadPoint(","), ReadPoint(","), ReadPoint(",")};
        const Leg leg = ReadLeg();
        const float block = leg >= Down ? shape.SectionHeight : shape.SectionWidth;
        // What sticks out of the central block must hold two end insets. A leg of 0.5 with a
        // section 0.34 wide leaves 0.33, enough for insets below 0.165.
        if (GetLegLength(leg) - block / 2 > 2 * truss.GetEndInset())
            truss.AddEndPieces(corners, legs[leg].direction);
    }

    void AddMember() {
        const bool isBrace = Take("B");
        TrussBuilder::Tube tube{
            .from = ReadPoint(isBrace ? "" : "C"), .to = ReadPoint("-"), .noToRimEdge = true};
        if (tube.from != tube.to)
            truss.Mesh.AddSnapEdge(tube.from, tube.to);
        if (isBrace)
            return truss.AddBrace(tube.from, tube.to);
        // Each suffix is tried once, so a recipe must give them in the order cut, rot, rim.
        if (Take("cut")) {
            tube.fromCutAngle = float(ReadNumber());
            tube.toCutAngle = float(ReadNumber("/"));
        }
        if (Take("rot"))
            tube.startAngle = float(ReadNumber());
        if (Take("rim")) {
            // "01" is read as the number 1, whose tens are 0 and ones are 1: the outline stays at
            // the start and goes at the end. "10" does the opposite.
            const int digits = ReadNumber();
            tube.noFromRimEdge = digits / 10 != 0;
            tube.noToRimEdge = digits % 10 != 0;
        }
        truss.AddChord(tube);
    }

    TrussBuilder& truss;
    const TrussShape& shape;
    std::string_view rest;  // of the recipe
};

}  // namespace

void BuildTrussJunction(TrussBuilder& truss) {
    Junction(truss).Build();
}

}  // namespace Model::Base
