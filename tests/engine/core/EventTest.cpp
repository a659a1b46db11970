/*
 * Adds listeners to an event, calls it, and checks who received the number. Members and static
 * functions are removed by naming them again, whereas a lambda stays only as long as its
 * Subscription. Listeners may vanish, remove themselves or throw an exception during a call
 * without harm to the others.
 */
#include "tests/engine/core/EventLog.h"
using namespace engine;

namespace {
struct Listener : Object {
  int sum = 0;
  void Add(int n) { sum += n; }
  void AddAgain(int n) { sum += n; }
  void Fail(int) { throw std::runtime_error("expected"); }
  static void Write(int n) { eventLog += std::to_string(n) + " "; }
};

struct OneTimeListener : Object {
  Event<int>* event = nullptr;
  int sum = 0;
  void Add(int n) {
    sum += n;
    event->Remove<&OneTimeListener::Add>(this);
  }
};

struct EventTest : testing::Test {
  Event<int> event;
  Owned<Listener> listener{new Listener};
};
}  // namespace

TEST_F(EventTest, CallsMembersStaticFunctionsAndLambdas) {
  event.Add<&Listener::Add>(listener.get());
  event.Add<&Listener::Write>();
  const Subscription subscription = event.Add([](int n) { eventLog += "lambda " + std::to_string(n) + " "; });
  event(3);
  EXPECT_EQ(listener->sum, 3);
  EXPECT_EQ(TakeEventLog(), "3 lambda 3 ");
}

TEST_F(EventTest, AListenerIsCalledAsOftenAsItWasAdded) {
  event.Add<&Listener::Add>(listener.get());
  event.Add<&Listener::Add>(listener.get());
  event(1);
  EXPECT_EQ(listener->sum, 2);
  // Takes away only one of the two entries, so the next call adds 1 to the sum of 2.
  event.Remove<&Listener::Add>(listener.get());
  event(1);
  EXPECT_EQ(listener->sum, 3);
}

// The linker may merge functions with the same code. Remove must tell them apart nevertheless.
TEST_F(EventTest, RemovesNoOtherFunctionWithTheSameCode) {
  event.Add<&Listener::Add>(listener.get());
  event.Remove<&Listener::AddAgain>(listener.get());
  event(1);
  EXPECT_EQ(listener->sum, 1);
}

TEST_F(EventTest, ListenersMayRemoveThemselvesWhileTheyAreCalled) {
  const Owned<OneTimeListener> once(new OneTimeListener);
  once->event = &event;
  event.Add<&OneTimeListener::Add>(once.get());
  Subscription subscription;
  // The lambda removes itself and then reads its own capture, so the event has to keep it until it
  // returns. Forty characters exceed the internal buffer of common strings, so the text lies in
  // memory of its own.
  subscription = event.Add([&, captured = std::string(40, 'x')](int n) {
    subscription.reset();
    eventLog += captured[size_t(n)];  // `captured` still exists
  });
  event(1);
  event(1);
  EXPECT_EQ(once->sum, 1);
  EXPECT_EQ(TakeEventLog(), "x");
}

TEST_F(EventTest, AnExceptionDoesntKeepOthersFromBeingCalled) {
  world::CapturedLog log;
  // Added first, so that its exception comes before the other listener's turn.
  event.Add<&Listener::Fail>(listener.get());
  event.Add<&Listener::Add>(listener.get());
  event(1);
  EXPECT_EQ(listener->sum, 1);
  EXPECT_THAT(log.lines, testing::ElementsAre("error: expected"));
}

TEST_F(EventTest, DestroyedListenersAreSkipped) {
  event.Add<&Listener::Add>(listener.get());
  event.Add<&Listener::Write>();
  // Destroyed without `Remove`: the event has to notice this by itself.
  listener.reset();
  event(1);
  EXPECT_EQ(TakeEventLog(), "1 ");
}
