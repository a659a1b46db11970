#include "content/tracks/OpeningFilms.h"
#include "content/cars/ModelPieces.h"
#include "content/tracks/Stories.h"
#include "core/TextHash.h"
#include "core/motion/LookTowards.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CameraNoiseObject.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/session/CarManager.h"
#include "game/race/setpieces/Drones.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"

using KovraEngine::CameraNoiseObject, KovraEngine::RSCameraRig, KovraEngine::RSMotionFlow, KovraEngine::TrackPiece;

namespace content {

namespace {
// Selects the film with which a race begins on this piece of track. The same race always has the same film. In races with a boss
// truck, the film introduces the truck. Some races get none, and begin with one of the usual rolling starts.
class OpeningFilms : public Component {
 public:
  std::vector<Ref<RSCameraRig>> rigs;
  Ref<TimelineDirector> boss, passing;
  Ref<DroneController> drone;
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(rigs);
    FIELD(boss);
    FIELD(passing);
    FIELD(drone);
    CALL(ShowTitle);
    CALL(Roar);
  }
  void AtCreation() override;
  void EachFrame() override;

 private:
  // Called by the films' timelines
  void ShowTitle();
  void Roar();  // the truck's engine revs up

  void ChooseFilm(DRace& race, TrackPiece& piece);

  bool levelShowsTitle = false;  // true if the level has a film of its own, which already shows the race's title
};
REGISTER(OpeningFilms);
}  // namespace

void OpeningFilms::AtCreation() {
  const Row<DRace> race = GameEngine::currentRace;
  const Ref<TrackPiece> piece = object->Get<TrackPiece>(Scope::Ancestors);
  const bool isTracksChoice = race && race->introType == "rolling_random";  // other races name their intro
  if (!isTracksChoice || !piece) return;
  const Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  const Ref<LevelController> level = controller ? controller->Level() : nullptr;
  levelShowsTitle = level && level->cinematicIntro;
  ChooseFilm(*race, *piece);
}

void OpeningFilms::ChooseFilm(DRace& race, TrackPiece& piece) {
  if (race.HasStoryID(Story::truckBoss)) {
    piece.RSDirector = boss;
    return;
  }
  const size_t passingFilm = rigs.size(), noFilm = passingFilm + 1;  // the choices after the rigs
  const size_t choice = TextHash(race.id) % (noFilm + 1);
  if (choice == noFilm) return;
  if (choice == passingFilm) {
    piece.RSDirector = passing;
    return;
  }
  piece.RSCameraRig = rigs[choice];
  if (!levelShowsTitle) return;
  // Removes the second title. Films call a title over the picture a "super".
  for (const Ref<RSMotionFlow>& flow : rigs[choice]->rsMotionStack) flow->superTag.clear();
}

// Shows a drone that films the start, until the race is under way; not during the films before it.
void OpeningFilms::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  drone->object->SetActive(race && race->EngineState() != ENGINESTATE::cinematic);
  if (!drone->object->IsActive() || !GameEngine::PlayerCar()) return;
  const bool hasRaceBegun = race->EngineState() == ENGINESTATE::running;
  drone->SetTarget(hasRaceBegun ? nullptr : GameEngine::PlayerCar()->object->Transform());
  if (hasRaceBegun) SetEnabled(false);  // the drone stays behind
}

void OpeningFilms::ShowTitle() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && !levelShowsTitle) race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::displaySuper, .eventParam = titleDuration});
}

void OpeningFilms::Roar() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;                                                // there is no race while the game shuts down
  const auto& rivals = race->CarManager()->GetRivalCarsNonAlloc();  // the boss truck is the last one
  if (!rivals.empty() && rivals.back()) Data_Audio::sounds().EngineRevHigh()->Play(rivals.back()->object);
}

// ---- making them

// Returns the position of the object of all films: at the beginning of the piece, in the lane of the first starting place.
static Vector3 FilmOrigin(const Piece& piece) {
  return {piece.startGrid.front().position.x, piece.startGrid.front().position.y, 0};
}

Vector3 FilmPosition(const Piece& piece, Vector3 offset) {
  constexpr float playersLane = -startColumnDistance;
  return piece.PositionAt(offset.z, playersLane + offset.x, offset.y) - FilmOrigin(piece);
}

// Returns the road's edge at which cameras can stand, since the cars to take down leave it free: they start straight ahead, so
// where the road bends to the left, they get to its right edge.
float EmptyRoadEdge(const Piece& piece) { return piece.exit.x < 0 ? leftRoadEdge : rightRoadEdge; }

Ref<Transform> AddMarker(SceneObject& parent, const char* name, Vector3 localPosition) {
  const Ref<Transform> marker = SceneObject::Create(name, &parent)->Transform();
  marker->SetLocalPosition(localPosition);
  return marker;
}

static Owned<Mesh> MakeDroneMesh() {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  const Brush shell = Brush::Lacquer(0xE8EAEC, {.roughness = .4f}), dark{0x1B1E23}, lamp{0xFF3020, Surface::Glow};
  builder.Box({0, 0, 0}, {.34f, .14f, .46f}, shell);        // body
  builder.Box({0, -.13f, .16f}, {.16f, .14f, .18f}, dark);  // camera
  builder.Box({0, .02f, -.26f}, {.08f, .05f, .04f}, lamp);
  for (float x : {-.42f, .42f})  // arms with rotors
    for (float z : {-.42f, .42f}) {
      builder.Beam({0, 0, 0}, {x, .05f, z}, .045f, dark);
      builder.Column({x, .09f, z}, .27f, .27f, .015f, 12, {0x5A6068});
    }
  return mesh;
}

static Ref<DroneController> AddDrone(SceneObject& parent) {
  const Ref<SceneObject> drone = SceneObject::Create("drone", &parent);
  // The drone starts above the left side of the road, ahead of the first row of cars.
  drone->Transform()->SetLocalPosition({-5, 6, 104});
  const Ref<MeshRenderer> body = AddPiece(*drone, "body", MakeDroneMesh());
  body->castsShadow = true;
  body->object->Add<CameraNoiseObject>();  // lets the drone sway, since it hovers
  const Ref<LerpToOffsetPosition> follower = drone->Add<LerpToOffsetPosition>();
  follower->offset = {6, 6.5f, 21};  // at speed the drone falls back by some metres, and stays clear of the cameras
  follower->lerpAmount = 8;
  drone->Add<LookTowards>();
  return drone->Add<DroneController>();
}

void AddOpeningFilms(SceneObject& root, const Piece& piece) {
  const Ref<OpeningFilms> films = SceneObject::Create("opening films", &root)->Add<OpeningFilms>();
  films->object->Transform()->SetLocalPosition(FilmOrigin(piece));
  SceneObject& filmsRoot = *films->object;
  films->boss = AddBossFilm(filmsRoot);
  films->passing = AddPassingFilm(filmsRoot, piece);
  films->drone = AddDrone(filmsRoot);
  films->rigs = AddRigFilms(filmsRoot, piece);
}

}  // namespace content
