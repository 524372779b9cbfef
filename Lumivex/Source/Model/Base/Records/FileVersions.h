#pragma once

#include <cstdint>

// Project files bear the version of the program that wrote them. Versions that end in a build
// number of a year (2019000003) follow those that begin with the number of a release (240000003),
// so that a plain comparison orders them all. A version at which only one record changed has its
// name at the top of the file that reads and writes that record.
namespace Model::Base {

// Before, objects had a transparency of their own.
constexpr uint32_t firstVersionWithTransparentMaterials = 200000000;
// Before, a tree of named elements.
constexpr uint32_t firstVersionWithStream = 220000000;
constexpr uint32_t firstVersionWithWizardWeights = 230000003;
constexpr uint32_t firstVersionWithCircuitInAllFixtures = 2019000002;
constexpr uint32_t firstVersionWithFocusPlanes = 2020000009;
constexpr uint32_t firstVersionWithTangents = 2021000010;
constexpr uint32_t firstVersionWithCentreLabels = 2021000016;
// Before, files held nothing of a group but its members.
constexpr uint32_t firstVersionWithGroupRecords = 2022000002;
// Before, projects had no list of them, and they had neither an identifier nor a scale.
constexpr uint32_t firstVersionWithPlotSymbols = 2022000003;
constexpr uint32_t firstVersionWithLengthUnits = 2022000010;
// Before, camera positions had no names either.
constexpr uint32_t firstVersionWithCameraPositionCatalogs = 2022000017;
constexpr uint32_t firstVersionWithInheritedText = 2022000020;
// Before, the scenes held the states of their objects.
constexpr uint32_t firstVersionWithStatesInObjects = 2024000004;
constexpr uint32_t firstVersionWithRigs = 2024000012;

// Before all objects had that text, some classes kept it in their own records.
constexpr bool IsInheritedTextInClassRecords(uint32_t version) {
    constexpr uint32_t firstVersion = 2019000016;
    return version >= firstVersion && version < firstVersionWithInheritedText;
}

// These versions could give a copy of a fixture the identifier of the original.
constexpr bool MayRepeatFixtureIdentifiers(uint32_t version) {
    return version < 2023000016 || version == 2024000000 || version == 2024000001;
}

}  // namespace Model::Base
