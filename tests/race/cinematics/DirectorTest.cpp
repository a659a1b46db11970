// Timelines that depend on paths, and components next to their directors.
#include "game/race/cinematics/DirectorActions.h"
#include "game/race/cinematics/PathTracks.h"
#include "game/race/track/Paths.h"
#include "game/race/track/TriggerActions.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using namespace KovraEngine::Timeline;

namespace {
// A timeline of 10 s, which controls one object, and a straight path of 100 m with the name "way".
struct Film {
  Ref<TimelineDirector> director = world::Make<TimelineDirector>();
  std::shared_ptr<engine::Timeline> film = std::make_shared<engine::Timeline>();
  Ref<SceneObject> thing = SceneObject::Create("thing");
  Film() {
    Ref<PointPath> path = world::Make<PointPath>();
    path->points.Set({Vector3(0), Vector3(100, 0, 0)});
    director->SetReference("way", path);
    director->SetTimeline(film);
    film->fixedDuration = 10;
  }
  template <class T> T& Add() {
    auto track = std::make_shared<T>("track");
    film->tracks.push_back(track);
    director->SetBinding(*track, thing);
    return *track;
  }
  float X() const { return thing->Transform()->Position().x; }
};
}  // namespace

TEST(PathFollowTrack, BlendsThePathWithTheObjectsOwnPosition) {
  Film film;
  auto& track = film.Add<PathFollowTrack>();
  track.Add(0, 4, {.path = "way", .rotate = true});
  track.Add(6, 4, {.path = "way", .startTime = 1, .offset = {0, 3, 0}});
  track.clips.back().easeIn = 2;
  film.director->SetTime(1);
  film.director->Evaluate();
  EXPECT_NEAR(film.X(), 25, .1f);
  EXPECT_NEAR(film.thing->Transform()->Forward().x, 1, .01f);
  film.director->SetTime(5);
  film.director->Evaluate();
  EXPECT_NEAR(film.X(), 25, .1f);  // it stays there between the clips
  film.director->SetTime(7);       // with half the weight, from half-way along the path
  film.director->Evaluate();
  EXPECT_NEAR(film.X(), (25 + 62.5f) / 2, .1f);
  EXPECT_NEAR(film.thing->Transform()->Position().y, 1.5f, .01f);
}

TEST(PathPlaybackTrack, FollowsTheProgressOfItsObject) {
  Film film;
  film.Add<PathPlaybackTrack>().Add(2, 4, "way");
  const auto show = [&](float x) {
    film.thing->Transform()->SetPosition({x, 0, 0});
    world::Frames(1, .02);
    return film.director->Time();
  };
  film.thing->Transform()->SetPosition({60, 0, 0});
  film.director->Play();
  world::Play(2.1);
  EXPECT_NEAR(show(60), 2, .05f);
  EXPECT_NEAR(show(80), 4, .05f);
  world::Play(3);  // the object stands still, and so does the timeline
  EXPECT_NEAR(show(80), 4, .05f);
  EXPECT_NEAR(show(70), 3, .05f);
  show(100);
  world::Play(1);
  EXPECT_GT(film.director->Time(), 6.5f);
}

TEST(TimelinePlayback, PausesWithTheRaceAndTriggersItsEndActions) {
  WholeRace whole({.rivals = 0});
  whole.rules.introType = "none";
  whole.Start();
  Film film;
  film.film->fixedDuration = 1;
  film.director->object->SetActive(false);
  const Ref<TimelinePlayback> playback = film.director->object->Add<TimelinePlayback>();
  playback->updateMode = TimelinePlayback::UpdateMode::EachStep;
  const Ref<TriggerSceneObjectActivation> light = world::Make<TriggerSceneObjectActivation>();
  light->m_Items = {{film.thing}};
  light->Reset();
  const Ref<DirectorActionDelegate> others = film.director->object->Add<DirectorActionDelegate>();
  others->actions = {{"Trigger", light->object}, {"Reset", light->object}};
  const Ref<DirectorStopAction> end = film.director->object->Add<DirectorStopAction>();
  ASSERT_TRUE(ReadField(end->Event, "Invoke(Trigger)", *film.director->object));
  film.director->object->SetActive(true);
  world::Play(.5);
  EXPECT_NEAR(film.director->Time(), .5f, .1f);
  whole.race->togglePause(PauseSwitch::On);
  world::Play(2);
  EXPECT_NEAR(film.director->Time(), .5f, .1f);
  EXPECT_FALSE(film.thing->IsActive());
  whole.race->SetEngineState(ENGINESTATE::running);
  world::Play(3);
  EXPECT_TRUE(film.thing->IsActive());
  EXPECT_FALSE(film.director->object->IsActive());
}
