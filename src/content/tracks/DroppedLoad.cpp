// A container that falls off one of the docks' cranes, see DocksProps. It lands beside the road and does no damage.
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/props/Props.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/setpieces/PhysicsSetPieces.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/track/Triggers.h"

namespace content {

// The container's fall
static constexpr float loadHeight = 14;   // m from the road's level to the container's middle
static constexpr float initialSpeed = 8;  // m/s; lets the container land before the player has passed
static constexpr float fallTime = .95f;   // s until the container lands, given its height and initial speed

// Adds the container, which hangs above the origin of the scene.
static void AddContainer(SceneObject& scene) {
  const Ref<SceneObject> load = SceneObject::Create("load", &scene);
  load->Transform()->SetLocalPosition({0, loadHeight, 0});
  load->layer = Layers::EngineGhost;  // lands beyond the wall, where no car is

  constexpr uint32_t color = 0xD2452A;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder(*mesh, MeshBuilder::Kind::Moving)
      .Box({0, -containerSize.y / 2, 0}, containerSize, {color, Surface::Ribbed}, {Shade(color, .9f), Surface::Ribbed});
  AddPiece(*load, "shape", std::move(mesh))->castsShadow = true;
  load->Add<engine::BoxCollider>()->SetSize(containerSize);
  load->Add<engine::RigidBody>();
  const Ref<PhysicsActivatable> drop = load->Add<PhysicsActivatable>();
  drop->initialForce = {0, -initialSpeed, 0};
  drop->initialTorque = {.5f, 0, .12f};
}

// Adds the ropes from the crane's boom to both ends of the container.
static Ref<SceneObject> AddRopes(SceneObject& scene) {
  constexpr float containerTop = loadHeight + containerSize.y / 2;
  constexpr float fromMiddle = 4;   // m from the container's middle to each rope
  constexpr float narrowing = .3f;  // the ropes are closer together at the boom
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (float z : {-fromMiddle, fromMiddle})
    builder.Beam({0, containerTop, z}, {0, craneBoomHeight, z * narrowing}, /*thickness=*/.12f, {0x20242A});
  return AddPiece(scene, "ropes", std::move(mesh))->object;
}

// Adds dust where the container lands, with a delay of the time that it falls.
static void AddLandingDust(SceneObject& root, SceneObject& scene) {
  constexpr float scale = 3;          // enlarges the dust of a rock to that of a container
  constexpr float fromMiddle = 4.5f;  // m from the container's middle to each cloud
  // The dust isn't a child of `scene`: the set piece there would trigger it too early, when the fall begins.
  const Ref<TriggerParticles> dust = SceneObject::Create("dust", &root)->Add<TriggerParticles>();
  dust->object->Transform()->SetPosition(scene.Transform()->Position());
  dust->object->Transform()->SetLocalScale(Vector3(scale));
  for (float z : {-fromMiddle, fromMiddle}) {
    const Ref<ParticleSystem> cloud = MakeEffect("rockDust", dust->object);
    cloud->object->Transform()->SetLocalPosition({0, 0, z / scale});
    dust->m_ParticleEvents.push_back({cloud});
  }

  const Ref<TriggerDelay> landing = SceneObject::Create("landing", &scene)->Add<TriggerDelay>();
  landing->m_Delay = fallTime;
  landing->m_Triggerables = {dust};
}

namespace {
struct DroppedLoad : Dressing {
  using Dressing::Dressing;
  Owned<SceneObject> Make();
};
}  // namespace

Owned<SceneObject> DroppedLoad::Make() {
  constexpr float boomDistance = 20.5f;   // m from the road's middle to a place below the crane's boom, on the right
  constexpr float triggerDistance = 105;  // m from the player to the crane when the container begins to fall
  const float craneZ = piece.length / 2;  // straight pieces have the crane in their middle
  const Ref<SceneObject> scene = SceneObject::Create("scene", root.get());
  scene->Transform()->SetLocalPosition(piece.PositionAt(craneZ, boomDistance));
  scene->Transform()->SetLocalEulerAngles({0, piece.Yaw(craneZ) * Rad2Deg, 0});
  const Ref<SceneObject> ropes = AddRopes(*scene);
  AddContainer(*scene);

  const Ref<KovraEngine::TriggerablePhysicsEvent> fall = scene->Add<KovraEngine::TriggerablePhysicsEvent>();
  fall->triggerID = "loadFalls";
  fall->hideTransformsOnTrigger = {ropes};
  fall->audioTriggerEvent = "trackEvent/ExplosionContainers";  // a crash, and the clang of steel
  AddLandingDust(*root, *scene);
  AddEvent(craneZ - triggerDistance)->targetID = fall->triggerID;
  return std::move(root);
}
static const ResourceMaker loads("Track/DroppedLoad/*", MakerOf(&DroppedLoad::Make));

}  // namespace content
