#include "content/cars/SheetMetal.h"

namespace content {
namespace {
Vector3 FaceNormal(const Triangle& t) {
  return Cross(t.corners[1].position - t.corners[0].position, t.corners[2].position - t.corners[0].position);
}

// Returns the same key for corners at the same place, to 0.2 mm.
uint64_t PositionKey(Vector3 p, int fold) {
  auto q = [](float v) { return uint64_t(int64_t(std::lround(v * 5000.0f)) + (1 << 17)) & 0x3ffff; };
  return q(p.x) | q(p.y) << 18 | q(p.z) << 36 | uint64_t(fold) << 56;
}

Vector2 Project(Vector3 p, Vector3 from) {
  if (from.x != 0) return {p.z, p.y};
  if (from.z != 0) return {p.x, p.y};
  return {p.x, p.z};
}

float CrossProduct(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }

bool IsOrderedBefore(Vector3 a, Vector3 b) {
  if (a.x != b.x) return a.x < b.x;
  if (a.y != b.y) return a.y < b.y;
  return a.z < b.z;
}

// Both triangles at an edge must get the same point, so the ends are always taken in the same order.
Vertex CutEdge(const Vertex& a, const Vertex& b, float da, float db) {
  if (IsOrderedBefore(b.position, a.position)) return CutEdge(b, a, db, da);
  float t = da / (da - db);
  return {LerpUnclamped(a.position, b.position, t), Normalized(LerpUnclamped(a.normal, b.normal, t))};
}

using Polygon = std::vector<Vertex>;

// Splits a polygon at one side of a tool's outline. from: direction from which the tool comes.
void Split(const Polygon& in, Vector2 origin, Vector2 edge, Vector3 from, Polygon& inside, Polygon& outside) {
  inside.clear();
  outside.clear();
  float length = Magnitude(edge);
  std::vector<float> d(in.size());
  for (size_t i = 0; i < in.size(); i++) {
    d[i] = CrossProduct(edge, Project(in[i].position, from) - origin) / length;
    if (std::abs(d[i]) < 1e-5f) d[i] = 0;
  }
  for (size_t i = 0; i < in.size(); i++) {
    size_t j = (i + 1) % in.size();
    if (d[i] >= 0) inside.push_back(in[i]);
    if (d[i] <= 0) outside.push_back(in[i]);
    if (d[i] * d[j] < 0) {
      Vertex v = CutEdge(in[i], in[j], d[i], d[j]);
      inside.push_back(v);
      outside.push_back(v);
    }
  }
}

float Area(const Polygon& p) {
  Vector3 sum(0);
  for (size_t i = 2; i < p.size(); i++) sum += Cross(p[i - 1].position - p[0].position, p[i].position - p[0].position);
  return Magnitude(sum) * 0.5f;
}
}  // namespace

void SheetMetal::Add(Vector3 a, Vector3 b, Vector3 c, Finish m, uint8_t layer, uint8_t fold, CarPart part) {
  Vector3 n = Cross(b - a, c - a);
  float l = Magnitude(n);
  // Skips slivers, which have no reliable normal.
  float longest = std::max({Distance(a, b), Distance(b, c), Distance(c, a)});
  if (l < 4e-4f * longest) return;
  n /= l;
  triangles.push_back({{{a, n}, {b, n}, {c, n}}, m, part, layer, fold});
}

void SheetMetal::AddPlate(std::vector<Vector3> corners, Vector3 out, Finish m, CarPart part) {
  if (Dot(Cross(corners[1] - corners[0], corners[2] - corners[0]), out) < 0) std::reverse(corners.begin() + 1, corners.end());
  for (size_t i = 1; i + 1 < corners.size(); i++) Add(corners[0], corners[i], corners[i + 1], m, detailLayer, 0, part);
}
void SheetMetal::AddQuad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Finish m, uint8_t layer, uint8_t fold, CarPart part) {
  // The shorter diagonal bends less.
  if (Distance(a, c) <= Distance(b, d)) {
    Add(a, b, c, m, layer, fold, part);
    Add(a, c, d, m, layer, fold, part);
  } else {
    Add(a, b, d, m, layer, fold, part);
    Add(b, c, d, m, layer, fold, part);
  }
}

