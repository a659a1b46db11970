// Large events beside a road as the player passes. They do no damage.
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "content/race/RaceTemplates.h"
#include "content/tracks/Dressing.h"
#include "core/Layers.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/Shaker.h"
#include "game/race/setpieces/BlackHawkAnimator.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/ExplosionSpawner.h"
#include "game/race/setpieces/PhysicsSetPieces.h"
#include "game/race/setpieces/SetPieceAnimation.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TriggerActions.h"

using KovraEngine::ScriptedSequence, KovraEngine::SetPieceAnimation;

namespace content {

namespace {
class SetPiece : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeBurstingTank();
  Owned<SceneObject> MakeRampFires();
  Owned<SceneObject> MakeGasBurst();
  Owned<SceneObject> MakeDroppedLoad();
  Owned<SceneObject> MakeInferno();
  Owned<SceneObject> MakeFlypast();
};
}  // namespace

// ---- a fuel tank that bursts

constexpr float tankHeight = 8, tankRadius = 4.2f;  // m

// Adds the tank and its lid, which the animation "tankBurst" throws off.
static void AddFuelTank(SceneObject& scene) {
  const Brush paint{0xD8D2C2}, rust{0xC4622D}, dark{0x2A2624};
  Owned<Mesh> tankMesh(new Mesh), lidMesh(new Mesh);
  MeshBuilder tank(*tankMesh), lid(*lidMesh, MeshBuilder::Kind::Moving);
  tank.Column({0, -1, 0}, tankRadius, tankRadius, tankHeight + 1, 20, paint, Ends::Open);
  tank.Column({0, tankHeight * .6f, 0}, tankRadius + .05f, tankRadius + .05f, .9f, 20, rust, Ends::Open);
  tank.Column({0, tankHeight - .4f, 0}, tankRadius - .1f, tankRadius - .1f, .05f, 20, dark);
  lid.Column(Vector3(0), tankRadius + .1f, tankRadius + .1f, .3f, 20, paint);
  lid.Column({0, .3f, 0}, tankRadius, .4f, 1.1f, 20, rust);
  const Ref<MeshRenderer> body = AddPiece(scene, "tank", std::move(tankMesh));
  body->castsShadow = true;
  const Ref<Shaker> rocking = body->object->Add<Shaker>();
  rocking->m_PositionStrength = {.12f, .04f, .12f};
  rocking->m_RotationStrength = {1, 0, 1};
  rocking->m_DecayRate = .6f;
  AddPiece(scene, "lid", std::move(lidMesh))->object->Transform()->SetLocalPosition({0, tankHeight, 0});
}

static Ref<SetPieceAnimation> AddTankBurst(SceneObject& scene) {
  const Ref<SetPieceAnimation> burst = scene.Add<SetPieceAnimation>();
  burst->triggerID = "tankBurst";
  scene.Add<Animator>()->SetController("tankBurst");
  burst->animator = scene.Get<Animator>();
  burst->ShakeCameraOnTrigger = true;
  burst->CameraShakeAmplitudeBroad = 1.5f;
  burst->CameraShakeAmplitudeFine = 1;
  burst->audioTriggerEvent = "trackEvent/ExplosionContainers";
  burst->explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  for (auto [place, delay] : {std::pair(Vector3(0, tankHeight, 0), 0.f), {Vector3(1.5f, tankHeight + 3, -1), .3f}}) {
    const Ref<SceneObject> origin = SceneObject::Create("origin", &scene);
    origin->Transform()->SetLocalPosition(place);
    burst->explosionTriggers.push_back({origin->Transform(), delay});
  }
  return burst;
}

static void AddTankFire(SceneObject& scene) {
  const Ref<ParticleSystem> fire = MakeEffect("truckFire", &scene), smoke = MakeEffect("truckSmoke", &scene);
  for (const auto& flames : {fire, smoke}) {
    flames->object->Transform()->SetLocalPosition({0, tankHeight, 0});
    flames->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
    flames->object->Transform()->SetLocalScale(Vector3(2.6f));
  }
  scene.Add<TriggerParticles>()->m_ParticleEvents = {{fire}, {smoke}};
}

// Shows the event in slow motion now and then.
static void AddOptionalSlowMotion(SceneObject& scene, const std::string& triggerId) {
  const Ref<ScriptedSequence> slowMotion = SceneObject::Create("glance", &scene)->Add<ScriptedSequence>();
  slowMotion->triggerID = triggerId;
  slowMotion->isHollywoodSequence = true;
  slowMotion->hollywoodTriggerChance = .6f;  // in spite of its name, the probability that it isn't shown
  slowMotion->sequenceDuration = 1.4f;
  slowMotion->timeCurve = Curve::Lines({{0, 1}, {.15f, .35f}, {.7f, .35f}, {1, 1}});
}

