#include "content/tracks/PieceMaker.h"
#include <algorithm>
#include <array>
#include <cmath>
#include "content/tracks/props/Props.h"
#include "engine/render/Display.h"

namespace content {

const char* NameOf(Shape shape) {
  static const char* const names[] = {
      "straight", "bendLeft", "bendRight", "S", "crest", "dip", "jump", "fork", "chicane", "narrow", "tunnel", "leap", "sweep"};
  static_assert(std::size(names) == size_t(Shape::Count));
  return names[int(shape)];
}

bool CanBeIn(Area area, Shape shape) { return shape != Shape::Leap || !StyleOf(area).closed; }

static Piece EmptyPiece() {
  Piece piece{};
  for (Owned<Mesh>* mesh :
      {&piece.road, &piece.land, &piece.scenery, &piece.walls, &piece.aboveWalls, &piece.outside, &piece.roof, &piece.shadowCaster})
    mesh->reset(new Mesh);
  piece.shadowCaster->shadow.reset(new Mesh);
  return piece;
}

PieceMaker::PieceMaker(Area area, Area nextArea, Shape shape, uint32_t variant)
    : course(area, nextArea, shape, variant), dice(int32_t(course.seed)), piece(EmptyPiece()) {}

float RampProfile::HeightAt(float d) const {
  return std::clamp((baseHalfWidth - std::abs(d - centre)) / (baseHalfWidth - topHalfWidth), 0.f, 1.f);
}

void PieceMaker::MakeRoad(const Brush& surface, float from, float to) {
  constexpr int strips = 6;
  const auto offsetAt = [&](int line, float z) {  // m from the middle
    const float halfWidth = course.HalfWidth(z);
    if (!course.hasNarrowRamp) return (float(line) / strips * 2 - 1) * halfWidth;
    const auto& [centre, top, base] = course.rampProfile;
    return std::array{-halfWidth, centre - base, centre - top, centre, centre + top, centre + base, halfWidth}[size_t(line)];
  };
  for (int i = 0; i < strips; ++i) {
    const auto line = [&](int index) {
      return Course::Line(
          [this, &offsetAt, index](float z) { return course.At(z, offsetAt(index, z), course.RampHeight(z, offsetAt(index, z))); });
    };
    course.AddBand(*piece.road, line(i), line(i + 1), surface, from, to, [&](float z, bool right) {
      return Vector4(offsetAt(i + right, z), z, course.PaintedHalfWidth(z), course.ArrowDirection(z));
    });
  }
}

void PieceMaker::MakeSide(const AreaStyle& areaStyle, int side, float from, float to) {
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const int wall = areaStyle.WallIndex(side), ramp = course.LastRampCorner(areaStyle, side);
  const auto belowLamps = [](const Course::Line& line) {  // the camera stays below pipes and ribs, too
    constexpr float hanging = 1;                          // m
    return Course::Line([&line](float z) { return line(z) - Vector3(0, hanging, 0); });
  };
  for (int i = 0; i < int(section.size()); ++i) {
    auto line = [&](int index) {
      return Course::Line([this, &areaStyle, index, side, ramp](float z) {
        const float lift = course.RampHeight(z, Course::halfRoadWidth);
        if (index < 0) return course.At(z, float(side) * course.HalfWidth(z), lift);
        return course.Corner(areaStyle, side, index, z, index <= ramp ? lift : 0);
      });
    };
    Brush brush = section[i].brush;
    const float width = i ? section[i].d - section[i - 1].d : 1, height = section[i].h - (i ? section[i - 1].h : 0);
    auto detail = [&](float z, bool right) {
      bool isOuter = right == (side > 0);
      if (brush.surface == Surface::Road) return Vector4(right ? width / 2 : -width / 2, z, width / 2, 0);
      float curve = (std::abs(course.Curvature(z)) - 0.003f) * 300;  // kerbs are only coloured in bends
      float across = isOuter ? std::hypot(width, height) : 0;
      return Vector4(across, z, brush.surface == Surface::Kerb ? std::clamp(curve, 0.f, 1.f) : brush.c, section[i].h);
    };
    Mesh& mesh = i <= wall ? *piece.road : *piece.land;
    const Course::Line inner = line(i - 1), outer = line(i);
    course.AddBandOnSide(mesh, side, inner, outer, brush, from, to, detail);
    if (areaStyle.closed && i > wall) course.AddBandOnSide(*piece.roof, side, belowLamps(inner), belowLamps(outer), {0}, from, to);
  }
  MakeOutside(areaStyle, side, from, to);
}

void PieceMaker::MakeWalls(const AreaStyle& areaStyle, float from, float to) {
  constexpr float highestFlight = 16;  // m
  const float height = areaStyle.wallHeight;
  for (int side : {-1, 1}) {
    const float d = areaStyle.WallDistance(side);
    auto line = [&](float h) {
      return Course::Line([=, this](float z) { return course.At(z, float(side) * course.Widened(z, d), h); });
    };
    course.AddBandOnSide(*piece.walls, side, line(-1), line(height), {0}, from, to);
    if (areaStyle.closed || height >= highestFlight) continue;
    course.AddBandOnSide(*piece.aboveWalls, side, line(height), line(highestFlight), {0}, from, to);
  }
}

// A low wall that leads cars from beside the road into the tunnel's mouth.
void PieceMaker::MakeFunnel(float from, float to) {
  const AreaStyle& tube = StyleOf(Area::Tunnel);
  for (int side : {-1, 1}) {
    const float outerDistance = course.style.WallDistance(side), tubeDistance = tube.WallDistance(side);
    if (outerDistance <= tubeDistance) continue;
    auto line = [&](float h) {
      return Course::Line([=, this](float z) {
        return course.At(z, float(side) * Lerp(outerDistance, tubeDistance, (z - from) / (to - from)), h);
      });
    };
    course.AddBandOnSide(*piece.walls, side, line(-1), line(8), {0}, from, to);
    course.AddBandOnSide(*piece.scenery, side, line(-1), line(1.2f), {0xC9C2B4, Surface::Ground}, from, to);
  }
}

// Land beyond the walls. It begins a step away from the wall, so that no car touches it from the road; water carries no car.
void PieceMaker::MakeOutside(const AreaStyle& areaStyle, int side, float from, float to) {
  if (areaStyle.closed) return;
  constexpr float gap = 2, maxDistance = 150;  // m
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const auto line = [&](float d) {
    return Course::Line([this, &areaStyle, d = float(side) * d](float z) {
      const float distance = course.Widened(z, d);
      return course.At(z, distance, course.GroundHeight(areaStyle, z, distance));
    });
  };
  const int wall = areaStyle.WallIndex(side);
  float inner = section[wall].d + gap;
  for (int i = wall + 1; i < int(section.size()) && inner < maxDistance; ++i) {
    const float outer = std::min(section[i].d, maxDistance);
    if (outer <= inner) continue;
    if (section[i].brush.surface != Surface::Water)
      course.AddBandOnSide(*piece.outside, side, line(inner), line(outer), {0}, from, to);
    inner = outer;
  }
}

static void LinkNodes(std::vector<TrackNode>& nodes) {
  for (int i = 0; i + 1 < int(nodes.size()); ++i) nodes[size_t(i)].next = i + 1;
}
static void LinkNodesReversed(std::vector<TrackNode>& nodes) {  // against the race
  for (int i = 1; i < int(nodes.size()); ++i) nodes[size_t(i)].next = i - 1;
}

TrackNode PieceMaker::NodeAt(float z, float d) const {
  return {.position = course.At(z, d, course.RampHeight(z, d)),
      .forward = Normalized(course.At(z + 1, d) - course.At(z - 1, d)),
      .distance = z,
      .width = 2 * course.PaintedHalfWidth(z),
      .inTunnel = course.style.closed || (z > course.coverFrom && z < course.coverTo)};
}

void PieceMaker::MakeNodes() {
  MakeDrivingLine();
  MakeRespawnNodes();
  if (course.shape == Shape::Straight) {                                     // two columns
    constexpr float first = 90, rowSpacing = 12, offset = 6, column = 3.6f;  // m; offset: of the right column, backwards
    for (int row = 0; row < 5; ++row) {
      const float z = first - rowSpacing * float(row);
      piece.startGrid.push_back(NodeAt(z, -column));
      piece.startGrid.push_back(NodeAt(z - offset, column));
    }
  }
  MakeTraffic();
  if (course.style.closed) piece.tunnels.push_back(course.WholePieceTunnel());
  MakeEdges();
}

void PieceMaker::MakeDrivingLine() {
  constexpr float step = 20;  // m
  // Branches separate well before the island.
  const auto branchOffset = [&](float z) { return 8.5f * Plateau(z, 4, course.length - 4, 90); };
  const auto lineOffset = [&](float z) {
    switch (course.shape) {
      case Shape::Fork: return branchOffset(z);
      case Shape::Jump: return course.rampProfile.centre * Plateau(z, 0, course.length, 60);
      case Shape::Chicane: return z > 65 && z < 195 ? 1.2f * std::sin(Pi * (z - 65) / 65) : 0;  // past the barriers
      default: return 0.f;
    }
  };
  std::vector<TrackNode>& line = piece.drivingLine;
  for (float z = step / 2; z < course.length; z += step) line.push_back(NodeAt(z, lineOffset(z)));
  LinkNodes(line);
  if (course.shape != Shape::Fork) return;
  const int branchStart = int(line.size());
  for (float z = 50; z < course.length - 45; z += step) {
    line.push_back(NodeAt(z, -branchOffset(z)));
    line.back().isOnBranch = true;
    line.back().next = int(line.size());
  }
  // The branch leaves the main line at its second node, and returns to its last but one.
  line[1].alternative = branchStart;
  line.back().next = branchStart - 2;
}

void PieceMaker::MakeRespawnNodes() {
  constexpr float step = 50;  // m
  const float offset = course.shape == Shape::Fork ? 7 : 0;
  for (float z = 20; z < course.length - 10; z += step) {
    const bool isNearGreatRamp = course.shape == Shape::Leap && z > course.rampEnd - 140 && z < course.rampEnd + 10;
    if (isNearGreatRamp) continue;  // respawned cars are too slow for the ramp
    piece.respawnNodes.push_back(NodeAt(z, offset * Plateau(z, 20, course.length - 20, 60)));
  }
}

void PieceMaker::MakeTraffic() {
  constexpr float step = 20;  // m; close enough that cars don't cut the bends
  for (float z = step / 2; z < course.length; z += step) {
    const Course::TrafficLanes lanes = course.LanesAt(z);
    piece.traffic.push_back(NodeAt(z, lanes.middle));
    piece.oncoming.push_back(NodeAt(z, -lanes.middle));
    piece.oncoming.back().forward *= -1;
    for (auto* nodes : {&piece.traffic, &piece.oncoming}) {
      nodes->back().width = lanes.spacing * float(lanes.count);
      nodes->back().lanes = lanes.count;
    }
  }
  LinkNodes(piece.traffic);
  LinkNodesReversed(piece.oncoming);
}

void PieceMaker::MakeEdges() {
  const bool hasRunOff = course.RunOff(course.length / 2) > 0;
  for (float z = 0; z <= course.length; z += Piece::edgeStep) {
    const float halfWidth = course.HalfWidth(z), rampHeight = course.RampHeight(z, Course::halfRoadWidth);
    piece.leftEdge.push_back(course.At(z, -halfWidth, rampHeight));
    piece.rightEdge.push_back(course.At(z, halfWidth, rampHeight));
    if (course.hasNarrowRamp) piece.ramp.push_back(course.RampHeight(z, course.rampProfile.centre));
    if (hasRunOff) piece.runOff.push_back(course.RunOff(z));
  }
}

Vector3 Piece::PositionAt(float z, float d, float h) const {
  const float step = std::clamp(z / edgeStep, 0.f, float(leftEdge.size()) - 1.001f);
  const size_t i = size_t(step);
  const Vector3 left = Lerp(leftEdge[i], leftEdge[i + 1], step - float(i));
  const Vector3 right = Lerp(rightEdge[i], rightEdge[i + 1], step - float(i));
  if (!ramp.empty()) h += Lerp(ramp[i], ramp[i + 1], step - float(i)) * rampProfile.HeightAt(d);
  constexpr float inner = Course::halfRoadWidth - 2;  // m; things further out belong to the road's edge
  if (!runOff.empty())
    d += std::copysign(Lerp(runOff[i], runOff[i + 1], step - float(i)) * std::clamp((std::abs(d) - inner) / 2, 0.f, 1.f), d);
  return (left + right) * 0.5f + Normalized(right - left) * d + Vector3(0, h, 0);
}

float Piece::Yaw(float z) const {
  const Vector3 direction = PositionAt(z + 2, 0) - PositionAt(z - 2, 0);
  return std::atan2(direction.x, direction.z);
}

Vector3 LampLight(const std::vector<Lamp>& lamps, const Vector3& position, const Vector3& normal) {
  Vector3 sum(0);
  for (const Lamp& lamp : lamps) {
    Vector3 toLamp = lamp.position - position;
    float distance = Magnitude(toLamp);
    if (distance > lamp.range) continue;
    float facing = std::max(0.f, Dot(normal, toLamp) / std::max(distance, 0.01f)) * 0.85f + 0.15f;
    float falloff = 1 - distance / lamp.range;
    sum += lamp.color * (facing * falloff * falloff);
  }
  return sum;
}

// Returns how much of the sky is visible from a place: nothing in closed areas, little under a gallery.
float PieceMaker::SkyVisibility(const Vector3& position) const {
  const AreaStyle& areaStyle = position.z < course.length / 2 ? course.style : course.next;
  float sky = areaStyle.closed ? 0 : 1;
  bool isInside =  // below the roof of a gallery, or the higher one of a tunnel between two areas
      std::abs(position.x - course.CentreX(position.z)) < 10.5f &&
      position.y < course.LandHeight(position.z) + (&course.next == &course.style ? 6.9f : 8.2f);
  if (course.coverTo == 0 || !isInside) return sky;
  // m to the daylight at both ends; 99: none comes from a closed area
  float fromEntrance = course.style.closed ? 99 : position.z - course.coverFrom,
        toExit = course.next.closed ? 99 : course.coverTo - position.z;
  return std::min(sky, 1 - 0.8f * std::clamp(std::min(fromEntrance, toExit) / 12, 0.f, 1.f));
}

// Lamp light is stored at half strength, for values up to two.
void PieceMaker::BakeLight(Mesh& mesh) const {
  for (Vertex& vertex : mesh.vertices) {
    Vector3 light = glm::clamp(LampLight(piece.lamps, vertex.position, vertex.normal) * 0.5f, 0.f, 1.f);
    float sky = SkyVisibility(vertex.position);
    vertex.light =
        uint32_t(light.x * 255) | uint32_t(light.y * 255) << 8 | uint32_t(light.z * 255) << 16 | uint32_t(sky * 255) << 24;
  }
}

void PieceMaker::BeginPiece() {
  piece.area = course.area;
  piece.shape = course.shape;
  piece.exit = course.At(course.length, 0);
  piece.length = course.length;
  piece.rampProfile = course.rampProfile;
}

Piece PieceMaker::Make() {
  course.LayOut(dice);
  BeginPiece();
  MakeRoad(course.style.road, 0, course.length);
  for (int side : {-1, 1}) MakeSide(course.style, side, 0, course.length);
  MakeWalls(course.style, 0, course.length);
  MakeNodes();
  const Site site{course, piece, dice};
  AddShapeProps(site);
  AddAreaProps(site);
  Piece finished = Finish();
  if (!Display::IsOpen()) return finished;
  AddLods(*finished.scenery);
  for (auto part : {&Piece::road, &Piece::land}) AddLods(finished, part);
  return finished;
}

Piece PieceMaker::MakeTransition() {
  const AreaStyle &style = course.style, &next = course.next, &tube = StyleOf(Area::Tunnel);
  course.LayOutTransition(dice);
  const float length = course.length, coverFrom = course.coverFrom, coverTo = course.coverTo;
  BeginPiece();
  MakeRoad(style.road, 0, length / 2);
  MakeRoad(next.road, length / 2, length);
  for (int side : {-1, 1}) {
    MakeSide(style, side, 0, coverFrom + Course::rowSpacing);
    MakeSide(tube, side, coverFrom, coverTo);
    MakeSide(next, side, coverTo - Course::rowSpacing, length);
  }
  MakeWalls(style, 0, coverFrom);
  constexpr float funnelLength = 40;  // m
  MakeFunnel(coverFrom - funnelLength, coverFrom);
  MakeWalls(tube, coverFrom, coverTo);
  MakeWalls(next, coverTo, length);
  MakeNodes();
  piece.tunnels = {{course.At((coverFrom + coverTo) / 2, 0, 4), {24, 9, coverTo - coverFrom}, 0}};
  AddTransitionProps({course, piece, dice});
  return Finish();
}

void PieceMaker::FinishMesh(Mesh& mesh) const {
  BreakFacets(mesh);
  BakeLight(mesh);
  mesh.Weld();
}

Piece PieceMaker::Finish() {
  constexpr float minThickness = .8f;  // m; thinner things hide nothing
  piece.occluder = piece.scenery->SimplifiedShape(minThickness);
  for (Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()}) FinishMesh(*mesh);
  piece.walls->Changed();
  piece.aboveWalls->Changed();
  piece.outside->Changed();
  piece.roof->Changed();
  piece.shadowCaster->shadow->Weld();
  piece.shadowCaster->shadow->Changed();
  piece.shadowCaster->bounds = piece.shadowCaster->shadow->bounds;
  piece.land->isGround = true;
  return std::move(piece);
}