void SheetMetal::AddLoft(const std::vector<std::vector<Vector3>>& rings, bool closed, Finish m, CarPart part, float creaseDegrees) {
  size_t first = triangles.size();
  for (size_t i = 0; i + 1 < rings.size(); i++) {
    size_t n = rings[i].size();
    for (size_t j = 0; j < (closed ? n : n - 1); j++) {
      size_t k = (j + 1) % n;
      AddQuad(rings[i][j], rings[i][k], rings[i + 1][k], rings[i + 1][j], m, detailLayer, 0, part);
    }
  }
  Smooth(creaseDegrees, first);
}

void SheetMetal::AddBlock(Vector3 c, Vector3 size, float bevel, Finish m, CarPart part) {
  Vector3 h = size * 0.5f;
  auto ring = [&](float y, float in) {
    float x = h.x - in, z = h.z - in, b = bevel;
    return std::vector<Vector3>{c + Vector3(-x, y, z - b), c + Vector3(-x, y, -z + b), c + Vector3(-x + b, y, -z),
        c + Vector3(x - b, y, -z), c + Vector3(x, y, -z + b), c + Vector3(x, y, z - b), c + Vector3(x - b, y, z),
        c + Vector3(-x + b, y, z)};
  };
  auto low = ring(-h.y, 0), middle = ring(h.y - bevel, 0), high = ring(h.y, bevel);
  AddLoft({high, middle, low}, true, m, part);
  for (size_t i = 1; i + 1 < 8; i++) {
    Add(high[0], high[i + 1], high[i], m, detailLayer, 0, part);
    Add(low[0], low[i], low[i + 1], m, detailLayer, 0, part);
  }
}

void SheetMetal::AddPipe(Vector3 c, float radius, float length, CarPart part) {
  const int n = 12;
  auto ring = [&](float r, float z) {
    std::vector<Vector3> points;
    for (int i = 0; i < n; i++) {
      float a = -i * 2 * Pi / n;
      points.push_back(c + Vector3(std::cos(a) * r, std::sin(a) * r, z));
    }
    return points;
  };
  AddLoft({ring(radius, length), ring(radius, 0)}, true, Finish::Chrome, part);
  AddLoft({ring(radius, 0), ring(radius * 0.82f, 0), ring(radius * 0.8f, 0.03f)}, true, Finish::Disc, part);  // burnt inside
  auto back = ring(radius * 0.8f, 0.03f);
  for (int i = 1; i + 1 < n; i++) Add(back[0], back[i], back[i + 1], Finish::Gap, detailLayer, 0, part);
}

void SheetMetal::Smooth(float creaseDegrees, size_t firstTriangle) {
  float limit = std::cos(creaseDegrees * Deg2Rad);
  std::unordered_map<uint64_t, std::vector<Vector3>> faces;  // normals that meet in a point, weighted by area and angle
  for (size_t i = firstTriangle; i < triangles.size(); i++) {
    const auto& corners = triangles[i].corners;
    for (int c = 0; c < 3; c++) {
      const Vertex& v = corners[c];
      const Vector3 next = corners[(c + 1) % 3].position - v.position, last = corners[(c + 2) % 3].position - v.position;
      const Vector3 n = Cross(next, last) * Angle(next, last);
      auto& list = faces[PositionKey(v.position, triangles[i].fold)];
      list.push_back(n);
      // On the centre line, the mirrored half of the car contributes its normals, too.
      if (std::abs(v.position.x) < 1e-4f) list.push_back(n * Vector3(-1, 1, 1));
    }
  }
  for (size_t i = firstTriangle; i < triangles.size(); i++) {
    Vector3 own = Normalized(FaceNormal(triangles[i]));
    for (auto& v : triangles[i].corners) {
      Vector3 sum(0);
      for (Vector3 n : faces[PositionKey(v.position, triangles[i].fold)])
        if (Dot(own, n) >= limit * Magnitude(n)) sum += n;
      v.normal = Normalized(sum + own * 1e-9f);
    }
  }
}

