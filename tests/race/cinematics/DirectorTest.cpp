// Timelines that depend on paths, and components next to their directors.
#include "game/race/cinematics/DirectorActions.h"
#include "game/race/cinematics/PathTracks.h"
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
  float X() const { return object->Transform()->Position().x; }  // m along the path
};
}  // namespace

// Both clips lead along the whole path in 4 s. The second one starts within the path, and fades in.
TEST(PathFollowTrack, BlendsThePathWithTheObjectsOwnPosition) {
  const PathTimeline<PathFollowTrack> film;
  film.track->Add(/*start=*/0, /*duration=*/4, {.path = "way", .rotate = true});
  film.track->Add(/*start=*/6, /*duration=*/4, {.path = "way", .startTime = 1, .offset = {0, 3, 0}});
  film.track->clips.back().easeIn = 2;
  film.ShowTime(1);
  EXPECT_NEAR(film.X(), 25, .1f);
  EXPECT_NEAR(film.object->Transform()->Forward().x, 1, .01f);
  film.ShowTime(5);
  EXPECT_NEAR(film.X(), 25, .1f) << "it doesn't stay there between the clips";

  film.ShowTime(7);
  constexpr float xOnPath = 62.5f;  // half-way along the path, after an eighth for the start time
  constexpr float weight = .5f;     // weight in the middle of the fade
  EXPECT_NEAR(film.X(), Lerp(25.f, xOnPath, weight), .1f);
  EXPECT_NEAR(film.object->Transform()->Position().y, 3 * weight, .01f);
}

TEST(PathPlaybackTrack, FollowsTheProgressOfItsObject) {
  const PathTimeline<PathPlaybackTrack> film;
  film.track->Add(/*start=*/2, /*duration=*/4, "way");
  const auto timeAt = [&](float x) {
    film.object->Transform()->SetPosition({x, 0, 0});
    world::Frames();
    return film.director->Time();
  };
  film.object->Transform()->SetPosition({60, 0, 0});
  film.director->Play();
  world::Play(2.1);  // up to the clip, the timeline plays freely
  EXPECT_NEAR(timeAt(60), 2, .05f);
  EXPECT_NEAR(timeAt(80), 4, .05f);
  world::Play(3);  // the object stands still, and so does the timeline
  EXPECT_NEAR(timeAt(80), 4, .05f);
  EXPECT_NEAR(timeAt(70), 3, .05f);
  timeAt(100);
  world::Play(1);
  EXPECT_GT(film.director->Time(), 6.5f);
}

TEST(TimelinePlayback, PausesWithTheRaceAndTriggersItsEndActions) {
  WholeRace whole({.rivals = 0, .hasIntro = false});
  whole.Start();
  const PathTimeline<PathFollowTrack> film;
  film.timeline->fixedDuration = 1;
  SceneObject& object = *film.director->object;
  object.SetActive(false);
  object.Add<TimelinePlayback>()->updateMode = TimelinePlayback::UpdateMode::EachStep;
  // At its end, the timeline triggers its delegate, which triggers the light, which shows the object.
  const Ref<TriggerSceneObjectActivation> light = world::Make<TriggerSceneObjectActivation>();
  light->m_Items = {{film.object}};
  light->Reset();
  object.Add<DirectorActionDelegate>()->actions = {{"Trigger", light->object}, {"Reset", light->object}};
  const Ref<DirectorStopAction> end = object.Add<DirectorStopAction>();
  ASSERT_TRUE(ReadField(end->Event, "Invoke(Trigger)", object));  // as templates write it

  object.SetActive(true);
  world::Play(.5);
  EXPECT_NEAR(film.director->Time(), .5f, .1f);
  whole.race->togglePause(PauseSwitch::On);
  world::Play(2);
  EXPECT_NEAR(film.director->Time(), .5f, .1f);
  EXPECT_FALSE(film.object->IsActive());
  whole.race->SetEngineState(ENGINESTATE::running);
  world::Play(3);
  EXPECT_TRUE(film.object->IsActive());
  EXPECT_FALSE(object.IsActive());
}
