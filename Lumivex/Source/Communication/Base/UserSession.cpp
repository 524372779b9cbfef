#include "Communication/Base/UserSession.h"

namespace Communication::Base {

bool UserSession::SetHandler(UserSessionHandler* newHandler,
                             const Core::Types::String& clientName) {
    {
        const Core::Concurrency::CriticalSectionLock guard(lock);
        if (handler && newHandler)
            return false;
        handler = newHandler;
        if (handler)
            handler->HandleSessionLinked(*this);
    }
    OnHandlerChanged(newHandler, newHandler ? clientName : Core::Types::String());
    return true;
}

}  // namespace Communication::Base
