#include "engine/animation/Animator.h"
#include "engine/animation/Timeline.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Value.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/RectTransform.h"
#include "engine/render/Camera.h"
#include "tests/World.h"
using namespace engine;
using namespace world;

namespace {

class Case : public Component {
 public:
  std::string heard;
  void Spit() { heard += "spit "; }
  void Flip(int card) { heard += "flip" + std::to_string(card) + " "; }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    CALL(Spit);
    CALL(Flip);
  }
};

struct AnimatorTest : testing::Test {
  AnimatorTest() {
    AnimatorController::Add("case", ReadJson(R"--({
      "states": { "Idle": { "loops": true, "length": 1 }, "Turn": { "loops": true, "length": 1, "events": { "0.5": "Spit" } },
                  "Open": { "tag": "busy", "length": 1, "next": "Idle",
                            "tracks": { "Lid": { "x": [[0, 0], [1, 10]], "scaleX": [[0, 1], [1, 3]] } },
                            "events": { "0.3": "Spit", "0.7": ["Flip(1)", "Flip(2)"] } },
                  "Shut": { "length": 1 } },
      "transitions": [{ "from": "Idle", "to": "Open", "when": "open" }, { "to": "Shut", "when": "locked" },
                      { "from": "Shut", "to": "Idle", "when": "!locked" }] })--"));
    box = Make<Case>();
    lid = RectOf(SceneObject::Create("Lid", box->object));
    lid->SetAnchoredPosition({5, 0});
    animator = box->object->Add<Animator>();
    animator->SetController("case");
  }
  Ref<Case> box;
  Ref<RectTransform> lid;
  Ref<Animator> animator;
};

}  // namespace

TEST_F(AnimatorTest, ReportsEnteredAndLeftStates) {
  std::string told;
  const Subscription changes = animator->StateChanged.Add([&](const std::string& state, Animator::StateChange change) {
    told += (change == Animator::StateChange::Entered ? "+" : "-") + state + " ";
  });
  animator->SetTrigger("open");
  Play(.5);
  animator->Play("Idle");  // before its end
  EXPECT_EQ(told, "-Idle +Open -Open +Idle ");
  animator->SetBool("locked", true);
  Play(.5);
  EXPECT_EQ(told, "-Idle +Open -Open +Idle -Idle +Shut ") << "once, however long it is locked";
  animator->SetBool("locked", false);
  Play(.5);
  EXPECT_EQ(animator->CurrentState(), "Idle");
}

TEST_F(AnimatorTest, ClipsAnimateObjectsAndRaiseEachEventOnce) {
  Play(.5);
  EXPECT_EQ(animator->CurrentState(), "Idle");
  animator->SetTrigger("open");
  Play(.5);
  EXPECT_TRUE(animator->HasTag("busy"));
  EXPECT_NEAR(lid->AnchoredPosition().x, 10, .3f);  // relative to its initial position
  EXPECT_NEAR(lid->LocalScale().x, 2, .1f);
  EXPECT_EQ(lid->LocalScale().y, 1);
  EXPECT_EQ(box->heard, "spit ");
  Play(1);
  EXPECT_EQ(box->heard, "spit flip1 flip2 ");
  EXPECT_EQ(animator->CurrentState(), "Idle");
  EXPECT_EQ(lid->AnchoredPosition().x, 5);
  Frames(1, .5);
  animator->Play("Open");
  Frames(20, .1);  // independent of the frame rate
  EXPECT_EQ(box->heard, "spit flip1 flip2 spit flip1 flip2 ");
  box->heard = "";
  animator->Play("Turn");
  Play(2.6);
  EXPECT_EQ(box->heard, "spit spit spit ") << "round after round";
}

// Regression: the object flickered while it was upside down.
TEST(Animator, TumblingObjectsRotateEvenly) {
  AnimatorController::Add(
      "tumble", ReadJson(R"--({ "states": { "Fall": { "length": 1, "tracks": { "": { "turnX": [[0, 0], [1, 700]] } } } } })--"));
  const Ref<SceneObject> rock = SceneObject::Create("rock");
  rock->Add<Animator>()->SetController("tumble");
  Frames();
  for (int i = 0; i < 40; ++i) {
    const Vector3 nose = rock->Transform()->Forward(), side = rock->Transform()->Right();
    Frames();
    EXPECT_NEAR(std::acos(Dot(nose, rock->Transform()->Forward())) * Rad2Deg, 14, .1f) << i;
    EXPECT_NEAR(Dot(side, rock->Transform()->Right()), 1, .001f) << i;
  }
}

