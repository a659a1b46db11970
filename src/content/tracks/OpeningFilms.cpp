#include "content/tracks/OpeningFilms.h"
#include "content/tracks/Stories.h"
#include "core/TextHash.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/session/CarManager.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"

using KovraEngine::RSCameraRig, KovraEngine::RSMotionFlow, KovraEngine::TrackPiece;

namespace content {

// ---- the choice of a film

namespace {
// Selects the film with which a race begins on this piece of track. The same race always has the same film.
class OpeningFilms : public Component {
 public:
  std::vector<Ref<RSCameraRig>> rigs;
  Ref<TimelineDirector> boss;
  Ref<TimelineDirector> passing;
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(rigs);
    FIELD(boss);
    FIELD(passing);
    CALL(ShowTitle);
    CALL(Roar);
  }
  void AtCreation() override;

 private:
  void ChooseFilm(DRace& race, TrackPiece& piece);

  // Called by the timelines of the films `boss` and `passing`
  void ShowTitle();
  void Roar();  // the boss truck's engine revs up

  bool levelShowsTitle = false;  // true if the level has a cutscene, which already shows the race's title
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

static void RemoveTitle(RSCameraRig& rig) {
  for (const Ref<RSMotionFlow>& flow : rig.rsMotionStack) flow->superTag.clear();  // "super": see RSMotionFlow
}

// In races with a boss truck, the film introduces the truck. Other races get one of the other films or none. Without a film, a race
// begins with one of the usual rolling starts.
void OpeningFilms::ChooseFilm(DRace& race, TrackPiece& piece) {
  if (race.HasStoryID(Story::truckBoss)) {
    piece.RSDirector = boss;
    return;
  }
  const size_t choiceCount = rigs.size() + 2;  // the rigs, the film `passing`, and no film
  const size_t choice = TextHash(race.id) % choiceCount;
  if (choice < rigs.size()) {
    piece.RSCameraRig = rigs[choice];
    if (levelShowsTitle) RemoveTitle(*rigs[choice]);
  } else if (choice == rigs.size()) {
    piece.RSDirector = passing;
  }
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

// ---- places in the films

// Returns the position of the object of all films: at the beginning of the piece, in the lane of the first starting place.
static Vector3 FilmOrigin(const Piece& piece) {
  return {piece.startGrid.front().position.x, piece.startGrid.front().position.y, 0};
}

Vector3 FilmPosition(const Piece& piece, Vector3 place) {
  constexpr float playersLane = -startColumnDistance;  // m to the right of the road's middle
  return piece.PositionAt(place.z, playersLane + place.x, place.y) - FilmOrigin(piece);
}

// The cars to take down start straight ahead. So where the road bends to the left, they get to its right edge.
float EmptyRoadEdge(const Piece& piece) { return piece.exit.x < 0 ? leftRoadEdge : rightRoadEdge; }

Ref<Transform> AddMarker(SceneObject& parent, const char* name, Vector3 localPosition) {
  const Ref<Transform> marker = SceneObject::Create(name, &parent)->Transform();
  marker->SetLocalPosition(localPosition);
  return marker;
}

// ---- the films

void AddOpeningFilms(SceneObject& root, const Piece& piece) {
  const Ref<OpeningFilms> films = SceneObject::Create("opening films", &root)->Add<OpeningFilms>();
  films->object->Transform()->SetLocalPosition(FilmOrigin(piece));
  films->boss = AddBossFilm(*films->object);
  films->passing = AddPassingFilm(*films->object, piece);
  AddOpeningDrone(*films->object);
  films->rigs = AddRigFilms(*films->object, piece);
}

}  // namespace content
