#include "content/cars/SheetMetal.h"

namespace content {
namespace {
Vector3 FaceNormal(const Triangle& t) {
  return Cross(t.corners[1].position - t.corners[0].position, t.corners[2].position - t.corners[0].position);
}

uint64_t PositionKey(Vector3 p, int fold) {
  auto q = [](float v) { return uint64_t(int64_t(std::lround(v * 5000.0f)) + (1 << 17)) & 0x3ffff; };
  return q(p.x) | q(p.y) << 18 | q(p.z) << 36 | uint64_t(fold) << 56;
}

Vector2 Project(Vector3 p, Vector3 from) {
  if (from.x != 0) return {p.z, p.y};
  if (from.z != 0) return {p.x, p.y};
  return {p.x, p.z};
}

float Turn(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }

bool Before(Vector3 a, Vector3 b) {
  if (a.x != b.x) return a.x < b.x;
  if (a.y != b.y) return a.y < b.y;
  return a.z < b.z;
}

// Both neighbours of an edge must get the same point, so the ends are always taken in one order.
Vertex Between(const Vertex& a, const Vertex& b, float da, float db) {
  if (Before(b.position, a.position)) return Between(b, a, db, da);
  float t = da / (da - db);
  return {LerpUnclamped(a.position, b.position, t), Normalized(LerpUnclamped(a.normal, b.normal, t))};
}

using Polygon = std::vector<Vertex>;

void Split(const Polygon& in, Vector2 origin, Vector2 edge, Vector3 from, Polygon& inside, Polygon& outside) {
  inside.clear();
  outside.clear();
  float length = Magnitude(edge);
  std::vector<float> d(in.size());
  for (size_t i = 0; i < in.size(); i++) {
    d[i] = Turn(edge, Project(in[i].position, from) - origin) / length;
    if (std::abs(d[i]) < 1e-5f) d[i] = 0;
  }
  for (size_t i = 0; i < in.size(); i++) {
    size_t j = (i + 1) % in.size();
    if (d[i] >= 0) inside.push_back(in[i]);
    if (d[i] <= 0) outside.push_back(in[i]);
    if (d[i] * d[j] < 0) {
      Vertex v = Between(in[i], in[j], d[i], d[j]);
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
} // namespace

void SheetMetal::Add(Vector3 a, Vector3 b, Vector3 c, Finish m, uint8_t layer, uint8_t fold, CarPart part) {
  Vector3 n = Cross(b - a, c - a);
  float l = Magnitude(n);
  // A sliver thinner than a hair has no normal worth having.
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
                                c + Vector3(x - b, y, -z), c + Vector3(x, y, -z + b),  c + Vector3(x, y, z - b),
                                c + Vector3(x - b, y, z),  c + Vector3(-x + b, y, z)};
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
  AddLoft({ring(radius, length), ring(radius, 0), ring(radius * 0.82f, 0), ring(radius * 0.8f, 0.03f)}, true, Finish::Chrome, part);
  auto back = ring(radius * 0.8f, 0.03f);
  for (int i = 1; i + 1 < n; i++) Add(back[0], back[i], back[i + 1], Finish::Gap, detailLayer, 0, part);
}

void SheetMetal::Smooth(float creaseDegrees, size_t firstTriangle) {
  float limit = std::cos(creaseDegrees * Deg2Rad);
  std::unordered_map<uint64_t, std::vector<Vector3>> faces; // area-weighted normals that meet in a point
  for (size_t i = firstTriangle; i < triangles.size(); i++) {
    Vector3 n = FaceNormal(triangles[i]);
    for (auto& v : triangles[i].corners) {
      auto& list = faces[PositionKey(v.position, triangles[i].fold)];
      list.push_back(n);
      // The other half of the car will lie on the far side of the middle.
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

void SheetMetal::Apply(const Tool& tool) {
  auto outline = tool.outline;
  float area = 0;
  for (size_t i = 0; i < outline.size(); i++) area += Turn(outline[i], outline[(i + 1) % outline.size()]);
  if (area < 0) std::reverse(outline.begin(), outline.end());
  Vector2 low = outline[0], high = outline[0], middle(0);
  for (Vector2 p : outline) {
    low = glm::min(low, p);
    high = glm::max(high, p);
    middle += p / float(outline.size());
  }

  static thread_local std::vector<Triangle> result;    // keeps its memory from cut to cut
  std::vector<Triangle> walls;
  result.clear();
  size_t taken = 0;                                    // of the triangles, so many are in the result or cut
  for (size_t at = 0; at < triangles.size(); at++) {
    const Triangle& t = triangles[at];
    Vector2 a = Project(t.corners[0].position, tool.from), b = Project(t.corners[1].position, tool.from),
            c = Project(t.corners[2].position, tool.from);
    Vector2 tLow = glm::min(a, glm::min(b, c)), tHigh = glm::max(a, glm::max(b, c));
    bool apart = tLow.x >= high.x || tLow.y >= high.y || tHigh.x <= low.x || tHigh.y <= low.y;
    Vector3 centre = (t.corners[0].position + t.corners[1].position + t.corners[2].position) / 3.0f;
    if (apart || Dot(centre, tool.from) < tool.reach || !(t.layer & tool.layers) ||
        Dot(Normalized(FaceNormal(t)), tool.from) < tool.facing)
      continue;
    Polygon rest{t.corners[0], t.corners[1], t.corners[2]}, inside, outside;
    std::vector<Polygon> kept;
    for (size_t i = 0; i < outline.size() && rest.size() > 2; i++) {
      Split(rest, outline[i], outline[(i + 1) % outline.size()] - outline[i], tool.from, inside, outside);
      if (outside.size() > 2 && Area(outside) > 1e-9f) kept.push_back(outside);
      rest = inside;
    }
    if (rest.size() < 3 || Area(rest) < 1e-9f) continue;
    result.insert(result.end(), triangles.begin() + long(taken), triangles.begin() + long(at));
    taken = at + 1;
    auto emit = [&](const Polygon& p, Triangle like) {
      for (size_t i = 2; i < p.size(); i++) {
        like.corners[0] = p[0];
        like.corners[1] = p[i - 1];
        like.corners[2] = p[i];
        result.push_back(like);
      }
    };
    for (auto& p : kept) emit(p, t);

    if (tool.depth != 0)
      for (size_t i = 0; i < rest.size(); i++) {
        Vector3 p = rest[i].position, q = rest[(i + 1) % rest.size()].position;
        Vector2 pp = Project(p, tool.from), qq = Project(q, tool.from);
        bool onOutline = false;
        Vector2 e(0);
        for (size_t k = 0; k < outline.size() && !onOutline; k++) {
          e = outline[(k + 1) % outline.size()] - outline[k];
          float l = Magnitude(e);
          onOutline = std::abs(Turn(e, pp - outline[k])) < 3e-5f * l && std::abs(Turn(e, qq - outline[k])) < 3e-5f * l;
        }
        if (!onOutline || Distance(p, q) < 1e-5f) continue;
        Vector3 in = tool.from * -tool.depth;
        SheetMetal wall;
        CarPart part = tool.part >= 0 ? CarPart(tool.part) : t.part;
        wall.AddQuad(p, q, q + in, p + in, Finish(tool.wall >= 0 ? tool.wall : int(Finish::Gap)), detailLayer, t.fold, part);
        // A pressed wall looks at the middle of the tool, a raised one away from it.
        Vector2 out(e.y, -e.x);
        for (Triangle w : wall.triangles) {
          Vector2 n = Project(FaceNormal(w), tool.from);
          if ((Dot(n, out) > 0) == (tool.depth > 0)) {
            std::swap(w.corners[1], w.corners[2]);
            for (auto& v : w.corners) v.normal = -v.normal;
          }
          // Walls of round holes are round, however few sides the tool has.
          if (outline.size() > 12)
            for (auto& v : w.corners) {
              Vector2 away = Normalized(Project(v.position, tool.from) - middle) * (tool.depth > 0 ? -1.0f : 1.0f);
              v.normal = tool.from.x != 0   ? Vector3(0, away.y, away.x)
                         : tool.from.z != 0 ? Vector3(away, 0)
                                            : Vector3(away.x, 0, away.y);
            }
          walls.push_back(w);
        }
      }
    if (tool.remove) continue;
    Triangle like = t;
    if (tool.finish >= 0) like.finish = Finish(tool.finish);
    if (tool.part >= 0) like.part = CarPart(tool.part);
    for (auto& v : rest) v.position -= tool.from * tool.depth;
    emit(rest, like);
  }
  if (taken == 0) return;
  result.insert(result.end(), triangles.begin() + long(taken), triangles.end());
  result.insert(result.end(), walls.begin(), walls.end());
  std::swap(triangles, result);
}

void SheetMetal::Groove(Vector3 from, const std::vector<Vector2>& points, float width, uint8_t layers) {
  for (size_t i = 0; i + 1 < points.size(); i++) {
    Vector2 along = Normalized(points[i + 1] - points[i]), side = Vector2(-along.y, along.x) * width * 0.5f;
    Vector2 a = points[i] - along * width * 0.3f, b = points[i + 1] + along * width * 0.3f;
    Tool tool;
    tool.from = from;
    tool.outline = {a - side, b - side, b + side, a + side};
    tool.finish = int(Finish::Gap);
    tool.layers = layers;
    if (from.y != 0) tool.facing = 0.28f; // a seam in the bonnet must not run on down the face
    Apply(tool);
  }
}

// Every cut leaves slivers behind. A corner is pulled into a neighbour when all faces round it stay where
// they were; on an edge between two finishes or folds it may only slide along that edge.
void SheetMetal::Simplify(float error) {
  struct Point {
    Vector3 place;
    std::vector<int> faces;
    float moved = 0;
  };
  std::vector<Point> points;
  std::unordered_map<uint64_t, int> known;
  std::vector<std::array<int, 3>> ids(triangles.size());
  std::vector<char> gone(triangles.size(), 0);
  for (size_t i = 0; i < triangles.size(); i++) {
    for (int c = 0; c < 3; c++) {
      Vector3 p = triangles[i].corners[c].position;
      auto [at, isNew] = known.try_emplace(PositionKey(p, 0), int(points.size()));
      if (isNew) points.push_back({p, {}});
      ids[i][c] = at->second;
    }
    if (ids[i][0] == ids[i][1] || ids[i][1] == ids[i][2] || ids[i][2] == ids[i][0]) gone[i] = 1;
    else
      for (int c = 0; c < 3; c++) points[ids[i][c]].faces.push_back(int(i));
  }
  auto cornerOf = [&](int face, int point) {
    return ids[face][0] == point ? 0 : ids[face][1] == point ? 1 : ids[face][2] == point ? 2 : -1;
  };
  auto normalAt = [&](int face, int point) { return triangles[face].corners[cornerOf(face, point)].normal; };
  auto alike = [&](int a, int b, int point) {
    const Triangle &s = triangles[a], &t = triangles[b];
    return s.finish == t.finish && s.part == t.part && Dot(normalAt(a, point), normalAt(b, point)) > 0.995f;
  };

  std::vector<char> settled(points.size(), 0);         // nothing round it has changed since it was looked at
  for (int pass = 0; pass < 10; pass++)
    for (int v = 0; v < int(points.size()); v++) {
      Point& point = points[v];
      if (point.faces.empty() || std::exchange(settled[v], 1)) continue;
      std::vector<int> neighbours, edges; // edges: neighbours along a line that must stay
      for (int f : point.faces)
        for (int u : ids[f])
          if (u != v && std::find(neighbours.begin(), neighbours.end(), u) == neighbours.end()) neighbours.push_back(u);
      bool knot = false;
      for (int u : neighbours) {
        int shared[3], count = 0;
        for (int f : point.faces)
          if (cornerOf(f, u) >= 0 && count < 3) shared[count++] = f;
        if (count == 3) knot = true;
        if (count != 2 || !alike(shared[0], shared[1], v)) edges.push_back(u);
      }
      if (knot || (!edges.empty() && edges.size() != 2)) continue;
      if (edges.size() == 2) {
        Vector3 a = points[edges[0]].place, b = points[edges[1]].place, along = b - a;
        if (Magnitude(Cross(along, point.place - a)) > error * 0.5f * Magnitude(along) || Dot(point.place - a, point.place - b) > 0)
          continue;
      }
      int best = -1;
      float least = error - point.moved;
      for (int u : edges.empty() ? neighbours : edges) {
        Vector3 to = points[u].place;
        float cost = 0;
        for (int f : point.faces) {
          if (cornerOf(f, u) >= 0) continue;
          int c = cornerOf(f, v);
          Vector3 b = points[ids[f][(c + 1) % 3]].place, d = points[ids[f][(c + 2) % 3]].place;
          Vector3 was = Cross(b - point.place, d - point.place), now = Cross(b - to, d - to);
          float length = Magnitude(now), longest = std::max({Distance(b, to), Distance(d, to), Distance(b, d)});
          if (length < longest * 0.0012f || Dot(was, now) < 0.94f * Magnitude(was) * length) {
            cost = 1;
            break;
          }
          cost = std::max(cost, std::abs(Dot(now / length, point.place - to)));
        }
        // Light shows a wrong normal sooner than the eye finds a wrong shape.
        for (int f : point.faces)
          if (cornerOf(f, u) >= 0 && Dot(normalAt(f, v), normalAt(f, u)) < 0.972f) cost = 1;
        cost += Distance(to, point.place) * 1e-4f;
        if (cost < least) least = cost, best = u;
      }
      if (best < 0) continue;
      for (int u : neighbours) settled[u] = 0;
      std::vector<std::pair<int, Vector3>> normals; // of the target, as the faces that vanish know them
      for (int f : point.faces)
        if (cornerOf(f, best) >= 0) normals.push_back({f, normalAt(f, best)});
      points[best].moved = std::max(points[best].moved, point.moved + least * 0.5f);
      auto faces = point.faces;
      for (int f : faces)
        if (cornerOf(f, best) < 0) {
          Vector3 normal = normals.front().second;
          for (auto& [g, n] : normals)
            if (alike(f, g, v)) normal = n;
          int c = cornerOf(f, v);
          triangles[f].corners[c] = {points[best].place, normal};
          ids[f][c] = best;
          points[best].faces.push_back(f);
        }
      for (auto& [f, n] : normals) {
        gone[f] = 1;
        for (int u : ids[f]) {
          auto& list = points[u].faces;
          list.erase(std::remove(list.begin(), list.end(), f), list.end());
        }
      }
      point.faces.clear();
    }
  std::vector<Triangle> left;
  for (size_t i = 0; i < triangles.size(); i++)
    if (!gone[i]) left.push_back(triangles[i]);
  triangles = std::move(left);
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
} // namespace content
