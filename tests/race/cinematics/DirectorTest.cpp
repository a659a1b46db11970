// Timelines that move objects along paths or follow them, and components that start, pause and end timelines.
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
  const PathTimeline<PathFollowTrack> film;
  film.object->Transform()->SetPosition({ownPosition, 0, 0});
  film.track->Add(/*start=*/6, /*duration=*/4, {.path = "way", .startTime = 1, .offset = {0, height, 0}});
  film.track->clips.back().easeIn = 2;
  film.ShowTime(7);
  // A startTime of 1 skips a part as long as the rest, so the clip begins at 50 m. After a quarter of the clip, the object has
  // covered a quarter of the rest.
  constexpr float positionOnPath = 50 + 12.5f;
  constexpr float weight = .5f;  // weight of the path in the middle of the fade
  EXPECT_NEAR(film.Progress(), Lerp(ownPosition, positionOnPath, weight), .1f);
  EXPECT_NEAR(film.object->Transform()->Position().y, height * weight, .01f);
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

  // The 4 s of the clip cover the way from the object's place at its beginning, 60 m, to the end of the path.
  world::Play(2.1);  // the timeline plays freely until the clip begins
  EXPECT_NEAR(timeAt(60), 2, .05f);
  EXPECT_NEAR(timeAt(80), 4, .05f);
  world::Play(3);  // the object stands still, and so does the timeline
  EXPECT_NEAR(timeAt(80), 4, .05f);
  EXPECT_NEAR(timeAt(70), 3, .05f);
  timeAt(100);  // the end of the path ends the clip, too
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
  directorObject.SetActive(true);  // starts the timeline
  world::Play(.5);
  EXPECT_NEAR(film.director->Time(), .5f, .1f);
  whole.race->togglePause(PauseSwitch::On);
  world::Play(2);
  EXPECT_NEAR(film.director->Time(), .5f, .1f);
  whole.race->SetEngineState(ENGINESTATE::running);
  world::Play(.5);
  EXPECT_NEAR(film.director->Time(), 1, .1f);
}

TEST(DirectorStopAction, TriggersOtherObjectsAtTheEnd) {
  const PathTimeline<PathFollowTrack> film;
  film.timeline->fixedDuration = 1;
  SceneObject& directorObject = *film.director->object;
  directorObject.SetActive(false);
  // At the end of the timeline, DirectorStopAction calls the object's DirectorActionDelegate. Its action triggers "activation",
  // which shows an object.
  const Ref<SceneObject> shownObject = SceneObject::Create("shown");
  const Ref<TriggerSceneObjectActivation> activation = world::Make<TriggerSceneObjectActivation>();
  activation->m_Items = {{shownObject}};
  activation->Reset();
  directorObject.Add<DirectorActionDelegate>()->actions = {{"Trigger", activation->object}, {"Reset", activation->object}};
  const Ref<DirectorStopAction> end = directorObject.Add<DirectorStopAction>();
  ASSERT_TRUE(ReadField(end->Event, "Invoke(Trigger)", directorObject));  // templates use this form

  directorObject.SetActive(true);
  film.director->Play();
  world::Play(.5);
  EXPECT_FALSE(shownObject->IsActive());
  world::Play(1);
  EXPECT_TRUE(shownObject->IsActive());
  EXPECT_FALSE(directorObject.IsActive());  // DirectorStopAction switches it off
}
