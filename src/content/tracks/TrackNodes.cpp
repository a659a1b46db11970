// The nodes of a piece of track, which tell drivers and traffic where to go, and the edges by which props find their places.
#include <cmath>
#include "content/tracks/PieceParts.h"

namespace content {

static void LinkForwards(std::vector<TrackNode>& nodes) {
  for (size_t i = 0; i + 1 < nodes.size(); ++i) nodes[i].next = int(i) + 1;
}

static void LinkBackwards(std::vector<TrackNode>& nodes) {
  for (size_t i = 1; i < nodes.size(); ++i) nodes[i].next = int(i) - 1;
}

// z: m along the road; d: m to the right of its middle
static TrackNode NodeAt(const Course& course, float z, float d) {
  return {.position = course.At(z, d, course.RampHeight(z, d)),
      .forward = Normalized(course.At(z + 1, d) - course.At(z - 1, d)),
      .distance = z,
      .width = 2 * course.PaintedHalfWidth(z),
      .inTunnel = course.style.closed || (z > course.coverFrom && z < course.coverTo)};
}

// ---- the driving line and places for respawns

// Returns how far the two branches of a fork are from the road's middle, in m. They separate well before the island.
static float BranchOffset(const Course& course, float z) {
  constexpr float margin = 4, separation = 90;  // m; separation: length of road on which the branches move apart
  return forkBranchOffset * Plateau(z, margin, course.length - margin, separation);
}

// Returns an offset to the right past the first barrier of a chicane, and to the left past the second one.
static float ChicaneOffset(float z) {
  constexpr float from = Course::firstBarrier - 15, to = Course::secondBarrier + 50, halfLength = (to - from) / 2;
  constexpr float largestOffset = 1.2f;  // m
  const bool isInChicane = z > from && z < to;
  return isInChicane ? largestOffset * std::sin(Pi * (z - from) / halfLength) : 0;
}

// Returns how far the driving line is to the right of the road's middle, in m.
static float DrivingLineOffset(const Course& course, float z) {
  switch (course.shape) {
    case Shape::Fork: return BranchOffset(course, z);
    case Shape::Jump: return course.rampProfile.center * Plateau(z, 0, course.length, /*easing=*/60);
    case Shape::Chicane: return ChicaneOffset(z);
    default: return 0;
  }
}

static constexpr float drivingLineStep = 20;  // m

// Adds the left branch of a fork. It leaves the driving line at its second node, at 30 m, and returns to its last but one.
static void AddLeftBranch(std::vector<TrackNode>& line, const Course& course) {
  const int firstNode = int(line.size()), fork = 1, junction = firstNode - 2;
  const float from = line[fork].distance + drivingLineStep, to = line[junction].distance;
  for (float z = from; z < to; z += drivingLineStep) {
    line.push_back(NodeAt(course, z, -BranchOffset(course, z)));
    line.back().isOnBranch = true;
    line.back().next = int(line.size());
  }
  line[fork].alternative = firstNode;
  line.back().next = junction;
}

static void AddDrivingLineNodes(Piece& piece, const Course& course) {
  std::vector<TrackNode>& line = piece.drivingLine;
  for (float z = drivingLineStep / 2; z < course.length; z += drivingLineStep)
    line.push_back(NodeAt(course, z, DrivingLineOffset(course, z)));
  LinkForwards(line);
  if (course.shape == Shape::Fork) AddLeftBranch(line, course);
}

// Returns true where a car that respawns would be too slow for a large ramp, or would stand behind it.
static bool IsNearLargeRamp(const Course& course, float z) {
  constexpr float runUp = 140, behindRamp = 10;  // m
  return course.shape == Shape::Leap && z > course.rampEnd - runUp && z < course.rampEnd + behindRamp;
}

static void AddRespawnNodes(Piece& piece, const Course& course) {
  constexpr float first = 20, step = 50, beforeEnd = 10;     // m
  const float offset = course.shape == Shape::Fork ? 7 : 0;  // m to the right, so that respawned cars take the right branch
  for (float z = first; z < course.length - beforeEnd; z += step) {
    if (IsNearLargeRamp(course, z)) continue;
    piece.respawnNodes.push_back(NodeAt(course, z, offset * Plateau(z, first, course.length - first, /*easing=*/60)));
  }
}

// ---- the start, the traffic and the edges

// Adds two columns of starting places, the right one further back.
static void AddStartGrid(Piece& piece, const Course& course) {
  constexpr int rows = 5;
  constexpr float first = 90, rowSpacing = 12, rightColumnLag = 6;  // m
  for (int row = 0; row < rows; ++row) {
    const float z = first - rowSpacing * float(row);
    piece.startGrid.push_back(NodeAt(course, z, -startColumnDistance));
    piece.startGrid.push_back(NodeAt(course, z - rightColumnLag, startColumnDistance));
  }
}

// side: 1 for the right side of the road, with traffic in the race's direction; -1 for the left side, with oncoming traffic
static TrackNode TrafficNodeAt(const Course& course, float z, float side) {
  const Course::TrafficLanes lanes = course.LanesAt(z);
  TrackNode node = NodeAt(course, z, side * lanes.middleDistance);
  node.forward *= side;
  node.lanes = lanes.count;
  node.laneWidth = lanes.spacing;
  return node;
}

static void AddTrafficNodes(Piece& piece, const Course& course) {
  constexpr float step = 20;  // m; close enough that cars don't cut the bends
  for (float z = step / 2; z < course.length; z += step) {
    piece.traffic.push_back(TrafficNodeAt(course, z, 1));
    piece.oncoming.push_back(TrafficNodeAt(course, z, -1));
  }
  LinkForwards(piece.traffic);
  LinkBackwards(piece.oncoming);
}

static void AddEdges(Piece& piece, const Course& course) {
  const bool hasRunOff = course.RunOff(course.length / 2) > 0;  // only bends have a run-off, and it is never 0 in their middle
  const bool isWidened = course.shape == Shape::Fork || course.shape == Shape::Narrow;
  for (float z = 0; z <= course.length; z += Piece::edgeStep) {
    const float halfWidth = course.HalfWidth(z);
    const float rampHeight = course.RampHeight(z, Course::halfRoadWidth);  // of a ramp as wide as the road; 0 for others
    piece.leftEdge.push_back(course.At(z, -halfWidth, rampHeight));
    piece.rightEdge.push_back(course.At(z, halfWidth, rampHeight));
    if (course.hasNarrowRamp) piece.ramp.push_back(course.RampHeight(z, course.rampProfile.center));
    if (hasRunOff) piece.runOff.push_back(course.RunOff(z));
    if (isWidened) piece.widening.push_back(course.ExtraWidth(z));
  }
}

void AddTrackNodes(Piece& piece, const Course& course) {
  AddDrivingLineNodes(piece, course);
  AddRespawnNodes(piece, course);
  if (course.shape == Shape::Straight) AddStartGrid(piece, course);
  AddTrafficNodes(piece, course);
  AddEdges(piece, course);
}

}  // namespace content
