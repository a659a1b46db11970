#include "engine/device/Device.h"
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <spawn.h>
#include <sys/sysinfo.h>
#include <sys/wait.h>
#include <thread>
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/WorkerPool.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/Files.h"

namespace engine {

// Reads the value of a key in a system file, such as "model name : AMD …" or "PRETTY_NAME="Debian …"".
static std::string ReadSystemValue(const char* file, std::string_view key) {
  if (!Files::Exists(file)) return "";
  for (const std::string& line : Files::ReadAllLines(file)) {
    if (!line.starts_with(key)) continue;
    const size_t begin = line.find_first_not_of("\t :=\"", key.size());
    const size_t end = line.find_last_not_of(" \"");
    return begin == line.npos ? "" : line.substr(begin, end + 1 - begin);
  }
  return "";
}

static std::string OrDefault(std::string value, const char* defaultValue) { return value.empty() ? defaultValue : value; }

std::string Device::Model() { return OrDefault(ReadSystemValue("/sys/class/dmi/id/product_name", ""), "Linux"); }
std::string Device::OperatingSystem() { return OrDefault(ReadSystemValue("/etc/os-release", "PRETTY_NAME"), "Linux"); }
std::string Device::ProcessorName() { return OrDefault(ReadSystemValue("/proc/cpuinfo", "model name"), "unknown"); }
int Device::MemorySize() {
  struct sysinfo info {};
  return sysinfo(&info) ? 0 : int(uint64_t(info.totalram) * info.mem_unit >> 20);
}

Static<Event<>> Device::LowMemory;

static const EveryFrame watchMemory([] {
  constexpr double interval = 10;       // s
  constexpr float minFreeShare = .04f;  // of the whole memory
  static double nextCheck = 0;
  if (!Clock::isRealTime || Clock::realTime < nextCheck) return;
  nextCheck = Clock::realTime + interval;
  const int available = std::atoi(ReadSystemValue("/proc/meminfo", "MemAvailable").c_str()) >> 10;  // MB; 0 if unknown
  if (available > 0 && float(available) < float(Device::MemorySize()) * minFreeShare) Device::LowMemory();
});

std::string Device::UniqueId() {
  const std::string machine =
      OrDefault(ReadSystemValue("/etc/machine-id", ""), ReadSystemValue("/proc/sys/kernel/random/boot_id", "").c_str());
  return ToHex(Md5("vexa-road" + machine));
}

Reachability Device::GetReachability() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all)) return Reachability::None;
  auto best = Reachability::None;
  for (ifaddrs* entry = all; entry; entry = entry->ifa_next) {
    const bool isIp = entry->ifa_addr && (entry->ifa_addr->sa_family == AF_INET || entry->ifa_addr->sa_family == AF_INET6);
    if (!isIp || !(entry->ifa_flags & IFF_RUNNING) || (entry->ifa_flags & IFF_LOOPBACK)) continue;
    const std::string_view name = entry->ifa_name;
    const bool isMobile = name.starts_with("wwan") || name.starts_with("ppp");
    best = std::max(best, isMobile ? Reachability::Carrier : Reachability::Local);
  }
  freeifaddrs(all);
  return best;
}

std::vector<std::string> Device::Addresses() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all)) return {};
  std::vector<std::string> addresses;
  char text[INET_ADDRSTRLEN];
  for (ifaddrs* entry = all; entry; entry = entry->ifa_next)
    if (entry->ifa_addr && entry->ifa_addr->sa_family == AF_INET)
      addresses.emplace_back(inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in*>(entry->ifa_addr)->sin_addr, text, sizeof text));
  freeifaddrs(all);
  return addresses;
}

void Device::OpenLink(const std::string& address, std::function<void()> onFailure) {
  if (!address.starts_with("https://") && !address.starts_with("http://"))
    return LogWarning("not opened, since it isn't a web address: " + address);
  // No shell, which could interpret the address. The child starts the browser's process and exits, so waiting for it is short.
  std::string opener = "xdg-open", link = address;
  char* arguments[] = {opener.data(), link.data(), nullptr};
  pid_t child = 0;
  if (posix_spawnp(&child, opener.c_str(), nullptr, nullptr, arguments, environ)) return MainThread::Later(onFailure);
  std::thread([child, onFailure] {
    int exitStatus = 0;
    if (waitpid(child, &exitStatus, 0) == child && exitStatus) MainThread::Later(onFailure);
  }).detach();
}

}  // namespace engine