namespace {

// Cuts a tool's outline out of triangles.
class Cutter {
 public:
  explicit Cutter(const Tool& tool);
  bool Reaches(const Triangle& t) const;
  // Returns the part inside the outline; `around` gets the rest.
  Polygon Cut(const Triangle& t, std::vector<Polygon>& around) const;
  void AddWalls(const Polygon& inside, const Triangle& of, std::vector<Triangle>& walls) const;

 private:
  std::optional<Vector2> SideAlong(Vector3 p, Vector3 q) const;  // the side of the outline on which both points lie, if any
  void AddWall(Vector3 p, Vector3 q, Vector2 side, const Triangle& of, std::vector<Triangle>& walls) const;

  const Tool& tool;
  std::vector<Vector2> outline;  // counter-clockwise
  Vector2 low, high, middle{0};
};

Cutter::Cutter(const Tool& tool) : tool(tool), outline(tool.outline), low(outline[0]), high(outline[0]) {
  float area = 0;
  for (size_t i = 0; i < outline.size(); i++) area += CrossProduct(outline[i], outline[(i + 1) % outline.size()]);
  if (area < 0) std::reverse(outline.begin(), outline.end());
  for (Vector2 p : outline) {
    low = glm::min(low, p);
    high = glm::max(high, p);
    middle += p / float(outline.size());
  }
}

bool Cutter::Reaches(const Triangle& t) const {
  const Vector2 a = Project(t.corners[0].position, tool.from);
  const Vector2 b = Project(t.corners[1].position, tool.from);
  const Vector2 c = Project(t.corners[2].position, tool.from);
  const Vector2 tLow = glm::min(a, glm::min(b, c)), tHigh = glm::max(a, glm::max(b, c));
  if (tLow.x >= high.x || tLow.y >= high.y || tHigh.x <= low.x || tHigh.y <= low.y) return false;
  const Vector3 centre = (t.corners[0].position + t.corners[1].position + t.corners[2].position) / 3.0f;
  return Dot(centre, tool.from) >= tool.reach && (t.layer & tool.layers) && (tool.over < 0 || int(t.finish) == tool.over) &&
      Dot(Normalized(FaceNormal(t)), tool.from) >= tool.facing;
}

Polygon Cutter::Cut(const Triangle& t, std::vector<Polygon>& around) const {
  Polygon rest{t.corners[0], t.corners[1], t.corners[2]}, inside, outside;
  for (size_t i = 0; i < outline.size() && rest.size() > 2; i++) {
    Split(rest, outline[i], outline[(i + 1) % outline.size()] - outline[i], tool.from, inside, outside);
    if (outside.size() > 2 && Area(outside) > 1e-9f) around.push_back(outside);
    rest = inside;
  }
  return rest;
}

std::optional<Vector2> Cutter::SideAlong(Vector3 p, Vector3 q) const {
  const Vector2 from = Project(p, tool.from), to = Project(q, tool.from);
  for (size_t i = 0; i < outline.size(); i++) {
    const Vector2 side = outline[(i + 1) % outline.size()] - outline[i];
    const float tolerance = 3e-5f * Magnitude(side);
    if (std::abs(CrossProduct(side, from - outline[i])) < tolerance && std::abs(CrossProduct(side, to - outline[i])) < tolerance)
      return side;
  }
  return {};
}

void Cutter::AddWalls(const Polygon& inside, const Triangle& of, std::vector<Triangle>& walls) const {
  for (size_t i = 0; i < inside.size(); i++) {
    const Vector3 p = inside[i].position, q = inside[(i + 1) % inside.size()].position;
    const std::optional<Vector2> side = SideAlong(p, q);
    if (side && Distance(p, q) >= 1e-5f) AddWall(p, q, *side, of, walls);
  }
}

void Cutter::AddWall(Vector3 p, Vector3 q, Vector2 side, const Triangle& of, std::vector<Triangle>& walls) const {
  const Vector3 in = tool.from * -tool.depth;
  const CarPart part = tool.part >= 0 ? CarPart(tool.part) : of.part;
  const Vector2 out(side.y, -side.x);
  SheetMetal wall;
  wall.AddQuad(p, q, q + in, p + in, Finish(tool.wall >= 0 ? tool.wall : int(Finish::Gap)), detailLayer, of.fold, part);
  for (Triangle& t : wall.triangles) {
    // Walls of a pressed-in shape face the middle of the tool, those of a raised one face away from it.
    if ((Dot(Project(FaceNormal(t), tool.from), out) > 0) == (tool.depth > 0)) {
      std::swap(t.corners[1], t.corners[2]);
      for (auto& v : t.corners) v.normal = -v.normal;
    }
    // Walls of round holes get the normals of a cylinder, so that the tool's corners don't show.
    if (outline.size() > 12)
      for (auto& v : t.corners) {
        const Vector2 away = Normalized(Project(v.position, tool.from) - middle) * (tool.depth > 0 ? -1.0f : 1.0f);
        v.normal = tool.from.x != 0 ? Vector3(0, away.y, away.x) : tool.from.z != 0 ? Vector3(away, 0) : Vector3(away.x, 0, away.y);
      }
    walls.push_back(t);
  }
}

void AddFan(const Polygon& p, Triangle like, std::vector<Triangle>& to) {
  for (size_t i = 2; i < p.size(); i++) {
    like.corners[0] = p[0];
    like.corners[1] = p[i - 1];
    like.corners[2] = p[i];
    to.push_back(like);
  }
}

}  // namespace

