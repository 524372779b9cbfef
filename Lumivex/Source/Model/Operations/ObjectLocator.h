#pragma once

#include <optional>
#include <vector>

#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {
class Object;
class Project;
class Truss;
}  // namespace Model::Base

namespace Model::Operations {

// Finds the truss that an object hangs on. It notes where the trusses are when it is first asked,
// so it serves one command only, under one hold on the project.
class ObjectLocator {
public:
    explicit ObjectLocator(Base::Project& project) : project(project) {}

    // Whether it is equipment that has a location: a lamp, a panel, a cable, a rigging point...
    static bool IsLocated(const Base::Object& object);

    // One whose chords pass within the size of the object, or null. The trusses of its own group
    // come first; outside of a group it is the group's pivot that looks for one.
    const Base::Truss* GetClosestTruss(const Base::Object& object);

private:
    struct Candidate {
        const Base::Truss* truss;
        Core::Types::Composite::Vector3f centre;  // of a sphere around it, in the scene
        float radius;
    };

    template <typename Counts>
    const Base::Truss* FindClosestTruss(const Base::Object& object, Counts counts);
    const std::vector<Candidate>& GetCandidates();

    Base::Project& project;
    std::optional<std::vector<Candidate>> candidates;
};

}  // namespace Model::Operations
