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
  owner.DecayUsage();
  owner.StartWaitingCalls();
}

size_t CallSlots::WaitingCount() {
  const std::lock_guard lock(mutex);
  return waitingCalls.size();
}

void CallSlots::StartWaitingCalls() {
  while (freeSlots > 0) {
    const auto next = ChooseNext();
    if (next == waitingCalls.end()) return;
    WaitingCall& call = **next;
    waitingCalls.erase(next);
    Grant(call);
  }
}

bool CallSlots::IsHeavy(const std::string& caller) { return usageByCaller[caller].seconds > heavyUsage; }

// Returns the call that gets the next slot; end() if none can start.
CallSlots::WaitingCalls::iterator CallSlots::ChooseNext() {
  const auto canStart = [this](const WaitingCall* call) {
    return !busySessions.contains(call->session) && (freeHeavySlots > 0 || !IsHeavy(call->caller));
  };
  const auto usageOf = [this](const WaitingCall* call) {
    const Usage& usage = usageByCaller[call->caller];
    return std::pair(usage.slots, usage.seconds);
  };
  auto next = std::ranges::find_if(waitingCalls, canStart);  // has waited longest
  constexpr unsigned turnsOfLongestWaiting = 4;              // every fourth slot
  const bool isForLongestWaiting = (grantedCount + 1) % turnsOfLongestWaiting == 0;
  if (isForLongestWaiting || next == waitingCalls.end()) return next;
  for (auto call = std::next(next); call != waitingCalls.end(); ++call)
    if (canStart(*call) && usageOf(*call) < usageOf(*next)) next = call;
  return next;
}

void CallSlots::Grant(WaitingCall& call) {
  call.isHeavy = IsHeavy(call.caller);
  if (call.isHeavy) --freeHeavySlots;
  --freeSlots;
  ++usageByCaller[call.caller].slots;
  ++grantedCount;
  if (!call.session.empty()) busySessions.insert(call.session);
  call.hasSlot = true;
  call.slotGranted.notify_one();
}

void CallSlots::DecayUsage() {
  const int64_t minute = std::time(nullptr) / 60;
  if (minute == lastDecayMinute) return;
  lastDecayMinute = minute;
  for (auto& [caller, usage] : usageByCaller) usage.seconds /= 2;
  std::erase_if(usageByCaller, [](const auto& entry) { return !entry.second.slots && entry.second.seconds < negligibleUsage; });
}

}  // namespace server
