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

// Shows an effect during a part of the film. Its component has to be TimeControlled, so that it follows the film's time.
static void AddEffect(TimelineDirector& film, Ref<SceneObject> effect, float from, float duration) {
  const auto track = std::make_shared<engine::ControlTrack>(effect->name);
  track->Add(from, duration);
  film.GetTimeline()->tracks.push_back(track);
  film.SetBinding(*track, effect);
}

// Makes the film call an operation of OpeningFilms, such as "Roar". T: when; DirectorPlayAction at the start, DirectorStopAction at
// the end
template <class T> static void AddCallback(TimelineDirector& film, const char* operation) {
  const Ref<T> action = film.object->Add<T>();
  const bool isFound = ReadField(action->Event, operation, *film.object);
  if (!isFound) throw std::logic_error(std::string("no component above the film declares ") + operation);
}

// Adds a camera that is held by hand. shake: factor on its movements
static Ref<VirtualCamera> AddHandCamera(
    SceneObject& root, const char* name, Ref<Transform> lookAt, float shake, const VirtualCameraSettings& settings) {
  const Ref<VirtualCamera> camera = AddVirtualCamera(root, name, settings);
  camera->lookAt = lookAt;
  camera->noise = &NoiseProfile::Handheld();
  camera->amplitudeGain = shake;
  return camera;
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

// Adds a film that shows the truck from the front and from above its chimneys, then the player behind it.
Ref<TimelineDirector> AddBossFilm(SceneObject& parent) {
  constexpr int lastRival = 99;  // the boss; too high an index selects the last rival
  SceneObject& root = *SceneObject::Create("boss film", &parent);
  root.SetActive(false);
  // The truck is slower than the other rivals, so that it stays behind them.
  root.Add<TimelineCarIntro>()->cars = {{.car = TimelineCarIntro::CarType::AllRivals, .speedMultiplier = .62f},
      {.car = TimelineCarIntro::CarType::Rival, .carIndex = lastRival, .speedMultiplier = .45f}};
  const Ref<TimelineObjectBind> truck = SceneObject::Create("truck", &root)->Add<TimelineObjectBind>();
  truck->bind = TimelineObjectBind::Binding::RivalCar;
  truck->rivalIndex = lastRival;
  const Ref<TimelineObjectBind> player = SceneObject::Create("player", &root)->Add<TimelineObjectBind>();
  player->bind = TimelineObjectBind::Binding::PlayerCar;
  const Ref<Transform> cab = AddMarker(*truck->object, "cab", {0, 1.9f, 2}), seat = AddMarker(*player->object, "seat", {0, .8f, 0});
  const auto addFollower = [&](const char* name, Vector3 offset, Ref<Transform> target, const VirtualCameraSettings& settings) {
    const Ref<VirtualCamera> camera = AddHandCamera(root, name, target, /*shake=*/.6f, settings);
    camera->follow = target->Parent();
    camera->followOffset = offset;
    return camera;
  };
  const Ref<TimelineDirector> film = AddCameraTimeline(root,
      {{.camera = addFollower("ahead", {1.4f, 1.5f, 21}, cab, {.fieldOfView = 32})},
          {.camera = addFollower("over", {-2.6f, 4.6f, 11}, cab, {.fieldOfView = 48}), .from = 2.2f},
          {.camera = addFollower("player from the front", {2.3f, .75f, 7.6f}, seat, {.fieldOfView = 44}), .from = 3.4f}},
      /*length=*/4.8f);
  AddSlowMotion(*film, {.from = 2.3f, .duration = .5f, .speed = .25f});  // during the view from above
  AddScrapingSparks(*film, *truck->object);
  AddCallback<DirectorPlayAction>(*film, "ShowTitle");
  AddCallback<DirectorStopAction>(*film, "Roar");
  return film;
}

// The film in which the player's car passes the cameras
static constexpr float wayStart = 90, wayEnd = 215;  // z of the player's car at the film's beginning and end
static constexpr float passingLength = 5;            // s

// Adds tyre smoke over the place from which the car has come.
static void AddStartSmoke(TimelineDirector& film, Ref<KovraEngine::PointPath> way) {
  const Ref<KovraEngine::FxSmokeTyrePath> smoke = SceneObject::Create("smoke", film.object)->Add<KovraEngine::FxSmokeTyrePath>();
  for (float side : {-.8f, .8f}) {
    const Ref<FxSmokeTyre> tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy(smoke->object)->Get<FxSmokeTyre>();
    tyre->object->Transform()->SetLocalPosition({side, .2f, wayStart + 2});
    smoke->smokeTyres.push_back(tyre);
  }
  smoke->surfaceType = Kovra::RoadSurfaceType::Asphalt;
  smoke->smokePath = way;
  smoke->emission.emissionRate = 12;      // number of particles
  smoke->emission.timeRange = {0, .13f};  // fractions of the way
  smoke->emission.timeAlongPath = .5f;    // s between the first particle and the last one
  AddEffect(film, smoke->object, /*from=*/0, /*duration=*/2.6f);
}

// Adds the film's cameras: at the roadside, above the road, beside the car, and last the race's own one.
static Ref<TimelineDirector> AddPassingCameras(SceneObject& root, const Piece& piece, SceneObject& player) {
  constexpr float shake = .5f;
  const auto addStanding = [&](const char* name, Vector3 offset) {
    const Ref<VirtualCamera> camera = AddHandCamera(root, name, player.Transform(), shake, {.fieldOfView = 40});
    camera->object->Transform()->SetLocalPosition(FilmPosition(piece, offset));
    return camera;
  };
  const Ref<Transform> roadAhead = AddMarker(player, "road", {0, 1.2f, 5});
  const Ref<VirtualCamera> beside = AddHandCamera(root, "beside", roadAhead, shake, {.fieldOfView = 58});
  beside->follow = player.Transform();
  beside->followOffset = {2.4f, 1.2f, -6};
  const Ref<VirtualCamera> chase = AddHandCamera(root, "chase", player.Transform(), shake, {.fieldOfView = 60});
  chase->object->Add<KovraEngine::VirtualCameraProxy>();
  return AddCameraTimeline(root,
      {{.camera = addStanding("roadside", {EmptyRoadEdge(piece), .9f, 116})},
          {.camera = addStanding("over", {-3.5f, 7.5f, 172}), .from = 1.4f}, {.camera = beside, .from = 2.8f},
          {.camera = chase, .from = 3.4f, .glide = 1.4f}},
      passingLength);
}

// Makes the film advance with the car's position, so that even a fast car never drives out of the picture.
static void FollowWay(TimelineDirector& film, Ref<KovraEngine::PointPath> way, Ref<SceneObject> player) {
  constexpr const char* reference = "way";
  const auto playback = std::make_shared<PathPlaybackTrack>("Way");
  playback->Add(0, passingLength, reference);
  film.GetTimeline()->tracks.push_back(playback);
  film.SetBinding(*playback, player);
  film.SetReference(reference, way);
  film.object->Add<TimelinePlayback>()->updateMode = TimelinePlayback::UpdateMode::EachFrame;
}

// Shows the player from the roadside, from above the road and from beside, until the race's own camera takes over.
Ref<TimelineDirector> AddPassingFilm(SceneObject& parent, const Piece& piece) {
  SceneObject& root = *SceneObject::Create("passing film", &parent);
  root.SetActive(false);
  const Ref<TimelineObjectBind> player = SceneObject::Create("player", &root)->Add<TimelineObjectBind>();
  player->bind = TimelineObjectBind::Binding::PlayerCar;
  const Ref<TimelineDirector> film = AddPassingCameras(root, piece, *player->object);
  const Ref<KovraEngine::PointPath> way = SceneObject::Create("way", &root)->Add<KovraEngine::PointPath>();
  way->points.Set({{0, 0, wayStart}, {0, 0, wayEnd}});
  AddSlowMotion(*film, {.from = .4f, .duration = .95f, .speed = .3f});  // as the car passes
  AddStartSmoke(*film, way);
  FollowWay(*film, way, player->object);  // last, since it sets the film's time: tracks after it would already show the next moment
  AddCallback<DirectorPlayAction>(*film, "ShowTitle");
  return film;
}

}  // namespace content
