/*
 * Adds universes to a project and picks their numbers. FreeNumbers gathers the numbers in use once
 * and then hands out free ones in rising order. The query and the adding both go through it, so
 * the number that is asked for is the one that the next adding takes first, as long as the project
 * stays the same.
 */
#include "Model/Operations/AddUniversesOperation.h"

#include <set>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"

namespace Model::Operations::AddUniversesOperation {

using Base::DmxUniverse;

namespace {

class FreeNumbers {
public:
    // With universes 1, 2 and 5 the count is 3, so the numbers handed out are 4, 6 and 7. The gap
    // at 3 stays.
    explicit FreeNumbers(const Base::Project& project)
        : last(int32_t(project.DmxUniverses.GetCount())) {
        for (const DmxUniverse* universe : project.DmxUniverses)
            taken.insert(universe->PatchBase);
    }

    int32_t Take() {
        do
            ++last;
        while (taken.contains(last));
        return last;
    }

private:
    int32_t last;
    std::set<int32_t> taken;
};

}  // namespace

int32_t GetNextNumber(Base::Project& project) {
    const Base::DocumentReadTransactionLock lock(&project);
    return FreeNumbers(project).Take();
}

std::vector<DmxUniverse*> Execute(Base::Project& project, int32_t count,
                                  std::optional<int32_t> firstName) {
    const Base::DocumentWriteTransactionLock lock(&project);
    // Does not see the universes added below, but as `last` only rises no number comes twice.
    FreeNumbers numbers(project);
    std::vector<DmxUniverse*> added;
    for (int32_t index = 0; index < count; ++index) {
        const int32_t number = numbers.Take();
        // Widened before the addition, so that a first name near the top of int32_t does not
        // overflow.
        const long long name = firstName ? int64_t{*firstName} + index : number;
        auto universe = std::make_unique<DmxUniverse>(&project);
        universe->Name.Edit() =
            Core::Types::String::Formatter(U"{0}").AddPrintfArgument("%lld", name).ToString();
        universe->PatchBase.Edit() = number;
        added.push_back(project.DmxUniverses.Add(std::move(universe)));
        Base::FilterSet::IncludeInFlaggedSets(project.LayerSets, *added.back());
    }
    return added;
}

}  // namespace Model::Operations::AddUniversesOperation
