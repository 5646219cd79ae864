#pragma once

namespace Relay {

// The connection to the class is lost. The engine comes back to the class by itself.
struct AccessDisconnected
{ };

} // namespace Relay
