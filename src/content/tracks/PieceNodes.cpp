// The nodes of a track piece's template, along which opponents and traffic drive.
#include "content/tracks/PieceTemplateParts.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/traffic/TrafficNode.h"

using KovraEngine::TrafficNode;

namespace content {

// ---- the driving line

// Returns the length of the driving line in m from one node to a later one. from, to: indices
static float LengthBetween(const std::vector<TrackNode>& line, int from, int to) {
  float length = 0;
  for (int node = from; node != to;) {
    const int next = line[node].next;
    length += Distance(line[node].position, line[next].position);
    node = next;
  }
  return length;
}

// Returns true if the branch that leaves the main line at a node is shorter than the main line. fork: the node's index
static bool HasShortcut(const std::vector<TrackNode>& line, int fork) {
  constexpr float minGain = 2;  // m
  const int branch = line[fork].alternative;
  int junction = branch;  // where the branch returns to the main line
  while (line[junction].isOnBranch) junction = line[junction].next;

  const float branchLength = Distance(line[fork].position, line[branch].position) + LengthBetween(line, branch, junction);
  return branchLength + minGain < LengthBetween(line, fork, junction);
}

// Returns true if the road stays straight and without obstacles for the next hundred metres, so that rivals should use their boost.
static bool IsGoodForBoost(const Piece& piece, size_t node) {
  constexpr size_t lookAhead = 5;     // nodes, which are 20 m apart
  constexpr float minCosine = .995f;  // of the angle between the road's directions at two nodes; 6 degrees
  const std::vector<TrackNode>& line = piece.drivingLine;
  if (IsRamp(piece.shape) || piece.shape == Shape::Chicane) return false;
  if (node + lookAhead >= line.size()) return false;
  for (size_t i = node; i <= node + lookAhead; ++i)
    if (line[i].isOnBranch || Dot(line[i].forward, line[node].forward) < minCosine) return false;
  return true;
}

// Returns true if a node is in a tunnel or in an area without a sky, in which all nodes count as being in a tunnel.
static bool IsUnderRoof(const Piece& piece, Area nextArea, const TrackNode& node) {
  const bool isTransition = nextArea != piece.area;
  if (!isTransition) return node.inTunnel;

  // The tunnel in the middle of a transition separates the two areas.
  const SolidBox& tunnel = piece.tunnels.front();
  const float fromMiddle = node.distance - tunnel.center.z;
  const bool isInTunnel = std::abs(fromMiddle) < tunnel.size.z / 2;
  return isInTunnel || !HasSky(fromMiddle < 0 ? piece.area : nextArea);
}

void AddDrivingLine(SceneObject& root, const Piece& piece, Area nextArea) {
  const std::vector<TrackNode>& line = piece.drivingLine;
  const auto nodes = AddNodes<AISteeringNode>(*SceneObject::Create("AI nodes", &root), "node", line);
  for (size_t i = 0; i < nodes.size(); ++i) {
    AISteeringNode& node = *nodes[i];
    node.width = WidthAt(piece, line[i]);
    node.isInTunnel = IsUnderRoof(piece, nextArea, line[i]);
    node.isAltPath = line[i].isOnBranch;
    node.recommendAIBoost = IsGoodForBoost(piece, i);

    const bool isNarrow = line[i].inTunnel || line[i].isOnBranch || piece.shape == Shape::Narrow;
    if (isNarrow) {  // rivals weave less, and keep away from the walls
      node.swerveRadius = 5;
      node.wallAvoidanceMagnitude = 1.4f;
    }

    if (line[i].next >= 0) node.nextNode = nodes[size_t(line[i].next)];
    const bool isFork = line[i].alternative >= 0;
    if (isFork) {
      node.altNextNode = nodes[size_t(line[i].alternative)];
      node.altNextNode->isAShortcut = HasShortcut(line, int(i));
    }
  }
}

float TimeOfSlowCar(const Piece& piece) {
  constexpr float speed = 82;           // m/s that the slowest car reaches when driven well
  constexpr float timePerRadian = .4f;  // additional s for each radian of bends
  std::vector<Vector3> way;
  for (int node = 0; node >= 0; node = piece.drivingLine[node].next) way.push_back(piece.drivingLine[node].position);
  way.push_back(piece.exit);  // 10 m beyond the last node

  float time = 0;
  Vector3 position(0), direction = Vector3Forward;
  for (const Vector3& next : way) {
    const Vector3 toNext(next.x - position.x, 0, next.z - position.z);  // seen from above
    const float turn = Angle(direction, toNext) * Deg2Rad;
    time += Distance(position, next) / speed + turn * timePerRadian;
    position = next;
    direction = toNext;
  }
  return time;
}

// ---- the traffic

static LaneNodes AddLanes(SceneObject& root, const Piece& piece, bool isOncoming) {
  constexpr int hardDifficulty = 3;  // from this difficulty on, chicanes and narrow roads have no traffic
  const std::vector<TrackNode>& trackNodes = isOncoming ? piece.oncoming : piece.traffic;
  SceneObject& parent = *SceneObject::Create(isOncoming ? "oncoming traffic" : "traffic", &root);
  LaneNodes nodes = AddNodes<TrafficNode>(parent, "node", trackNodes);
  for (size_t i = 0; i < nodes.size(); ++i) {
    TrafficNode& node = *nodes[i];
    node.IsOncoming = isOncoming;
    node.lanes = trackNodes[i].lanes;
    node.width = trackNodes[i].laneWidth;
    if (piece.shape == Shape::Chicane || piece.shape == Shape::Narrow) node.preventSpawnOnDifficultyTier = hardDifficulty;
    node.FixTransform();   // sets the standard name and scale
    node.autoLinkNodes();  // links it to its neighbours among the parent's children
  }
  return nodes;
}

LaneNodes AddTraffic(SceneObject& root, const Piece& piece) {
  AddLanes(root, piece, /*isOncoming=*/true);
  return AddLanes(root, piece, /*isOncoming=*/false);
}

float TrafficDensity(Shape shape) {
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