// A fuel tank explodes: its lid flies off, and the tank keeps burning.
Owned<SceneObject> SetPiece::MakeBurstingTank() {
  constexpr float z = 130, distance = 19;  // m, from the road's middle
  const float side = dice.Chance(.5f) ? 1.f : -1.f;
  const Ref<SceneObject> scene = SceneObject::Create("scene", root.get());
  scene->Transform()->SetLocalPosition(piece.PositionAt(z, side * distance));
  AddFuelTank(*scene);
  const std::string triggerId = AddTankBurst(*scene)->triggerID;
  AddTankFire(*scene);
  AddEvent(z - 95)->targetID = triggerId;
  AddOptionalSlowMotion(*scene, triggerId);
  return std::move(root);
}

// ---- other events

// Fires at both ends of a ramp's edge, if the player is fast enough to fly.
Owned<SceneObject> SetPiece::MakeRampFires() {
  constexpr float postZ = jumpRampEnd - 2, behindRamp = jumpRampEnd + 6, height = 5.6f;  // m
  const float offset = piece.ramp.empty() ? 8.4f : piece.rampProfile.baseHalfWidth - .3f,
              middle = piece.rampProfile.centre;  // where the posts stand
  Ref<TriggerParticles> fires = SceneObject::Create("fires", root.get())->Add<TriggerParticles>();
  Ref<GenericEventNode> event = AddEvent(postZ - 75);
  for (float side : {-1.f, 1.f}) {
    if (side * middle < 0) continue;
    Ref<ParticleSystem> fire = MakeEffect("truckFire", fires->object);
    Vector3 position = piece.PositionAt(postZ, middle + side * offset);
    position.y = piece.PositionAt(behindRamp, middle + side * offset, height).y;  // measured from the road, not from the ramp
    fire->object->Transform()->SetLocalPosition(position);
    fire->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
    fires->m_ParticleEvents.push_back({fire});
    event->audioSource = fire->object;
  }
  event->audioEvent = "trackEvent/Flames";
  event->triggerableTarget = fires;
  event->OnlyTriggerIfExceedingSpeedRatio = true;
  event->MinimumSpeedRatio = .6f;
  event->triggerOnce = false;
  return std::move(root);
}

// One of the pipes beside the road explodes, and keeps burning.
Owned<SceneObject> SetPiece::MakeGasBurst() {
  const float z = dice.Between(100, 130);
  const Vector3 position = piece.PositionAt(z, -15, 3.6f);  // of the pipe nearest to the road
  const Ref<SceneObject> leak = SceneObject::Create("leak", root.get()), blast = SceneObject::Create("blast", leak);
  leak->Transform()->SetLocalPosition(position);
  const Ref<ExplosionSpawner> explosion = blast->Add<ExplosionSpawner>();
  explosion->m_ExplosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  explosion->m_TriggerOnEnable = true;
  explosion->m_Seed = 1;  // fixed, so that the explosion doesn't change the race's random numbers
  const Ref<ParticleSystem> fire = MakeEffect("truckFire", leak), smoke = MakeEffect("truckSmoke", leak);
  for (const Ref<ParticleSystem>& flames : {fire, smoke}) {
    flames->object->Transform()->SetLocalEulerAngles({-60, 90, 0});  // towards the road
    flames->object->Transform()->SetLocalScale(Vector3(1.6f));
  }
  const Ref<TriggerSceneObjectActivation> bursts = leak->Add<TriggerSceneObjectActivation>();
  bursts->m_Items = {{blast}};
  const Ref<TriggerParticles> burns = leak->Add<TriggerParticles>();
  burns->m_ParticleEvents = {{fire}, {smoke}};
  const Ref<TriggerRelay> relay = leak->Add<TriggerRelay>();
  relay->m_Triggerables = {bursts, burns};
  const Ref<GenericEventNode> event = AddEvent(z - 80);
  event->triggerableTarget = relay;
  event->audioEvent = "trackEvent/Explosion";
  event->audioSource = leak;
  return std::move(root);
}

// ---- a container that falls off its crane

