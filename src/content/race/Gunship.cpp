// The helicopter that hunts the player, and the order of its attacks. Its end is in GunshipFinale.cpp.
#include "content/race/HelicopterModel.h"
#include "content/race/Helicopters.h"
#include "content/race/Missiles.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "game/race/setpieces/BlackHawkDifficultyController.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/BlackHawkSpawner.h"

using namespace engine;
using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

namespace content {

static void AddAttackController(SceneObject& gunship, SceneObject& shape) {
  const Ref<BlackHawkAttackController> attack = gunship.Add<BlackHawkAttackController>();
  attack->m_ProjectileData.ProjectileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
  attack->m_TargetMarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
  for (float podX : {-outerPodX, innerPodX, outerPodX, -innerPodX}) {  // fire in this order, so that both wings take part
    const Ref<SceneObject> origin = SceneObject::Create("launch", &shape);
    origin->Transform()->SetLocalPosition(PodMuzzle(podX));
    attack->m_LaunchData.push_back({origin->Transform(), AddLaunchFlare(*origin)});
  }
}

static Owned<SceneObject> MakeGunship(const std::string&) {
  Owned<SceneObject> gunship = SceneObject::CreateTemplate("Gunship");
  const auto [shape, mainRotor, tailRotor] = AddHelicopter(*gunship);
  shape->Transform()->SetLocalEulerAngles({0, 180, 0});  // flies backwards, to face the player
  AddAttackController(*gunship, *shape);
  gunship->Add<BlackHawkDifficultyController>();
  const Ref<BlackHawk> pilot = gunship->Add<BlackHawk>();
  pilot->m_RotorMain = mainRotor;
  pilot->m_RotorTail = tailRotor;
  pilot->TrackingDistance = 52;
  pilot->m_HoverHeight = 13;
  pilot->m_LateralVariance.Distance = {11, 2, 6};
  return gunship;
}

static const ResourceMaker gunship("Race/Gunship", &MakeGunship);

// ---- attacks

// Returns the attacks of a step of difficulty: 0, 1 or 2. Each step attacks more often than the one before, and along a longer part
// of the road. The missiles hit both edges of the road, where cars without steering end up. The middle stays free for players who
// look ahead.
static FormationAttackSequence AttacksOfStep(int step) {
  constexpr float left = 0, right = 1;  // edges of the road
  const FormationAttackFormation rowsAtBothEdges{
      .Rows = std::vector<std::vector<float>>(size_t(step + 1), {left, right}),
      .AllowColumnReversal = true,
      .AllowColumnInversion = true,
      .RowForwardSpacing = {16, 20},
      .FormationWidth = 18,
  };
  const float interval = 5 - 1.3f * float(step);  // s
  FormationAttackSequence attacks;
  attacks.Formations = {rowsAtBothEdges};
  attacks.AttackInterval = {interval * .5f, interval * .8f};
  attacks.TargetLockTime = {1.4f, 2};
  attacks.InitialDelay = 4;
  // Missiles hit the road shortly before the player gets there. So their explosions are still visible if a wall has slowed the car.
  attacks.LaunchBufferTime = .15f;
  attacks.LaunchBufferTimeIncrement = 0;
  // At full speed, the player covers this distance in about two seconds. The markers appear after half a second, which leaves more
  // than a second to change lanes.
  attacks.LeadDistance = 150;
  return attacks;
}

// Returns the attacks of all steps, one step after the other. Spawners keep pointers to them.
static Row<const FormationAttackDifficultySequence> GunshipAttacks() {
  static const FormationAttackSequence easy = AttacksOfStep(0), medium = AttacksOfStep(1), hard = AttacksOfStep(2);
  static const FormationAttackDifficultySequence attacks{
      .Difficulties = {{&easy}, {&medium}, {&hard}},
      .DifficultyIntervals = {14, 18, 60},
  };
  return &attacks;
}

void AddGunship(SceneObject& level, const GunshipMissiles& missiles) {
  const Ref<BlackHawkSpawner> spawner = SceneObject::Create("Gunship", &level)->Add<BlackHawkSpawner>();
  spawner->object->Transform()->SetLocalPosition({0, 30, 120});
  spawner->m_Template = Resources::Load<BlackHawk>("Race/Gunship");
  spawner->m_DifficultySequence = GunshipAttacks();
  spawner->m_DamageAmount = missiles.damage;
  spawner->m_DamageRadius = missiles.radius;
}

}  // namespace content
