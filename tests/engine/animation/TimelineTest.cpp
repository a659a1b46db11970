/*
 * Runs timelines through a director frame by frame and checks which clip callbacks and animation
 * events they raise. In the fixture, the clips' behaviour and the director's `stopped` event write
 * to the same string, so one comparison shows the order of both. The clip is put into the track
 * first, then the director gets the timeline, then `Play` starts it; nothing happens until frames
 * run. The tests of animations use AnimatedBox instead, and read the calls that the animated box
 * has received.
 */
#include "engine/animation/TimelineTracks.h"
#include "tests/World.h"
#include "tests/engine/animation/CardBox.h"
using namespace engine;
using namespace world;

namespace {
struct RecordingBehaviour : TimelineBehaviour {
  explicit RecordingBehaviour(std::string& log) : log(log) {}
  void AtClipStart(const TimelineMoment&) override { log += "start "; }
  // Keeps only the latest weight, so a test sees the value of the last frame in which the clip
  // ran.
  void EachFrame(const TimelineMoment& m) override { weight = m.weight; }
  void AtClipStop(const TimelineMoment&) override { log += "stop "; }
  std::string& log;
  float weight = 0;
};

// A box, and a director whose timeline consists of an animation of it.
struct AnimatedBox {
  // The members have initializers, so the box and the director already exist when this body uses
  // them. The track serves as the key of the binding: the timeline itself doesn't know which
  // object it moves.
  AnimatedBox(const AnimationClip& clip, float start) {
    auto track = std::make_shared<AnimationTrack>("box");
    track->Add(clip, start);
    director->SetTimeline(std::make_shared<Timeline>(Timeline{.name = "film", .tracks = {track}}));
    director->SetBinding(*track, box);
  }
  Ref<CardBox> box = Make<CardBox>();
  Ref<TimelineDirector> director = Make<TimelineDirector>();
};
}  // namespace

struct TimelineTest : testing::Test {
  // Adds a clip whose start and stop are recorded.
  void AddClip(float start, float duration, float easeIn = 0) {
    // All clips share one behaviour. The log therefore shows how many clips started and stopped,
    // but not which ones.
    track->clips.push_back({.name = "clip", .start = start, .duration = duration, .easeIn = easeIn, .behaviour = behaviour});
    director->SetTimeline(timeline);
  }

  // Declared first and so destroyed last, because the behaviour keeps a reference to it and the
  // callback in `end` writes to it.
  std::string log;  // "start stop end "
  std::shared_ptr<RecordingBehaviour> behaviour = std::make_shared<RecordingBehaviour>(log);
  std::shared_ptr<TimelineTrack> track = std::make_shared<TimelineTrack>("a");
  // Shares the track by pointer, so clips that are added to `track` later belong to this timeline,
  // too.
  std::shared_ptr<Timeline> timeline = std::make_shared<Timeline>(Timeline{.name = "film", .tracks = {track}});
  Ref<TimelineDirector> director = Make<TimelineDirector>();
  Subscription end = director->stopped.Add([this] { log += "end "; });
};

TEST_F(TimelineTest, ClipsStartAndStopInTheirTime) {
  AddClip(.2f, .4f, /*easeIn=*/.2f);
  director->Play();
  Play(.3);
  EXPECT_EQ(log, "start ");
  // At 0.3 s the clip has run for 0.1 s of its 0.2 s of ease-in, hence a weight of 0.5. A frame of
  // 0.02 s changes the weight by 0.1, which the tolerance of 0.11 just covers.
  EXPECT_NEAR(behaviour->weight, .5f, .11f) << "half of the ease-in, plus or minus a frame";
  Play(.5);
  EXPECT_EQ(log, "start stop end ");
}

