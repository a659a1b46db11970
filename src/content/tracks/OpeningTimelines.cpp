// Films of rolling starts that follow a timeline: a boss truck ahead of the player, or the player from the roadside.
#include "content/race/RaceCameras.h"
#include "content/tracks/OpeningFilms.h"
#include "engine/animation/Timeline.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/VirtualCameraExtensions.h"
#include "game/race/cinematics/DirectorActions.h"
#include "game/race/cinematics/GameTimeline.h"
#include "game/race/cinematics/PathTracks.h"
#include "game/race/cinematics/TimelineCarIntro.h"
#include "game/race/cinematics/TimelineObjectBind.h"
#include "game/race/effects/FxParticlesPath.h"
#include "game/race/track/Paths.h"

using KovraEngine::Timeline::DirectorPlayAction, KovraEngine::Timeline::DirectorStopAction,
    KovraEngine::Timeline::PathPlaybackTrack, KovraEngine::Timeline::TimelineCarIntro, KovraEngine::Timeline::TimelineObjectBind,
    KovraEngine::Timeline::TimelinePlayback;

namespace content {

namespace {
// The sounds of a slow motion.
struct SlowSound : engine::TimelineBehaviour {
  void AtClipStart(const engine::TimelineMoment&) override { Data_Audio::sounds().UIGameSlowMotionOn()->Play(); }
  void AtClipStop(const engine::TimelineMoment&) override { Data_Audio::sounds().UIGameSlowMotionOff()->Play(); }
};

struct SlowMotion {
  float from;      // s
  float duration;  // s
  float speed;     // fraction of the game's speed
};
}  // namespace

// Adds a slow motion with its sounds.
static void AddSlowMotion(TimelineDirector& film, const SlowMotion& settings) {
  const auto slow = std::make_shared<KovraEngine::Timeline::TimeScaleTrack>("Slow");
  slow->Add(settings.from, settings.duration, settings.speed, Curve::Lines({{0, 0}, {.15f, 1}, {.7f, 1}, {1, 0}}));
  const auto sound = std::make_shared<engine::TimelineTrack>("Sound");
  sound->clips = {{"Slow", settings.from, settings.duration, /*easeIn=*/0, /*easeOut=*/0, std::make_shared<SlowSound>()}};
  film.GetTimeline()->tracks.insert(film.GetTimeline()->tracks.end(), {slow, sound});
}

// Shows a time-controlled object during a part of the film.
static void AddEffect(TimelineDirector& film, Ref<SceneObject> effect, float from, float duration) {
  const auto track = std::make_shared<engine::ControlTrack>(effect->name);
  track->Add(from, duration);
  film.GetTimeline()->tracks.push_back(track);
  film.SetBinding(*track, effect);
}

// Adds an action to the film that calls an operation of a component above it.
template <class T> static void AddCallback(TimelineDirector& film, const char* operation) {
  const Ref<T> action = film.object->Add<T>();
  if (!ReadField(action->Event, operation, *film.object)) throw std::logic_error(operation);
}

// Sparks below the truck, where a plate scrapes over the road.
static void AddScrapingSparks(TimelineDirector& film, SceneObject& truck) {
  for (float side : {-1.2f, 1.2f}) {
    const Ref<KovraEngine::FxSparkEmitter> scrape =
        SceneObject::Create(side < 0 ? "left sparks" : "right sparks", &truck)->Add<KovraEngine::FxSparkEmitter>();
    scrape->object->Transform()->SetLocalPosition({side, .1f, 3.4f});
    scrape->object->Transform()->SetLocalEulerAngles({-12, 180, 0});
    scrape->sparks = Resources::Load<FxSpark>("fx_sparks")->object->Copy(scrape->object)->Get<FxSpark>();
    AddEffect(film, scrape->object, /*from=*/.2f, /*duration=*/4.4f);
  }
}

// Shows the truck from the front and from above its chimneys, then the player behind it.
Ref<TimelineDirector> AddBossFilm(SceneObject& parent) {
  constexpr int lastRival = 99;  // the boss; too high an index selects the last rival
  SceneObject& root = *SceneObject::Create("boss film", &parent);
  root.SetActive(false);
  // The other rivals get away, but the truck doesn't catch up with cars ahead of it.
  root.Add<TimelineCarIntro>()->cars = {{.car = TimelineCarIntro::CarType::AllRivals, .speedMultiplier = .62f},
      {.car = TimelineCarIntro::CarType::Rival, .carIndex = lastRival, .speedMultiplier = .45f}};
  const Ref<TimelineObjectBind> truck = SceneObject::Create("truck", &root)->Add<TimelineObjectBind>();
  truck->bind = TimelineObjectBind::Binding::RivalCar;
  truck->rivalIndex = lastRival;
  const Ref<TimelineObjectBind> hunter = SceneObject::Create("hunter", &root)->Add<TimelineObjectBind>();
  hunter->bind = TimelineObjectBind::Binding::PlayerCar;
  const Ref<Transform> cab = AddMarker(*truck->object, "cab", {0, 1.9f, 2}), seat = AddMarker(*hunter->object, "seat", {0, .8f, 0});
  const auto addCamera = [&](const char* name, Vector3 offset, Ref<Transform> target, VirtualCameraSettings settings) {
    const Ref<VirtualCamera> camera = AddVirtualCamera(root, name, settings);
    camera->follow = target->Parent();
    camera->followOffset = offset;
    camera->lookAt = target;
    camera->noise = &NoiseProfile::Handheld();
    camera->amplitudeGain = .6f;
    return camera;
  };
  const Ref<TimelineDirector> film = AddCameraTimeline(root,
      {{.camera = addCamera("ahead", {1.4f, 1.5f, 21}, cab, {.fieldOfView = 32})},
          {.camera = addCamera("over", {-2.6f, 4.6f, 11}, cab, {.fieldOfView = 48}), .from = 2.2f},
          {.camera = addCamera("after", {2.3f, .75f, 7.6f}, seat, {.fieldOfView = 44}), .from = 3.4f}},
      /*length=*/4.8f);
  AddSlowMotion(*film, {.from = 2.3f, .duration = .5f, .speed = .25f});  // during the view from above
  AddScrapingSparks(*film, *truck->object);
  AddCallback<DirectorPlayAction>(*film, "ShowTitle");
  AddCallback<DirectorStopAction>(*film, "Roar");
  return film;
}

// Tyre smoke over the place from which the car has come.
static void AddStartSmoke(TimelineDirector& film, Ref<KovraEngine::PointPath> path) {
  const Ref<KovraEngine::FxSmokeTyrePath> smoke = SceneObject::Create("smoke", film.object)->Add<KovraEngine::FxSmokeTyrePath>();
  for (float side : {-.8f, .8f}) {
    const Ref<FxSmokeTyre> tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy(smoke->object)->Get<FxSmokeTyre>();
    tyre->object->Transform()->SetLocalPosition({side, .2f, 92});
    smoke->smokeTyres.push_back(tyre);
  }
  smoke->surfaceType = Kovra::RoadSurfaceType::Asphalt;
  smoke->smokePath = path;
  smoke->emission.emissionRate = 12;
  smoke->emission.timeRange = {0, .13f};
  smoke->emission.timeAlongPath = .5f;
  AddEffect(film, smoke->object, /*from=*/0, /*duration=*/2.6f);
}

// Shows the player from the roadside, from above the road and from beside, until the race's own camera takes over. The film
// advances with the car's position, so that even a fast car never drives out of the picture.
Ref<TimelineDirector> AddPassingFilm(SceneObject& parent, const Piece& piece) {
  SceneObject& root = *SceneObject::Create("passing film", &parent);
  root.SetActive(false);
  const Ref<TimelineObjectBind> player = SceneObject::Create("player", &root)->Add<TimelineObjectBind>();
  player->bind = TimelineObjectBind::Binding::PlayerCar;
  const auto addCamera = [&](const char* name, Vector3 offset, VirtualCameraSettings settings) {
    const Ref<VirtualCamera> camera = AddVirtualCamera(root, name, settings);
    camera->object->Transform()->SetLocalPosition(offset);
    camera->lookAt = player->object->Transform();
    camera->noise = &NoiseProfile::Handheld();
    camera->amplitudeGain = .5f;
    return camera;
  };
  const Ref<VirtualCamera> besideCamera = addCamera("beside", {}, {.fieldOfView = 58}),
                           chaseCamera = addCamera("chase", {}, {.fieldOfView = 60});
  besideCamera->follow = player->object->Transform();
  besideCamera->followOffset = {2.4f, 1.2f, -6};
  besideCamera->lookAt = AddMarker(*player->object, "road", {0, 1.2f, 5});
  chaseCamera->object->Add<KovraEngine::VirtualCameraProxy>();
  const Ref<TimelineDirector> film = AddCameraTimeline(root,
      {{addCamera("roadside", FilmPosition(piece, {EmptyRoadEdge(piece), .9f, 116}), {.fieldOfView = 40})},
          {.camera = addCamera("over", FilmPosition(piece, {-3.5f, 7.5f, 172}), {.fieldOfView = 40}), .from = 1.4f},
          {.camera = besideCamera, .from = 2.8f}, {.camera = chaseCamera, .from = 3.4f, .glide = 1.4f}},
      /*length=*/5);
  const Ref<KovraEngine::PointPath> path = SceneObject::Create("way", &root)->Add<KovraEngine::PointPath>();
  path->points.Set({{0, 0, 90}, {0, 0, 215}});
  const auto playback = std::make_shared<PathPlaybackTrack>("Way");
  playback->Add(0, 5, "way");
  AddSlowMotion(*film, {.from = .4f, .duration = .95f, .speed = .3f});  // as the car passes
  AddStartSmoke(*film, path);
  film->GetTimeline()->tracks.push_back(playback);  // last, so that all other tracks are in the same frame
  film->SetBinding(*playback, player->object);
  film->SetReference("way", path);
  root.Add<TimelinePlayback>()->updateMode = TimelinePlayback::UpdateMode::EachFrame;
  AddCallback<DirectorPlayAction>(*film, "ShowTitle");
  return film;
}

}  // namespace content
