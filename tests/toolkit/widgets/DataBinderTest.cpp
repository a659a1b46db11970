/*
 * Checks the life cycle of data in a view: binding, replacing, unbinding, failing and being
 * destroyed. The test view writes each hook and event to a log, together with the car's number and
 * whether data is bound at that moment, and the tests compare this log with the expected order.
 * The fixture connects the view's own methods to its two events, so hooks and listeners end up in
 * the same log. Captured error messages show which problems were reported instead of being thrown
 * at the caller.
 */
#include <memory>
#include <string>
#include <vector>
#include "tests/World.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

using namespace engine;
using namespace world;
using testing::ElementsAre;

namespace {

struct Car {
  int number;
};

struct View : DataBinderBehaviour<Shared<Car>> {
  // The hooks and events in order, with the number of their car, and whether the view has data then: "OnBinding 1, bound".
  using Log = std::vector<std::string>;
  const std::shared_ptr<Log> log = std::make_shared<Log>();  // shared, so that tests can read it after the view's destruction
  bool throwsInHook = false;
  bool unbindsInHook = false;

  // Takes the car as a parameter because the view no longer has it when it unbinds: Data() is
  // already empty in OnUnbinding and DataUnbound. The car must not be null, as its number is read.
  void Record(const std::string& event, const Shared<Car>& car) {
    // The flag and the data have to agree at each hook and event, not just after the call to Bind.
    EXPECT_EQ(HasBoundData(), bool(Data()));
    log->push_back(event + " " + std::to_string(car->number) + (HasBoundData() ? ", bound" : ", unbound"));
  }
  void OnBinding(Shared<Car> car) override {
    Record("OnBinding", car);
    if (unbindsInHook) Unbind();
    if (throwsInHook) throw std::runtime_error("no such picture");
  }
  void OnUnbinding(Shared<Car> car) override { Record("OnUnbinding", car); }
  void OnDestroyed() override { log->push_back("OnDestroyed"); }
  void AtDataBound(Shared<Car> car) { Record("DataBound", car); }
  void AtDataUnbound(Shared<Car> car) { Record("DataUnbound", car); }
};

// What a view records if it binds the first car, and is then destroyed.
const View::Log wholeLife{
    "OnBinding 1, bound", "DataBound 1, bound", "OnUnbinding 1, unbound", "DataUnbound 1, unbound", "OnDestroyed"};

struct DataBinders : testing::Test {
  Ref<View> view = Make<View>();
  Shared<Car> one = MakeShared<Car>(Car{1});
  Shared<Car> two = MakeShared<Car>(Car{2});
  CapturedLog logged;
  DataBinders() {
    view->DataBound.Add(To<&View::AtDataBound>(view.Get()));
    view->DataUnbound.Add(To<&View::AtDataUnbound>(view.Get()));
  }
};

}  // namespace

TEST_F(DataBinders, HooksAndEventsComeInOrder) {
  view->Bind(one);
  // Binding another car first completes the unbinding of the current one. Null then unbinds
  // without a new binding, so no further "OnBinding" follows.
  view->Bind(two);
  view->Bind(nullptr);
  EXPECT_THAT(*view->log,
      ElementsAre("OnBinding 1, bound", "DataBound 1, bound", "OnUnbinding 1, unbound", "DataUnbound 1, unbound",
          "OnBinding 2, bound", "DataBound 2, bound", "OnUnbinding 2, unbound", "DataUnbound 2, unbound"));
}

TEST_F(DataBinders, RepeatedCallsHaveNoEffect) {
  // Nothing is bound yet, so there is nothing to announce. Below, the second call passes the car
  // that is already bound.
  view->Unbind();
  EXPECT_THAT(*view->log, ElementsAre());
  view->Bind(one);
  view->Bind(one);
  EXPECT_THAT(*view->log, ElementsAre("OnBinding 1, bound", "DataBound 1, bound"));
}

// ---- errors

TEST_F(DataBinders, AFailedHookLeavesNothingBound) {
  view->throwsInHook = true;
  view->Bind(one);
  EXPECT_FALSE(view->HasBoundData());
  EXPECT_FALSE(view->Data());
  // The exception ends the binding before DataBound. As the car was never fully bound, no
  // unbinding is announced either.
  EXPECT_THAT(*view->log, ElementsAre("OnBinding 1, bound"));
  EXPECT_TRUE(logged.Has("no such picture"));

  view->throwsInHook = false;
  // The same car has to be accepted now. If the view still remembered it from the failed attempt,
  // this call would count as a repetition and do nothing.
  view->Bind(one);
  EXPECT_TRUE(view->HasBoundData());
}

TEST_F(DataBinders, HooksMustNotUnbind) {
  view->unbindsInHook = true;
  view->Bind(one);
  EXPECT_FALSE(view->HasBoundData());  // the attempt is an error, which leaves nothing bound
  EXPECT_TRUE(logged.Has("Invalid operation due to state of the object."));
}

TEST_F(DataBinders, AFailedListenerLeavesNothingBound) {
  // This listener joins AtDataBound, so the binding fails after the hook has already succeeded.
  view->DataBound.Add({view.Get(), [](Shared<Car>) { throw std::runtime_error("a listener"); }});
  view->Bind(one);
  EXPECT_FALSE(view->HasBoundData());
}

// ---- destruction

TEST_F(DataBinders, DestructionUnbindsTheData) {
  // Copies the shared pointer, since the view can't be asked for its log once it is destroyed.
  const auto log = view->log;
  view->Bind(one);
  view->object->Destroy();
  EXPECT_EQ(*log, wholeLife);
}

TEST_F(DataBinders, AListenerMayDestroyTheViewThatBinds) {
  const auto log = view->log;
  const View* const destroyed = view.Get();  // its memory lasts until the end of the frame
  // Destroys the view while Bind is still running. The unbinding must happen inside that call and
  // be announced once, and Bind must then finish without an error.
  view->DataBound.Add({view.Get(), [&](Shared<Car>) { view->object->Destroy(); }});
  view->Bind(one);
  EXPECT_EQ(*log, wholeLife);
  EXPECT_FALSE(destroyed->HasBoundData());
  EXPECT_TRUE(logged.lines.empty());
}

TEST_F(DataBinders, AListenerMayDestroyTheViewThatUnbinds) {
  const auto log = view->log;
  view->DataUnbound.Add({view.Get(), [&](Shared<Car>) { view->object->Destroy(); }});
  view->Bind(one);
  // Unbinds the first car, whose listener destroys the view. Bind has to notice this and stop
  // before it reaches "OnBinding 2".
  view->Bind(two);
  EXPECT_EQ(*log, wholeLife) << "a destroyed view binds the next car";
  EXPECT_TRUE(logged.lines.empty());
}
