#include "server/CallSlots.h"
#include <algorithm>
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
  const auto canStart = [this](const WaitingCall* call) {
    const bool isHeavy = usageByCaller[call->caller].seconds > heavyUsage;
    return !busySessions.contains(call->session) && (!isHeavy || freeHeavySlots > 0);
  };
  const auto usageOf = [this](const WaitingCall* call) {
    const Usage& usage = usageByCaller[call->caller];
    return std::pair(usage.slots, usage.seconds);
  };
  auto next = std::ranges::find_if(waitingCalls, canStart);
  if (next == waitingCalls.end()) return false;
  const bool isForLongestWaiting = grantedCount % 4 == 3;  // every fourth slot
  if (!isForLongestWaiting)
    for (auto call = std::next(next); call != waitingCalls.end(); ++call)
      if (canStart(*call) && usageOf(*call) < usageOf(*next)) next = call;

  WaitingCall& call = **next;
  waitingCalls.erase(next);
  Usage& usage = usageByCaller[call.caller];
  call.isHeavy = usage.seconds > heavyUsage;
  if (call.isHeavy) --freeHeavySlots;
  --freeSlots;
  ++usage.slots;
  ++grantedCount;
  if (!call.session.empty()) busySessions.insert(call.session);
  call.hasSlot = true;
  call.slotGranted.notify_one();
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
