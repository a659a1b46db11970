// Builds a tank's track as a closed loop of links: round the front bend, back along the ground, round the rear bend, and forwards
// along the top.
#include "content/cars/TankTracks.h"

namespace content::tankTracks {
namespace {

constexpr float radius = .5f;  // of the bends, on the track's outer face
constexpr float innerRadius = radius - .09f;

// A line across the track.
struct TrackLine {
  Vector3 bendCenter;
  Vector3 outward;  // from the bend's centre
  float textureV;   // row of the texture; it decreases in the direction in which the track runs
};

// A long edge of the track.
struct TrackEdge {
  float x;
  float radius;    // distance from the bend's centre
  float textureU;  // column of the texture
};

enum class TrackFace { Outer, Inner, RightEnds, LeftEnds };  // Outer: on the ground; RightEnds, LeftEnds: of the links

Vector3 NormalOf(TrackFace face, const TrackLine& line) {
  switch (face) {
    case TrackFace::Outer: return line.outward;
    case TrackFace::Inner: return -line.outward;
    case TrackFace::RightEnds: return Vector3Right;
    case TrackFace::LeftEnds: return -Vector3Right;
  }
  return line.outward;
}

// Returns the lines between the links. The last line is at the same place as the first one.
std::vector<TrackLine> LinesAlongTrack() {
  constexpr int linksPerBend = 8;
  constexpr float straightLength = 2 * bendZ;
  constexpr float loopLength = 2 * straightLength + 2 * Pi * radius;
  const float textureLength = std::round(loopLength / Car::trackStep);  // a whole number, so that the texture's ends meet
  std::vector<TrackLine> lines;
  // firstAngle: radians from the top over the front; straights: length of the straight parts before the bend
  const auto addBend = [&](float z, float firstAngle, float straights) {
    for (int i = 0; i <= linksPerBend; ++i) {
      const float angle = Pi * float(i) / linksPerBend + firstAngle;
      const float distance = angle * radius + straights;
      lines.push_back({.bendCenter = {0, bendY, z},
          .outward = {0, std::cos(angle), std::sin(angle)},
          .textureV = -distance / loopLength * textureLength});
    }
  };
  addBend(bendZ, 0, 0);
  addBend(-bendZ, Pi, straightLength);
  lines.push_back(lines.front());
  lines.back().textureV = -textureLength;
  return lines;
}

// Adds the face between two lines and two edges.
void AddTrackFace(Mesh& mesh, TrackFace face, const TrackLine& a, const TrackLine& b, const TrackEdge& from, const TrackEdge& to) {
  const uint32_t first = uint32_t(mesh.vertices.size());
  const auto addCorner = [&](const TrackLine& line, const TrackEdge& edge) {
    mesh.vertices.push_back({.position = line.bendCenter + line.outward * edge.radius + Vector3(edge.x, 0, 0),
        .normal = NormalOf(face, line),
        .uv = {edge.textureU, line.textureV},
        .color = 0xFF7C8084,
        .detail = {.1f, .2f, .7f, .3f},  // see Surface::Car
        .surface = float(Surface::Car)});
  };
  addCorner(a, from);
  addCorner(a, to);
  addCorner(b, to);
  addCorner(b, from);

  // Faces are visible from the side from which their corners run clockwise. This has to be the side of the normal.
  const Vertex* corners = &mesh.vertices[first];
  const Vector3 visibleSide = Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
  const bool isTurned = Dot(visibleSide, corners[0].normal) < 0;
  for (uint32_t corner : isTurned ? std::array{0u, 2u, 1u, 0u, 3u, 2u} : std::array{0u, 1u, 2u, 0u, 2u, 3u})
    mesh.triangles.push_back(first + corner);
}

}  // namespace

CarPiece Make(Side side) {
  constexpr float besideHull = .03f;  // gap between the hull and the track
  constexpr float endColumn = .75f;   // the texture's columns from here on show the links' ends
  const float sign = side == Side::Right ? 1 : -1;
  const float nearX = (innerX + besideHull) * sign;
  const float farX = outerX * sign;
  const TrackFace ends = side == Side::Right ? TrackFace::RightEnds : TrackFace::LeftEnds;
  const std::vector<TrackLine> lines = LinesAlongTrack();
  Owned<Mesh> mesh(new Mesh);
  for (size_t i = 0; i + 1 < lines.size(); ++i) {
    const TrackLine& a = lines[i];
    const TrackLine& b = lines[i + 1];
    AddTrackFace(*mesh, TrackFace::Outer, a, b, {nearX, radius, 0}, {farX, radius, endColumn});
    AddTrackFace(*mesh, TrackFace::Inner, a, b, {nearX, innerRadius, 0}, {farX, innerRadius, endColumn});
    AddTrackFace(*mesh, ends, a, b, {farX, radius, endColumn}, {farX, innerRadius, 1});
  }
  return {CarPart::Body, Finish::Tyre, std::move(mesh)};
}

}  // namespace content::tankTracks