TEST_F(AnimatorTest, AnimatedElementsFollowTheirAnchors) {
  const Ref<RectTransform> whole = RectOf(box->object);
  lid->SetAnchorMin({1, 0});
  lid->SetAnchorMax({1, 0});
  lid->SetAnchoredPosition({-5, 0});
  animator->Play("Open");
  Frames(5);
  whole->SetSizeDelta({800, 100});  // the layout comes late
  Play(1.1);
  EXPECT_EQ(lid->AnchoredPosition(), Vector2(-5, 0));
}

TEST_F(AnimatorTest, AnimationsAdaptWhenTheScreenIsTurned) {
  animator->SetTrigger("open");
  Play(.5);
  Canvas::shape = eShape::Portrait;
  lid->SetAnchoredPosition({100, 0});  // as its template does
  Play(.3);
  EXPECT_NEAR(lid->AnchoredPosition().x, 108, .5f);
  Play(1);
  EXPECT_EQ(lid->AnchoredPosition().x, 100);
}

TEST_F(AnimatorTest, AStateStartedLateSkipsEarlierEvents) {
  animator->Play("Open", .5f);
  animator->Update(0);
  EXPECT_NEAR(lid->AnchoredPosition().x, 10, .01f);  // the pose applies at once, without any events
  EXPECT_EQ(box->heard, "");
  Play(1);
  EXPECT_EQ(box->heard, "flip1 flip2 ");
  animator->Play("Open", 1);
  animator->Update(0);
  EXPECT_NEAR(lid->AnchoredPosition().x, 15, .01f);
}

TEST_F(AnimatorTest, RestartsWhenReactivatedUnlessItKeepsItsState) {
  for (const bool goesOn : {false, true}) {
    animator->SetKeepStateOnDisable(goesOn);
    animator->Play("Open");
    Play(.2);
    box->object->SetActive(false);
    box->object->SetActive(true);
    EXPECT_EQ(animator->HasTag("busy"), goesOn);
  }
}

TEST_F(AnimatorTest, UsesTheSelectedClock) {
  Clock::scale = 0;
  animator->Play("Open");
  Play(.5);
  EXPECT_EQ(box->heard, "");
  animator->SetUnscaled(true);
  Play(.5);
  EXPECT_EQ(box->heard, "spit ");
}

TEST(AnimatorController, RefusesMissingStates) {
  EXPECT_THROW(AnimatorController::Read("a", ReadJson(R"({ "states": { "A": { "next": "B" } } })")), std::invalid_argument);
  EXPECT_THROW(AnimatorController::Read("a", ReadJson("{}")), std::invalid_argument);
}

// ---- timelines

namespace {
struct Noted : TimelineBehaviour {
  explicit Noted(std::string& log) : log(log) {}
  void AtClipStart(const TimelineMoment&) override { log += "start "; }
  void EachFrame(const TimelineMoment& m) override { weight = m.weight; }
  void AtClipStop(const TimelineMoment&) override { log += "stop "; }
  std::string& log;
  float weight = 0;
};
}  // namespace

TEST(Timeline, ClipsStartAndStopInTheirTime) {
  std::string log;
  auto noted = std::make_shared<Noted>(log);
  auto track = std::make_shared<TimelineTrack>("a");
  track->clips.push_back({.name = "clip", .start = .2f, .duration = .4f, .easeIn = .2f, .behaviour = noted});
  auto timeline = std::make_shared<Timeline>();
  timeline->tracks = {track};
  auto director = Make<TimelineDirector>();
  auto end = director->stopped.Add([&] { log += "end"; });
  director->SetTimeline(timeline);
  director->Play();
  Play(.3);
  EXPECT_EQ(log, "start ");
  EXPECT_NEAR(noted->weight, .5f, .11f);
  director->Pause();
  EXPECT_EQ(log, "start stop ");
  Play(1);
  director->Play();
  Play(.5);
  EXPECT_EQ(log, "start stop start stop end");
  director->Play();
  Frames(1, .1);
  Frames(1, .1);
  Frames(1, .1);
  director->SetSpeed(100);  // passes the whole timeline in one frame
  Frames(2);
  EXPECT_EQ(log, "start stop start stop endstart stop end");

  log.clear();
  director->SetSpeed(1);
  director->SetWrap(TimelineDirector::Wrap::Hold);
  director->Play();
  Play(3);
  EXPECT_EQ(log, "start ") << "its last picture stays";
  director->object->Destroy();
  EXPECT_EQ(log, "start stop end") << "until its stage goes";
}

