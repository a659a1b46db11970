#pragma once
#include <condition_variable>
#include <cstdint>
#include <list>
#include <map>
#include <mutex>
#include <set>
#include <string>

namespace server {

// Limits how many calls are carried out at once: each needs a slot, and waits here until it gets one. The next slot goes to the
// caller with the fewest slots and the least recent CPU time. Callers with heavy usage share a few slots, so that they delay each
// other rather than all callers. Every fourth slot goes to the call that has waited longest, since it could otherwise wait for
// ever while new callers arrive. Calls of the same session are carried out one after the other.
class CallSlots {
 public:
  explicit CallSlots(int count);

  class Slot {  // the constructor waits for a slot, the destructor returns it
   public:
    Slot(CallSlots& owner, const std::string& caller, const std::string& session);  // session: "" if there is none
    ~Slot();
    Slot(const Slot&) = delete;

   private:
    CallSlots& owner;
    const std::string caller;
    const std::string session;
    bool isHeavy = false;
    double startTime = 0;  // CPU time in s that this thread had used when the call got its slot
  };

  // ---- for tests
  size_t WaitingCount();

 private:
  struct WaitingCall {
    const std::string& caller;
    const std::string& session;
    bool hasSlot = false;
    bool isHeavy = false;
    std::condition_variable slotGranted;
  };
  using WaitingCalls = std::list<WaitingCall*>;
  struct Usage {
    int slots = 0;       // number of slots that the caller's calls use now
    double seconds = 0;  // CPU time that the caller's calls have used; halved every minute
  };
  void StartWaitingCalls();
  bool IsHeavy(const std::string& caller);
  WaitingCalls::iterator ChooseNext();
  void GrantSlot(WaitingCall& call);
  void DecayUsage();

  std::mutex mutex;
  int freeSlots;
  int freeHeavySlots;                  // slots that callers with heavy usage may still take
  unsigned grantedCount = 0;           // slots granted so far
  WaitingCalls waitingCalls;           // the longest-waiting call first
  std::set<std::string> busySessions;  // sessions with a call in progress
  std::map<std::string, Usage> usageByCaller;
  int64_t lastDecayMinute = 0;
};

}  // namespace server
