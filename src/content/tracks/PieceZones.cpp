// Places on a piece of track where something happens: the start, tunnels, and the area below the road.
#include "content/tracks/PieceTemplateParts.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "game/race/cameras/CameraHeightNode.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/FormationAttackController.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/KillZone.h"

namespace content {

// ---- the start

// Returns starting places in rows of four. In each row, the best places are in the middle.
static std::vector<TrackNode> StartRows(const Piece& piece) {
  constexpr float laneWidth = 3.5f;  // m
  std::vector<TrackNode> starts;
  for (float z : {90.f, 75.f, 60.f})
    for (float lane : {-.5f, .5f, -1.5f, 1.5f}) {  // to the right of the road's middle
      TrackNode& start = starts.emplace_back(piece.startGrid.front());
      start.position = piece.PositionAt(z, lane * laneWidth);
    }
  return starts;
}

// Returns places for the targets of takedowns, ahead of the cars that hunt them. They alternate between the two inner columns.
static std::vector<TrackNode> TargetStarts(const std::vector<TrackNode>& starts) {
  constexpr float lead = 85;    // m from the first row; enough that the targets don't flee at once
  constexpr float spacing = 6;  // m
  std::vector<TrackNode> targets = starts;
  for (size_t i = 0; i < targets.size(); ++i) {
    const TrackNode& columnStart = starts[i % 2];
    const float toFirstRow = Dot(starts.front().position - columnStart.position, columnStart.forward);  // the columns are staggered
    targets[i].position = columnStart.position + columnStart.forward * (toFirstRow + lead + spacing * float(i));
  }
  return targets;
}

void AddStartingGrid(SceneObject& root, const Piece& piece, StartGrid grid) {
  const auto addStarts = [&](NODE_TYPE type, const std::vector<TrackNode>& places) {
    for (auto& node : AddNodes<GenericEventNode>(*SceneObject::Create("grid", &root), "start", places)) node->nodeType = type;
  };
  const std::vector<TrackNode> starts = grid == StartGrid::Rows ? StartRows(piece) : piece.startGrid;
  addStarts(NODE_TYPE::spawnPoint, starts);
  addStarts(NODE_TYPE::takedownSpawnPoint, TargetStarts(starts));
}

// ---- tunnels and bridges

// Adds a node that makes the helicopter keep its height above an obstacle while it hunts the player. position: the obstacle's top;
// radius: m around it
static void AddFlightNode(SceneObject& parent, Vector3 position, float radius) {
  const Ref<SceneObject> node = SceneObject::Create("fly higher", &parent);
  node->Transform()->SetLocalPosition(position);
  node->Transform()->SetLocalScale(Vector3(radius));
  node->Add<KovraEngine::BlackHawkHeightControlNode>();
}

// Makes the helicopter fly over the roof of a tunnel. shelter: an object in the middle of the tunnel's box
static void AddFlightNodesOverRoof(SceneObject& shelter, const Piece& piece, const SolidBox& tunnel) {
  constexpr float step = 40, radius = 35;  // m
  constexpr float roof = 8;                // m above the road
  if (piece.shape == Shape::Sweep) {       // the box contains the whole bend, so the nodes follow the road
    for (float z = 0; z <= piece.length; z += step) AddFlightNode(shelter, piece.PositionAt(z, 0, roof) - tunnel.center, radius);
    return;
  }
  const float halfLength = tunnel.size.z / 2;
  for (float z = -halfLength; z <= halfLength; z += step) AddFlightNode(shelter, {0, roof - tunnel.center.y, z}, radius);
}

// Protects a covered road from missiles and from the helicopter.
static void AddShelter(SceneObject& root, const Piece& piece, const SolidBox& tunnel) {
  constexpr float belowRoad = 6;  // m; the road may lead down in the tunnel
  const Ref<SceneObject> shelter = SceneObject::Create("shelter", &root);
  shelter->Transform()->SetLocalPosition(tunnel.center);
  shelter->Add<KovraEngine::Gameplay::FormationAttackExclusionVolume>()->m_Bounds =
      Bounds::Between(tunnel.size * -.5f - Vector3(0, belowRoad, 0), tunnel.size * .5f);
  AddFlightNodesOverRoof(*shelter, piece, tunnel);
}

// Adds a trigger at one end of a tunnel, which informs the race that the player drives in or out.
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

void AddTunnels(SceneObject& root, const Piece& piece, Area nextArea) {
  for (const Piece::Bridge& bridge : piece.bridges) AddFlightNode(root, piece.PositionAt(bridge.z, 0, bridge.top), /*radius=*/45);

  const bool hasTurrets = piece.area == Area::Bunker;  // turrets fire missiles, which aren't allowed in shelters
  if (!hasTurrets)
    for (const SolidBox& tunnel : piece.tunnels) AddShelter(root, piece, tunnel);

  const bool doesTunnelContinue = !HasSky(nextArea);
  for (const SolidBox& tunnel : piece.tunnels) {
    AddTunnelGate(root, tunnel, NODE_TYPE::tunnelEntrance);
    if (!doesTunnelContinue) AddTunnelGate(root, tunnel, NODE_TYPE::tunnelExit);
  }
}

// Adds nodes that limit the camera's height near places of the road. height: m above the road
static std::vector<Ref<CameraHeightNode>> AddCameraLimits(SceneObject& root, std::vector<TrackNode> places, float height) {
  for (TrackNode& place : places) place.position.y += height;
  const std::vector<Ref<CameraHeightNode>> limits = AddNodes<CameraHeightNode>(root, "low roof", places);
  for (const Ref<CameraHeightNode>& limit : limits) limit->radius = 24;
  return limits;
}

void AddLowRoofs(SceneObject& root, const Piece& piece) {
  const auto isBelowBridge = [&](const TrackNode& node) {
    constexpr float maxDistance = 10;  // m
    return std::ranges::any_of(
        piece.bridges, [&](const Piece::Bridge& bridge) { return std::abs(bridge.z - node.distance) <= maxDistance; });
  };
  std::vector<TrackNode> covered, inTunnels;
  for (const TrackNode& node : piece.drivingLine) {
    if (node.isOnBranch) continue;
    if (node.inTunnel) inTunnels.push_back(node);
    if (node.inTunnel || isBelowBridge(node)) covered.push_back(node);
  }

  // Behind a car on the road, a camera above the limit sinks gradually, by up to 1 m.
  for (const Ref<CameraHeightNode>& limit : AddCameraLimits(root, covered, /*height=*/2.6f)) {
    limit->ignoreIfCarAboveNode = true;
    limit->useHardLimiterAtTransformY = false;
    limit->yValueShift = -1;
  }
  // Behind a flying car, the camera is lowered to the limit at once, but only in tunnels.
  for (const Ref<CameraHeightNode>& limit : AddCameraLimits(root, inTunnels, /*height=*/5.2f))
    limit->useHardLimiterAtTransformY = true;
}

// ---- below the road

void AddKillZone(SceneObject& root, const Piece& piece) {
  constexpr float gap = 7;                   // m below the lowest point of the road
  constexpr float width = 500, height = 12;  // m
  float lowest = 0;
  for (const TrackNode& node : piece.drivingLine) lowest = std::min(lowest, node.position.y);
  const Vector3 center(piece.exit.x / 2, lowest - gap - height / 2, piece.exit.z / 2);
  AddBox(root, "kill zone", Layers::EngineTrigger, {center, {width, height, piece.exit.z}})->object->Add<KovraEngine::KillZone>();
}

}  // namespace content
