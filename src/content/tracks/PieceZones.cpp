// Places on a piece of track where something happens: the start, tunnels, and the area below the road.
#include "content/tracks/PieceModel.h"
#include "content/tracks/PieceNodes.h"
#include "content/tracks/Scheme.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/FormationAttackController.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/KillZone.h"

namespace content {

// Returns starting places in rows of four, from the middle outwards, for races that first show their drivers side by side.
static std::vector<TrackNode> StartRows(const Piece& piece) {
  constexpr float laneWidth = 3.5f;  // m
  std::vector<TrackNode> grid;
  for (float z : {90.f, 75.f, 60.f})
    for (float column : {-.5f, .5f, -1.5f, 1.5f}) {
      grid.push_back(piece.startGrid.front());
      grid.back().position = piece.PositionAt(z, column * laneWidth);
    }
  return grid;
}

// Adds starting places for all cars, and for the targets of takedowns. The targets alternate between the two inner columns. They
// start so far ahead of their hunters that they don't flee at once.
void AddStartingGrid(SceneObject& root, const Piece& piece, StartGrid kind) {
  constexpr float lead = 85, spacing = 6;  // m
  constexpr size_t innerColumns = 2;
  const std::vector<TrackNode> starts = kind == StartGrid::Rows ? StartRows(piece) : piece.startGrid;
  std::vector<TrackNode> targets = starts;
  for (size_t i = 0; i < targets.size(); ++i) {
    const TrackNode& columnStart = starts[i % innerColumns];
    // The right column begins further back.
    const float toFirstRow = Dot(starts.front().position - columnStart.position, columnStart.forward);
    targets[i].position = columnStart.position + columnStart.forward * (toFirstRow + lead + spacing * float(i));
  }
  const auto addGrid = [&](NODE_TYPE type, const std::vector<TrackNode>& places) {
    for (auto& node : AddNodes<GenericEventNode>(*SceneObject::Create("grid", &root), "start", places)) node->nodeType = type;
  };
  addGrid(NODE_TYPE::spawnPoint, starts);
  addGrid(NODE_TYPE::takedownSpawnPoint, targets);
}

// Makes the helicopter that hunts the player keep its height above an obstacle. position: the obstacle's top; radius: m around it
static void AddFlyHigher(SceneObject& parent, Vector3 position, float radius) {
  Ref<SceneObject> node = SceneObject::Create("fly higher", &parent);
  node->Transform()->SetLocalPosition(position);
  node->Transform()->SetLocalScale(Vector3(radius));
  node->Add<KovraEngine::BlackHawkHeightControlNode>();
}

// Protects a covered road from missiles, and makes the helicopter fly over its roof.
static void AddShelter(SceneObject& root, const Piece& piece, const SolidBox& tunnel) {
  Ref<SceneObject> shelter = SceneObject::Create("shelter", &root);
  shelter->Transform()->SetLocalPosition(tunnel.center);
  constexpr float belowRoad = 6;  // m; the road may lead down in the tunnel
  shelter->Add<KovraEngine::Gameplay::FormationAttackExclusionVolume>()->m_Bounds =
      Bounds::Between(tunnel.size * -.5f - Vector3(0, belowRoad, 0), tunnel.size * .5f);

  constexpr float step = 40, radius = 35, roof = 8;  // m
  if (piece.shape == Shape::Sweep) {                 // the road doesn't run along the box
    for (float z = 0; z <= piece.length; z += step) AddFlyHigher(*shelter, piece.PositionAt(z, 0, roof) - tunnel.center, radius);
    return;
  }
  for (float z = -tunnel.size.z / 2; z <= tunnel.size.z / 2; z += step)  // relative to the shelter, which is at the box's middle
    AddFlyHigher(*shelter, {0, roof - tunnel.center.y, z}, radius);
}

// Adds a trigger at one end of a tunnel, which tells the race that the player drives in or out.
static void AddTunnelGate(SceneObject& root, const SolidBox& tunnel, NODE_TYPE type) {
  constexpr float length = 6;  // m
  const bool isEntrance = type == NODE_TYPE::tunnelEntrance;
  SolidBox gate = tunnel;
  gate.size.z = length;
  gate.center.z += (tunnel.size.z / 2 - length / 2) * (isEntrance ? -1.f : 1.f);
  const Ref<engine::BoxCollider> box = AddBox(root, isEntrance ? "tunnel entrance" : "tunnel exit", Layers::EngineTrigger, gate);
  box->SetTrigger(true);
  const Ref<GenericEventNode> node = box->object->Add<GenericEventNode>();
  node->nodeType = type;
  node->TriggerOnAnyCar = false;
}

void AddTunnels(SceneObject& root, const Piece& piece, Area next) {
  for (const Piece::Bridge& bridge : piece.bridges) AddFlyHigher(root, piece.PositionAt(bridge.z, 0, bridge.top), /*radius=*/45);
  if (piece.area != Area::Bunker)  // in bunkers, turrets fire below the roof, so missiles have to be allowed there
    for (const SolidBox& tunnel : piece.tunnels) AddShelter(root, piece, tunnel);
  const bool doesTunnelContinue = !HasSky(next);  // in the next piece
  for (const SolidBox& tunnel : piece.tunnels) {
    AddTunnelGate(root, tunnel, NODE_TYPE::tunnelEntrance);
    if (!doesTunnelContinue) AddTunnelGate(root, tunnel, NODE_TYPE::tunnelExit);
  }
}

void AddKillZone(SceneObject& root, const Piece& piece) {
  constexpr float gap = 7, width = 500, height = 12;  // m; gap: below the lowest point of the road
  float lowest = 0;
  for (const TrackNode& node : piece.drivingLine) lowest = std::min(lowest, node.position.y);
  const SolidBox box{{piece.exit.x / 2, lowest - gap - height / 2, piece.exit.z / 2}, {width, height, piece.exit.z}};
  AddBox(root, "kill zone", Layers::EngineTrigger, box)->object->Add<KovraEngine::KillZone>();
}

}  // namespace content
