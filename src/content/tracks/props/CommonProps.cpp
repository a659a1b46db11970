#include "content/tracks/props/CommonProps.h"
#include <algorithm>
#include <cmath>
#include "content/tracks/Signs.h"
#include "content/tracks/props/Letters.h"

namespace content {

// Things beside the road are parallel to it, those far away face along the z axis.
static float YawAt(const Course& course, float z, float d) {
  constexpr float besideRoad = 60;  // m
  return std::abs(d) < besideRoad ? course.Heading(z) : 0;
}

void CommonProps::SetOrigin(float z, float d) {
  d = course.Widened(z, d);
  props.SetOrigin(course.At(z, d, course.GroundHeight(course.style, z, d)), YawAt(course, z, d));
}
void CommonProps::SetOriginAtRoadLevel(float z, float d) {
  d = course.Widened(z, d);
  props.SetOrigin(course.At(z, d), YawAt(course, z, d));
}

void CommonProps::AddSolidBox(const Vector3& base, const Vector3& size) {
  if (std::max(size.x, size.z) < 0.6f) return;  // poles don't stop cars
  piece.boxes.push_back({props.ToMeshSpace(base + Vector3(0, size.y / 2, 0)), size, props.Yaw()});
}

void CommonProps::PlaceEvery(float first, float step, const std::function<void(float)>& placeAt) {
  for (float z = first; z < course.length; z += step) placeAt(z);
}

// mark: tells surface.vert how to fade the vertices
static void MarkForFading(MeshBuilder& builder, size_t firstVertex, float mark) {
  std::vector<Vertex>& vertices = builder.Target().vertices;
  for (size_t i = firstVertex; i < vertices.size(); ++i) {
    const Vector3 offset = vertices[i].position - builder.ToMeshSpace(Vector3(0));
    vertices[i].detail = {offset.x, offset.z, vertices[i].detail.z, mark};
  }
}
void FadeNearCamera(MeshBuilder& builder, size_t firstVertex) { MarkForFading(builder, firstVertex, -1); }
void FadeAtCameraHeight(MeshBuilder& builder, size_t firstVertex) { MarkForFading(builder, firstVertex, -2); }

void AppendTriangles(Mesh& target, const Mesh& mesh, size_t from) {
  for (size_t i = from; i < mesh.triangles.size(); ++i) {
    target.triangles.push_back(uint32_t(target.vertices.size()));
    target.vertices.push_back({.position = mesh.vertices[mesh.triangles[i]].position});
  }
}

void CommonProps::AddStrip(Vector2 left, Vector2 right, const Brush& brush, float from, float to) {
  auto line = [this](Vector2 p) { return Course::Line([this, p](float z) { return course.At(z, course.Widened(z, p.x), p.y); }); };
  course.AddBand(*piece.scenery, line(left), line(right), brush, from, to);
}

void CommonProps::AddLampPost(float z, int side, float d, const LampPost& post) {
  if (course.IsCovered(z)) return;
  SetOrigin(z, float(side) * d);
  AddLampPostHere(side, post);
}

void CommonProps::AddLampPostHere(int side, const LampPost& post) {
  constexpr float range = 20, brightness = 2.6f;  // range: m
  const auto& [height, color, lightsRoad] = post;
  const float s = float(side);
  const Brush steel{0x4C525C};
  const size_t firstVertex = props.Target().vertices.size();
  props.Column(Vector3(0), 0.13f, 0.08f, height, 5, steel, Ends::Open);
  FadeNearCamera(props, firstVertex);
  AddSolidBox(Vector3(0), Vector3(0.3f, height, 0.3f));
  props.Beam(Vector3(0, height, 0), Vector3(-s * 2.6f, height + 0.5f, 0), 0.12f, steel);
  const float glow = lightsRoad ? 0 : 2;  // see Surface::Glow
  props.Box(Vector3(-s * 2.8f, height + 0.32f, 0), Vector3(1.3f, 0.14f, 0.42f), {color, Surface::Glow, glow}, steel);
  if (lightsRoad) piece.lamps.push_back({props.ToMeshSpace(Vector3(-s * 3, height, 0)), LinearLight(color) * brightness, range});
}

void CommonProps::AddGantry(float z, const Gantry& gantry) {
  constexpr float minDistance = 3, behindWall = .4f;         // m; keeps the legs out of reach of cars
  constexpr float lower = 9.4f, upper = 10.5f, sign = 8.5f;  // m; jumping cars and the camera pass below
  const float wall = std::max(course.style.WallDistance(-1), course.style.WallDistance(1));
  const float distance = std::max(minDistance, wall + behindWall - Course::halfRoadWidth);  // m from the road
  const float halfSpan = course.HalfWidth(z) + distance;
  const Brush metal{gantry.steel};
  for (int side : {-1, 1}) {
    SetOriginAtRoadLevel(z, float(side) * (Course::halfRoadWidth + distance));
    const size_t firstVertex = props.Target().vertices.size();
    props.Box(Vector3(0, -1, 0), Vector3(0.5f, upper + 1.1f, 0.5f), metal);
    FadeNearCamera(props, firstVertex);
  }
  SetOriginAtRoadLevel(z, 0);
  for (float h : {lower, upper}) props.Beam(Vector3(-halfSpan, h, 0), Vector3(halfSpan, h, 0), 0.22f, metal);
  for (float x = -halfSpan; x < halfSpan - 1; x += halfSpan / 5) {
    props.Beam(Vector3(x, lower, 0), Vector3(x + halfSpan / 10, upper, 0), 0.1f, metal);
    props.Beam(Vector3(x + halfSpan / 10, upper, 0), Vector3(x + halfSpan / 5, lower, 0), 0.1f, metal);
  }
  for (int i = 0; i < gantry.signs; ++i) {
    float x = (float(i) - float(gantry.signs - 1) / 2) * 6.2f;
    const float text = SignNumber(Board::Exit, course.seed * 3 + uint32_t(i));
    props.Box(Vector3(x, sign, -0.4f), Vector3(5.4f, 2.9f, 0.12f), {i % 2 ? 0x1E4F96u : 0x176B45u, Surface::Sign, text}, metal);
  }
}

// A house whose ground floor is one business, or several shops. The upper storeys stand back behind a cornice.
void CommonProps::AddTownHouse(const TownHouse& house) {
  const auto& [size, color, isStone, setback] = house;
  constexpr float shopHeight = 4.9f, buriedDepth = 0.5f;                    // m
  static constexpr float trades[] = {0, 0, 0, 0, 0.3f, 0.6f, 0.8f, 0.95f};  // surface.frag defines them
  const float facadeStyle = isStone ? dice.Between(0.55f, 1) : dice.Between(0, 0.45f), trade = trades[dice.Pick(8)];
  const Brush face{color, Surface::Facade, facadeStyle, 0.45f}, roof{Shade(color, 0.6f)}, trim{Mix(color, 0xE8DCC8, 0.5f)};
  props.Box(Vector3(0, -buriedDepth, 0), Vector3(size.x, shopHeight, size.z),
      {Shade(color, 0.8f), Surface::Shop, float(dice.Pick(99)), trade}, roof);
  const float base = shopHeight - buriedDepth, height = size.y - shopHeight;
  props.Box(Vector3(0, base, 0), Vector3(size.x + 0.5f, 0.45f, size.z + 0.3f), trim);
  props.Box(Vector3(0, base + 0.4f, 0), Vector3(size.x - 2 * setback, height, size.z), face, roof);
  if (isStone) props.Box(Vector3(0, base + height, 0), Vector3(size.x + 0.8f - 2 * setback, 0.8f, size.z + 0.3f), trim, roof);
  // Details of the lower storeys, which the player passes closely: balconies, or a ledge on each floor.
  constexpr float storeyHeight = 3.4f, nearHeight = 14;            // m; surface.frag draws the windows
  const bool hasBalconies = isStone && int(facadeStyle * 97) % 2;  // not from the dice, which would change everything that follows
  Vector3 detailSize(size.x - 2 * setback + 0.4f, 0.2f, size.z);
  Brush detailBrush = trim;
  if (hasBalconies) {
    detailSize = {size.x - 2 * setback + 1.7f, 0.95f, size.z * 0.72f};
    detailBrush = {Mix(color, 0x2C3038, 0.55f)};
  }
  for (float y = base + 0.4f + storeyHeight; y < std::min(nearHeight, height); y += storeyHeight)
    props.Box(Vector3(0, y - 0.1f, 0), detailSize, detailBrush);
  if (size.y < 30) return;
  props.Box(Vector3(0, size.y - 0.5f, 0), Vector3(size.x * 0.6f, size.y * 0.12f, size.z * 0.6f), face, roof);
  if (dice.Chance(0.4f)) props.Beam(Vector3(0, size.y * 1.1f, 0), Vector3(0, size.y * 1.3f, 0), 0.5f, roof);
}

void CommonProps::AddPalm(float z, float d, float height) {
  d = course.Widened(z, d);
  props.SetOrigin(course.At(z, d, course.GroundHeight(course.style, z, d) - 0.2f), dice.Between(0, 3));
  props.Column(Vector3(0), 0.28f, 0.17f, height, 5, {0x6A5848}, Ends::Open);
  for (int i = 0; i < 8; ++i) {
    float a = 0.785f * float(i) + dice.Between(-0.2f, 0.2f), drop = dice.Between(-0.6f, 0.5f);
    Vector3 outward(std::sin(a), 0, std::cos(a)), halfWidth(outward.z * 0.42f, 0, -outward.x * 0.42f), top(0, height, 0);
    Vector3 middle = top + outward * 1.7f + Vector3(0, 0.7f + drop * 0.5f, 0),
            tip = top + outward * 3.4f + Vector3(0, -0.9f + drop, 0);
    const Brush leaf{0x4F6B3A, Surface::Leaves};
    for (float flip : {1.f, -1.f}) {  // both sides of the leaf
      props.Quad(top, middle - halfWidth * flip, tip, middle + halfWidth * flip, leaf);
    }
  }
}

void CommonProps::AddLightMast(float z, float d, float height) {
  SetOrigin(z, d);
  props.Column(Vector3(0), 0.4f, 0.22f, height, 6, {0x8A9298}, Ends::Open);
  props.Box(Vector3(0, height, 0), Vector3(3.4f, 0.3f, 3.4f), {0x4C525C});
  for (const float x : {-1.2f, 0.f, 1.2f})
    props.Box(Vector3(x, height - 0.7f, -1.7f), Vector3(0.8f, 0.7f, 0.3f), {0xE8F0F4, Surface::Glow, 2}, {0x4C525C});
}

// Small lights on top of the barriers, at short intervals.
void CommonProps::AddReflectors(float d, float h) {
  for (float z = 5; z < course.length; z += 10)
    for (float s : {-1.f, 1.f}) {
      SetOriginAtRoadLevel(z, s * d);
      props.Box(Vector3(0, h, 0), Vector3(0.12f, 0.2f, 0.16f), {s > 0 ? 0xF0A020u : 0xE8E4DCu, Surface::Glow});
    }
}

// Posts that give a sense of speed where walls and houses are far away.
void CommonProps::AddMarkers(float d) {
  PlaceEvery(5, 10, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      if (course.RampHeight(z, s * d) > 0) continue;  // it would stand on a ramp
      SetOrigin(z, s * d);
      props.Box(Vector3(0), Vector3(0.22f, 1.7f, 0.22f), {0xF4EFE2}, {0xD8402C});
      props.Box(Vector3(0, 1.15f, 0), Vector3(0.26f, 0.3f, 0.26f), {0xFF5A3C, Surface::Glow});
    }
  });
}

