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
static constexpr float loadHeight = 14;   // m from the road to the container's middle
static constexpr float initialSpeed = 8;  // m/s; lets the container land before the player has passed
static constexpr float fallTime = .95f;   // s; follows from the height and the initial speed

// Adds the container. load's origin: the container's middle
static void AddContainer(SceneObject& load) {
  constexpr uint32_t color = 0xD2452A;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder(*mesh, MeshBuilder::Kind::Moving)
      .Box({0, -containerSize.y / 2, 0}, containerSize, {color, Surface::Ribbed}, {Shade(color, .9f), Surface::Ribbed});
  load.layer = Layers::EngineGhost;  // lands beyond the wall, where no car is
  AddPiece(load, "shape", std::move(mesh))->castsShadow = true;
  load.Add<engine::BoxCollider>()->SetSize(containerSize);
  load.Add<engine::RigidBody>();
  const Ref<PhysicsActivatable> drop = load.Add<PhysicsActivatable>();
  drop->initialForce = {0, -initialSpeed, 0};
  drop->initialTorque = {.5f, 0, .12f};
}

// Adds the ropes from the crane's boom to both ends of the container. containerTop: m above the road
static Ref<SceneObject> AddRopes(SceneObject& place, float containerTop) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  constexpr float fromMiddle = 4;   // m from the container's middle to each rope
  constexpr float narrowing = .3f;  // the ropes are closer together at the boom
  for (float z : {-fromMiddle, fromMiddle})
    builder.Beam({0, containerTop, z}, {0, craneBoomHeight, z * narrowing}, .12f, {0x20242A});
  return AddPiece(place, "ropes", std::move(mesh))->object;
}

// Adds dust where the container lands, some time after its fall has begun.
static void AddLandingDust(SceneObject& root, SceneObject& place) {
  const Ref<TriggerDelay> landing = SceneObject::Create("landing", &place)->Add<TriggerDelay>();
  landing->m_Delay = fallTime;
  // The dust isn't below `place`, whose event would trigger the dust together with the fall.
  const Ref<TriggerParticles> dust = SceneObject::Create("dust", &root)->Add<TriggerParticles>();
  dust->object->Transform()->SetPosition(place.Transform()->Position());
  constexpr float scale = 3;          // enlarges the dust of a rock to that of a container
  constexpr float fromMiddle = 4.5f;  // m from the container's middle to each cloud
  dust->object->Transform()->SetLocalScale(Vector3(scale));
  for (float z : {-fromMiddle, fromMiddle}) {
    const Ref<ParticleSystem> cloud = MakeEffect("rockDust", dust->object);
    cloud->object->Transform()->SetLocalPosition({0, 0, z / scale});
    dust->m_ParticleEvents.push_back({cloud});
  }
  landing->m_Triggerables = {dust};
}

namespace {
struct DroppedLoad : Dressing {
  using Dressing::Dressing;
  Owned<SceneObject> Make();
};
}  // namespace

Owned<SceneObject> DroppedLoad::Make() {
  constexpr float offset = 20.5f;         // m to the right: below the crane's boom
  constexpr float triggerDistance = 105;  // m from the player to the crane when the container begins to fall
  const float z = piece.length / 2;       // straight pieces have the crane in their middle
  const Ref<SceneObject> place = SceneObject::Create("scene", root.get());  // on the road's level, below the load
  place->Transform()->SetLocalPosition(piece.PositionAt(z, offset));
  place->Transform()->SetLocalEulerAngles({0, piece.Yaw(z) * Rad2Deg, 0});
  const Ref<SceneObject> ropes = AddRopes(*place, loadHeight + containerSize.y / 2);
  const Ref<SceneObject> load = SceneObject::Create("load", place);
  load->Transform()->SetLocalPosition({0, loadHeight, 0});
  AddContainer(*load);

  const Ref<KovraEngine::TriggerablePhysicsEvent> fall = place->Add<KovraEngine::TriggerablePhysicsEvent>();
  fall->triggerID = "loadFalls";
  fall->hideTransformsOnTrigger = {ropes};
  fall->audioTriggerEvent = "trackEvent/ExplosionContainers";  // a crash, and the clang of steel
  AddLandingDust(*root, *place);
  AddEvent(z - triggerDistance)->targetID = fall->triggerID;
  return std::move(root);
}
static const ResourceMaker loads("Track/DroppedLoad/*", MakerOf(&DroppedLoad::Make));

}  // namespace content
