// Films of rolling starts, which show the first stretch of road below the race's title.
#include "content/cars/Models.h"
#include "content/race/RaceTemplates.h"
#include "content/tracks/PieceNodes.h"
#include "core/TextHash.h"
#include "core/motion/LookAt.h"
#include "engine/animation/Timeline.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/cameras/VirtualCameraExtensions.h"
#include "game/race/cinematics/DirectorActions.h"
#include "game/race/cinematics/GameTimeline.h"
#include "game/race/cinematics/PathTracks.h"
#include "game/race/cinematics/TimelineBinding.h"
#include "game/race/effects/FxParticlesPath.h"
#include "game/race/session/CarManager.h"
#include "game/race/setpieces/Drones.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/Paths.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"

using KovraEngine::CameraNoiseObject, KovraEngine::RSCameraRig, KovraEngine::RSMotionFlow, KovraEngine::TrackPiece,
    KovraEngine::Timeline::DirectorPlayAction, KovraEngine::Timeline::DirectorStopAction, KovraEngine::Timeline::PathPlaybackTrack,
    KovraEngine::Timeline::TimelineCarIntro, KovraEngine::Timeline::TimelineObjectBind, KovraEngine::Timeline::TimelinePlayback;

namespace content {
namespace {
constexpr float titleTime = 3;  // s

// Gives its track piece one of the films below this object, or none; then the race uses its own rolling starts. The same race
// always begins with the same film. Where a boss truck drives, the film introduces the truck.
class OpeningFilms : public Component {
 public:
  std::vector<Ref<RSCameraRig>> rigs;
  Ref<TimelineDirector> boss, passing;
  Ref<DroneController> drone;
  bool isFilming = false, isTitleShown = false;
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(rigs);
    FIELD(boss);
    FIELD(passing);
    FIELD(drone);
    CALL(ShowTitle);
    CALL(Roar);
  }
  void AtCreation() override {
    const Row<DRace> race = GameEngine::currentRace;
    const Ref<TrackPiece> piece = object->Get<TrackPiece>(Scope::Ancestors);
    if (!race || !piece || race->introType != "rolling_random") return;
    const Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
    const Ref<LevelController> level = controller ? controller->Level() : nullptr;
    isTitleShown = level && level->cinematicIntro;                 // the film before this one has shown the title
    const size_t choice = TextHash(race->id) % (rigs.size() + 2);  // a rig, the passing film, or none
    if (race->HasStoryID(NODE_ID::G)) piece->RSDirector = boss;
    else if (choice == rigs.size()) piece->RSDirector = passing;
    else if (choice < rigs.size()) {
      piece->RSCameraRig = rigs[choice];
      if (isTitleShown)
        for (const Ref<RSMotionFlow>& flow : rigs[choice]->rsMotionStack) flow->superTag.clear();
    }
  }
  // Shows a drone that films the start, until the race is under way; not during the films before it.
  void EachFrame() override {
    const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
    drone->object->SetActive(race && race->EngineState() != ENGINESTATE::cinematic);
    if (!drone->object->IsActive()) return;
    const bool isOver = race->EngineState() == ENGINESTATE::running;
    if (!GameEngine::PlayerCar() || (isFilming && !isOver)) return;
    isFilming = true;
    drone->SetTarget(isOver ? nullptr : GameEngine::PlayerCar()->object->Transform());
    if (isOver) SetEnabled(false);
  }
  void ShowTitle() {
    const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
    if (race && !isTitleShown) race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::displaySuper, .eventParam = titleTime});
  }
  void Roar() {  // the truck's engine revs up
    const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
    if (!race) return;  // the game ends
    const auto& rivals = race->CarManager()->GetRivalCarsNonAlloc();
    if (!rivals.empty() && rivals.back()) Data_Audio::sounds().EngineRevHigh()->Play(rivals.back()->object);
  }
};
REGISTER(OpeningFilms);

// Camera positions are given in metres: to the right of the player's lane, up, and along the road, whatever its direction.
Vector3 FilmOrigin(const Piece& piece) { return {piece.startGrid.front().position.x, piece.startGrid.front().position.y, 0}; }
constexpr float lane = -3.6f;                 // m from the middle of the road
constexpr float left = -5.4f, right = 12.6f;  // edges of the road, from the player's lane
Vector3 FilmPosition(const Piece& piece, Vector3 offset) {
  return piece.PositionAt(offset.z, lane + offset.x, offset.y) - FilmOrigin(piece);
}
// Returns the road's edge without targets. They start straight ahead; where the road bends to the left, they get to its right edge.
float EmptySide(const Piece& piece) { return piece.exit.x < 0 ? left : right; }

