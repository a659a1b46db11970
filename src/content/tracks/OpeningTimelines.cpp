// Films of rolling starts that follow a timeline: a boss truck ahead of the player, or the player from the roadside.
#include "content/race/RaceCameras.h"
#include "content/tracks/OpeningFilms.h"
#include "engine/animation/TimelineTracks.h"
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
#include "game/race/cinematics/TimelinePlayback.h"
#include "game/race/effects/FxParticlesPath.h"
#include "game/race/track/Paths.h"

using KovraEngine::PointPath, KovraEngine::Timeline::DirectorAction, KovraEngine::Timeline::DirectorPlayAction,
    KovraEngine::Timeline::DirectorStopAction, KovraEngine::Timeline::PathPlaybackTrack, KovraEngine::Timeline::TimelineCarIntro,
    KovraEngine::Timeline::TimelineObjectBind, KovraEngine::Timeline::TimelinePlayback;

namespace content {

// ---- parts of both films

namespace {
struct SlowMotionSound : engine::TimelineBehaviour {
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
  sound->clips = {{
      .name = "Slow",
      .start = settings.from,
      .duration = settings.duration,
      .behaviour = std::make_shared<SlowMotionSound>(),
  }};
  film.GetTimeline()->tracks.insert(film.GetTimeline()->tracks.end(), {slow, sound});
}

// Shows an effect during a part of the film. Its component has to be TimeControlled, so that it follows the film's time.
static void AddEffect(TimelineDirector& film, Ref<SceneObject> effect, float from, float duration) {
  const auto track = std::make_shared<engine::ControlTrack>(effect->name);
  track->Add(from, duration);
  film.GetTimeline()->tracks.push_back(track);
  film.SetBinding(*track, effect);
}

// Makes an action call an operation of OpeningFilms, such as "Roar".
static void SetCallback(DirectorAction& action, const char* operation) {
  const bool isFound = ReadField(action.Event, operation, *action.object);
  if (!isFound) throw std::logic_error(std::string("no component above the film declares ") + operation);
}

// Adds a camera that is held by hand. shake: factor on its movements
static Ref<VirtualCamera> AddHandCamera(SceneObject& root, const char* name, float shake, const VirtualCameraSettings& settings) {
  const Ref<VirtualCamera> camera = AddVirtualCamera(root, name, settings);
  camera->noise = &NoiseProfile::Handheld();
  camera->amplitudeGain = shake;
  return camera;
}

// Adds an object that follows a car of the race. The cars themselves don't exist yet when the film is made.
static Ref<TimelineObjectBind> AddCarFollower(SceneObject& root, const char* name, TimelineObjectBind::Binding car) {
  const Ref<TimelineObjectBind> follower = SceneObject::Create(name, &root)->Add<TimelineObjectBind>();
  follower->bind = car;
  return follower;
}

// ---- the film that introduces a boss truck

static constexpr int lastRival = 99;  // the boss; too high an index selects the last rival

// Adds three cameras. The first is ahead of the truck, the second above the truck's chimneys, and the third in front of the
// player's car, which follows the truck.
static Ref<TimelineDirector> AddBossCameras(SceneObject& root, SceneObject& truck, SceneObject& player) {
  const Ref<Transform> cab = AddMarker(truck, "cab", {0, 1.9f, 2}), seat = AddMarker(player, "seat", {0, .8f, 0});
  const auto addCamera = [&](const char* name, Vector3 offset, const VirtualCameraSettings& settings) {
    const Ref<VirtualCamera> camera = AddHandCamera(root, name, /*shake=*/.6f, settings);
    camera->follow = settings.lookAt->Parent();  // the vehicle that has the marker lookAt
    camera->followOffset = offset;
    return camera;
  };
  const Ref<VirtualCamera> ahead = addCamera("ahead", {1.4f, 1.5f, 21}, {.fieldOfView = 32, .lookAt = cab});
  const Ref<VirtualCamera> above = addCamera("over", {-2.6f, 4.6f, 11}, {.fieldOfView = 48, .lookAt = cab});
  const Ref<VirtualCamera> front = addCamera("player from the front", {2.3f, .75f, 7.6f}, {.fieldOfView = 44, .lookAt = seat});
  return AddCameraTimeline(
      root, {{.camera = ahead}, {.camera = above, .from = 2.2f}, {.camera = front, .from = 3.4f}}, /*length=*/4.8f);
}

// Adds sparks below the truck, where a plate scrapes over the road.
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

Ref<TimelineDirector> AddBossFilm(SceneObject& parent) {
  SceneObject& root = *SceneObject::Create("boss film", &parent);
  root.SetActive(false);
  // The truck is slower than the other rivals, so that it stays behind them.
  root.Add<TimelineCarIntro>()->cars = {{.car = TimelineCarIntro::CarType::AllRivals, .speedMultiplier = .62f},
      {.car = TimelineCarIntro::CarType::Rival, .carIndex = lastRival, .speedMultiplier = .45f}};
  const Ref<TimelineObjectBind> truck = AddCarFollower(root, "truck", TimelineObjectBind::Binding::RivalCar);
  truck->rivalIndex = lastRival;
  const Ref<TimelineObjectBind> player = AddCarFollower(root, "player", TimelineObjectBind::Binding::PlayerCar);

  const Ref<TimelineDirector> film = AddBossCameras(root, *truck->object, *player->object);
  AddSlowMotion(*film, {.from = 2.3f, .duration = .5f, .speed = .25f});  // during the view from above
  AddScrapingSparks(*film, *truck->object);
  SetCallback(*root.Add<DirectorPlayAction>(), "ShowTitle");
  SetCallback(*root.Add<DirectorStopAction>(), "Roar");
  return film;
}

// ---- the film in which the player's car passes the cameras

static constexpr float pathStart = 90, pathEnd = 215;  // z of the player's car at the film's beginning and end
static constexpr float passingLength = 5;              // s

// Adds four cameras: at the roadside, above the road, beside the car, and last the race's own one.
static Ref<TimelineDirector> AddPassingCameras(SceneObject& root, const Piece& piece, SceneObject& player) {
  constexpr float shake = .5f;
  const auto addStanding = [&](const char* name, Vector3 place) {
    const Ref<VirtualCamera> camera = AddHandCamera(root, name, shake, {.fieldOfView = 40, .lookAt = player.Transform()});
    camera->object->Transform()->SetLocalPosition(FilmPosition(piece, place));
    return camera;
  };
  const Ref<Transform> roadAhead = AddMarker(player, "road", {0, 1.2f, 5});
  const Ref<VirtualCamera> beside = AddHandCamera(root, "beside", shake, {.fieldOfView = 58, .lookAt = roadAhead});
  beside->follow = player.Transform();
  beside->followOffset = {2.4f, 1.2f, -6};
  const Ref<VirtualCamera> chase = AddHandCamera(root, "chase", shake, {.fieldOfView = 60, .lookAt = player.Transform()});
  chase->object->Add<KovraEngine::VirtualCameraProxy>();  // copies the race's camera
  const Ref<VirtualCamera> roadside = addStanding("roadside", {EmptyRoadEdge(piece), .9f, 116});
  const Ref<VirtualCamera> above = addStanding("over", {-3.5f, 7.5f, 172});
  return AddCameraTimeline(root,
      {
          {.camera = roadside},
          {.camera = above, .from = 1.4f},
          {.camera = beside, .from = 2.8f},
          {.camera = chase, .from = 3.4f, .glide = 1.4f},
      },
      passingLength);
}

// Adds tyre smoke over the place from which the car has come.
static void AddStartSmoke(TimelineDirector& film, Ref<PointPath> path) {
  const Ref<KovraEngine::FxSmokeTyrePath> smoke = SceneObject::Create("smoke", film.object)->Add<KovraEngine::FxSmokeTyrePath>();
  for (float side : {-.8f, .8f}) {
    const Ref<FxSmokeTyre> tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy(smoke->object)->Get<FxSmokeTyre>();
    tyre->object->Transform()->SetLocalPosition({side, .2f, pathStart + 2});
    smoke->smokeTyres.push_back(tyre);
  }
  smoke->surfaceType = Kovra::RoadSurfaceType::Asphalt;
  smoke->smokePath = path;
  smoke->emission.emissionRate = 12;      // number of particles
  smoke->emission.timeRange = {0, .13f};  // fractions of the path
  smoke->emission.timeAlongPath = .5f;    // s between the first particle and the last one
  AddEffect(film, smoke->object, /*from=*/0, /*duration=*/2.6f);
}

// Makes the film advance with the car's position on the path, so that even a fast car never drives out of the picture.
static void AdvanceWithCar(TimelineDirector& film, Ref<PointPath> path, Ref<SceneObject> player) {
  constexpr const char* reference = "way";
  const auto playback = std::make_shared<PathPlaybackTrack>("Way");
  playback->Add(0, passingLength, reference);
  film.GetTimeline()->tracks.push_back(playback);
  film.SetBinding(*playback, player);
  film.SetReference(reference, path);
  film.object->Add<TimelinePlayback>()->updateMode = TimelinePlayback::UpdateMode::EachFrame;
}

Ref<TimelineDirector> AddPassingFilm(SceneObject& parent, const Piece& piece) {
  SceneObject& root = *SceneObject::Create("passing film", &parent);
  root.SetActive(false);
  const Ref<SceneObject> player = AddCarFollower(root, "player", TimelineObjectBind::Binding::PlayerCar)->object;
  const Ref<TimelineDirector> film = AddPassingCameras(root, piece, *player);
  const Ref<PointPath> path = SceneObject::Create("way", &root)->Add<PointPath>();
  path->points.Set({{0, 0, pathStart}, {0, 0, pathEnd}});
  AddSlowMotion(*film, {.from = .4f, .duration = .95f, .speed = .3f});  // as the car passes
  AddStartSmoke(*film, path);
  AdvanceWithCar(*film, path, player);  // last, since it sets the film's time: tracks after it would already show the next moment
  SetCallback(*root.Add<DirectorPlayAction>(), "ShowTitle");
  return film;
}

}  // namespace content
