// A film before races with a gunship: how it arrives. The gunship's path is in this file. Its tilt, its rotors and the cameras move
// by assets/animators, which find the objects by their names. Positions are in m from the level's origin: x to the right, y up, z
// in the direction of travel.
#include "content/race/HelicopterModel.h"
#include "content/race/OpeningScenes.h"
#include "content/race/RaceFilms.h"
#include "core/TextHash.h"
#include "engine/animation/Animator.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/DRace.h"
#include "game/race/cinematics/AnimatedCar.h"
#include "game/race/cinematics/GameTimeline.h"
#include "game/race/cinematics/PathTracks.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkAnimator.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/setpieces/ChopperFinaleEvents.h"
#include "game/race/track/Paths.h"
#include "ui/hud/IntroUi.h"

using namespace engine;
using namespace KovraEngine;
using KovraEngine::Timeline::AnimatedCar;

namespace content {

// Adds an object that stands for the player's car. It keeps the car in its place while the film runs.
static Ref<Transform> AddWaitingPlayer(SceneObject& shot) {
  const Ref<Transform> player = AddPlayerAnchor(shot);
  player->object->Add<AnimatedCar>();
  return player;
}

// ---- the approach

namespace {

enum class Standpoint { Animated, Player, Helicopter };  // Animated: the animation moves the camera
enum class Subject { Helicopter, Player, Both };

struct CameraSetup {
  float fieldOfView;  // degrees
  Standpoint from = Standpoint::Animated;
  Vector3 offset{0};  // m from the standpoint to the camera
  Subject subject = Subject::Helicopter;
};

// A variant of the gunship's arrival.
struct Approach {
  const char* animation;
  std::vector<Vector3> path;  // positions through which the gunship flies
  CameraSetup first;
  CameraSetup second;
};

const Approach approaches[] = {
    {.animation = "gunshipEntrance",  // flies over bridges and signs, to where it sees the car below
        .path = {{22, 36, 330}, {13, 31, 275}, {5, 24, 225}, {-4, 17, 175}, {2, 14, 126}},
        .first = {.fieldOfView = 30},
        .second = {.fieldOfView = 41, .subject = Subject::Both}},
    {.animation = "gunshipFromBehind",  // comes from behind, over the car
        .path = {{-12, 31, -85}, {-8, 26, -40}, {-4, 21, 8}, {-1, 19, 68}, {2, 23, 138}},
        .first = {.fieldOfView = 46, .from = Standpoint::Player, .offset = {4, .9f, 13}},
        .second = {.fieldOfView = 62, .from = Standpoint::Player, .offset = {-2.6f, 1.5f, -12.5f}, .subject = Subject::Both}},
    {.animation = "gunshipFromAside",  // comes from the side, and down upon the car
        .path = {{96, 44, 240}, {62, 38, 220}, {30, 32, 196}, {8, 21, 164}, {0, 13.5f, 124}},
        .first = {.fieldOfView = 36, .from = Standpoint::Player, .offset = {9, 11.5f, 44}},
        .second = {.fieldOfView = 40, .from = Standpoint::Helicopter, .offset = {4, 0, -22}, .subject = Subject::Player}},
};

// Selects an approach when the level is created for a race, and sets up the objects of the shot.
class GunshipApproach : public Component {
 public:
  Ref<CinematicShot> shot;
  Ref<PointPath> path;
  Ref<VirtualCamera> first;
  Ref<VirtualCamera> second;
  Ref<Transform> helicopter;
  Ref<Transform> player;
  Ref<Transform> both;  // a place between player and helicopter; a camera that looks there sees both

  void Declare(Declaration& d) override {  // makes the references in a copy of the level point to the copy's own objects
    Component::Declare(d);
    FIELD(shot);
    FIELD(path);
    FIELD(first);
    FIELD(second);
    FIELD(helicopter);
    FIELD(player);
    FIELD(both);
  }

  void AtCreation() override {
    constexpr uint32_t salt = 27;  // chosen so that successive races of the story have different approaches
    const Row<DRace> race = GameEngine::currentRace;
    const Approach& approach = approaches[race ? TextHash(race->id, salt) % std::size(approaches) : 0];
    path->points.Set(approach.path);
    path->points.SetSmoothing(1);
    SetUp(*first, approach.first);
    SetUp(*second, approach.second);
    shot->anim->SetController(approach.animation);
  }

 private:
  void SetUp(VirtualCamera& camera, const CameraSetup& setup) const {
    camera.lens.fieldOfView = setup.fieldOfView;
    camera.follow = Find(setup.from);
    camera.followOffset = setup.offset;
    camera.lookAt = Find(setup.subject);
  }

  Ref<Transform> Find(Standpoint standpoint) const {
    if (standpoint == Standpoint::Player) return player;
    if (standpoint == Standpoint::Helicopter) return helicopter;
    return nullptr;
  }

