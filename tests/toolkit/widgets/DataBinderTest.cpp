#include "tests/World.h"
#include "toolkit/widgets/DataBinderBehaviour.h"
using namespace engine;
using namespace world;

namespace {

struct Car {
  int number;
};

struct View : DataBinderBehaviour<Shared<Car>> {
  // Each hook and event with its car, and what HasBoundData and Data return then: + bound, - not; d data, n null. "bind1+d "
  std::string log;
  bool fails = false;
  bool unbindsInHook = false;
  std::string Say(const char* what, const Shared<Car>& car) {
    return std::string(what) + std::to_string(car->number) + (HasBoundData() ? "+" : "-") + (Data() ? "d " : "n ");
  }
  void OnBinding(Shared<Car> car) override {
    log += Say("bind", car);
    if (unbindsInHook) Unbind();
    if (fails) throw std::runtime_error("no such picture");
  }
  void OnUnbinding(Shared<Car> car) override { log += Say("unbind", car); }
  void OnDestroyed() override { log += "gone "; }
  void Heard(Shared<Car> car) { log += Say("heard", car); }
  void HeardEnd(Shared<Car> car) { log += Say("end", car); }
};

struct DataBinders : testing::Test {
  Ref<View> view = Make<View>();
  Shared<Car> one = MakeShared<Car>(Car{1});
  Shared<Car> two = MakeShared<Car>(Car{2});
  CapturedLog logged;
  DataBinders() {
    view->DataBound.Add(To<&View::Heard>(view.Get()));
    view->DataUnbound.Add(To<&View::HeardEnd>(view.Get()));
  }
};

}  // namespace

TEST_F(DataBinders, HooksAndEventsComeInOrder) {
  view->Unbind();
  view->Bind(one);
  view->Bind(one);
  view->Bind(two);
  view->Bind(nullptr);
  EXPECT_EQ(view->log, "bind1+d heard1+d unbind1-n end1-n bind2+d heard2+d unbind2-n end2-n ");
}

TEST_F(DataBinders, AFailedHookLeavesNothingBound) {
  view->fails = true;
  view->Bind(one);
  EXPECT_FALSE(view->HasBoundData() || view->Data());
  EXPECT_EQ(view->log, "bind1+d ");
  EXPECT_TRUE(logged.Has("no such picture"));
  view->fails = false;
  view->Bind(one);
  EXPECT_TRUE(view->HasBoundData());
}

TEST_F(DataBinders, HooksMustNotUnbind) {
  view->unbindsInHook = true;
  view->Bind(one);
  EXPECT_FALSE(view->HasBoundData());
  EXPECT_TRUE(logged.Has("due to state of the object"));
}

TEST_F(DataBinders, AFailedListenerLeavesNothingBound) {
  view->DataBound.Add({view.Get(), [](Shared<Car>) { throw std::runtime_error("a listener"); }});
  view->Bind(one);
  EXPECT_FALSE(view->HasBoundData());
}

TEST_F(DataBinders, DestructionUnbindsTheData) {
  view->Bind(one);
  View* memory = view.Get();  // lasts until the end of the frame
  memory->object->Destroy();
  EXPECT_EQ(memory->log, "bind1+d heard1+d unbind1-n end1-n gone ");
}

TEST_F(DataBinders, AListenerMayDestroyTheView) {
  const Ref<View> other = Make<View>();
  View *bound = view.Get(), *unbound = other.Get();
  view->DataBound.Add({bound, [&](Shared<Car>) { view->object->Destroy(); }});
  view->Bind(one);
  EXPECT_EQ(bound->log, "bind1+d heard1+d unbind1-n end1-n gone ");
  EXPECT_FALSE(bound->HasBoundData());
  other->DataUnbound.Add({unbound, [&](Shared<Car>) { other->object->Destroy(); }});
  other->Bind(two);
  other->Bind(one);
  EXPECT_EQ(unbound->log, "bind2+d unbind2-n gone ") << "a destroyed view binds nothing";
  EXPECT_TRUE(logged.lines.empty());
}