// Adds the container. load's origin: the container's middle
static void AddContainer(SceneObject& load) {
  constexpr Vector3 size{2.44f, 2.6f, 12.2f};  // m
  constexpr uint32_t color = 0xD2452A;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder(*mesh, MeshBuilder::Kind::Moving)
      .Box({0, -size.y / 2, 0}, size, {color, Surface::Ribbed}, {Shade(color, .9f), Surface::Ribbed});
  load.layer = Layers::EngineGhost;  // lands beyond the wall, where no car is
  AddPiece(load, "shape", std::move(mesh))->castsShadow = true;
  load.Add<engine::BoxCollider>()->SetSize(size);
  load.Add<engine::RigidBody>();
  const Ref<PhysicsActivatable> drop = load.Add<PhysicsActivatable>();
  drop->initialForce = {0, -8, 0};  // falls before the player has passed
  drop->initialTorque = {.5f, 0, .12f};
}

// Adds dust where the container lands, some time after its fall has begun.
static void AddLandingDust(SceneObject& root, SceneObject& scene) {
  const Ref<TriggerDelay> landing = SceneObject::Create("landing", &scene)->Add<TriggerDelay>();
  landing->m_Delay = .95f;
  // Not below `scene`, whose event would trigger the dust together with the fall.
  const Ref<TriggerParticles> dust = SceneObject::Create("dust", &root)->Add<TriggerParticles>();
  dust->object->Transform()->SetPosition(scene.Transform()->Position());
  dust->object->Transform()->SetLocalScale(Vector3(3));
  for (float end : {-1.5f, 1.5f}) {
    const Ref<ParticleSystem> cloud = MakeEffect("rockDust", dust->object);
    cloud->object->Transform()->SetLocalPosition({0, 0, end});
    dust->m_ParticleEvents.push_back({cloud});
  }
  landing->m_Triggerables = {dust};
}

// The crane over the road loses a container, which lands beside the road.
Owned<SceneObject> SetPiece::MakeDroppedLoad() {
  constexpr float offset = 20.5f, loadHeight = 14, containerTop = loadHeight + 1.3f, jibHeight = 31.5f;  // m
  const float z = piece.length / 2;                                                                      // where the crane is
  const Ref<SceneObject> scene = SceneObject::Create("scene", root.get());
  scene->Transform()->SetLocalPosition(piece.PositionAt(z, offset));
  scene->Transform()->SetLocalEulerAngles({0, piece.Yaw(z) * Rad2Deg, 0});
  Owned<Mesh> ropeMesh(new Mesh);
  MeshBuilder builder(*ropeMesh);
  for (float end : {-4.f, 4.f}) builder.Beam({0, containerTop, end}, {0, jibHeight, end * .3f}, .12f, {0x20242A});
  const Ref<SceneObject> ropes = AddPiece(*scene, "ropes", std::move(ropeMesh))->object;
  const Ref<SceneObject> load = SceneObject::Create("load", scene);
  load->Transform()->SetLocalPosition({0, loadHeight, 0});
  AddContainer(*load);

  const Ref<KovraEngine::TriggerablePhysicsEvent> fall = scene->Add<KovraEngine::TriggerablePhysicsEvent>();
  fall->triggerID = "loadFalls";
  fall->hideTransformsOnTrigger = {ropes};
  fall->audioTriggerEvent = "trackEvent/ExplosionContainers";
  AddLandingDust(*root, *scene);
  AddEvent(z - 105)->targetID = fall->triggerID;
  return std::move(root);
}

// ---- bowls of fire

constexpr float bowlHeight = 2.2f;  // m
static Owned<SceneObject> MakeFireBowl(const std::string&) {
  const Brush iron{0x2E2A2C}, rim{0xB83A26};
  Owned<SceneObject> root = SceneObject::CreateTemplate("bowl");
  root->Add<GroundAlign>()->yPaddingOnGroundPin = 0;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Column({0, -1, 0}, .34f, .2f, bowlHeight, 8, iron);
  builder.Column({0, bowlHeight - 1, 0}, .25f, .85f, .6f, 12, iron, Ends::Open);
  builder.Column({0, bowlHeight - .46f, 0}, .86f, .86f, .1f, 12, rim);
  AddPiece(*root, "shape", std::move(mesh))->castsShadow = true;
  return root;
}