// A camera movement: while the car drives from `from` to `to`, the camera moves from eyeFrom to eyeTo.
struct Shot {
  float from;  // z of the car
  float to;
  Vector3 eyeFrom;
  Vector3 eyeTo;
  float fieldOfViewFrom;  // degrees
  float fieldOfViewTo;
  float slowFrom = 1;  // fraction of the way from which on it is in slow motion
  bool hasTitle = false;
};

Ref<Transform> AddMarker(SceneObject& parent, const char* name, Vector3 offset) {
  const Ref<Transform> marker = SceneObject::Create(name, &parent)->Transform();
  marker->SetLocalPosition(offset);
  return marker;
}

Ref<RSMotionFlow> AddShot(SceneObject& rig, const Piece& piece, const Shot& shot) {
  SceneObject& root = *SceneObject::Create("shot", &rig);
  const Ref<RSMotionFlow> flow = root.Add<RSMotionFlow>();
  flow->SegmentEntrance = AddMarker(root, "entrance", {0, 0, shot.from});
  flow->SegmentExit = AddMarker(root, "exit", {0, 0, shot.to});
  flow->locatorA = AddMarker(root, "A", FilmPosition(piece, shot.eyeFrom));
  flow->locatorB = AddMarker(root, "B", FilmPosition(piece, shot.eyeTo));
  flow->leadInCurve = Curve::Constant(1);  // a cut
  flow->FOVCurve = Curve::Linear(0, shot.fieldOfViewFrom, 1, shot.fieldOfViewTo);
  flow->ambientRumble = 1.5f;
  if (shot.hasTitle) {
    flow->superTag = "title";
    flow->superDuration = titleTime;
  }
  if (shot.slowFrom >= 1) return flow;
  flow->HasSlowMoPhase = true;
  flow->slowMoInPoint = shot.slowFrom;
  flow->slowMoDuration = 1.5f;
  flow->timeScaleCurve = Curve::Lines({{0, 1}, {.15f, .22f}, {.8f, .22f}, {1, 1}});
  return flow;
}

Ref<RSCameraRig> AddRig(SceneObject& parent, const Piece& piece, std::initializer_list<Shot> shots) {
  const Ref<RSCameraRig> rig = SceneObject::Create("rig", &parent)->Add<RSCameraRig>();
  rig->UseManualOpponentSpawns = false;
  for (const Shot& shot : shots) rig->rsMotionStack.push_back(AddShot(*rig->object, piece, shot));
  return rig;
}

// In these three films, the player starts some 90 m along the road, and the targets stand 85 m ahead of that.

// From the right edge of the road, then from above the left lane.
Ref<RSCameraRig> AddRoadsideRig(SceneObject& parent, const Piece& piece) {
  const Shot fromEdge{.from = 80,
      .to = 132,
      .eyeFrom = {right, 2, 126},
      .eyeTo = {right, 1.8f, 131},
      .fieldOfViewFrom = 46,
      .fieldOfViewTo = 36,
      .slowFrom = .62f,
      .hasTitle = true};
  const Shot fromAbove{
      .from = 132, .to = 200, .eyeFrom = {-6, 5.5f, 150}, .eyeTo = {-2.5f, 3, 196}, .fieldOfViewFrom = 48, .fieldOfViewTo = 62};
  return AddRig(parent, piece, {fromEdge, fromAbove});
}

// The camera comes down from high above the road; then it stands beside the road.
Ref<RSCameraRig> AddCraneRig(SceneObject& parent, const Piece& piece) {
  const float emptySide = EmptySide(piece);
  const Shot descent{.from = 80,
      .to = 130,
      .eyeFrom = {0, 16, 146},
      .eyeTo = {1.5f, 3.6f, 150},
      .fieldOfViewFrom = 50,
      .fieldOfViewTo = 34,
      .hasTitle = true};
  const Shot fromEdge{.from = 130,
      .to = 200,
      .eyeFrom = {emptySide, .9f, 160},
      .eyeTo = {emptySide, 1.3f, 204},
      .fieldOfViewFrom = 40,
      .fieldOfViewTo = 58,
      .slowFrom = .3f};
  return AddRig(parent, piece, {descent, fromEdge});
}

