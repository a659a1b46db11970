#include "content/tracks/PieceNodes.h"
#include "content/tracks/Scheme.h"
#define GLM_ENABLE_EXPERIMENTAL  // its intersections
#include <glm/gtx/intersect.hpp>
#include "game/race/cameras/CameraHeightNode.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/traffic/TrafficNode.h"

using KovraEngine::TrafficNode;

namespace content {

// ---- the driving line

static float LengthOf(const std::vector<TrackNode>& line, int from, int to) {
  float sum = 0;
  for (int next; from != to && from >= 0; from = next) {
    next = line[size_t(from)].next;
    if (next >= 0) sum += Distance(line[size_t(from)].position, line[size_t(next)].position);
  }
  return sum;
}

// Whether the branch that leaves at a node comes back sooner than the main way does.
static bool IsShortcut(const std::vector<TrackNode>& line, int fork) {
  constexpr float worthIt = 2;  // m
  const int branch = line[size_t(fork)].alternative;
  int end = branch;
  while (end >= 0 && line[size_t(end)].other) end = line[size_t(end)].next;
  if (end < 0) return false;
  return Distance(line[size_t(fork)].position, line[size_t(branch)].position) + LengthOf(line, branch, end) + worthIt <
      LengthOf(line, fork, end);
}

// Open road for the next hundred metres: who has boost uses it here.
static bool IsStraightFrom(const Piece& piece, size_t node) {
  constexpr size_t ahead = 5;  // nodes
  if (IsRamp(piece.shape) || piece.shape == Shape::Chicane || piece.line[node].other || node + ahead >= piece.line.size())
    return false;
  for (size_t i = node; i <= node + ahead; ++i)
    if (piece.line[i].other || Dot(piece.line[i].forward, piece.line[node].forward) < .995f) return false;
  return true;
}

// m from there until a wall, or a box that stands on the road; `most` if there is none
static float FreeWay(const Piece& piece, Vector3 from, Vector3 way, float most) {
  float distance = 0;
  glm::vec2 corner;
  const Mesh& walls = *piece.walls;
  for (size_t i = 0; i + 2 < walls.triangles.size(); i += 3) {
    const auto at = [&](size_t k) { return walls.vertices[walls.triangles[i + k]].position; };
    if (glm::intersectRayTriangle(from, way, at(0), at(1), at(2), corner, distance) && distance > 0)
      most = std::min(most, distance);
  }
  for (const SolidBox& box : piece.boxes) {
    const Quaternion toBox = Inverse(Euler(0, box.yaw * Rad2Deg, 0));
    const Vector3 origin = toBox * (from - box.centre), to = toBox * way, half = box.size / 2.f;
    float enters = 0, leaves = most;
    for (int axis = 0; axis < 3; ++axis) {
      const float a = (-half[axis] - origin[axis]) / to[axis], b = (half[axis] - origin[axis]) / to[axis];
      enters = std::max(enters, std::min(a, b));
      leaves = std::min(leaves, std::max(a, b));
    }
    if (enters < leaves) most = enters;
  }
  return most;
}

// How far cars come to each side of a node, which needn't be in the road's middle: to a wall, or not far beyond the edge lines.
static NodeWidth WidthAt(const Piece& piece, const TrackNode& node) {
  const Vector3 right = Normalized(Cross(Vector3Up, node.forward)), from = node.position + Vector3Up;
  constexpr float most = 6;  // m of verge
  const auto reach = [&](float side, float& verge) {
    const float edge = std::max(Dot(piece.Place(node.along, side * node.width / 2) - node.position, right * side), 0.f);
    const float way = FreeWay(piece, from, right * side, edge + most);
    verge = std::max(way - edge, 0.f);
    return way;
  };
  float leftVerge = 0, rightVerge = 0;
  // To the right of a driver is to the left of the line's own "right": its directions say which is which.
  NodeWidth width(reach(1, leftVerge), reach(-1, rightVerge), false, right, -right);
  width.leftVerge = leftVerge;
  width.rightVerge = rightVerge;
  return width;
}

// Between two areas it begins or ends within the piece.
static bool IsUnderRoof(const Piece& piece, Area next, const TrackNode& node) {
  if (next == piece.area || piece.tunnels.empty()) return node.inTunnel;
  const SolidBox& tunnel = piece.tunnels.front();
  const float fromMiddle = node.along - tunnel.centre.z;
  return std::abs(fromMiddle) < tunnel.size.z / 2 || !HasSky(fromMiddle < 0 ? piece.area : next);
}

void AddDrivingLine(SceneObject& root, const Piece& piece, Area next) {
  const auto nodes = AddNodes<AISteeringNode>(*SceneObject::Create("AI nodes", &root), "node", piece.line);
  for (size_t i = 0; i < nodes.size(); ++i) {
    const TrackNode& made = piece.line[i];
    AISteeringNode& node = *nodes[i];
    node.width = WidthAt(piece, made);
    node.isInTunnel = IsUnderRoof(piece, next, made);
    node.isAltPath = made.other;
    node.recommendAIBoost = IsStraightFrom(piece, i);
    if (made.inTunnel || made.other || piece.shape == Shape::Narrow) {
      node.swerveRadius = 5;
      node.wallAvoidanceMagnitude = 1.4f;
    }
    if (made.next >= 0) node.nextNode = nodes[size_t(made.next)];
    if (made.alternative < 0) continue;
    node.altNextNode = nodes[size_t(made.alternative)];
    node.altNextNode->isAShortcut = IsShortcut(piece.line, int(i));
  }
}

// Lower behind a car on the road, by and by, as it may fly off or land; who flies is followed as high as the roof lets the camera.
void AddLowRoofs(SceneObject& root, const Piece& piece) {
  constexpr float onRoad = 2.6f, inFlight = 5.2f, reach = 24, lower = -1;  // m
  const auto isLow = [&](const TrackNode& node) {
    return !node.other && (node.inTunnel || std::ranges::any_of(piece.bridges, [&](const Piece::Bridge& bridge) {
      return std::abs(bridge.z - node.along) <= 10;
    }));
  };
  std::vector<TrackNode> covered;
  std::ranges::copy_if(piece.line, std::back_inserter(covered), isLow);
  const auto add = [&](float height) {
    std::vector<TrackNode> nodes = covered;
    for (TrackNode& node : nodes) node.position.y += height;
    for (auto& node : AddNodes<CameraHeightNode>(root, "low roof", nodes)) {
      node->radius = reach;
      node->ignoreIfCarAboveNode = height == onRoad;
      node->useHardLimiterAtTransformY = !node->ignoreIfCarAboveNode;
      node->yValueShift = node->ignoreIfCarAboveNode ? lower : 0;
    }
  };
  add(onRoad);
  std::erase_if(covered, [](const TrackNode& node) { return !node.inTunnel; });
  add(inFlight);
}

float TimeOfSlowCar(const Piece& piece) {
  constexpr float pace = 82, turning = .4f;  // m/s; s more for each radian of bends: so the slowest one does, well driven
  float time = 0;
  Vector3 place(0), way = Vector3Forward;
  const auto driveTo = [&](const Vector3& next) {
    const Vector3 ahead(next.x - place.x, 0, next.z - place.z);
    const float turn = Angle(way, ahead) * Deg2Rad;
    time += Distance(place, next) / pace + turn * turning;
    place = next;
    way = ahead;
  };
  for (int node = 0; node >= 0; node = piece.line[size_t(node)].next) driveTo(piece.line[size_t(node)].position);
  driveTo(piece.exit);
  return time;
}

// ---- the traffic

LaneNodes AddTraffic(SceneObject& root, const Piece& piece) {
  LaneNodes own;
  for (bool oncoming : {true, false}) {
    const std::vector<TrackNode>& made = oncoming ? piece.oncoming : piece.traffic;
    own = AddNodes<TrafficNode>(*SceneObject::Create(oncoming ? "oncoming traffic" : "traffic", &root), "node", made);
    for (size_t i = 0; i < own.size(); ++i) {
      own[i]->IsOncoming = oncoming;
      own[i]->lanes = made[i].lanes;
      own[i]->width = made[i].width / float(made[i].lanes);
      // hard enough without
      if (piece.shape == Shape::Chicane || piece.shape == Shape::Narrow) own[i]->preventSpawnOnDifficultyTier = 3;
      own[i]->FixTransform();
      own[i]->autoLinkNodes();
    }
  }
  return own;
}

float TrafficOn(Shape shape) {
  switch (shape) {
    case Shape::Straight:
    case Shape::Fork: return 1.3f;
    case Shape::Narrow:
    case Shape::Chicane:
    case Shape::Jump:
    case Shape::Leap: return .6f;
    default: return 1;
  }
}

}  // namespace content