// Bowls of fire on both sides, which flare up in pairs as the player passes.
Owned<SceneObject> SetPiece::MakeInferno() {
  constexpr float first = 60, spacing = 24, offset = 9.7f;  // m
  constexpr int pairs = 5;
  const Ref<NodeTriggerer> allFires = SceneObject::Create("fires", root.get())->Add<NodeTriggerer>();
  allFires->m_NodeId = "inferno";
  std::vector<Ref<SceneObject>> bowls;
  for (int i = 0; i < pairs; ++i)
    for (float side : {-1.f, 1.f}) bowls.push_back(Put("Track/FireBowl", {.z = first + spacing * float(i), .d = side * offset}));
  AlignToGround();
  for (int i = 0; i < pairs; ++i) {
    const Ref<TriggerDelay> pair = SceneObject::Create("pair", allFires->object)->Add<TriggerDelay>();
    pair->m_Delay = .28f * float(i);
    const Ref<TriggerParticles> fires = pair->object->Add<TriggerParticles>();
    for (const Ref<SceneObject>& bowl : {bowls[size_t(i) * 2], bowls[size_t(i) * 2 + 1]})
      for (const char* flames : {"bowlFire", "bowlFlare"}) {
        const Ref<ParticleSystem> fire = MakeEffect(flames, pair->object);
        fire->object->Transform()->SetLocalPosition(bowl->Transform()->Position() + Vector3(0, bowlHeight - .4f, 0));
        fire->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
        fires->m_ParticleEvents.push_back({fire, /*PlayOnCreation=*/fire->settings.loops});  // the steady fire burns all the time
      }
    pair->m_Triggerables = {fires};
    allFires->m_Triggerables.push_back(pair);
  }
  const Ref<GenericEventNode> event = AddEvent(first - 45);
  event->targetID = allFires->m_NodeId;
  event->audioEvent = "trackEvent/FireBowls";
  event->audioSource = bowls[pairs];
  root->Add<MeshCombineParent>();
  MergeMarkedMeshes();
  return std::move(root);
}

// ---- a helicopter that flies past

// A second helicopter comes up out of the valley and fires at the slope.
Owned<SceneObject> SetPiece::MakeFlypast() {
  const Ref<SceneObject> scene = SceneObject::Create("flypast", root.get()), craft = SceneObject::Create("helicopter", scene);
  craft->Transform()->SetLocalPosition(piece.PositionAt(95, 36, -17));
  const Helicopter helicopter = AddHelicopter(*craft, 0x5A6248);
  const Ref<KovraEngine::BlackHawkAnimator> pilot = craft->Add<KovraEngine::BlackHawkAnimator>();
  pilot->m_RotorMain = helicopter.mainRotor;
  pilot->m_RotorTail = helicopter.tailRotor;
  pilot->m_MissileTemplate = Resources::Load<KovraEngine::BlackHawkMissile>("Race/GunshipMissile");
  for (float side : {-1.75f, 1.75f}) {
    const Ref<SceneObject> barrel = SceneObject::Create("barrel", craft);
    barrel->Transform()->SetLocalPosition({side, -.55f, 1.4f});
    pilot->m_LaunchData.push_back({barrel->Transform(), /*duration=*/.9f});
  }
  for (float z : {148.f, 168.f, 188.f}) {
    const Ref<SceneObject> target = SceneObject::Create("target", root.get());
    target->Transform()->SetLocalPosition(piece.PositionAt(z, -18));
    target->Add<GroundAlign>();
    pilot->m_MissileTargets.push_back(target->Transform());
  }
  AlignToGround();
  const Ref<Animator> flight = craft->Add<Animator>();
  flight->SetController("flypast");
  const Ref<TriggerSceneObjectActivation> activation = scene->Add<TriggerSceneObjectActivation>();
  activation->m_Items = {{craft}};
  const Ref<TriggerAnimatorBool> animation = scene->Add<TriggerAnimatorBool>();
  animation->m_Animator = flight;
  animation->m_ParamName = "passes";
  const Ref<TriggerRelay> relay = scene->Add<TriggerRelay>();
  relay->m_Triggerables = {activation, animation};
  AddEvent(8)->triggerableTarget = relay;
  return std::move(root);
}

static const ResourceMaker tanks("Track/BurstingTank/*", MakerOf(&SetPiece::MakeBurstingTank)),
    ramps("Track/RampFires/*", MakerOf(&SetPiece::MakeRampFires)), gas("Track/GasBurst/*", MakerOf(&SetPiece::MakeGasBurst)),
    loads("Track/DroppedLoad/*", MakerOf(&SetPiece::MakeDroppedLoad)), infernos("Track/Inferno/*", MakerOf(&SetPiece::MakeInferno)),
    flypasts("Track/Flypast/*", MakerOf(&SetPiece::MakeFlypast)), fireBowl("Track/FireBowl", &MakeFireBowl);

}  // namespace content