// Returns the appearance of a row: its corners, their brightness, and whether there are arrows. All are scaled to metres that are
// equally noticeable.
std::vector<Vector3> PieceMaker::RowAppearance(float z, bool isRoad) const {
  constexpr float maxDistance = 100;                 // m; land further aside is also further away
  constexpr float lightWeight = 5, paintWeight = 2;  // m
  std::vector<Vector3> appearance{Vector3(0, 0, isRoad ? course.ArrowDirection(z) * paintWeight : 0)};
  for (int side : {-1, 1}) {
    const std::vector<SectionPoint>& section = course.style.Section(side);
    const int wall = course.style.WallIndex(side), first = isRoad ? 0 : wall, end = isRoad ? wall + 1 : int(section.size());
    for (int i = first; i < end && section[i].d < maxDistance; ++i) {
      const Vector3 corner = course.Corner(course.style, side, i, z);
      const Vector3 lamps = LampLight(piece.lamps, corner, Normalized(course.At(z, 0, 4) - corner));
      appearance.push_back(corner);
      appearance.push_back(glm::min(lamps * .5f, 1.f) * lightWeight);
      appearance.push_back(Vector3(0, SkyVisibility(corner) * lightWeight, 0));
    }
  }
  return appearance;
}

// Returns the fewest rows that show the ground within `tolerance` metres of all rows.
static std::vector<float> SimplifyRows(
    float tolerance, const std::vector<float>& allRows, const std::vector<std::vector<Vector3>>& appearances) {
  const auto isStraight = [&](size_t from, size_t to) {
    for (size_t row = from + 1; row < to; ++row)
      for (size_t i = 0; i < appearances[row].size(); ++i) {
        const float fraction = (allRows[row] - allRows[from]) / (allRows[to] - allRows[from]);
        if (Distance(appearances[row][i], Lerp(appearances[from][i], appearances[to][i], fraction)) > tolerance) return false;
      }
    return true;
  };
  std::vector<float> kept{allRows.front()};
  size_t from = 0;
  while (from + 1 < allRows.size()) {
    size_t to = from + 1;
    while (to + 1 < allRows.size() && isStraight(from, to + 1)) ++to;
    kept.push_back(allRows[to]);
    from = to;
  }
  return kept;
}

