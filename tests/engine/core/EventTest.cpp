#include "engine/core/World.h"
#include "tests/engine/core/EventLog.h"

using namespace engine;

namespace {
struct Listener : Object {
  Event<int>* event;
  int sum = 0;
  void Once(int n) {
    sum += n;
    event->Remove<&Listener::Once>(this);
  }
  void Add(int n) { sum += n; }
  void Same(int n) { sum += n; }
  void Fail(int) { throw std::runtime_error("expected"); }
  static void Static(int n) { eventLog += std::to_string(n) + " "; }
};
struct Asker : Component {
  std::string got;
  Callback<int> kept;
  void OnAnswer(int n) {
    got = (IsDestroyed() ? "late " : "") + object->Path() + std::to_string(n);
    eventLog += got + " ";
  }
};
struct Wheel {
  int turns = 0;
};
struct Rim : Wheel {
  Row<Rim> next;
};
}  // namespace

TEST(Event, ReachesCurrentListenersOnly) {
  world::CapturedLog log;
  Event<int> event;
  Owned<Listener> a(new Listener), b(new Listener);
  a->event = b->event = &event;
  event.Add<&Listener::Once>(a.get());
  event.Add<&Listener::Fail>(a.get());
  event.Add<&Listener::Add>(b.get());
  event.Add<&Listener::Add>(b.get());
  event.Remove<&Listener::Same>(b.get());  // a different function with the same code
  event.Add<&Listener::Static>();
  Subscription own;
  own = event.Add([&, keep = std::string(40, 'x')](int n) {
    own.reset();
    eventLog += keep[n];
  });
  event(1);
  event(1);
  EXPECT_EQ(a->sum, 1);
  EXPECT_EQ(b->sum, 4);
  EXPECT_EQ(TakeEventLog(), "1 x1 ");
  EXPECT_EQ(log.lines, (std::vector<std::string>(2, "error: expected")));
  event.Remove<&Listener::Add>(b.get());
  b.reset();
  event(1);
  EXPECT_EQ(TakeEventLog(), "1 ");
}

TEST(Callback, RunsAfterItsOwnerIsDestroyed) {
  auto parent = SceneObject::Create("shop");
  Ref<Asker> asker = SceneObject::Create("door", parent)->Add<Asker>();
  Callback<int> answer = To<&Asker::OnAnswer>(asker.Get()), same = To<&Asker::OnAnswer>(asker.Get()), none;
  Callback<int> lambda(asker.Get(), [a = asker.Get()](int n) { eventLog += a->got + std::to_string(n) + " "; });
  EXPECT_EQ(answer, same);
  EXPECT_NE(answer, none);
  EXPECT_NE(lambda, lambda);
  EXPECT_FALSE(none);
  EXPECT_TRUE(answer);
  answer(1);
  none(0);
  asker->kept = answer;  // a reference cycle: the component keeps itself alive until it releases this
  parent->Destroy();
  world::Frames(3);
  EXPECT_FALSE(asker);
  answer(2);
  lambda(3);
  EXPECT_EQ(TakeEventLog(), "shop/door1 late door2 late door23 ");
}

TEST(Callback, OfAWidgetDoesntKeepItsScreenAlive) {
  world::Frames(2);
  const size_t before = engine::world.retained.size();
  auto screen = SceneObject::Create("screen");
  auto button = SceneObject::Create("button", screen)->Add<Asker>(), beside = screen->Add<Asker>();
  button->kept = beside->kept = To<&Asker::OnAnswer>(screen->Add<Asker>().Get());
  screen->Destroy();
  world::Frames(3);
  EXPECT_EQ(engine::world.retained.size(), before);
}

TEST(Pointers, UsingNullThrows) {
  Rim rim;
  Row<Rim> row = &rim, none;
  Row<Wheel> wheel = row;
  Shared<Rim> record = MakeShared<Rim>(), nobody;
  Shared<Wheel> base = record;
  wheel->turns = 3;
  base->turns = 4;
  EXPECT_EQ(row->turns, 3);
  EXPECT_EQ(record->turns, 4);
  EXPECT_TRUE(row);
  EXPECT_FALSE(none);
  EXPECT_FALSE(nobody);
  EXPECT_TRUE(none == nullptr);
  EXPECT_EQ(wheel, row);
  EXPECT_EQ(Thrown([&] { none->turns = 1; }), "a reference to Rim was used while it was null");
  EXPECT_NE(Thrown([&] { nobody->turns = 1; }), "");
}

static Static<int> lives{3};
static Static<std::vector<int>> scores{std::vector<int>{1, 2}};
static Static<Event<int>> Changed;
static Static<Ref<SceneObject>> instance;
static Static<std::string> label{"none"};

TEST(Static, IsRestoredByReset) {
  lives = 2;
  lives++;
  lives = lives - 2;
  scores.push_back(3);
  scores = {4};
  label = "some";
  label += "thing";
  Changed.Add<&Listener::Static>();
  instance = SceneObject::Create("single");
  EXPECT_EQ(int(lives), 1);
  EXPECT_EQ(scores.size(), 1u);
  EXPECT_EQ(instance->name, "single");
  EXPECT_EQ(label, "something");
  Reset();
  Changed(5);
  EXPECT_EQ(int(lives), 3);
  EXPECT_EQ(scores, (std::vector<int>{1, 2}));
  EXPECT_FALSE(instance);
  EXPECT_EQ(TakeEventLog(), "");
  EXPECT_EQ(label, "none");
}

ENUM(eCarKind, NonPlayer = -1, NULL_ = -1, None = -1, Muscle = 0, Import /* fast */, Truck = 1 << 4, Big = (Truck | 3), Same = Big,
    Next);

TEST(EnumNames, AreReadFromTheDeclaration) {
  using N = EnumNames<eCarKind>;
  EXPECT_EQ(N::Of(eCarKind::None), "NonPlayer");
  EXPECT_EQ(N::Find("NULL"), eCarKind(-1));
  EXPECT_EQ(N::Of(eCarKind(99)), "");
  EXPECT_EQ(N::Of(eCarKind::Same), "Big");
  EXPECT_EQ(N::Find("Next"), eCarKind(20));
  EXPECT_FALSE(N::Find("none"));
  EXPECT_EQ(N::All().end() - N::All().begin(), 9);
}
