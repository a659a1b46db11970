// A harmless helicopter, which flies far ahead of the player and fires missiles that do no damage.
#include "content/effects/Effects.h"
#include "content/race/Helicopters.h"
#include "content/race/Missiles.h"
#include "content/race/RaceShots.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "game/race/setpieces/BlackHawkOld.h"
#include "game/race/setpieces/EnemySpawner.h"

using namespace KovraEngine;

namespace content {

// The muzzle is a child of the helicopter's shape, so the missile exit, the launch flare and the
// smoke all keep their place on it as it moves.
static Owned<SceneObject> MakePursuer(const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("PursuitHelicopter");
  const auto [shape, mainRotor, tailRotor] = AddHelicopter(*object, /*paint=*/0x5A6248);
  Ref<SceneObject> muzzle = SceneObject::Create("muzzle", shape);
  muzzle->Transform()->SetLocalPosition({1.75f, -.55f, 1.4f});
  Ref<BlackHawkOld> helicopter = object->Add<BlackHawkOld>();
  helicopter->rotorMain = mainRotor;
  helicopter->rotorTail = tailRotor;
  helicopter->missileExit = muzzle->Transform();
  helicopter->missileTemplate = Resources::Load<BlackHawkMissileOld>("Race/PursuitMissile");
  helicopter->launchFlare = AddLaunchFlare(*muzzle);
  helicopter->launchSmoke = MakeEffect("truckSmoke", muzzle);

  // The camera looks up at the helicopter, in slight slow motion.
  Ref<ScriptedSequence> glance = AddSequence(*object, "Glance", {.duration = 1.6f});
  // Curve times are fractions of the sequence: with a duration of 1.6, time slows to .55 by .32 s,
  // stays there until 1.12 s, and is back at full speed at the end.
  glance->timeCurve = Curve::Lines({{0, 1}, {.2f, .55f}, {.7f, .55f}, {1, 1}});
  glance->customLookTarget = object->Transform();
  // Begins and ends at 0, so that the view doesn't jump; the peak lies within the slowest part of
  // timeCurve.
  glance->customLookAtCurve = Curve::Lines({{0, 0}, {.25f, .35f}, {.65f, .35f}, {1, 0}});
  helicopter->attackSequence = glance;
  return object;
}

// AddPursuitHelicopter loads the template by this name, so both strings must stay the same.
static const ResourceMaker pursuer("Race/PursuitHelicopter", &MakePursuer);

// Places only a spawner in the level, which holds the template of the helicopter.
void AddPursuitHelicopter(SceneObject& level) {
  Ref<EnemySpawner> spawner = SceneObject::Create("Pursuer", &level)->Add<EnemySpawner>();
  spawner->object->Transform()->SetLocalPosition({0, 45, 150});  // m; where the helicopter appears
  spawner->template_ = Resources::Load<SceneObject>("Race/PursuitHelicopter");
  spawner->hoverDistanceFromPlayer = 120;
}

}  // namespace content
