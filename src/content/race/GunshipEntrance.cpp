// A film before races with a gunship: how it arrives. The gunship's path is in this file. Its tilt, its rotors and the cameras move
// by assets/animators, which find the objects by their names.
#include "content/race/Helicopters.h"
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

// Adds a shot for the last hunt, which shows the gunship with title cards that announce the race.
static Ref<CinematicShot> AddGunshipCards(CinematicCutscene& scene) {
  const Ref<CinematicShot> cards = AddShot<CinematicShot>(scene, "Cards");
  const Ref<SceneObject> helicopter = SceneObject::Create("Helicopter", cards->object);
  helicopter->Transform()->SetLocalPosition({0, 13, 150});
  helicopter->Transform()->SetLocalEulerAngles({0, 180, 0});
  AddHelicopter(*helicopter);
  helicopter->Add<BlackHawkAnimator>();  // makes the helicopter's sound
  const Ref<Transform> player = AddPlayerAnchor(*cards->object);
  player->object->Add<AnimatedCar>();  // keeps the car in its place
  const Ref<engine::VirtualCamera> camera = AddVirtualCamera(*cards->object, "Eye", {.fieldOfView = 46});
  camera->lookAt = helicopter->Transform();
  AddShotTimeline(*cards, "gunshipCards", {{camera}});
  cards->object->Add<UI::IntroUiShot>();
  return cards;
}

namespace {

enum class Standpoint { Road, Player, Helicopter };
enum class Subject { Helicopter, Player, Both };

struct CameraSetup {
  float fieldOfView;  // degrees
  Standpoint from = Standpoint::Road;
  Vector3 offset{0};  // m from the standpoint
  Subject subject = Subject::Helicopter;
};

// A variant of the gunship's arrival.
struct Approach {
  const char* animation;
  std::vector<Vector3> path;  // positions through which the gunship flies, in m
  CameraSetup first, second;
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

// Selects an approach when the level is created for a race.
class GunshipApproach : public Component {
 public:
  Ref<CinematicShot> shot;
  Ref<PointPath> way;
  Ref<engine::VirtualCamera> first, second;
  Ref<Transform> helicopter, player;
  Ref<Transform> both;  // a place above and ahead of the player's car; a camera that looks there sees car and helicopter

  void Declare(engine::Declaration& d) override {  // so that a copy of the level refers to its own objects
    Component::Declare(d);
    FIELD(shot);
    FIELD(way);
    FIELD(first);
    FIELD(second);
    FIELD(helicopter);
    FIELD(player);
    FIELD(both);
  }

  void AtCreation() override {
    constexpr uint32_t salt = 27;  // chosen so that successive races of the story have different approaches
    const engine::Row<DRace> race = GameEngine::currentRace;
    const Approach& approach = approaches[race ? TextHash(race->id, salt) % std::size(approaches) : 0];
    way->points.Set(approach.path);
    way->points.SetSmoothing(1);
    Set(*first, approach.first);
    Set(*second, approach.second);
    shot->anim->SetController(approach.animation);
  }

 private:
  Ref<Transform> At(Standpoint standpoint) const {
    switch (standpoint) {
      case Standpoint::Player: return player;
      case Standpoint::Helicopter: return helicopter;
      default: return nullptr;  // the camera keeps its own place beside the road
    }
  }

  Ref<Transform> TargetFor(Subject subject) const {
    switch (subject) {
      case Subject::Helicopter: return helicopter;
      case Subject::Player: return player;
      default: return both;
    }
  }

  void Set(engine::VirtualCamera& camera, const CameraSetup& setup) const {
    camera.lens.fieldOfView = setup.fieldOfView;
    camera.follow = At(setup.from);
    camera.followOffset = setup.offset;
    camera.lookAt = TargetFor(setup.subject);
  }
};
REGISTER(GunshipApproach);

}  // namespace

static Ref<CinematicShot> AddApproachShot(CinematicCutscene& scene) {
  const Ref<CinematicShot> shot = AddShot<CinematicShot>(scene, "Approach");
  SceneObject& root = *shot->object;
  const Ref<GunshipApproach> approach = scene.object->Add<GunshipApproach>();
  approach->shot = shot;
  const Ref<SceneObject> helicopter = SceneObject::Create("Helicopter", &root);
  const Ref<SceneObject> attitude = SceneObject::Create("Attitude", helicopter);
  AddHelicopter(*attitude);
  helicopter->Add<BlackHawkAnimator>();  // makes the helicopter's sound
  approach->helicopter = helicopter->Transform();
  approach->way = SceneObject::Create("Path", &root)->Add<PointPath>();

  // The player's car stays where it is meanwhile.
  approach->player = AddPlayerAnchor(root);
  approach->player->object->Add<AnimatedCar>();
  approach->both = SceneObject::Create("Between", approach->player->object)->Transform();
  approach->both->SetLocalPosition({1, 4.4f, 8});

  // GunshipApproach changes the cameras and the animation, depending on the race.
  const Approach& usual = approaches[0];
  approach->first = AddVirtualCamera(root, "Road", {.fieldOfView = usual.first.fieldOfView});
  approach->second = AddVirtualCamera(root, "Over", {.fieldOfView = usual.second.fieldOfView});
  const Ref<engine::TimelineDirector> director =
      AddShotTimeline(*shot, usual.animation, {{.camera = approach->first}, {.camera = approach->second, .from = 3}});
  auto flight = std::make_shared<KovraEngine::Timeline::PathFollowTrack>("Flight");
  flight->Add(/*start=*/0, /*duration=*/4, {.path = "path", .rotate = true});
  director->GetTimeline()->tracks.push_back(flight);
  director->SetBinding(*flight, helicopter);
  director->SetReference("path", approach->way);
  return shot;
}

// Adds a shot without a picture, at whose end the level's gunship takes the place of the film's helicopter.
static Ref<CinematicShot> AddEndShot(CinematicCutscene& scene, SceneObject& level) {
  const Ref<CinematicShot> end = AddShot<CinematicShot>(scene, "End");
  end->hasNoPicture = true;
  const Ref<SceneObject> gunship = DeactivateGunship(level);
  gunship->Get<BlackHawkSpawner>()->m_AutoSpawn = false;
  SetActions(*end, {{"Trigger", gunship}});
  Animate(*end, "sceneEnd");
  end->enableObjectsOnPlay = {gunship};
  return end;
}

void AddGunshipEntrance(SceneObject& level) {
  const Ref<CinematicCutscene> scene = AddFilm(level, "GunshipEntrance");
  const Ref<CinematicShot> approach = AddApproachShot(*scene);
  const bool isLastHunt = bool(level.Get<ChopperFinaleEvents>(engine::Scope::Descendants));
  Ref<CinematicShot> cards;
  if (isLastHunt) {
    cards = AddGunshipCards(*scene);
    SetActions(*approach, {});  // the approach's animation requests the race's title, but the cards already show it
  } else SetActions(*approach, {{"sendOverlayRequest(elSegundoIntroTitle)", scene->object}});
  const Ref<CinematicShot> end = AddEndShot(*scene, level);
  scene->skipToShot = cards ? cards : end;
  scene->knownFromShot = end;
}

}  // namespace content