void SheetMetal::Apply(const Tool& tool) {
  const Cutter cutter(tool);
  static thread_local std::vector<Triangle> result;  // static, to reuse its memory for the next cut
  std::vector<Triangle> walls;
  result.clear();
  size_t taken = 0;  // number of triangles that were copied to the result or cut so far
  for (size_t at = 0; at < triangles.size(); at++) {
    const Triangle& t = triangles[at];
    if (!cutter.Reaches(t)) continue;
    std::vector<Polygon> around;
    Polygon inside = cutter.Cut(t, around);
    if (inside.size() < 3 || Area(inside) < 1e-9f) continue;
    result.insert(result.end(), triangles.begin() + long(taken), triangles.begin() + long(at));
    taken = at + 1;
    for (auto& p : around) AddFan(p, t, result);
    if (tool.depth != 0) cutter.AddWalls(inside, t, walls);
    if (tool.remove) continue;
    Triangle like = t;
    if (tool.finish >= 0) like.finish = Finish(tool.finish);
    if (tool.part >= 0) like.part = CarPart(tool.part);
    for (auto& v : inside) v.position -= tool.from * tool.depth;
    AddFan(inside, like, result);
  }
  if (taken == 0) return;
  result.insert(result.end(), triangles.begin() + long(taken), triangles.end());
  result.insert(result.end(), walls.begin(), walls.end());
  std::swap(triangles, result);
}

