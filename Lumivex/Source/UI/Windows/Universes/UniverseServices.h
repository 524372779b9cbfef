#pragma once

namespace Model::Base {
class DmxInput;
class Project;
}  // namespace Model::Base

namespace UI::Support {
class ConsoleLink;
class ModelViewRegistry;
class ProjectCoordinator;
class UserActionTable;
}  // namespace UI::Support

namespace UI::Windows {

// What the main window lends to the windows of universes. It closes them before any of it goes.
struct UniverseServices {
    Model::Base::Project& project;
    Model::Base::DmxInput& input;
    Support::ProjectCoordinator& coordinator;
    Support::ConsoleLink& consoleLink;
    Support::ModelViewRegistry& registry;
    Support::UserActionTable& actions;
};

}  // namespace UI::Windows