TEST_F(TimelineTest, APauseInterruptsClips) {
  AddClip(.2f, .4f);
  director->Play();
  Play(.3);
  // The pause comes at 0.3 s, in the middle of the clip from 0.2 s to 0.6 s. The clip is stopped
  // at once, without waiting for a frame, and starts a second time when the director goes on.
  director->Pause();
  EXPECT_EQ(log, "start stop ");
  Play(1);  // no clip runs during the pause
  director->Play();
  Play(.5);
  EXPECT_EQ(log, "start stop start stop end ");
}

TEST_F(TimelineTest, AClipThatPausesTheTimelineHoldsBackLaterClips) {
  struct Pausing : TimelineBehaviour {
    void AtClipStart(const TimelineMoment& moment) override { moment.director.Pause(); }
  };
  // Both clips start at 0.1 s, and this one stands first in the track. Its pause has to take
  // effect within the same frame, before the recording clip gets its start.
  track->clips.push_back({.name = "pause", .start = .1f, .behaviour = std::make_shared<Pausing>()});
  AddClip(.1f, .4f);
  director->Play();
  Play(.3);
  EXPECT_FALSE(director->IsPlaying());
  EXPECT_EQ(log, "");
}

TEST_F(TimelineTest, StopsEvenIfAClipThrows) {
  struct Faulty : TimelineBehaviour {
    void AtClipStop(const TimelineMoment&) override { throw std::runtime_error("no film left"); }
  };
  // The exception from this clip's stop must neither leave `Stop` nor suppress the other clip's
  // stop or the `stopped` event. Its message ends up in the log.
  track->clips.push_back({.name = "faulty", .start = 0, .behaviour = std::make_shared<Faulty>()});
  AddClip(0, 1);
  const CapturedLog errors;
  director->Play();
  Frames();
  director->Stop();
  EXPECT_EQ(log, "start stop end ");
  EXPECT_TRUE(errors.Has("no film left"));
}

TEST_F(TimelineTest, ClipsShorterThanAFrameStartAndStopToo) {
  AddClip(0, .1f);
  AddClip(.3f, .1f);
  // One frame of 0.02 s becomes 2 s of the timeline, which ends at 0.4 s. The clips are never
  // active at the end of a frame, yet both callbacks are due for each, in the order of time.
  director->SetSpeed(100);  // passes the whole timeline in one frame
  director->Play();
  Frames(2);
  EXPECT_EQ(log, "start stop start stop end ");
}

TEST_F(TimelineTest, AFrameMayCrossTheEndOfALoop) {
  AddClip(0, .1f);
  AddClip(.3f, .1f);
  director->SetSpeed(10);
  director->SetWrap(TimelineDirector::Wrap::Loop);
  director->Play();
  Frames(1, /*elapsed=*/.025);  // 0.25 s of the timeline
  EXPECT_EQ(log, "start stop ");
  // The position moves from 0.25 s to 0.55 s. As a loop takes 0.4 s, that is 0.15 s into the
  // second loop, beyond the first clip's end at 0.1 s. The log has no "end ", since a loop doesn't
  // raise `stopped`.
  Frames(1, /*elapsed=*/.03);  // passes the second clip, the end, and the first clip again
  EXPECT_EQ(log, "start stop start stop start stop ");
}

TEST_F(TimelineTest, HoldStaysInTheLastClipUntilTheDirectorIsDestroyed) {
  AddClip(.2f, .4f);
  director->SetWrap(TimelineDirector::Wrap::Hold);
  director->Play();
  // Far beyond the clip's end at 0.6 s, but with Hold the clip remains active. Its stop and the
  // `stopped` event only follow when the director's object is destroyed.
  Play(3);
  EXPECT_EQ(log, "start ");
  director->object->Destroy();
  EXPECT_EQ(log, "start stop end ");
}

