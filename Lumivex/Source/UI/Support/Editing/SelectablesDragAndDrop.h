#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "Core/Types/Uuid.h"
#include "Core/Windows/DragAndDrop.h"

namespace Model::Base {
class Object;
class Project;
}  // namespace Model::Base

namespace UI::Support {

// Objects on their way from one window to another. It knows those of a project by identifier, since
// a console may delete them during the drag.
//
//   auto drag = SelectablesDragAndDrop::Create(project, Origins::UniverseView, false);
//   DragAndDrop::Begin(window, drag);
class SelectablesDragAndDrop final : public Core::Windows::DragAndDrop {
public:
    static constexpr int32_t kind = 0x53656C73;  // "Sels"

    // Copies of what comes from a simulator view keep their layers; others go to the current one.
    enum class Origins : int32_t { SimulatorView = 1, UniverseView = 2 };

    // The selected objects at the top level of the project, which must outlive the drag.
    static std::shared_ptr<SelectablesDragAndDrop> Create(Model::Base::Project& project,
                                                          Origins origin, bool acceptedByView);
    // Objects of the library, which belong to no project.
    explicit SelectablesDragAndDrop(std::vector<std::unique_ptr<Model::Base::Object>> items);
    ~SelectablesDragAndDrop() override;

    // Those that still exist, in the order of their project. Hold that while you use them.
    std::vector<Model::Base::Object*> GetSelectables() const;
    bool IsLibraryItem() const { return !Project; }

    Model::Base::Project* const Project = nullptr;
    const Origins Origin = Origins::SimulatorView;
    const bool AcceptedByView = true;  // by a simulator view

private:
    SelectablesDragAndDrop(Model::Base::Project& project, Origins origin, bool acceptedByView);

    std::vector<Core::Types::Uuid> identifiers;  // sorted
    const std::vector<std::unique_ptr<Model::Base::Object>> libraryItems;
};

}  // namespace UI::Support
