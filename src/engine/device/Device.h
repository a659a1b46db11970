#pragma once
#include <functional>
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"

namespace engine {

ENUM(Reachability, None, Carrier, Local);  // no network; through a phone company; any other

// What the machine is and can do.
struct Device {
  static Static<Event<>> LowMemory;      // little is left; told again after ten seconds at the earliest
  static std::string Model();            // "ThinkPad X1", or "Linux" when it doesn't say
  static std::string UniqueId();         // 32 hexadecimal digits, made of the system's own id, which it doesn't show
  static std::string OperatingSystem();  // "Debian GNU/Linux 12 (bookworm)"
  static std::string ProcessorName();
  static int MemorySize();  // MB
  static Reachability GetReachability();
  static std::vector<std::string> Addresses();  // of this machine, "192.168.0.5"; IPv4 only
  // In the player's browser. What isn't http or https is only noted in the log; where no browser opens, `failed` is called later.
  static void OpenLink(const std::string& address, std::function<void()> failed);
};

}  // namespace engine
