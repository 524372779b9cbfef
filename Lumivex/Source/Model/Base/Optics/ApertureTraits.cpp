/*
 * Maps an aperture type to its fixed optical traits: shape, blade blur, beam cutoffs and the
 * radial profile of its images. Everything lies in function-local statics, built on the first call
 * and shared by all callers, so the returned references and the profile pointers in the rows stay
 * valid until the program ends. Types outside the table get a row with little more than a shape.
 */
#include "Model/Base/Optics/ApertureTraits.h"

#include <iterator>

#include "Model/Base/Optics/RadialProfile.h"

namespace Model::Base {

const ApertureTraits& ApertureTraits::Get(ApertureType type) {
    // Known points of each kind of lens, by the index in its table. Those between two indexes are
    // the edge of the field: a tenth of the peak at the radius 1 / cutoffFactor.
    // clang-format off
    static const RadialProfile profile{
        {0, 1.0f}, {1, 0.9955936f}, {2, 0.9911874f}, {40, 0.7216972f},
        {77, 0.138614f}, {78, 0.124181f}, {79, 0.1097663f}};
    // The fractional index is the last index divided by the cutoffFactor of the rows that use the
    // profile: here 77 / 1.0702702 = 71.944, and for fresnel 70 / 1.264151 = 55.373. Changing one
    // of these numbers means changing the others.
    static const RadialProfile planoConvex{
        {0, 0.995715f}, {1, 0.9970374f}, {2, 0.9983595f}, {39, 0.7343658f}, {71.944f, 0.1f},
        {75, 0.04241467f}, {76, 0.03487208f}, {77, 0.02740869f}};
    static const RadialProfile fresnel{
        {0, 0.9947665f}, {1, 0.9975751f}, {2, 1.0f}, {35, 0.3112383f}, {55.373f, 0.1f},
        {68, 0.0340942f}, {69, 0.03169905f}, {70, 0.02969608f}};
    static const RadialProfile par{
        {0, 0.9978945f}, {1, 0.9952164f}, {2, 0.9925384f}, {31, 0.4274906f}, {57.571f, 0.1f},
        {60, 0.06616374f}, {61, 0.06331667f}, {62, 0.06047484f}};
    static const RadialProfile led{
        {0, 0.9996148f}, {1, 0.9995952f}, {2, 0.9996934f}, {40, 0.3378479f}, {60.869f, 0.1f},
        {77, 0.02706362f}, {78, 0.02554225f}, {79, 0.02419993f}};
    static const RadialProfile beam{
        {0, 1.0f}, {1, 0.9390337f}, {2, 0.8780675f}, {40, 0.1007275f},
        {77, 0.01002003f}, {78, 0.009480508f}, {79, 0.008941004f}};

    using enum ApertureShape;
    constexpr EdgeMode open = EdgeMode::None, hard = EdgeMode::Hard, soft = EdgeMode::Soft;
    // Rows are found by position, so they must follow the values of ApertureType from 0 to 12
    // without a gap; a row put in between would shift all later types. Fields left out at the end
    // of a row keep the defaults of the struct: the second row has no profile, a tail radius of 1
    // and no oval images.
    static const ApertureTraits byType[] = {
        // shape      blur  measured               assumed                                          round
        {Circular,     1, {hard, 0.1f,   0.1f},    {0.1f,   0.1f,    1.01f,      1},                {&profile,     0.98f}},
        {Rectangular,  0, {open, 0.03f,  0.015f},  {0.1f,   0.1f,    1,          1}},
        {Circular,     6, {soft, 0.03f,  0.0125f}, {0.03f,  0.0125f, 1.0702702f, 1.0404041f},       {&planoConvex, 0.96523756f, 0.96585363f}},
        {Circular,    10, {soft, 0.03f,  0.0125f}, {0.03f,  0.0125f, 1.264151f,  1.4776119f, true}, {&fresnel,     0.75f,       0.67676765f}},
        {Circular,    11, {soft, 0.06f,  0.02f},   {0.06f,  0.02f,   1.0769231f, 2.2857144f},       {&par,         0.85714287f, 0.4375f,    true}},
        {Rectangular,  7, {open, 0.01f,  0.01f},   {0.01f,  0.01f,   1.1773279f, 1}},
        {Rectangular,  7, {open, 0.01f,  0.01f},   {0.01f,  0.01f,   1.2455089f, 1}},
        {Circular,    10, {soft, 0.025f, 0.01f},   {0.025f, 0.01f,   1.2978723f, 1.1967213f},       {&led,         0.8688524f,  0.8356164f, true}},
        {Rectangular, 10, {soft, 0.025f, 0.01f},   {0.025f, 0.01f,   1.2978723f, 1.1967213f},       {&led,         0.8688524f,  0.8356164f, true}},
        {Annular,      0, {soft, 0.025f, 0.01f},   {0.025f, 0.01f,   1.2978723f, 1.1967213f},       {&led,         0.8688524f,  0.8356164f}},
        {Annular,      0, {soft, 0.03f,  0.0125f}, {0.03f,  0.0125f, 1.264151f,  1.4776119f, true}, {&fresnel,     0.75f,       0.67676765f}},
        {Circular,     0, {soft, 0.01f,  0.005f},  {0.01f,  0.005f,  1.9473685f, 1.108108f},        {&beam,        0.8378378f,  0.90243906f}},
        {Rectangular,  0, {soft, 0.025f, 0.01f},   {0.025f, 0.01f,   1.2978723f, 1.1967213f},       {&led,         0.8688524f,  0.8356164f}},
    };
    // clang-format on
    static const ApertureTraits tube{Tube}, unknown{None};

    // Unsigned, so that a negative code from a file becomes a huge index and fails the bound check
    // below: -1 turns into 4294967295. PixelTube, at 21, lies beyond the 13 rows as well and is
    // told apart afterwards, while 13 to 20 end up as unknown.
    const auto index = static_cast<uint32_t>(type);
    if (index < std::size(byType))
        return byType[index];
    return type == ApertureType::PixelTube ? tube : unknown;
}

}  // namespace Model::Base
