/*
 * Gives the selected objects consecutive units, circuits or channels. Each of the three entry
 * points takes the write lock, fetches its objects in the order of selection and hands them to
 * Number with a function that writes one value. Number returns where the sequence stands
 * afterwards, and this is stored in the project as the next start along with the other settings.
 */
#include "Model/Operations/SequentialNumbering.h"

#include <vector>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Operations/SelectionQueries.h"
#include "Model/Operations/Walk.h"
#include "Model/Wizards/Panel.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::String;

namespace {

// Objects that were selected at once count as one. Returns the number that comes next.
template <typename T, typename Write>
uint32_t Number(const std::vector<T*>& objects, const SequentialNumbering& numbering, Write write) {
    // With Start 1, Overlap 2 and Gap 1, four objects selected one by one get 1, 1, 3 and 3, and 5
    // is returned. An empty list returns Start unchanged.
    uint32_t number = numbering.Start;
    uint32_t sharers = 0;
    for (size_t i = 0; i < objects.size(); ++i) {
        write(*objects[i], number);
        // Compares neighbours alone, so the list must be sorted by stamp. Three objects with the
        // same stamp get the same number and use up one place of the Overlap, as the count goes up
        // at the last of them.
        const bool goesOn =
            i + 1 < objects.size() && objects[i + 1]->SelectionStamp == objects[i]->SelectionStamp;
        // An Overlap of 0 works like 1, since the count is already 1 at the first test.
        if (!goesOn && ++sharers >= numbering.Overlap) {
            number += numbering.Gap + 1;
            sharers = 0;
        }
    }
    return number;
}

String Format(const SequentialNumbering& numbering, uint32_t number) {
    // The number is argument 0 and the added ones follow as 1 and 2, so the pattern puts the
    // prefix first: A, 7 and b give A7b.
    return String::FormatWithUnsigned(U"{1}{0}{2}", number)
        .AddArgument(numbering.Prefix)
        .AddArgument(numbering.Postfix)
        .ToString();
}

// Gives the property that holds the circuit, which for a report item is its ExtraText, or null
// where the object has none. The caller uses it both to sift the list and to write.
DocumentProperty<String>* FindCircuit(Object& object) {
    if (auto* fixture = As<Fixture>(object))
        return &fixture->Circuit;
    if (auto* item = As<ReportItem>(object))
        return &item->ExtraText;
    auto* panel = As<Wizards::Panel>(object);
    return panel ? &panel->Circuit : nullptr;
}

}  // namespace

void NumberUnitsSequentially(Project& project, const SequentialNumbering& numbering) {
    const DocumentWriteTransactionLock lock(&project);
    const uint32_t next = Number(
        GetSelectionObjectsOperation::Execute(project), numbering,
        [&](Object& object, uint32_t number) { object.Unit.Set(Format(numbering, number), true); });
    project.SequentialUnitPrefix.Set(numbering.Prefix, true);
    project.SequentialUnitPostfix.Set(numbering.Postfix, true);
    project.SequentialUnitStart.Set(next, true);
    project.SequentialUnitOverlap.Set(numbering.Overlap, true);
    project.SequentialUnitGap.Set(numbering.Gap, true);
}

void NumberCircuitsSequentially(Project& project, const SequentialNumbering& numbering) {
    const DocumentWriteTransactionLock lock(&project);
    std::vector<Object*> objects = CollectInSelectionOrder(project);
    // Must come before the numbering. An object without a circuit would otherwise use up a number,
    // and the write below would go through a null pointer.
    std::erase_if(objects, [](Object* object) { return !FindCircuit(*object); });
    const uint32_t next = Number(objects, numbering, [&](Object& object, uint32_t number) {
        FindCircuit(object)->Set(Format(numbering, number), true);
    });
    project.SequentialCircuitPrefix.Set(numbering.Prefix, true);
    project.SequentialCircuitPostfix.Set(numbering.Postfix, true);
    project.SequentialCircuitStart.Set(next, true);
    project.SequentialCircuitOverlap.Set(numbering.Overlap, true);
    project.SequentialCircuitGap.Set(numbering.Gap, true);
}

void NumberChannelsSequentially(Project& project, const SequentialNumbering& numbering) {
    const DocumentWriteTransactionLock lock(&project);
    const uint32_t next = Number(GetSelectionFixturesOperation::Execute(project), numbering,
                                 [](Fixture& fixture, uint32_t number) {
                                     // The count runs on in 32 bits and is cut to 16 when written,
                                     // so 65536 is stored as 0 and 65537 as 1.
                                     fixture.Channel.Set(static_cast<uint16_t>(number), true);
                                 });
    // The stored start is cut in the same way as the channels, so a later run goes on from the
    // wrapped value.
    project.SequentialChannelStart.Set(static_cast<uint16_t>(next), true);
    project.SequentialChannelOverlap.Set(numbering.Overlap, true);
    project.SequentialChannelGap.Set(numbering.Gap, true);
}

}  // namespace Model::Operations