void CommonProps::AddBillboard(float mastHeight, Vector2 size, uint32_t choice) {
  static constexpr uint32_t posters[] = {0xD8572A, 0x1C7C8C, 0x7A2E6E, 0x2C5AA8};
  const Brush steel{0x5A5550};
  props.Beam(Vector3(0), Vector3(0, mastHeight, 0), 0.6f, steel);
  props.Box(Vector3(0, mastHeight, 0), Vector3(size, 0.5f), {posters[choice % 4], Surface::Sign, SignNumber(Board::Advert, choice)},
      steel);
}

// A gable roof with its ridge along the river.
void CommonProps::AddGable(Vector3 base, Vector3 size, const Brush& roof, const Brush& wall) {
  const float x = size.x / 2, z = size.z / 2, eaves = 0.7f;
  const Vector3 front = base + Vector3(0, size.y, -z - eaves), back = base + Vector3(0, size.y, z + eaves);
  for (float s : {-1.f, 1.f}) {
    const Vector3 toEaves(s * (x + eaves), -size.y - 0.4f, 0);
    if (s > 0) props.Quad(front + toEaves, front, back, back + toEaves, roof);
    else props.Quad(back + toEaves, back, front, front + toEaves, roof);
  }
  props.Triangle(base + Vector3(-x, 0, -z), base + Vector3(0, size.y, -z), base + Vector3(x, 0, -z), wall);
  props.Triangle(base + Vector3(x, 0, z), base + Vector3(0, size.y, z), base + Vector3(-x, 0, z), wall);
}

