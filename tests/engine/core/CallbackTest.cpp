#include "engine/core/World.h"
#include "tests/engine/core/EventLog.h"
using namespace engine;

namespace {
struct Customer : Component {
  std::string answer;
  Callback<int> kept;  // a callback that the component stores
  void OnAnswer(int n) {
    answer = (IsDestroyed() ? "late " : "") + object->Path() + " got " + std::to_string(n);
    eventLog += answer + " ";
  }
};

struct CallbackTest : testing::Test {
  Ref<SceneObject> shop = SceneObject::Create("shop");
  Ref<Customer> customer = SceneObject::Create("customer", shop)->Add<Customer>();
};

size_t RetainedObjects() { return engine::world.retained.size(); }  // the engine's state, not the namespace of test helpers
}  // namespace

TEST_F(CallbackTest, IsEqualForTheSameMemberFunction) {
  const Callback<int> answer = To<&Customer::OnAnswer>(customer.Get());
  const Callback<int> same = To<&Customer::OnAnswer>(customer.Get());
  const Callback<int> lambda(customer.Get(), [](int) {});
  const Callback<int> none;
  EXPECT_EQ(answer, same);
  EXPECT_NE(answer, none);
  EXPECT_NE(lambda, lambda);
}

TEST_F(CallbackTest, MayBeCalledWhileEmpty) {
  const Callback<int> none;
  EXPECT_FALSE(none);
  none(0);
}

TEST_F(CallbackTest, RunsAfterItsOwnerIsDestroyed) {
  const Callback<int> answer = To<&Customer::OnAnswer>(customer.Get());
  const Callback<int> lambda(
      customer.Get(), [owner = customer.Get()](int n) { eventLog += owner->answer + " then " + std::to_string(n); });
  answer(1);
  EXPECT_EQ(TakeEventLog(), "shop/customer got 1 ");
  customer->kept = answer;  // a reference cycle: the component stores a callback that keeps its own memory
  shop->Destroy();
  world::Frames(3);
  EXPECT_FALSE(customer);
  answer(2);
  EXPECT_EQ(TakeEventLog(), "late customer got 2 ");
  lambda(3);  // reads what the first callback has stored, so the owner's memory still exists
  EXPECT_EQ(TakeEventLog(), "late customer got 2 then 3");
}

TEST_F(CallbackTest, DoesntKeepTheScreenOfItsOwnerAlive) {
  world::Frames(2);
  const size_t retainedBefore = RetainedObjects();
  auto screen = SceneObject::Create("screen");
  auto button = SceneObject::Create("button", screen)->Add<Customer>();
  auto neighbor = screen->Add<Customer>();
  // Both components store a callback to a third component of the same screen. These references within the screen must not keep it
  // in memory after its destruction.
  button->kept = neighbor->kept = To<&Customer::OnAnswer>(screen->Add<Customer>().Get());
  screen->Destroy();
  world::Frames(3);
  EXPECT_EQ(RetainedObjects(), retainedBefore);
}
