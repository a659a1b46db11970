#include "content/tracks/StoneWall.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/MeshBuilder.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/race/session/tutorials/PlaceOnDrivingLine.h"
#include "game/race/setpieces/PhysicsSetPieces.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TriggerActions.h"

using KovraEngine::TutorialTruckWallSmash;

namespace content {

// Adds a stone that is no obstacle: cars go through it, so that the wall doesn't make the lesson harder.
static Ref<engine::RigidBody> AddStone(SceneObject& wall, Vector3 position, const Vector3& size, uint32_t color) {
  const Ref<SceneObject> stone = SceneObject::Create("stone", &wall);
  stone->Transform()->SetLocalPosition(position);
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder(*mesh, MeshBuilder::Kind::Moving).Box({0, -size.y / 2, 0}, size, {color});
  AddPiece(*stone, "shape", std::move(mesh));
  stone->Add<engine::BoxCollider>()->SetSize(size);
  const Ref<engine::RigidBody> body = stone->Add<engine::RigidBody>();
  stone->layer = Layers::EngineGhost;
  body->SetMass(.1f);
  body->SetDebris(true);
  return body;
}

static void AddStones(TutorialTruckWallSmash& wall) {
  constexpr Vector3 size{1.2f, .5f, .45f};   // m
  constexpr float joint = .03f, bed = .02f;  // gaps between the stones of a row, and between rows, in m
  constexpr int columns = 14, rows = 7;
  static constexpr uint32_t colors[] = {0xB4604A, 0xA4523E, 0xC07458};
  for (int row = 0; row < rows; ++row) {
    const bool isShifted = row % 2 != 0;  // every second row is shifted by half a stone, and has one stone less
    for (int i = 0; i < columns - int(isShifted); ++i) {
      const float column = float(i) + .5f * float(isShifted) - columns / 2;
      const Vector3 position(column * (size.x + joint), (float(row) + .5f) * (size.y + bed), 0);
      wall.m_RigidBodies.push_back(AddStone(*wall.object, position, size, colors[size_t(i) % std::size(colors)]));
    }
  }
}

// Adds the blow that throws the stones about, and dust. The blow comes from the side of the approaching car.
static void AddBlow(TutorialTruckWallSmash& wall) {
  const Ref<SceneObject> forceOrigin = SceneObject::Create("blow", wall.object);
  forceOrigin->Transform()->SetLocalPosition({0, .8f, -3});
  wall.m_ForceOrigin = forceOrigin->Transform();
  // For the units, see TutorialTruckWallSmash.
  wall.m_ForceOnTrigger = {1.2f, 3};
  wall.m_ForceRadius = 16;
  wall.m_ForceUpModifier = .5f;
  wall.m_MaxVelocityMagnitude = 30;
  wall.m_MaxYMagnitude = 4.5f;

  const Ref<TriggerParticles> dust = SceneObject::Create("dust", wall.object)->Add<TriggerParticles>();
  dust->object->Transform()->SetLocalScale(Vector3(3));
  dust->m_ParticleEvents = {{MakeEffect("rockDust", dust->object)}};
}

// Adds a trigger just before the wall, which makes it burst.
static void AddWallTrigger(SceneObject& parent, const TutorialTruckWallSmash& wall) {
  const Ref<SceneObject> trigger = SceneObject::Create("before", &parent);
  trigger->layer = Layers::EngineTrigger;
  trigger->Transform()->SetLocalPosition({0, 2, -3});
  const Ref<engine::BoxCollider> gate = trigger->Add<engine::BoxCollider>();
  gate->SetSize({34, 8, 4});
  gate->SetTrigger(true);
  const Ref<GenericEventNode> event = trigger->Add<GenericEventNode>();
  event->nodeType = NODE_TYPE::eventTrigger;
  event->targetID = wall.triggerID;
  event->triggerOnce = true;
}

void AddStoneWall(SceneObject& parent, float distance) {
  const Ref<PlaceOnDrivingLine> placement = SceneObject::Create("Wall", &parent)->Add<PlaceOnDrivingLine>();
  placement->distance = distance;
  placement->object->Transform()->SetLocalPosition({0, -60, 0});  // out of sight until the race begins
  const Ref<TutorialTruckWallSmash> wall = SceneObject::Create("stones", placement->object)->Add<TutorialTruckWallSmash>();
  wall->triggerID = "wallSmash";
  wall->audioTriggerEvent = "trackEvent/TruckBricks";
  AddStones(*wall);
  AddBlow(*wall);
  AddWallTrigger(*placement->object, *wall);
}

}  // namespace content
