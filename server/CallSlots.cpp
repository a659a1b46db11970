#include "server/CallSlots.h"
#include <ctime>
#include <thread>

namespace server {

// Seconds of CPU time above which a caller's usage counts as heavy, and below which it is forgotten.
static constexpr double heavyUsage = 1, negligibleUsage = .001;

static double ThreadCpuTime() {
  timespec time = {};
  ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// Callers with heavy usage can keep half of the processor's cores busy.
CallSlots::CallSlots(int count) : freeSlots(count), freeHeavySlots(std::max(1, int(std::thread::hardware_concurrency()) / 2)) {}

CallSlots::Slot::Slot(CallSlots& owner, const std::string& caller, const std::string& session)
    : owner(owner), caller(caller), session(session) {
  std::unique_lock lock(owner.mutex);
  WaitingCall call{caller, session};
  owner.waitingCalls.push_back(&call);
  owner.StartWaitingCalls();
  call.slotGranted.wait(lock, [&] { return call.hasSlot; });
  isHeavy = call.isHeavy;
  startTime = ThreadCpuTime();
}

CallSlots::Slot::~Slot() {
  const std::lock_guard lock(owner.mutex);
  Usage& usage = owner.usageByCaller[caller];
  --usage.slots;
  usage.seconds += ThreadCpuTime() - startTime;
  owner.busySessions.erase(session);
  ++owner.freeSlots;
  if (isHeavy) ++owner.freeHeavySlots;
  owner.DecayUsage();
  owner.StartWaitingCalls();
}

size_t CallSlots::WaitingCount() {
  const std::lock_guard lock(mutex);
  return waitingCalls.size();
}

void CallSlots::StartWaitingCalls() {
  while (freeSlots > 0 && StartNext()) {}
}

bool CallSlots::StartNext() {
  const bool isForLongestWaiting = grantedCount % 4 == 3;
  auto best = waitingCalls.end();
  Usage bestUsage;
  for (auto it = waitingCalls.begin(); it != waitingCalls.end(); ++it) {
    const Usage usage = usageByCaller[(*it)->caller];
    if (busySessions.contains((*it)->session) || (usage.seconds > heavyUsage && freeHeavySlots <= 0)) continue;
    if (best != waitingCalls.end() && std::pair(usage.slots, usage.seconds) >= std::pair(bestUsage.slots, bestUsage.seconds))
      continue;
    best = it;
    bestUsage = usage;
    if (isForLongestWaiting) break;
  }
  if (best == waitingCalls.end()) return false;
  WaitingCall& call = **best;
  waitingCalls.erase(best);
  call.hasSlot = true;
  call.isHeavy = bestUsage.seconds > heavyUsage;
  call.slotGranted.notify_one();
  --freeSlots;
  ++grantedCount;
  if (call.isHeavy) --freeHeavySlots;
  ++usageByCaller[call.caller].slots;
  if (!call.session.empty()) busySessions.insert(call.session);
  return true;
}

void CallSlots::DecayUsage() {
  const int64_t minute = std::time(nullptr) / 60;
  if (minute == lastDecayMinute) return;
  lastDecayMinute = minute;
  for (auto& [caller, usage] : usageByCaller) usage.seconds /= 2;
  std::erase_if(usageByCaller, [](const auto& entry) { return !entry.second.slots && entry.second.seconds < negligibleUsage; });
}

}  // namespace server
