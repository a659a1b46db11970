#pragma once
#include <condition_variable>
#include <list>
#include <map>
#include <mutex>
#include <set>
#include <string>

namespace server {

// So many calls are carried out at once; the others wait here. Who is next has had the least of the server's time of late, and all who
// have had much share a few hands: whoever asks for a lot waits for it, and not everybody else. Each fourth hand goes to whoever has
// waited longest, or players would wait without end while there are always new callers. The calls of a session come one after the other.
class Hands {
 public:
  explicit Hands(int count);

  class Hand {  // is had from then on, until it goes
   public:
    Hand(Hands& of, const std::string& caller, const std::string& session);  // session "": of none
    ~Hand();
    Hand(const Hand&) = delete;

   private:
    Hands& of;
    const std::string caller, session;
    bool isOfFew = false;
    double began = 0;  // s of this thread's work
  };
  size_t Waiting();

 private:
  struct Asking {
    const std::string &caller, &session;
    bool isServed = false, isOfFew = false;
    std::condition_variable served;
  };
  struct Use {
    int hands = 0;       // now
    double seconds = 0;  // of work; it counts half as much each minute
  };
  void HandOut();
  bool HandToNext();  // false: nobody can have one
  void Forget();

  std::mutex mutex;
  int free, few;                 // of the second, for those who have had much
  unsigned given = 0;            // so far
  std::list<Asking*> waiting;    // the first one since longest
  std::set<std::string> served;  // sessions that have a hand
  std::map<std::string, Use> callers;
  int64_t minute = 0;
};

}  // namespace server
