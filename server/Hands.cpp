#include "server/Hands.h"
#include <ctime>
#include <thread>

namespace server {

static constexpr double much = 1, little = .001;  // s

static double WorkOfThread() {
  timespec time = {};
  ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

Hands::Hands(int count) : free(count), few(std::max(1, int(std::thread::hardware_concurrency()) / 2)) {}

Hands::Hand::Hand(Hands& of, const std::string& caller, const std::string& session) : of(of), caller(caller), session(session) {
  std::unique_lock lock(of.mutex);
  Asking asking{caller, session};
  of.waiting.push_back(&asking);
  of.HandOut();
  asking.served.wait(lock, [&] { return asking.isServed; });
  isOfFew = asking.isOfFew;
  began = WorkOfThread();
}

Hands::Hand::~Hand() {
  const std::lock_guard lock(of.mutex);
  Use& use = of.callers[caller];
  --use.hands;
  use.seconds += WorkOfThread() - began;
  of.served.erase(session);
  ++of.free;
  of.few += isOfFew;
  of.Forget();
  of.HandOut();
}

size_t Hands::Waiting() {
  const std::lock_guard lock(mutex);
  return waiting.size();
}

void Hands::HandOut() {
  while (free > 0 && HandToNext()) {}
}

bool Hands::HandToNext() {
  const bool isForLongest = given % 4 == 3;
  auto next = waiting.end();
  Use least;
  for (auto one = waiting.begin(); one != waiting.end(); ++one) {
    const Use use = callers[(*one)->caller];
    if (served.contains((*one)->session) || (use.seconds > much && few <= 0)) continue;
    if (next != waiting.end() && std::pair(use.hands, use.seconds) >= std::pair(least.hands, least.seconds)) continue;
    next = one;
    least = use;
    if (isForLongest) break;
  }
  if (next == waiting.end()) return false;
  Asking& asking = **next;
  waiting.erase(next);
  asking.isServed = true;
  asking.isOfFew = least.seconds > much;
  asking.served.notify_one();
  --free;
  ++given;
  few -= asking.isOfFew;
  ++callers[asking.caller].hands;
  if (!asking.session.empty()) served.insert(asking.session);
  return true;
}

void Hands::Forget() {
  const int64_t now = std::time(nullptr) / 60;
  if (std::exchange(minute, now) == now) return;
  for (auto& [caller, use] : callers) use.seconds /= 2;
  std::erase_if(callers, [](const auto& entry) { return !entry.second.hands && entry.second.seconds < little; });
}

}  // namespace server
