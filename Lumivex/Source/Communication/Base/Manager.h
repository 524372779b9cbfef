#pragma once

#include <memory>

namespace Application {
class Configuration;
}

namespace Communication::Base {

class CommunicationManager;

namespace Manager {

// With all providers of the program, started. The configuration outlives the manager.
std::unique_ptr<CommunicationManager> Create(const Application::Configuration& configuration);

}  // namespace Manager

}  // namespace Communication::Base
