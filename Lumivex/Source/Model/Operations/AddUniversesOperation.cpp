#include "Model/Operations/AddUniversesOperation.h"

#include <set>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"

namespace Model::Operations::AddUniversesOperation {

using Base::DmxUniverse;

std::vector<DmxUniverse*> Execute(Base::Project& project, int32_t count,
                                  std::optional<int32_t> firstName) {
    const Base::DocumentWriteTransactionLock lock(&project);
    std::set<int32_t> taken;
    for (const DmxUniverse* universe : project.DmxUniverses)
        taken.insert(universe->PatchBase);

    std::vector<DmxUniverse*> added;
    auto number = int32_t(project.DmxUniverses.GetCount());
    for (int32_t index = 0; index < count; ++index) {
        do
            ++number;
        while (taken.contains(number));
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
