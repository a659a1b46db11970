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

// Returns the value of a key in a system file with lines such as "model name : AMD …" or "PRETTY_NAME="Debian …"".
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

// An empty key fits the first line.
static std::string ReadFirstLine(const char* file) { return ReadSystemValue(file, /*key=*/""); }

static std::string OrDefault(const std::string& value, const std::string& defaultValue) {
  return value.empty() ? defaultValue : value;
}

std::string Device::Model() { return OrDefault(ReadFirstLine("/sys/class/dmi/id/product_name"), "Linux"); }
std::string Device::OperatingSystem() { return OrDefault(ReadSystemValue("/etc/os-release", "PRETTY_NAME"), "Linux"); }
std::string Device::ProcessorName() { return OrDefault(ReadSystemValue("/proc/cpuinfo", "model name"), "unknown"); }
int Device::MemorySize() {
  struct sysinfo info {};
  return sysinfo(&info) ? 0 : int(uint64_t(info.totalram) * info.mem_unit >> 20);  // from bytes to MB
}

Static<Event<>> Device::LowMemory;

static Static<double> nextMemoryCheck{0};  // value of Clock::realTime at which the next check is due
static const EveryFrame watchMemory([] {
  constexpr double interval = 10;       // s
  constexpr float minFreeShare = .04f;  // share of the whole memory; if less is free, Device::LowMemory is called
  if (!Clock::isRealTime || Clock::realTime < nextMemoryCheck) return;
  nextMemoryCheck = Clock::realTime + interval;
  const int availableKilobytes = std::atoi(ReadSystemValue("/proc/meminfo", "MemAvailable").c_str());  // "123 kB"; 0 if unknown
  const int available = availableKilobytes / 1024;                                                     // MB
  if (available > 0 && float(available) < float(Device::MemorySize()) * minFreeShare) Device::LowMemory();
});

std::string Device::UniqueId() {
  // Without a machine id, the id of the machine's start is used, which changes each time.
  const std::string machine = OrDefault(ReadFirstLine("/etc/machine-id"), ReadFirstLine("/proc/sys/kernel/random/boot_id"));
  return ToHex(Md5("vexa-road" + machine));
}

template <class Visit> static void ForEachNetworkAddress(Visit visit) {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all)) return;
  for (ifaddrs* entry = all; entry; entry = entry->ifa_next)
    if (entry->ifa_addr) visit(*entry, entry->ifa_addr->sa_family);
  freeifaddrs(all);
}

Reachability Device::GetReachability() {
  auto best = Reachability::None;
  ForEachNetworkAddress([&](const ifaddrs& entry, int family) {
    const bool isIp = family == AF_INET || family == AF_INET6;
    if (!isIp || !(entry.ifa_flags & IFF_RUNNING) || (entry.ifa_flags & IFF_LOOPBACK)) return;
    const std::string_view name = entry.ifa_name;
    const bool isMobile = name.starts_with("wwan") || name.starts_with("ppp");
    best = std::max(best, isMobile ? Reachability::Carrier : Reachability::Local);
  });
  return best;
}

std::vector<std::string> Device::Addresses() {
  std::vector<std::string> addresses;
  ForEachNetworkAddress([&](const ifaddrs& entry, int family) {
    char text[INET_ADDRSTRLEN];
    if (family == AF_INET)
      addresses.emplace_back(inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in*>(entry.ifa_addr)->sin_addr, text, sizeof text));
  });
  return addresses;
}

void Device::OpenLink(const std::string& address, std::function<void()> onFailure) {
  if (!address.starts_with("https://") && !address.starts_with("http://"))
    return LogWarning("not opened, since it isn't a web address: " + address);
  // xdg-open is started without a shell, which could interpret the address. Its exit status tells whether it found a browser; a
  // thread waits for it.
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