// The camera moves along close to the car, then waits above the road ahead.
Ref<RSCameraRig> AddCloseRig(SceneObject& parent, const Piece& piece) {
  const Shot alongside{.from = 80,
      .to = 124,
      .eyeFrom = {5.4f, 2.2f, 102},
      .eyeTo = {5, 2.1f, 128},
      .fieldOfViewFrom = 50,
      .fieldOfViewTo = 40,
      .slowFrom = .4f,
      .hasTitle = true};
  const Shot fromAbove{
      .from = 124, .to = 198, .eyeFrom = {-5, 5.4f, 164}, .eyeTo = {-1.5f, 3.8f, 196}, .fieldOfViewFrom = 42, .fieldOfViewTo = 58};
  return AddRig(parent, piece, {alongside, fromAbove});
}

Ref<DroneController> AddDrone(SceneObject& parent) {
  const Ref<SceneObject> drone = SceneObject::Create("drone", &parent);
  drone->Transform()->SetLocalPosition({-5, 6, 104});
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  const Brush shell{0xE8EAEC, Surface::Car, .4f, 2}, dark{0x1B1E23}, lamp{0xFF3020, Surface::Glow};
  builder.Box({0, 0, 0}, {.34f, .14f, .46f}, shell);
  builder.Box({0, -.13f, .16f}, {.16f, .14f, .18f}, dark);  // camera
  builder.Box({0, .02f, -.26f}, {.08f, .05f, .04f}, lamp);
  for (float x : {-.42f, .42f})
    for (float z : {-.42f, .42f}) {
      builder.Beam({0, 0, 0}, {x, .05f, z}, .045f, dark);
      builder.Column({x, .09f, z}, .27f, .27f, .015f, 12, {0x5A6068});
    }
  const Ref<MeshRenderer> body = AddPiece(*drone, "body", std::move(mesh));
  body->castsShadow = true;
  body->object->Add<CameraNoiseObject>();  // it hovers
  const Ref<LerpToOffsetPosition> follower = drone->Add<LerpToOffsetPosition>();
  follower->offset = {6, 6.5f, 21};  // at speed the drone falls back by some metres, and stays clear of the cameras
  follower->lerpAmount = 8;
  drone->Add<LookTowards>();
  return drone->Add<DroneController>();
}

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
// Adds a slow motion with its sounds.
void AddSlowMotion(TimelineDirector& film, const SlowMotion& settings) {
  const auto slow = std::make_shared<KovraEngine::Timeline::TimeScaleTrack>("Slow");
  slow->Add(settings.from, settings.duration, settings.speed, Curve::Lines({{0, 0}, {.15f, 1}, {.7f, 1}, {1, 0}}));
  const auto sound = std::make_shared<engine::TimelineTrack>("Sound");
  sound->clips = {{"Slow", settings.from, settings.duration, /*easeIn=*/0, /*easeOut=*/0, std::make_shared<SlowSound>()}};
  film.GetTimeline()->tracks.insert(film.GetTimeline()->tracks.end(), {slow, sound});
}

// Shows a time-controlled object during a part of the film.
void AddEffect(TimelineDirector& film, Ref<SceneObject> effect, float from, float duration) {
  const auto track = std::make_shared<engine::ControlTrack>(effect->name);
  track->Add(from, duration);
  film.GetTimeline()->tracks.push_back(track);
  film.SetBinding(*track, effect);
}

// Adds an action to the film that calls an operation of a component above it.
template <class T> void AddCallback(TimelineDirector& film, const char* operation) {
  const Ref<T> action = film.object->Add<T>();
  if (!ReadField(action->Event, operation, *film.object)) throw std::logic_error(operation);
}

// Sparks below the truck, where a plate scrapes over the road.
void AddScrapingSparks(TimelineDirector& film, SceneObject& truck) {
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
void AddStartSmoke(TimelineDirector& film, Ref<KovraEngine::PointPath> path) {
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
      {{addCamera("roadside", FilmPosition(piece, {EmptySide(piece), .9f, 116}), {.fieldOfView = 40})},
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

}  // namespace

void AddOpeningFilms(SceneObject& root, const Piece& piece) {
  const Ref<OpeningFilms> films = SceneObject::Create("opening films", &root)->Add<OpeningFilms>();
  films->object->Transform()->SetLocalPosition(FilmOrigin(piece));
  SceneObject& filmsRoot = *films->object;
  films->boss = AddBossFilm(filmsRoot);
  films->passing = AddPassingFilm(filmsRoot, piece);
  films->drone = AddDrone(filmsRoot);
  films->rigs = {AddRoadsideRig(filmsRoot, piece), AddCraneRig(filmsRoot, piece), AddCloseRig(filmsRoot, piece)};
}

}  // namespace content
