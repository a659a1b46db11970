#include "server/CallSlots.h"
#include <algorithm>
#include <cmath>
#include <ctime>
#include <thread>
#include <utility>

namespace server {

// A caller's usage in seconds of CPU time
static constexpr double heavyUsage = 1;          // above this, only some of the slots are available to the caller
static constexpr double negligibleUsage = .001;  // below this, the caller is forgotten

static double ThreadCpuTime() {
  timespec time = {};
  ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// The number of slots for callers with heavy usage. The other half of the cores remains for everyone else.
static int HalfOfAllCores() { return std::max(1, int(std::thread::hardware_concurrency()) / 2); }

CallSlots::CallSlots(int count) : freeSlots(count), freeHeavySlots(HalfOfAllCores()) {}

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
  owner.StartWaitingCalls();
}

size_t CallSlots::WaitingCount() {
  const std::lock_guard lock(mutex);
  return waitingCalls.size();
}

void CallSlots::StartWaitingCalls() {
  DecayUsage();
  while (freeSlots > 0) {
    const auto next = ChooseNext();
    if (next == waitingCalls.end()) return;
    WaitingCall& call = **next;
    waitingCalls.erase(next);
    GrantSlot(call);
  }
}

bool CallSlots::IsHeavy(const std::string& caller) { return usageByCaller[caller].seconds > heavyUsage; }

// Returns the call that gets the next slot: usually one of the caller who uses the fewest slots and the least CPU time. Returns
// end() if no call can start.
CallSlots::WaitingCalls::iterator CallSlots::ChooseNext() {
  const auto canStart = [this](const WaitingCall* call) {
    return !busySessions.contains(call->session) && (freeHeavySlots > 0 || !IsHeavy(call->caller));
  };
  const auto usageOf = [this](const WaitingCall* call) {
    const Usage& usage = usageByCaller[call->caller];
    return std::pair(usage.slots, usage.seconds);
  };
  auto next = std::ranges::find_if(waitingCalls, canStart);  // the call that has waited longest
  constexpr unsigned longestWaitingInterval = 4;             // every fourth slot is for this call, so that none waits forever
  const bool isForLongestWaiting = (grantedCount + 1) % longestWaitingInterval == 0;
  if (isForLongestWaiting || next == waitingCalls.end()) return next;
  for (auto call = std::next(next); call != waitingCalls.end(); ++call)
    if (canStart(*call) && usageOf(*call) < usageOf(*next)) next = call;
  return next;
}

void CallSlots::GrantSlot(WaitingCall& call) {
  call.isHeavy = IsHeavy(call.caller);
  if (call.isHeavy) --freeHeavySlots;
  --freeSlots;
  ++usageByCaller[call.caller].slots;
  ++grantedCount;
  if (!call.session.empty()) busySessions.insert(call.session);
  call.hasSlot = true;
  call.slotGranted.notify_one();
}

// Halves the usage of each caller for every minute that has passed.
void CallSlots::DecayUsage() {
  const int64_t minute = std::time(nullptr) / 60;
  const int64_t elapsedMinutes = minute - std::exchange(lastDecayMinute, minute);
  if (elapsedMinutes <= 0) return;
  const double remainingPart = std::exp2(-double(elapsedMinutes));
  for (auto& [caller, usage] : usageByCaller) usage.seconds *= remainingPart;
  std::erase_if(usageByCaller, [](const auto& entry) { return !entry.second.slots && entry.second.seconds < negligibleUsage; });
}

}  // namespace server
