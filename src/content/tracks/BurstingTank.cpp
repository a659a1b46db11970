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

// ---- the tank. Measures are in m, from the middle of its foot.

static constexpr float fuelTankHeight = 8, fuelTankRadius = 4.2f;
static constexpr int fuelTankSides = 20;
static const Brush fuelTankPaint{0xD8D2C2}, fuelTankRust{0xC4622D};

// Adds a ring around the tank. outset: how much larger its radius is than the tank's
static void AddRing(MeshBuilder& builder, float y, float outset, float height, const Brush& brush, Ends ends) {
  const float radius = fuelTankRadius + outset;
  builder.Column({0, y, 0}, radius, radius, height, fuelTankSides, brush, ends);
}

static void AddFuelTank(SceneObject& scene) {
  constexpr float buried = 1;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  AddRing(builder, -buried, 0, fuelTankHeight + buried, fuelTankPaint, Ends::Open);
  AddRing(builder, fuelTankHeight * .6f, .05f, .9f, fuelTankRust, Ends::Open);
  AddRing(builder, fuelTankHeight - .4f, -.1f, .05f, {0x2A2624}, Ends::Closed);  // the burnt inside, which shows without the lid
  const Ref<MeshRenderer> tank = AddPiece(scene, "tank", std::move(mesh));
  tank->castsShadow = true;

  const Ref<Shaker> rocking = tank->object->Add<Shaker>();
  rocking->m_PositionStrength = {.12f, .04f, .12f};
  rocking->m_RotationStrength = {1, 0, 1};
  rocking->m_DecayRate = .6f;
}

// Adds the lid, a flat cone with a rim. The animation "tankBurst" throws it off.
static void AddFuelTankLid(SceneObject& scene) {
  constexpr float rimHeight = .3f;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  AddRing(builder, 0, .1f, rimHeight, fuelTankPaint, Ends::Closed);
  builder.Column({0, rimHeight, 0}, fuelTankRadius, /*topRadius=*/.4f, /*height=*/1.1f, fuelTankSides, fuelTankRust);
  AddPiece(scene, "lid", std::move(mesh))->object->Transform()->SetLocalPosition({0, fuelTankHeight, 0});
}

// ---- the burst

static constexpr const char* burstId = "tankBurst";  // id by which the event triggers the burst and its slow motion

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

static void AddTankFire(SceneObject& scene) {
  const Ref<ParticleSystem> fire = MakeEffect("truckFire", &scene), smoke = MakeEffect("truckSmoke", &scene);
  for (const auto& flames : {fire, smoke}) {
    flames->object->Transform()->SetLocalPosition({0, fuelTankHeight, 0});
    flames->object->Transform()->SetLocalEulerAngles({-90, 0, 0});  // upwards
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

// ---- on a piece of road

namespace {
struct BurstingTank : Dressing {
  using Dressing::Dressing;
  Owned<SceneObject> Make();
};
}  // namespace

Owned<SceneObject> BurstingTank::Make() {
  constexpr float z = 130, d = 19;  // on the right, since pipes run along the left side of the road
  constexpr float lead = 95;        // m from the player to the tank when it bursts
  const Ref<SceneObject> scene = SceneObject::Create("scene", root.get());
  scene->Transform()->SetLocalPosition(piece.PositionBeside(z, d));
  AddFuelTank(*scene);
  AddFuelTankLid(*scene);
  AddTankBurst(*scene);
  AddTankFire(*scene);
  AddEvent(z - lead)->targetID = burstId;
  AddOptionalSlowMotion(*scene);
  return std::move(root);
}
static const ResourceMaker tanks("Track/BurstingTank/*", MakerOf(&BurstingTank::Make));

}  // namespace content
