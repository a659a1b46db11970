/*
 * Shares a fixed number of hands among concurrent calls. A Hand's constructor queues its call and
 * blocks until StartNext picks it; the destructor charges the processing time to the caller and
 * hands over to waiting calls. One mutex guards all the shared state.
 */
#include "server/Hands.h"
#include <ctime>
#include <thread>

namespace server {

static constexpr double heavyUse = 1, negligibleUse = .001;  // s of processing time

static double ThreadTime() {
  timespec time = {};
  ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// At least 1 for heavy callers, since hardware_concurrency() may return 0.
Hands::Hands(int count) : free(count), freeForHeavy(std::max(1, int(std::thread::hardware_concurrency()) / 2)) {}

Hands::Hand::Hand(Hands& of, const std::string& caller, const std::string& session) : of(of), caller(caller), session(session) {
  std::unique_lock lock(of.mutex);
  WaitingCall asking{caller, session};
  of.waiting.push_back(&asking);
  of.StartWaiting();
  asking.served.wait(lock, [&] { return asking.isServed; });
  // Kept until the destructor, which must return what was taken even if the caller's use has
  // changed since.
  isHeavy = asking.isHeavy;
  // Processor time of this thread, so the Hand must be destroyed on the thread that created it.
  began = ThreadTime();
}

Hands::Hand::~Hand() {
  const std::lock_guard lock(of.mutex);
  Use& use = of.callers[caller];
  --use.hands;
  use.seconds += ThreadTime() - began;
  of.served.erase(session);
  ++of.free;
  of.freeForHeavy += isHeavy;
  of.DecayUse();
  of.StartWaiting();
}

size_t Hands::Waiting() {
  const std::lock_guard lock(mutex);
  return waiting.size();
}

void Hands::StartWaiting() {
  while (free > 0 && StartNext()) {}
}

bool Hands::StartNext() {
  // Every fourth hand goes to the call that has waited longest, so that busy callers aren't passed
  // over forever.
  const bool isForLongest = given % 4 == 3;
  auto next = waiting.end();
  Use least;
  for (auto one = waiting.begin(); one != waiting.end(); ++one) {
    const Use use = callers[(*one)->caller];
    if (served.contains((*one)->session) || (use.seconds > heavyUse && freeForHeavy <= 0)) continue;
    // Fewest hands first, then least time: (0, 5.0) beats (1, 0.1). On a tie, the earlier call
    // stays.
    if (next != waiting.end() && std::pair(use.hands, use.seconds) >= std::pair(least.hands, least.seconds)) continue;
    next = one;
    least = use;
    if (isForLongest) break;
  }
  if (next == waiting.end()) return false;
  WaitingCall& asking = **next;
  waiting.erase(next);
  asking.isServed = true;
  asking.isHeavy = least.seconds > heavyUse;
  asking.served.notify_one();
  --free;
  ++given;
  freeForHeavy -= asking.isHeavy;
  ++callers[asking.caller].hands;
  if (!asking.session.empty()) served.insert(asking.session);
  return true;
}

void Hands::DecayUse() {
  const int64_t now = std::time(nullptr) / 60;
  // Halves once per change of minute, however many have passed: 1.6 s becomes 0.8 s, no longer
  // heavy.
  if (std::exchange(minute, now) == now) return;
  for (auto& [caller, use] : callers) use.seconds /= 2;
  std::erase_if(callers, [](const auto& entry) { return !entry.second.hands && entry.second.seconds < negligibleUse; });
}

}  // namespace server