  Ref<Transform> Find(Subject subject) const {
    if (subject == Subject::Player) return player;
    if (subject == Subject::Helicopter) return helicopter;
    return both;
  }
};
REGISTER(GunshipApproach);

}  // namespace

// Lets the helicopter fly along the path while the shot's timeline runs.
static void AddFlight(TimelineDirector& director, Ref<SceneObject> helicopter, Ref<PointPath> path) {
  constexpr float duration = 4;  // s
  const auto flight = std::make_shared<KovraEngine::Timeline::PathFollowTrack>("Flight");
  flight->Add(/*start=*/0, duration, {.path = "path", .rotate = true});
  director.GetTimeline()->tracks.push_back(flight);
  director.SetBinding(*flight, helicopter);
  director.SetReference("path", path);
}

static Ref<CinematicShot> AddApproachShot(CinematicCutscene& film) {
  const Ref<CinematicShot> shot = AddShot<CinematicShot>(film, "Approach");
  SceneObject& root = *shot->object;
  const Ref<SceneObject> helicopter = SceneObject::Create("Helicopter", &root);
  const Ref<SceneObject> attitude = SceneObject::Create("Attitude", helicopter);  // tilted by the animation
  AddHelicopter(*attitude);
  helicopter->Add<BlackHawkAnimator>();  // makes the helicopter's sound

  const Ref<GunshipApproach> approach = film.object->Add<GunshipApproach>();
  approach->shot = shot;
  approach->helicopter = helicopter->Transform();
  approach->path = SceneObject::Create("Path", &root)->Add<PointPath>();
  approach->player = AddWaitingPlayer(root);
  approach->both = SceneObject::Create("Between", approach->player->object)->Transform();
  approach->both->SetLocalPosition({1, 4.4f, 8});

  // GunshipApproach replaces the animation and the fields of view, depending on the race.
  const Approach& usual = approaches[0];
  approach->first = AddVirtualCamera(root, "Road", {.fieldOfView = usual.first.fieldOfView});
  approach->second = AddVirtualCamera(root, "Over", {.fieldOfView = usual.second.fieldOfView});
  const Ref<TimelineDirector> director =
      AddShotTimeline(*shot, usual.animation, {{.camera = approach->first}, {.camera = approach->second, .from = 3}});
  AddFlight(*director, helicopter, approach->path);
  return shot;
}

// ---- the other shots

// Adds a shot for the last hunt, which shows the gunship with title cards that announce the race.
static Ref<CinematicShot> AddCardsShot(CinematicCutscene& film) {
  const Ref<CinematicShot> cards = AddShot<CinematicShot>(film, "Cards");
  const Ref<SceneObject> helicopter = SceneObject::Create("Helicopter", cards->object);
  helicopter->Transform()->SetLocalPosition({0, 13, 150});
  helicopter->Transform()->SetLocalEulerAngles({0, 180, 0});  // faces the player
  AddHelicopter(*helicopter);
  helicopter->Add<BlackHawkAnimator>();  // makes the helicopter's sound
  AddWaitingPlayer(*cards->object);
  const Ref<VirtualCamera> camera = AddVirtualCamera(*cards->object, "Eye", {.fieldOfView = 46, .lookAt = helicopter->Transform()});
  AddShotTimeline(*cards, "gunshipCards", {{camera}});
  cards->object->Add<UI::IntroUiShot>();
  return cards;
}

// Adds a shot without a picture, at whose end the level's gunship takes the place of the film's helicopter.
static Ref<CinematicShot> AddEndShot(CinematicCutscene& film, SceneObject& level) {
  const Ref<CinematicShot> end = AddShot<CinematicShot>(film, "End");
  end->hasNoPicture = true;
  const Ref<SceneObject> gunship = TakeAwayGunship(level);
  gunship->Get<BlackHawkSpawner>()->m_AutoSpawn = false;
  end->enableObjectsOnPlay = {gunship};
  AddActions(*end, {{"Trigger", gunship}});
  AddAnimation(*end, "sceneEnd");
  return end;
}

void AddGunshipEntrance(SceneObject& level) {
  const Ref<CinematicCutscene> film = AddIntroFilm(level, "GunshipEntrance");
  const Ref<CinematicShot> approach = AddApproachShot(*film);
  const bool isLastHunt = bool(level.Get<ChopperFinaleEvents>(Scope::Descendants));
  const Ref<CinematicShot> cards = isLastHunt ? AddCardsShot(*film) : nullptr;
  const Ref<CinematicShot> end = AddEndShot(*film, level);
  film->skipToShot = cards ? cards : end;
  film->knownFromShot = end;

  // The animation of the approach requests the race's title. Before the last hunt, this request is ignored, since the cards show
  // the title.
  if (isLastHunt) AddActions(*approach, {});
  else AddActions(*approach, {{"sendOverlayRequest(elSegundoIntroTitle)", film->object}});
}

}  // namespace content