// Adds far copies of road and land with fewer rows. The rows at both ends stay, so that no gap opens to the next piece.
void PieceMaker::AddLods(Piece& finished, Owned<Mesh> Piece::*part) {
  if (course.rampEnd > 0) return;  // a ramp ends between two rows
  constexpr float maxRatio = .7f;  // a copy that saves little isn't worth its memory
  const std::vector<float> allRows = std::exchange(course.rows, {});
  std::vector<std::vector<Vector3>> appearances;
  piece.lamps = finished.lamps;
  for (float z : allRows) appearances.push_back(RowAppearance(z, part == &Piece::road));
  Mesh* last = (finished.*part).get();
  size_t count = allRows.size();
  for (float tolerance : {.2f, .5f, 1.2f}) {
    course.rows = SimplifyRows(tolerance, allRows, appearances);
    if (float(course.rows.size()) > float(count) * maxRatio) continue;
    count = course.rows.size();
    piece = EmptyPiece();
    piece.lamps = finished.lamps;
    MakeRoad(course.style.road, 0, course.length);
    for (int side : {-1, 1}) MakeSide(course.style, side, 0, course.length);
    FinishMesh(*(piece.*part));
    last->nextLod = std::move(piece.*part);
    last = last->nextLod.get();
    last->gridSize = tolerance * 1.5f;  // more noticeable against the sky than on a car
  }
  course.rows = allRows;
}

