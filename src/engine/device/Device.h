#pragma once
#include <functional>
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"

namespace engine {

// The machine's connection, from the worst to the best: none, a mobile network, any other network
ENUM(Reachability, None, Carrier, Local);

// Properties of the machine and services of its system.
struct Device {
  static Static<Event<>> LowMemory;  // little memory is left; raised every ten seconds at most
  static std::string Model();        // "ThinkPad X1", or "Linux" if unknown
  // 32 hexadecimal digits, a hash of the system's id, which it doesn't reveal. On systems without an id, such as some containers,
  // it changes each time that the machine starts.
  static std::string UniqueId();
  static std::string OperatingSystem();  // "Debian GNU/Linux 12 (bookworm)"
  static std::string ProcessorName();
  static int MemorySize();  // MB
  static Reachability GetReachability();
  static std::vector<std::string> Addresses();  // IPv4 addresses of this machine, "192.168.0.5", including 127.0.0.1
  // Opens a link in the player's browser. Links other than http and https are only logged. If no browser opens, `onFailure` is
  // called later.
  static void OpenLink(const std::string& address, std::function<void()> onFailure);
};

}  // namespace engine
