#include "app/demos/Faults.h"
#include "core/Layers.h"
#include "engine/core/Core.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Projector.h"
#include "engine/render/Renderer.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackResources.h"
#include "game/vehicle/assembly/Vehicle.h"

using namespace engine;
using KovraEngine::TrackPiece, KovraEngine::TrackResources, KovraEngine::Vehicles::Vehicle;

// ---- cars: exactly one soft shadow, which reaches the ground, and all wheels on the ground

static std::string FaultOfShadow(Vehicle& car) {
  const std::vector<Ref<Projector>> shadows = car.object->All<Projector>(Scope::Descendants, Inactive::Include);
  if (shadows.empty()) return "Missing Shadow";
  if (shadows.size() > 1) return std::to_string(shadows.size()) + " shadows";
  const float height = shadows[0]->object->Transform()->LocalPosition().y;
  const bool reachesGround = height >= shadows[0]->nearClipPlane && height <= shadows[0]->farClipPlane;
  return reachesGround ? "" : "Shadow that doesn't reach the ground";
}

static std::string FaultOfWheels(const Vehicle& car) {
  constexpr float maxGap = .03f;  // m between a wheel and the ground; too little to be seen
  for (size_t i = 0; i < car.WheelTransforms.size(); ++i) {
    const bool isFrontWheel = i < 2;
    const float radius = car.Data.wheelRadius * (isFrontWheel ? 1 : car.Data.rearWheelScale);
    const float wheelBottom = car.object->Transform()->InverseTransformPoint(car.WheelTransforms[i]->Position()).y - radius;
    if (std::abs(wheelBottom) > maxGap) return "Wheel " + std::to_string(wheelBottom) + " m above the ground";
  }
  return "";
}

std::string FaultOf(Vehicle& car) {
  const std::string shadowFault = FaultOfShadow(car);
  return shadowFault.empty() ? FaultOfWheels(car) : shadowFault;
}

// ---- pieces of road: the parts that races need

static bool HasRoadWithShadows(TrackPiece& piece) {
  const Ref<SceneObject> track = piece.object->Child("track");
  if (!track) return false;
  const auto isRoadWithShadows = [](const Ref<MeshRenderer>& renderer) {
    return renderer->object->layer == Layers::EngineGround && renderer->receivesShadow;
  };
  return std::ranges::any_of(track->All<MeshRenderer>(Scope::Descendants, Inactive::Include), isRoadWithShadows);
}

static std::string FaultOfResources(TrackResources& resources) {
  for (const KovraEngine::SceneObjectAsset* asset : resources.AllAssets())
    if (!TrackResources::LoadAsset(*asset)) return "missing asset " + asset->assetPath;
  for (const auto& child : resources.object->Children())
    if (!resources.ContainsPersistent(child.get())) return "object that is never shown: " + child->name;
  return "";
}

// ---- pieces of road: the driving line, with ground below it, no walls across it, and as much room beside it as its nodes state

static constexpr Vector3 aboveRoad(0, 1.5f, 0);  // m; height at which walls are searched for

static bool IsOnGround(const AISteeringNode& node) {
  constexpr float rayLength = 10, maxHeightDifference = .3f;  // m
  const RaycastHit ground = Physics::RaycastDown(node.Position() + aboveRoad, rayLength, LayerMasks::EngineGround);
  return ground && std::abs(ground.point.y - node.Position().y) <= maxHeightDifference;
}

static bool IsWallBetween(const AISteeringNode& a, const AISteeringNode& b) {
  return bool(Physics::Linecast(a.Position() + aboveRoad, b.Position() + aboveRoad, LayerMasks::EngineWall));
}

// Cars steer by the stated width, so there must be no wall within it. direction: in the space of the node's object
static std::string FaultOfSide(const AISteeringNode& node, Vector3 direction, float statedWidth) {
  constexpr float tolerance = .5f;  // m
  RaycastHit wall;
  const Vector3 worldDirection = node.object->Transform()->TransformDirection(direction);
  const bool isWallHit = AISteeringNode::GetRaycastHitForWidth(node.Position() + Vector3Up, worldDirection, wall);
  if (!isWallHit || wall.distance >= statedWidth - tolerance) return "";
  return "a road that is " + std::to_string(wall.distance) + " m wide on one side, not " + std::to_string(statedWidth);
}

static std::string FaultOfWidth(const AISteeringNode& node) {
  // Doesn't check forks, where the rays would hit the invisible screens before the islands, or the last node, where the walls end.
  const bool isAtFork = node.isAltPath || node.altNextNode;
  if (isAtFork || !node.nextNode) return "";
  const std::string leftFault = FaultOfSide(node, node.width.leftDirection, node.width.left);
  return leftFault.empty() ? FaultOfSide(node, node.width.rightDirection, node.width.right) : leftFault;
}

// previous: null for the first node
static std::string FaultOfNode(const AISteeringNode& node, const AISteeringNode* previous) {
  if (!IsOnGround(node)) return "no ground below the driving line";
  const bool isSameBranch = previous && previous->isAltPath == node.isAltPath;
  if (isSameBranch && IsWallBetween(*previous, node)) return "a wall across the driving line";
  return FaultOfWidth(node);
}

static std::string FaultOfDrivingLine(TrackPiece& piece) {
  const AISteeringNode* previous = nullptr;
  for (const Ref<AISteeringNode>& node : piece.aiNodes()) {
    const std::string fault = FaultOfNode(*node, previous);
    const Vector3 position = node->Position();
    if (!fault.empty()) return fault + ", at " + std::to_string(int(position.x)) + ", " + std::to_string(int(position.z));
    previous = node.Get();
  }
  return "";
}

std::string FaultOf(TrackPiece& piece) {
  if (!HasRoadWithShadows(piece)) return "no road that receives shadows";
  if (!piece.Entrance || !piece.Exit) return "no entrance or exit";
  if (piece.aiNodes().empty()) return "no driving line";
  const std::string resourceFault = piece.resourceObjects ? FaultOfResources(*piece.resourceObjects) : "";
  return resourceFault.empty() ? FaultOfDrivingLine(piece) : resourceFault;
}
