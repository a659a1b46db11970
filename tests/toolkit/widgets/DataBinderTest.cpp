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
  // Each hook and event with the number of its car, and whether the view has data then: "OnBinding 1, bound".
  using Log = std::vector<std::string>;
  const std::shared_ptr<Log> log = std::make_shared<Log>();  // shared, so that tests can read it after the destruction
  bool fails = false;
  bool unbindsInHook = false;

  void Record(const std::string& event, const Shared<Car>& car) {
    EXPECT_EQ(HasBoundData(), bool(Data()));
    log->push_back(event + " " + std::to_string(car->number) + (HasBoundData() ? ", bound" : ", unbound"));
  }
  void OnBinding(Shared<Car> car) override {
    Record("OnBinding", car);
    if (unbindsInHook) Unbind();
    if (fails) throw std::runtime_error("no such picture");
  }
  void OnUnbinding(Shared<Car> car) override { Record("OnUnbinding", car); }
  void OnDestroyed() override { log->push_back("OnDestroyed"); }
  void AtDataBound(Shared<Car> car) { Record("DataBound", car); }
  void AtDataUnbound(Shared<Car> car) { Record("DataUnbound", car); }
};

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
  view->Unbind();  // no effect without data
  view->Bind(one);
  view->Bind(one);  // no effect, since it is bound already
  view->Bind(two);
  view->Bind(nullptr);
  EXPECT_THAT(*view->log,
      ElementsAre("OnBinding 1, bound", "DataBound 1, bound", "OnUnbinding 1, unbound", "DataUnbound 1, unbound",
          "OnBinding 2, bound", "DataBound 2, bound", "OnUnbinding 2, unbound", "DataUnbound 2, unbound"));
}

TEST_F(DataBinders, AFailedHookLeavesNothingBound) {
  view->fails = true;
  view->Bind(one);
  EXPECT_FALSE(view->HasBoundData());
  EXPECT_FALSE(view->Data());
  EXPECT_THAT(*view->log, ElementsAre("OnBinding 1, bound"));
  EXPECT_TRUE(logged.Has("no such picture"));
  view->fails = false;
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
  view->DataBound.Add({view.Get(), [](Shared<Car>) { throw std::runtime_error("a listener"); }});
  view->Bind(one);
  EXPECT_FALSE(view->HasBoundData());
}

TEST_F(DataBinders, DestructionUnbindsTheData) {
  const auto log = view->log;
  view->Bind(one);
  view->object->Destroy();
  EXPECT_THAT(*log,
      ElementsAre("OnBinding 1, bound", "DataBound 1, bound", "OnUnbinding 1, unbound", "DataUnbound 1, unbound", "OnDestroyed"));
}

TEST_F(DataBinders, AListenerMayDestroyTheViewThatBinds) {
  const auto log = view->log;
  const View* const destroyed = view.Get();  // its memory lasts until the end of the frame
  view->DataBound.Add({view.Get(), [&](Shared<Car>) { view->object->Destroy(); }});
  view->Bind(one);
  EXPECT_THAT(*log,
      ElementsAre("OnBinding 1, bound", "DataBound 1, bound", "OnUnbinding 1, unbound", "DataUnbound 1, unbound", "OnDestroyed"));
  EXPECT_FALSE(destroyed->HasBoundData());
  EXPECT_TRUE(logged.lines.empty());
}

TEST_F(DataBinders, AListenerMayDestroyTheViewThatUnbinds) {
  const auto log = view->log;
  view->DataUnbound.Add({view.Get(), [&](Shared<Car>) { view->object->Destroy(); }});
  view->Bind(one);
  view->Bind(two);
  EXPECT_THAT(*log,
      ElementsAre("OnBinding 1, bound", "DataBound 1, bound", "OnUnbinding 1, unbound", "DataUnbound 1, unbound", "OnDestroyed"))
      << "a destroyed view binds the next car";
  EXPECT_TRUE(logged.lines.empty());
}