TEST(Timeline, AnAnimationCallsEachOfItsEventsOnce) {
  const AnimationClip clip{"open", .5f, false, {{"", "x", Curve::Linear(0, 0, .5f, 10)}},
      {{0, "Flip(0)"}, {.25f, "Spit"}, {.49f, "Flip(4)"}, {.5f, "Flip(5)"}}};
  using Wrap = TimelineDirector::Wrap;
  struct {
    float speed;
    float frame;  // s
    Wrap wrap;
  } cases[] = {{1, .02f, Wrap::None}, {3, .02f, Wrap::None}, {.3f, .02f, Wrap::None}, {1, .03f, Wrap::Hold}, {1, .08f, Wrap::None},
      {20, .1f, Wrap::None}};
  for (auto& c : cases) {
    auto timeline = std::make_shared<Timeline>();
    auto track = std::make_shared<AnimationTrack>("box");
    track->Add(clip, .1f);
    timeline->tracks = {track};
    auto box = Make<Case>();
    auto director = Make<TimelineDirector>();
    director->SetTimeline(timeline);
    director->SetBinding(*track, box);
    director->SetSpeed(c.speed);
    director->SetWrap(c.wrap);
    director->Play();
    Frames(int(2.5f / c.frame), c.frame);
    EXPECT_EQ(box->heard, "flip0 spit flip4 flip5 ") << c.speed << " " << c.frame;
    EXPECT_NEAR(box->object->Transform()->LocalPosition().x, 10, .01f);
  }
}

TEST(Timeline, ALoopingAnimationRaisesItsLastEventEachTime) {
  const AnimationClip clip{"ring", .1f, false, {}, {{.099f, "Spit"}}};
  auto timeline = std::make_shared<Timeline>();
  auto track = std::make_shared<AnimationTrack>("box");
  track->Add(clip, 0);
  timeline->tracks = {track};
  auto box = Make<Case>();
  auto director = Make<TimelineDirector>();
  director->SetTimeline(timeline);
  director->SetBinding(*track, box);
  director->SetWrap(TimelineDirector::Wrap::Loop);
  director->Play();
  Frames(9, .03f);
  EXPECT_EQ(box->heard, "spit spit ");
  director->Pause();  // must not repeat events
  director->Play();
  Frames(2, .02f);
  EXPECT_EQ(box->heard, "spit spit spit ");
}

TEST(Timeline, EmptyTimelinesStopToo) {
  auto director = Make<TimelineDirector>();
  int stops = 0;
  auto hearing = director->stopped.Add([&] { ++stops; });
  director->SetTimeline(std::make_shared<Timeline>());
  director->Play();
  Frames(2);
  EXPECT_EQ(stops, 1);
  EXPECT_FALSE(director->IsPlaying());
}

// ---- virtual cameras

TEST(VirtualCamera, TheBrainBlendsToTheHighestPriority) {
  auto real = SceneObject::Create("Camera");
  auto brain = real->Add<CameraBrain>();
  const Ref<Camera> view = real->Add<Camera>();
  Make<VirtualCamera>("low");
  auto high = Make<VirtualCamera>("high");
  high->object->Transform()->SetPosition({10, 0, 0});
  high->priority = 20;
  high->lens.fieldOfView = 20;
  high->object->SetActive(false);
  Frames(2);
  EXPECT_EQ(real->Transform()->Position().x, 0);
  high->object->SetActive(true);
  Play(.26);
  EXPECT_TRUE(brain->IsBlending());
  EXPECT_GT(real->Transform()->Position().x, 3);
  EXPECT_LT(real->Transform()->Position().x, 7);
  Play(.4);
  EXPECT_EQ(real->Transform()->Position().x, 10);
  EXPECT_EQ(view->fieldOfView, 20);
}

TEST(VirtualCamera, HandheldNoiseStillMovesAfterAWeek) {
  auto camera = Make<VirtualCamera>("held");
  camera->noise = &NoiseProfile::Handheld();
  for (int hours = 0; hours < 7 * 24; ++hours) camera->Update(3600);
  const Vector3 before = camera->State().Position();
  camera->Update(1 / 60.f);
  EXPECT_GT(Distance(camera->State().Position(), before), 0);
}

TEST(VirtualCamera, ImpulsesFadeWithDistanceAndTime) {
  ImpulseDefinition knock;
  knock.propagationSpeed = 1e6f;
  Impulses::Add(knock, {0, 0, 0}, {0, 1, 0});
  Frames(2);
  const float near = std::abs(Impulses::At({1, 0, 0}, 1).y), far = std::abs(Impulses::At({60, 0, 0}, 1).y);
  EXPECT_GT(near, far);
  EXPECT_GT(far, 0);
  EXPECT_EQ(Impulses::At({1, 0, 0}, 2), Vector3(0));
  Play(1);
  EXPECT_EQ(Impulses::At({1, 0, 0}, 1), Vector3(0));
}