// Adds far copies of the scenery without parts that are thinner than a pixel from afar. Glowing parts stay, since they are still
// visible.
void PieceMaker::AddLods(Mesh& scenery) {
  // A copy that saves little isn't worth its memory. For `pixels` see CameraDrawing::SelectDetail.
  constexpr float maxRatio = .8f, pixels = 2.5f;
  Mesh* last = &scenery;
  for (const float minThickness : {.15f, .4f, 1.f}) {  // m
    Owned<Mesh> next(new Mesh);
    for (size_t i = 0; i + 2 < last->triangles.size(); i += 3) {
      const Vertex &a = last->vertices[last->triangles[i]], &b = last->vertices[last->triangles[i + 1]],
                   &c = last->vertices[last->triangles[i + 2]];
      const Vector3 ab = b.position - a.position, ac = c.position - a.position;
      const float longest = std::max({Magnitude(ab), Magnitude(ac), Magnitude(ac - ab)});
      if (a.surface != float(Surface::Glow) && Magnitude(Cross(ab, ac)) < minThickness * longest) continue;
      next->triangles.insert(next->triangles.end(), &last->triangles[i], &last->triangles[i] + 3);
    }
    if (float(next->triangles.size()) > float(last->triangles.size()) * maxRatio) continue;
    next->vertices = last->vertices;
    next->Weld();
    next->gridSize = minThickness * pixels;
    last->nextLod = std::move(next);
    last = last->nextLod.get();
  }
}

Piece MakePiece(Area area, Shape shape, uint32_t variant) { return PieceMaker(area, area, shape, variant).Make(); }

Piece MakeTransition(Area from, Area to, uint32_t variant) {
  return PieceMaker(from, to, Shape::Straight, variant).MakeTransition();
}

}  // namespace content
