// A fuel tank beside the road, which bursts as the player passes: its lid flies off, and the tank keeps burning. It does no damage.
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "engine/animation/Animator.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/Shaker.h"
#include "game/race/setpieces/SetPieceAnimation.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TriggerActions.h"

using KovraEngine::ScriptedSequence, KovraEngine::SetPieceAnimation;

namespace content {

static constexpr float fuelTankHeight = 8, fuelTankRadius = 4.2f;  // m
static constexpr const char* burstId = "tankBurst";                // id by which the event triggers the burst and its slow motion

// Adds the tank and its lid, which the animation "tankBurst" throws off.
static void AddFuelTank(SceneObject& scene) {
  const Brush paint{0xD8D2C2}, rust{0xC4622D}, dark{0x2A2624};
  Owned<Mesh> tankMesh(new Mesh), lidMesh(new Mesh);
  MeshBuilder tank(*tankMesh), lid(*lidMesh, MeshBuilder::Kind::Moving);
  // The tank: its wall, a band around it, and the burnt inside, which shows once the lid is gone
  tank.Column({0, -1, 0}, fuelTankRadius, fuelTankRadius, fuelTankHeight + 1, 20, paint, Ends::Open);
  tank.Column({0, fuelTankHeight * .6f, 0}, fuelTankRadius + .05f, fuelTankRadius + .05f, .9f, 20, rust, Ends::Open);
  tank.Column({0, fuelTankHeight - .4f, 0}, fuelTankRadius - .1f, fuelTankRadius - .1f, .05f, 20, dark);
  // The lid: its rim and a flat cone
  lid.Column(Vector3(0), fuelTankRadius + .1f, fuelTankRadius + .1f, .3f, 20, paint);
  lid.Column({0, .3f, 0}, fuelTankRadius, .4f, 1.1f, 20, rust);
  const Ref<MeshRenderer> body = AddPiece(scene, "tank", std::move(tankMesh));
  body->castsShadow = true;
  const Ref<Shaker> rocking = body->object->Add<Shaker>();
  rocking->m_PositionStrength = {.12f, .04f, .12f};
  rocking->m_RotationStrength = {1, 0, 1};
  rocking->m_DecayRate = .6f;
  AddPiece(scene, "lid", std::move(lidMesh))->object->Transform()->SetLocalPosition({0, fuelTankHeight, 0});
}

// Adds the animation of the burst with its sound and explosions. When it is triggered, it also triggers the fire of AddTankFire.
static void AddTankBurst(SceneObject& scene) {
  const Ref<SetPieceAnimation> burst = scene.Add<SetPieceAnimation>();
  burst->triggerID = burstId;
  burst->animator = scene.Add<Animator>();
  burst->animator->SetController("tankBurst");
  burst->ShakeCameraOnTrigger = true;
  burst->CameraShakeAmplitudeBroad = 1.5f;
  burst->CameraShakeAmplitudeFine = 1;
  burst->audioTriggerEvent = "trackEvent/ExplosionContainers";
  burst->explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  const auto addExplosion = [&](Vector3 position, float delay) {  // delay: s
    const Ref<SceneObject> origin = SceneObject::Create("origin", &scene);
    origin->Transform()->SetLocalPosition(position);
    burst->explosionTriggers.push_back({origin->Transform(), delay});
  };
  addExplosion({0, fuelTankHeight, 0}, 0);
  addExplosion({1.5f, fuelTankHeight + 3, -1}, .3f);
}

// Adds the fire in the tank.
static void AddTankFire(SceneObject& scene) {
  const Ref<ParticleSystem> fire = MakeEffect("truckFire", &scene), smoke = MakeEffect("truckSmoke", &scene);
  for (const auto& flames : {fire, smoke}) {
    flames->object->Transform()->SetLocalPosition({0, fuelTankHeight, 0});
    flames->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
    flames->object->Transform()->SetLocalScale(Vector3(2.6f));
  }
  scene.Add<TriggerParticles>()->m_ParticleEvents = {{fire}, {smoke}};
}

// Shows the burst in slow motion in some races.
static void AddOptionalSlowMotion(SceneObject& scene) {
  const Ref<ScriptedSequence> slowMotion = SceneObject::Create("slow motion", &scene)->Add<ScriptedSequence>();
  slowMotion->triggerID = burstId;
  slowMotion->isHollywoodSequence = true;
  slowMotion->hollywoodTriggerChance = .6f;  // in spite of the name: probability that the sequence isn't shown
  slowMotion->sequenceDuration = 1.4f;
  slowMotion->timeCurve = Curve::Lines({{0, 1}, {.15f, .35f}, {.7f, .35f}, {1, 1}});  // speed of time, over the sequence's progress
}

namespace {
struct BurstingTank : Dressing {
  using Dressing::Dressing;
  Owned<SceneObject> Make();
};
}  // namespace

Owned<SceneObject> BurstingTank::Make() {
  constexpr float z = 130, offset = 19;  // offset: m to the right of the road's middle; pipes run along the left side
  constexpr float lead = 95;             // the tank bursts when the player is this many m away
  const Ref<SceneObject> scene = SceneObject::Create("scene", root.get());
  scene->Transform()->SetLocalPosition(piece.PositionBeside(z, offset));
  AddFuelTank(*scene);
  AddTankBurst(*scene);
  AddTankFire(*scene);
  AddEvent(z - lead)->targetID = burstId;
  AddOptionalSlowMotion(*scene);
  return std::move(root);
}
static const ResourceMaker tanks("Track/BurstingTank/*", MakerOf(&BurstingTank::Make));

}  // namespace content
