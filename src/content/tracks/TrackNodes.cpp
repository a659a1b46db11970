// The nodes of a piece of track, which tell drivers and traffic where to go, and the edges by which props find their places.
#include <cmath>
#include "content/tracks/PieceParts.h"

namespace content {

static void LinkNodes(std::vector<TrackNode>& nodes) {
  for (int i = 0; i + 1 < int(nodes.size()); ++i) nodes[size_t(i)].next = i + 1;
}

static void LinkNodesReversed(std::vector<TrackNode>& nodes) {  // for oncoming traffic
  for (int i = 1; i < int(nodes.size()); ++i) nodes[size_t(i)].next = i - 1;
}

static TrackNode NodeAt(const Course& course, float z, float d) {
  return {.position = course.At(z, d, course.RampHeight(z, d)),
      .forward = Normalized(course.At(z + 1, d) - course.At(z - 1, d)),
      .distance = z,
      .width = 2 * course.PaintedHalfWidth(z),
      .inTunnel = course.style.closed || (z > course.coverFrom && z < course.coverTo)};
}

// Returns how far the two branches of a fork are from the road's middle, in m. They separate well before the island.
static float BranchOffset(const Course& course, float z) {
  constexpr float separation = 90;  // length of road on which the branches move apart, in m
  return forkBranchOffset * Plateau(z, 4, course.length - 4, separation);
}

// Returns how far the driving line is to the right of the road's middle, in m.
static float DrivingLineOffset(const Course& course, float z) {
  switch (course.shape) {
    case Shape::Fork: return BranchOffset(course, z);
    case Shape::Jump: return course.rampProfile.center * Plateau(z, 0, course.length, 60);
    case Shape::Chicane: {  // the line leads to the right past the first barrier, and to the left past the second one
      constexpr float from = Course::firstBarrier - 15, to = Course::secondBarrier + 50, halfLength = (to - from) / 2;
      constexpr float offset = 1.2f;  // m
      return z > from && z < to ? offset * std::sin(Pi * (z - from) / halfLength) : 0;
    }
    default: return 0;
  }
}

static void AddDrivingLineNodes(Piece& piece, const Course& course) {
  constexpr float step = 20;  // m
  std::vector<TrackNode>& line = piece.drivingLine;
  for (float z = step / 2; z < course.length; z += step) line.push_back(NodeAt(course, z, DrivingLineOffset(course, z)));
  LinkNodes(line);
  if (course.shape != Shape::Fork) return;

  // The branch leaves the main line at its second node, at 30 m, and returns to its last but one.
  const int branchStart = int(line.size()), fork = 1, junction = branchStart - 2;
  const float from = line[fork].distance + step, to = line[junction].distance;
  for (float z = from; z < to; z += step) {
    line.push_back(NodeAt(course, z, -BranchOffset(course, z)));
    line.back().isOnBranch = true;
    line.back().next = int(line.size());
  }
  line[fork].alternative = branchStart;
  line.back().next = junction;
}

static void AddRespawnNodes(Piece& piece, const Course& course) {
  constexpr float first = 20, step = 50, beforeEnd = 10;  // m
  // No car respawns within these distances of a large ramp, in m, since it would be too slow for the jump.
  constexpr float runUp = 140, behindRamp = 10;
  const float offset = course.shape == Shape::Fork ? 7 : 0;  // m to the right, so that respawned cars take the right branch
  for (float z = first; z < course.length - beforeEnd; z += step) {
    const bool isNearLargeRamp = course.shape == Shape::Leap && z > course.rampEnd - runUp && z < course.rampEnd + behindRamp;
    if (isNearLargeRamp) continue;
    piece.respawnNodes.push_back(NodeAt(course, z, offset * Plateau(z, 20, course.length - 20, 60)));
  }
}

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

static void AddTrafficNodes(Piece& piece, const Course& course) {
  constexpr float step = 20;  // m; close enough that cars don't cut the bends
  for (float z = step / 2; z < course.length; z += step) {
    const Course::TrafficLanes lanes = course.LanesAt(z);
    piece.traffic.push_back(NodeAt(course, z, lanes.middleDistance));
    piece.oncoming.push_back(NodeAt(course, z, -lanes.middleDistance));
    piece.oncoming.back().forward *= -1;
    for (auto* nodes : {&piece.traffic, &piece.oncoming}) {
      nodes->back().lanes = lanes.count;
      nodes->back().laneWidth = lanes.spacing;
    }
  }
  LinkNodes(piece.traffic);
  LinkNodesReversed(piece.oncoming);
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