void SheetMetal::Swell(const std::vector<Vector2>& corners, float height, float side) {
  struct Side {
    Vector2 from, inwards;
    float Away(Vector3 p) const { return glm::dot(Vector2(p.x, p.z) - from, inwards); }
  };
  std::vector<Side> sides;
  for (size_t i = 0; i < corners.size(); i++) {
    const Vector2 along = Normalized(corners[(i + 1) % corners.size()] - corners[i]);
    sides.push_back({corners[i], {along.y, -along.x}});
  }
  const auto within = [&](float away) {  // the corners, moved inwards
    std::vector<Vector2> drawn;
    for (size_t i = 0; i < corners.size(); i++) {
      const Vector2 a = sides[i].inwards, b = sides[(i + corners.size() - 1) % corners.size()].inwards;
      drawn.push_back(corners[i] + (a + b) * (away / (1 + glm::dot(a, b))));
    }
    return drawn;
  };
  Tool cut;
  cut.from = {0, 1, 0};
  for (auto [from, to] : {std::pair(0.f, .25f), {.25f, 1.f}}) {
    const std::vector<Vector2> outer = within(side * from), inner = within(side * to);
    for (size_t i = 0; i < corners.size(); i++) {
      const size_t next = (i + 1) % corners.size();
      cut.outline = {outer[i], outer[next], inner[next], inner[i]};
      Apply(cut);
    }
  }
  for (Triangle& t : triangles) {
    if (!(t.layer & cut.layers) || Normalized(FaceNormal(t)).y < cut.facing) continue;
    const Vector3 centre = (t.corners[0].position + t.corners[1].position + t.corners[2].position) / 3.f;
    const Side& nearest = *std::ranges::min_element(sides, {}, [&](const Side& each) { return each.Away(centre); });
    if (nearest.Away(centre) <= 0) continue;
    for (Vertex& v : t.corners) {
      const float back = 1 - Clamp01(nearest.Away(v.position) / side), up = std::sqrt(1 - back * back);
      v.position.y += height * up;
      v.normal = Normalized(v.normal * up - Vector3(nearest.inwards.x, 0, nearest.inwards.y) * back);
    }
  }
}

void SheetMetal::Groove(Vector3 from, const std::vector<Vector2>& points, float width, uint8_t layers, Finish m, float facing) {
  for (size_t i = 0; i + 1 < points.size(); i++) {
    Vector2 along = Normalized(points[i + 1] - points[i]), side = Vector2(-along.y, along.x) * width * 0.5f;
    Vector2 a = points[i] - along * width * 0.3f, b = points[i + 1] + along * width * 0.3f;
    Tool tool;
    tool.from = from;
    tool.outline = {a - side, b - side, b + side, a + side};
    tool.finish = int(m);
    tool.layers = layers;
    if (from.y != 0) tool.facing = 0.28f;  // a seam in the bonnet must not run on down the face
    if (facing > 0) tool.facing = facing;
    if (m == Finish::Seam) tool.over = int(Finish::Paint);  // seams don't cross lamps
    Apply(tool);
  }
}

// Every cut leaves slivers behind. A corner is merged into a neighbour when all faces round it stay in place; on an edge between
// two finishes or folds it may only slide along that edge.
namespace {

// Merges corners into their neighbours, one after the other, as long as the change is invisible.
class Simplifier {
 public:
  Simplifier(std::vector<Triangle>& triangles, float error);
  void Run();
  std::vector<Triangle> Remaining() const;

 private:
  using Points = std::vector<int>;
  struct Point {
    Vector3 place;
    std::vector<int> faces;  // faces that share the point
    float moved = 0;         // m that the surface has already moved here
  };
  int CornerOf(int face, int point) const;  // index of the corner, -1: none
  Vector3 NormalAt(int face, int point) const { return triangles[face].corners[CornerOf(face, point)].normal; }
  bool AreAlike(int a, int b, int point) const;  // true if both faces have the same finish and normal at the point
  Points Neighbours(int point) const;
  // Returns the neighbours along edges that must stay. Empty: the point may move anywhere; no value: it must stay.
  std::optional<Points> KeptEdges(int point, const Points& neighbours) const;
  bool IsOnLine(int point, const Points& edges) const;
  Vector3 NormalBeyond(int face, int point, int to) const;  // the face's normal after the point has moved
  float NormalError(int face, int point, int to) const;     // error of the normal at the point's old place, radians
  float Cost(int point, int to) const;                      // m that the surface would move; 1: not allowed
  void Merge(int point, int to, float cost);

