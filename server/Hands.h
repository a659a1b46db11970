#pragma once
#include <condition_variable>
#include <list>
#include <map>
#include <mutex>
#include <set>
#include <string>

namespace server {

// Limits how many calls are carried out at once: each needs a hand, and waits here until it gets one. The next hand goes to the
// caller with the fewest hands and the least recent processing time. All callers with heavy use share a few hands, so that they
// wait for each other, and not everybody else for them. Each fourth hand goes to the call that has waited longest, which could wait
// endlessly otherwise while new callers arrive. Calls of the same session are carried out one after the other.
class Hands {
 public:
  explicit Hands(int count);

  class Hand {  // the constructor waits for a hand, the destructor returns it
   public:
    Hand(Hands& of, const std::string& caller, const std::string& session);  // session: "" if there is none
    ~Hand();
    Hand(const Hand&) = delete;

   private:
    Hands& of;
    const std::string caller, session;
    bool isHeavy = false;
    double began = 0;  // processing time of this thread at the start, in s
  };
  size_t Waiting();

 private:
  struct WaitingCall {
    const std::string &caller, &session;
    bool isServed = false, isHeavy = false;
    std::condition_variable served;
  };
  struct Use {
    int hands = 0;       // in use now
    double seconds = 0;  // of processing time; halved every minute
  };
  void StartWaiting();
  bool StartNext();  // false if no waiting call can start
  void DecayUse();

  std::mutex mutex;
  int free, freeForHeavy;           // freeForHeavy: those that callers with heavy use may still take
  unsigned given = 0;               // hands given so far
  std::list<WaitingCall*> waiting;  // the longest-waiting call first
  std::set<std::string> served;     // sessions with a call in progress
  std::map<std::string, Use> callers;
  int64_t minute = 0;
};

}  // namespace server