TEST(Timeline, AnAnimationCallsEachOfItsEventsOnce) {
  // The first and last events lie exactly on the clip's borders, where an event could easily be
  // lost or raised twice. The one at 0.49 s is less than a normal frame away from the last.
  const AnimationClip clip{.name = "open",
      .length = .5f,
      .tracks = {{.path = "", .property = "x", .curve = Curve::Linear(0, 0, .5f, 10)}},
      .events = {{0, "Flip(0)"}, {.25f, "Spit"}, {.49f, "Flip(4)"}, {.5f, "Flip(5)"}}};
  using Wrap = TimelineDirector::Wrap;
  // Each case sets only what differs from the defaults.
  struct {
    const char* name;
    float speed = 1;
    float frame = .02f;  // s
    Wrap wrap = Wrap::None;
  } cases[] = {
      {.name = "normal speed"},
      {.name = "fast", .speed = 3},
      {.name = "slow", .speed = .3f},
      {.name = "long frames", .frame = .08f},
      {.name = "all events within one frame", .speed = 20, .frame = .1f},
      {.name = "stays at the end", .frame = .03f, .wrap = Wrap::Hold},
  };

  for (auto& c : cases) {
    const auto [box, director] = AnimatedBox(clip, /*start=*/.1f);
    director->SetSpeed(c.speed);
    director->SetWrap(c.wrap);
    director->Play();
    // The animation ends at 0.1 + 0.5 = 0.6 s of the timeline, which takes 2 s at a speed of 0.3.
    constexpr float time = 2.5f;  // s; enough for the slowest case
    Frames(int(time / c.frame), c.frame);
    EXPECT_EQ(box->calls, "flip0 spit flip4 flip5 ") << c.name;
    EXPECT_NEAR(box->object->Transform()->LocalPosition().x, 10, .01f) << c.name;
  }
}

TEST(Timeline, ALoopingAnimationRaisesItsLastEventEachTime) {
  const AnimationClip clip{.name = "ring", .length = .1f, .events = {{.099f, "Spit"}}};
  const auto [box, director] = AnimatedBox(clip, /*start=*/0);
  director->SetWrap(TimelineDirector::Wrap::Loop);
  director->Play();
  Frames(9, .03f);
  EXPECT_EQ(box->calls, "spit spit ") << "0.27 s contain two whole loops of 0.1 s";

  director->Pause();  // a pause must not repeat events
  director->Play();
  // 0.27 s + 0.04 s = 0.31 s, just past the third loop's event at 0.299 s.
  Frames(2, .02f);
  EXPECT_EQ(box->calls, "spit spit spit ");
}

TEST(Timeline, DirectorsThatShareATimelineAnimateTheirOwnObjects) {
  const AnimationClip clip{
      .name = "slide", .length = 1, .tracks = {{.path = "", .property = "x", .curve = Curve::Linear(0, 0, 1, 10)}}};
  auto track = std::make_shared<AnimationTrack>("box");
  track->Add(clip, /*start=*/0);
  auto timeline = std::make_shared<Timeline>(Timeline{.name = "film", .tracks = {track}});
  // The local reference ends with the lambda, but the director goes on playing in the frames
  // below. Each director has its own binding for the same track, so the shared timeline needs no
  // copy.
  const auto playWith = [&](Ref<SceneObject> object) {
    auto director = Make<TimelineDirector>();
    director->SetTimeline(timeline);
    director->SetBinding(*track, object);
    director->Play();
  };
  const Ref<SceneObject> left = SceneObject::Create("left");
  const Ref<SceneObject> right = SceneObject::Create("right");
  right->Transform()->SetPosition({100, 0, 0});
  playWith(left);
  playWith(right);
  Play(2);
  EXPECT_NEAR(left->Transform()->Position().x, 10, .01f);
  EXPECT_NEAR(right->Transform()->Position().x, 100 + 10, .01f) << "the clip's movement is added to the initial position";
}

TEST(Timeline, EmptyTimelinesStopToo) {
  auto director = Make<TimelineDirector>();
  int stops = 0;
  auto subscription = director->stopped.Add([&] { ++stops; });
  director->SetTimeline(std::make_shared<Timeline>());
  director->Play();
  Frames(2);
  // The second frame must not raise the event again.
  EXPECT_EQ(stops, 1);
  EXPECT_FALSE(director->IsPlaying());
}
