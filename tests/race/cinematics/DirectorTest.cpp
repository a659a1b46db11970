// Timelines that move objects along paths or follow them, and components that start, pause and end timelines.
#include "game/race/cinematics/DirectorActions.h"
#include "game/race/cinematics/PathTracks.h"
#include "game/race/cinematics/TimelinePlayback.h"
#include "game/race/track/Paths.h"
#include "game/race/track/TriggerActions.h"
#include "tests/race/TestTimeline.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using namespace KovraEngine::Timeline;

namespace {
// A timeline of 10 s that moves an object along a straight path of 100 m with the name "way".
template <class Track> struct PathTimeline : TestTimeline<Track> {
  Ref<SceneObject> object;
  explicit PathTimeline(Ref<SceneObject> object = SceneObject::Create("object")) : TestTimeline<Track>(object), object(object) {
    const Ref<PointPath> path = world::Make<PointPath>();
    path->points.Set({Vector3(0), Vector3(100, 0, 0)});
    this->director->SetReference("way", path);
    this->timeline->fixedDuration = 10;
  }
  void ShowTime(float time) const {
    this->director->SetTime(time);
    this->director->Evaluate();
  }
  float Progress() const { return object->Transform()->Position().x; }  // m along the path
};
}  // namespace

TEST(PathFollowTrack, MovesAndTurnsItsObjectAlongThePath) {
  const PathTimeline<PathFollowTrack> film;
  film.track->Add(/*start=*/0, /*duration=*/4, {.path = "way", .rotate = true});
  film.ShowTime(1);
  EXPECT_NEAR(film.Progress(), 25, .1f);
  EXPECT_NEAR(film.object->Transform()->Forward().x, 1, .01f);
  film.ShowTime(5);  // jumps over the end of the clip
  EXPECT_NEAR(film.Progress(), 25, .1f) << "the object doesn't stay where the clip has left it";
}

TEST(PathFollowTrack, FadesInFromTheObjectsOwnPosition) {
  constexpr float ownPosition = 25, height = 3;  // m
  constexpr float skipsFirstHalf = 1;            // ratio of the skipped part of the path to the rest
  const PathTimeline<PathFollowTrack> film;
  film.object->Transform()->SetPosition({ownPosition, 0, 0});
  film.track->Add(/*start=*/6, /*duration=*/4, {.path = "way", .startTime = skipsFirstHalf, .offset = {0, height, 0}});
  film.track->clips.back().easeIn = 2;
  film.ShowTime(7);
  constexpr float weight = .5f;                     // influence of the path in the middle of the fade
  constexpr float positionOnPath = 50 + 50 * .25f;  // a quarter of the clip has passed
  EXPECT_NEAR(film.Progress(), Lerp(ownPosition, positionOnPath, weight), .1f);
  EXPECT_NEAR(film.object->Transform()->Position().y, height * weight, .01f);
}

namespace {
// A timeline whose clip, from 2 to 6 s, follows the progress of the object. The object is at 60 m when the clip begins.
struct FollowingTimeline : PathTimeline<PathPlaybackTrack> {
  FollowingTimeline() {
    track->Add(/*start=*/2, /*duration=*/4, "way");
    MoveTo(60);
    director->Play();
    world::Play(2.1);  // just into the clip
  }
  void MoveTo(float x) const { object->Transform()->SetPosition({x, 0, 0}); }
  // Moves the object, and returns the time that the timeline then shows.
  float TimeAt(float x) const {
    MoveTo(x);
    world::Frames();
    return director->Time();
  }
};
}  // namespace

TEST(PathPlaybackTrack, FollowsTheProgressOfItsObject) {
  const FollowingTimeline film;
  // The 4 s of the clip cover the remaining 40 m of the path.
  EXPECT_NEAR(film.TimeAt(60), 2, .05f);
  EXPECT_NEAR(film.TimeAt(80), 4, .05f);
  EXPECT_NEAR(film.TimeAt(70), 3, .05f);
  world::Play(3);
  EXPECT_NEAR(film.TimeAt(70), 3, .05f) << "the timeline continues although the object stands still";
}

TEST(PathPlaybackTrack, ContinuesAfterTheEndOfThePath) {
  const FollowingTimeline film;
  film.TimeAt(100);
  world::Play(1);
  EXPECT_GT(film.director->Time(), 6.5f);
}

TEST(TimelinePlayback, PausesWithTheRace) {
  WholeRace whole({.rivals = 0, .hasIntro = false});
  whole.Start();
  const PathTimeline<PathFollowTrack> film;
  SceneObject& directorObject = *film.director->object;
  directorObject.SetActive(false);
  directorObject.Add<TimelinePlayback>()->updateMode = TimelinePlayback::UpdateMode::EachStep;
  directorObject.SetActive(true);  // TimelinePlayback reads its updateMode now, and starts the timeline
  world::Play(.5);
  EXPECT_NEAR(film.director->Time(), .5f, .1f);
  whole.race->togglePause(PauseSwitch::On);
  world::Play(2);
  EXPECT_NEAR(film.director->Time(), .5f, .1f);
  whole.race->SetEngineState(ENGINESTATE::running);
  world::Play(.5);
  EXPECT_NEAR(film.director->Time(), 1, .1f);
}

namespace {
// An object that is hidden until a trigger shows it.
struct HiddenObject {
  Ref<SceneObject> object = SceneObject::Create("hidden");
  Ref<TriggerSceneObjectActivation> trigger = world::Make<TriggerSceneObjectActivation>();
  HiddenObject() {
    trigger->m_Items = {{object}};
    trigger->Reset();  // hides it
  }
  bool IsShown() const { return object->IsActive(); }
};
}  // namespace

// Templates define what happens at the end of a timeline as a text such as "Invoke(Trigger)". The DirectorActionDelegate on the
// same object then calls "Trigger", but not "Reset", on another object.
TEST(DirectorStopAction, TriggersOtherObjectsAtTheEnd) {
  const HiddenObject hidden;
  const PathTimeline<PathFollowTrack> film;
  film.timeline->fixedDuration = 1;
  SceneObject& directorObject = *film.director->object;
  directorObject.Add<DirectorActionDelegate>()->actions = {{"Trigger", hidden.trigger->object}, {"Reset", hidden.trigger->object}};
  ASSERT_TRUE(ReadField(directorObject.Add<DirectorStopAction>()->Event, "Invoke(Trigger)", directorObject));

  film.director->Play();
  world::Play(.5);
  EXPECT_FALSE(hidden.IsShown());
  world::Play(1);
  EXPECT_TRUE(hidden.IsShown());
  EXPECT_FALSE(directorObject.IsActive());  // DirectorStopAction deactivates it
}