// A letter of neon tubes that faces the drivers on the street. base: middle of the letter's lower edge
void CommonProps::AddNeonLetter(char letter, const Vector3& base, uint32_t color, float height) {
  const float tube = height > 2 ? 0.15f * height : 0.3f, unit = height / 14;
  const auto toPlane = [&](Vector2 p) { return Vector2((p.x - 5) * unit, height - p.y * unit); };
  DrawLetter(letter, toPlane, tube / 2, [&](const std::array<Vector2, 4>& corners) {
    const auto corner = [&](int i) { return base + Vector3(corners[size_t(i)], 0); };
    props.Quad(corner(0), corner(1), corner(2), corner(3), {color, Surface::Glow});
  });
}

// A line of light along the outside of each bend.
void CommonProps::AddBendLights(const BendLights& lights) {
  for (const Course::Bend& bend : course.Bends()) {
    const auto line = [&](float up) {
      return Course::Line([=, this](float z) { return course.At(z, bend.outerSide * course.Widened(z, lights.d), lights.h + up); });
    };
    course.AddBandOnSide(
        *piece.scenery, bend.outerSide, line(0), line(lights.height), {lights.color, Surface::Glow}, bend.from, bend.to);
  }
}

// A low rail along which cars slide. Its collider is as high as the obstacle past which it leads them, and so thick that no car is
// fast enough to get through it and hit the obstacle all the same.
void CommonProps::AddRail(const Rail& rail) {
  constexpr float width = 0.3f, colliderWidth = 2;  // m
  props.SetOrigin(rail.position, rail.yaw);
  props.Box(Vector3(0, -0.5f, 0), Vector3(width, 1.4f, rail.length), rail.brush);
  AddSolidBox(Vector3(rail.side * (colliderWidth - width) / 2, 0, 0), Vector3(colliderWidth, rail.height, rail.length));
}

static constexpr uint32_t crystalColor = 0x18B8B0;

CommonProps::CaveLight CommonProps::AddCaveLight(float z, float end) {
  const int index = int(std::lround((z - end) / Course::lampSpacing + .5f));
  const CaveLight light{index % 2 != 0, index % 4 ? -1 : 1};
  if (light.isLantern)
    piece.lamps.push_back(
        {course.At(z, 0, 6.8f), LinearLight(StyleOf(Area::Cave).lampColor) * 3.4f, 21 + 1.4f * course.ExtraWidth(z)});
  else
    piece.lamps.push_back({course.At(z, float(light.side) * (10.2f + course.ExtraWidth(z)), 2.6f), LinearLight(crystalColor) * 4.2f,
        25 + course.ExtraWidth(z)});
  return light;
}

}  // namespace content
