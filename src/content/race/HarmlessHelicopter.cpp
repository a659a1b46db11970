// A helicopter just for show, which flies far ahead of the player and fires missiles that do no damage.
#include "content/effects/Effects.h"
#include "content/race/HelicopterModel.h"
#include "content/race/Helicopters.h"
#include "content/race/Missiles.h"
#include "content/race/Sequences.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "game/race/setpieces/BlackHawkOld.h"
#include "game/race/setpieces/EnemySpawner.h"

using namespace KovraEngine;

namespace content {

// Adds the shot of an attack: the camera looks up at the helicopter, in slight slow motion.
static Ref<ScriptedSequence> AddGlance(SceneObject& helicopter) {
  const Ref<ScriptedSequence> glance = AddSequence(helicopter, "Glance", {.duration = 1.6f});
  // The keys run from 0 to 1 over the whole sequence, so 1.6 s puts the slowest part, at .55 of
  // normal speed, between .32 s and 1.12 s. The curve starts and ends at 1, so the game's speed
  // doesn't jump.
  glance->timeCurve = Curve::Lines({{0, 1}, {.2f, .55f}, {.7f, .55f}, {1, 1}});
  glance->customLookTarget = helicopter.Transform();
  // The look reaches its full weight after the slowdown does (.25 against .2) and lets go before
  // it (.65 against .7). A weight of .35 turns the camera only partly towards the helicopter.
  glance->customLookAtCurve = Curve::Lines({{0, 0}, {.25f, .35f}, {.65f, .35f}, {1, 0}});
  return glance;
}

static Owned<SceneObject> MakeHarmlessHelicopter(const std::string&) {
  Owned<SceneObject> helicopter = SceneObject::CreateTemplate("HarmlessHelicopter");
  const auto [shape, mainRotor, tailRotor] = AddHelicopter(*helicopter, HelicopterPaint::Olive);
  const Ref<SceneObject> muzzle = SceneObject::Create("muzzle", shape);
  // PodMuzzle is relative to `shape`, so the muzzle has to be its child. Only the inner pod on the
  // right fires; the missile exit, the flare and the smoke all use this one place.
  muzzle->Transform()->SetLocalPosition(PodMuzzle(innerPodX));

  const Ref<BlackHawkOld> pilot = helicopter->Add<BlackHawkOld>();
  pilot->rotorMain = mainRotor;
  pilot->rotorTail = tailRotor;
  pilot->missileExit = muzzle->Transform();
  pilot->missileTemplate = Resources::Load<BlackHawkMissileOld>("Race/HarmlessMissile");
  pilot->launchFlare = AddLaunchFlare(*muzzle);
  pilot->launchSmoke = MakeEffect("truckSmoke", muzzle);
  pilot->attackSequence = AddGlance(*helicopter);
  return helicopter;
}

static const ResourceMaker harmlessHelicopter("Race/HarmlessHelicopter", &MakeHarmlessHelicopter);

void AddHarmlessHelicopter(SceneObject& level) {
  const Ref<EnemySpawner> spawner = SceneObject::Create("HelicopterSpawner", &level)->Add<EnemySpawner>();
  spawner->object->Transform()->SetLocalPosition({0, 45, 150});
  // The level gets only the spawner; the helicopter is handed to it as a template.
  spawner->template_ = Resources::Load<SceneObject>("Race/HarmlessHelicopter");
  spawner->hoverDistanceFromPlayer = 120;
}

}  // namespace content