  std::vector<Triangle>& triangles;
  const float error;  // m
  std::vector<Point> points;
  std::vector<std::array<int, 3>> ids;  // the points of each triangle
  std::vector<char> isRemoved;          // by triangle
};

Simplifier::Simplifier(std::vector<Triangle>& triangles, float error)
    : triangles(triangles), error(error), ids(triangles.size()), isRemoved(triangles.size(), 0) {
  std::unordered_map<uint64_t, int> known;
  for (size_t i = 0; i < triangles.size(); i++) {
    for (int c = 0; c < 3; c++) {
      const Vector3 place = triangles[i].corners[c].position;
      const auto [at, isNew] = known.try_emplace(PositionKey(place, 0), int(points.size()));
      if (isNew) points.push_back({place, {}});
      ids[i][c] = at->second;
    }
    if (ids[i][0] == ids[i][1] || ids[i][1] == ids[i][2] || ids[i][2] == ids[i][0]) isRemoved[i] = 1;
    else
      for (int point : ids[i]) points[point].faces.push_back(int(i));
  }
}

int Simplifier::CornerOf(int face, int point) const {
  const auto& corners = ids[face];
  const auto found = std::ranges::find(corners, point);
  return found == corners.end() ? -1 : int(found - corners.begin());
}

bool Simplifier::AreAlike(int a, int b, int point) const {
  const Triangle &s = triangles[a], &t = triangles[b];
  return s.finish == t.finish && s.part == t.part && s.fold == t.fold && Dot(NormalAt(a, point), NormalAt(b, point)) > 0.995f;
}

Simplifier::Points Simplifier::Neighbours(int point) const {
  Points found;
  for (int face : points[point].faces)
    for (int other : ids[face])
      if (other != point && std::ranges::find(found, other) == found.end()) found.push_back(other);
  return found;
}

std::optional<Simplifier::Points> Simplifier::KeptEdges(int point, const Points& neighbours) const {
  Points edges;
  bool isKnot = false;  // more than two faces share an edge
  for (int other : neighbours) {
    int shared[3], count = 0;
    for (int face : points[point].faces)
      if (CornerOf(face, other) >= 0 && count < 3) shared[count++] = face;
    isKnot |= count == 3;
    if (count != 2 || !AreAlike(shared[0], shared[1], point)) edges.push_back(other);
  }
  if (isKnot || (!edges.empty() && edges.size() != 2)) return {};
  return edges;
}

bool Simplifier::IsOnLine(int point, const Points& edges) const {
  const Vector3 here = points[point].place, a = points[edges[0]].place, b = points[edges[1]].place, along = b - a;
  return Magnitude(Cross(along, here - a)) <= error * 0.5f * Magnitude(along) && Dot(here - a, here - b) <= 0;
}

// Returns the normal of a similar face that ends at `to`. Without one, the face is flat and keeps its own normal.
Vector3 Simplifier::NormalBeyond(int face, int point, int to) const {
  for (int other : points[point].faces)
    if (CornerOf(other, to) >= 0 && AreAlike(face, other, point)) return NormalAt(other, to);
  return NormalAt(face, point);
}

float Simplifier::NormalError(int face, int point, int to) const {
  const int c = CornerOf(face, point), next = (c + 1) % 3, last = (c + 2) % 3;
  const Vector3 from = points[point].place, there = points[to].place, b = points[ids[face][next]].place,
                d = points[ids[face][last]].place, plane = Cross(b - there, d - there);
  const float size = Dot(plane, plane);
  const Vector3 share(
      Dot(Cross(b - from, d - from), plane), Dot(Cross(d - from, there - from), plane), Dot(Cross(there - from, b - from), plane));
  if (std::min({share.x, share.y, share.z}) < -.01f * size) return 0;  // the old place will lie in another face
  const auto& corners = triangles[face].corners;
  const Vector3 normal =
      Normalized(NormalBeyond(face, point, to) * share.x + corners[next].normal * share.y + corners[last].normal * share.z);
  return Magnitude(normal - corners[c].normal);
}

// Lacquer reflects the horizon: a normal that is wrong by one degree shows as zigzags long before a wrong shape does.
static bool IsMirror(Finish finish) {
  return IsLacquer(finish) || finish == Finish::Glass || finish == Finish::Chrome || finish == Finish::Carbon;
}

float Simplifier::Cost(int point, int to) const {
  constexpr float bendCost = .05f;  // m per radian
  const Vector3 from = points[point].place, there = points[to].place;
  float cost = 0;
  for (int face : points[point].faces) {
    if (CornerOf(face, to) >= 0) continue;  // the face vanishes
    const int c = CornerOf(face, point);
    const Vector3 b = points[ids[face][(c + 1) % 3]].place, d = points[ids[face][(c + 2) % 3]].place;
    const Vector3 was = Cross(b - from, d - from), now = Cross(b - there, d - there);
    const float length = Magnitude(now), longest = std::max({Distance(b, there), Distance(d, there), Distance(b, d)});
    if (length < longest * 0.0012f || Dot(was, now) < 0.94f * Magnitude(was) * length) {  // a sliver, or flipped
      cost = 1;
      break;
    }
    cost = std::max(cost, std::abs(Dot(now / length, from - there)));
    if (cost < error && IsMirror(triangles[face].finish)) cost = std::max(cost, bendCost * NormalError(face, point, to));
  }
  return cost + Distance(there, from) * 1e-4f;
}

void Simplifier::Merge(int from, int to, float cost) {
  points[to].moved = std::max(points[to].moved, points[from].moved + cost * 0.5f);
  const std::vector<int> faces = points[from].faces;
  std::vector<Vector3> normals;
  for (int face : faces) normals.push_back(NormalBeyond(face, from, to));
  for (size_t i = 0; i < faces.size(); i++) {
    const int face = faces[i];
    if (CornerOf(face, to) >= 0) {
      isRemoved[face] = 1;
      for (int corner : ids[face]) std::erase(points[corner].faces, face);
      continue;
    }
    const int c = CornerOf(face, from);
    triangles[face].corners[c] = {points[to].place, normals[i]};
    ids[face][c] = to;
    points[to].faces.push_back(face);
  }
  points[from].faces.clear();
}

void Simplifier::Run() {
  std::vector<char> isChecked(points.size(), 0);  // unchanged round the point since the last check
  for (int pass = 0; pass < 10; pass++)
    for (int i = 0; i < int(points.size()); i++) {
      if (points[i].faces.empty() || std::exchange(isChecked[i], 1)) continue;
      const Points neighbours = Neighbours(i);
      const std::optional<Points> edges = KeptEdges(i, neighbours);
      if (!edges || (!edges->empty() && !IsOnLine(i, *edges))) continue;
      int best = -1;
      float lowestCost = error - points[i].moved;
      for (int to : edges->empty() ? neighbours : *edges)
        if (const float cost = Cost(i, to); cost < lowestCost) {
          lowestCost = cost;
          best = to;
        }
      if (best < 0) continue;
      for (int neighbour : neighbours) isChecked[neighbour] = 0;
      Merge(i, best, lowestCost);
    }
}

std::vector<Triangle> Simplifier::Remaining() const {
  std::vector<Triangle> left;
  for (size_t i = 0; i < triangles.size(); i++)
    if (!isRemoved[i]) left.push_back(triangles[i]);
  return left;
}

}  // namespace

void SheetMetal::Simplify(float error) {
  Simplifier simplifier(triangles, error);
  simplifier.Run();
  triangles = simplifier.Remaining();
}

void SheetMetal::Mirror() {
  size_t count = triangles.size();
  triangles.reserve(count * 2);
  const Vector3 flip(-1, 1, 1);
  for (size_t i = 0; i < count; i++) {
    Triangle t = triangles[i];
    std::swap(t.corners[1], t.corners[2]);
    for (auto& v : t.corners) {
      v.position *= flip;
      v.normal *= flip;
    }
    if (t.part == CarPart::DoorR) t.part = CarPart::DoorL;
    triangles.push_back(t);
  }
}
}  // namespace content
