#include "content/tracks/props/CommonProps.h"
#include <algorithm>
#include <cmath>

namespace content {

// Returns an object's yaw: near the road, that of the road; far away, 0.
static float YawAt(const Course& course, float z, float d) {
  constexpr float besideRoad = 60;  // m
  return std::abs(d) < besideRoad ? course.Heading(z) : 0;
}

void CommonProps::SetOriginOnGround(float z, float d) {
  d = course.Widened(z, d);
  props.SetOrigin(course.At(z, d, course.GroundHeight(course.style, z, d)), YawAt(course, z, d));
}

void CommonProps::SetOriginAtRoadLevel(float z, float d) {
  d = course.Widened(z, d);
  props.SetOrigin(course.At(z, d), YawAt(course, z, d));
}

void CommonProps::AddSolidBox(const Vector3& base, const Vector3& size) {
  piece.boxes.push_back({props.ToMeshSpace(base + Vector3(0, size.y / 2, 0)), size, props.Yaw()});
}

void CommonProps::PlaceEvery(float first, float step, const std::function<void(float)>& placeAt) {
  for (float z = first; z < course.length; z += step) placeAt(z);
}

void CommonProps::ForLampsInReach(const std::function<void(float)>& addLight) {
  constexpr float spacing = Course::lampSpacing;  // the first lamp of a piece is half of it from the piece's beginning
  constexpr int lampsBeyondEnd = 2;               // number of lamps on each neighbouring piece whose light can reach this piece
  for (float z = (.5f - lampsBeyondEnd) * spacing; z < course.length + lampsBeyondEnd * spacing; z += spacing) addLight(z);
}

namespace {
enum class Thinning { NearCamera = -1, AtCameraHeight = -2 };  // codes in surface.vert
}

static void MarkForThinning(MeshBuilder& builder, size_t firstVertex, Thinning thinning) {
  std::vector<Vertex>& vertices = builder.Target().vertices;
  for (size_t i = firstVertex; i < vertices.size(); ++i) {
    const Vector3 fromAxis = vertices[i].position - builder.ToMeshSpace(Vector3(0));
    vertices[i].detail = {fromAxis.x, fromAxis.z, vertices[i].detail.z, float(thinning)};
  }
}

void ThinNearCamera(MeshBuilder& builder, size_t firstVertex) { MarkForThinning(builder, firstVertex, Thinning::NearCamera); }
void ThinAtCameraHeight(MeshBuilder& builder, size_t firstVertex) {
  MarkForThinning(builder, firstVertex, Thinning::AtCameraHeight);
}

void AppendTriangles(Mesh& target, const Mesh& mesh, size_t from) {
  for (size_t i = from; i < mesh.triangles.size(); ++i) {
    target.triangles.push_back(uint32_t(target.vertices.size()));
    target.vertices.push_back({.position = mesh.vertices[mesh.triangles[i]].position});
  }
}

void CommonProps::AddStrip(Vector2 left, Vector2 right, const Brush& brush, float from, float to) {
  auto line = [this](Vector2 p) { return RoadLine([this, p](float z) { return course.At(z, course.Widened(z, p.x), p.y); }); };
  AddBand(*piece.scenery, course, line(left), line(right), brush, from, to);
}

void CommonProps::AddLampPost(float z, float side, float d, const LampPost& post) {
  if (course.IsCovered(z)) return;
  SetOriginOnGround(z, side * d);
  AddLampPostHere(side, post);
}

void CommonProps::AddLampPostHere(float side, const LampPost& post) {
  constexpr float range = 20, brightness = 2.6f;  // range: m
  const auto& [height, color, lightsRoad] = post;
  const Brush steel{0x4C525C};
  // The post.
  const size_t firstVertex = props.Target().vertices.size();
  props.Column(Vector3(0), .13f, .08f, height, 5, steel, Ends::Open);
  ThinNearCamera(props, firstVertex);
  // Its arm over the road, and the lamp.
  props.Beam({0, height, 0}, {-side * 2.6f, height + .5f, 0}, .12f, steel);
  const Brush glow = lightsRoad ? Brush{color, Surface::Glow} : Brush::GlowAtNight(color);
  props.Box({-side * 2.8f, height + .32f, 0}, {1.3f, .14f, .42f}, glow, steel);
  if (lightsRoad) piece.lamps.push_back({props.ToMeshSpace(Vector3(-side * 3, height, 0)), LinearLight(color) * brightness, range});
}

void CommonProps::AddPalm(float z, float d, float height) {
  constexpr int leaves = 8;
  const Brush leaf{0x4F6B3A, Surface::Leaves};
  d = course.Widened(z, d);
  props.SetOrigin(course.At(z, d, course.GroundHeight(course.style, z, d) - .2f), dice.Between(0, 3));
  props.Column(Vector3(0), .28f, .17f, height, 5, {0x6A5848}, Ends::Open);
  for (int i = 0; i < leaves; ++i) {
    const float angle = eighthOfTurn * float(i) + dice.Between(-.2f, .2f), lift = dice.Between(-.6f, .5f);
    const Vector3 outward(std::sin(angle), 0, std::cos(angle)), halfWidth(outward.z * .42f, 0, -outward.x * .42f);
    // Each leaf rises from the top of the trunk, and droops towards its tip.
    const Vector3 top(0, height, 0);
    const Vector3 middle = top + outward * 1.7f + Vector3(0, .7f + lift * .5f, 0);
    const Vector3 tip = top + outward * 3.4f + Vector3(0, -.9f + lift, 0);
    for (float flip : {1.f, -1.f}) props.Quad(top, middle - halfWidth * flip, tip, middle + halfWidth * flip, leaf);  // both sides
  }
}

void CommonProps::AddLightMast(float z, float d, float height) {
  SetOriginOnGround(z, d);
  props.Column(Vector3(0), .4f, .22f, height, 6, {0x8A9298}, Ends::Open);
  props.Box({0, height, 0}, {3.4f, .3f, 3.4f}, {0x4C525C});
  for (const float x : {-1.2f, 0.f, 1.2f})  // floodlights
    props.Box({x, height - .7f, -1.7f}, {.8f, .7f, .3f}, Brush::GlowAtNight(0xE8F0F4), {0x4C525C});
}

// Adds small lights on top of the barriers, at short intervals.
void CommonProps::AddReflectors(float d, float h) {
  PlaceEvery(5, 10, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      SetOriginAtRoadLevel(z, side * d);
      props.Box({0, h, 0}, {.12f, .2f, .16f}, {side > 0 ? 0xF0A020u : 0xE8E4DCu, Surface::Glow});
    }
  });
}

// Adds posts that give a sense of speed where walls and houses are far away.
void CommonProps::AddMarkers(float d) {
  PlaceEvery(5, 10, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      if (course.RampHeight(z, side * d) > 0) continue;  // the marker would stand on a ramp
      SetOriginOnGround(z, side * d);
      props.Box(Vector3(0), {.22f, 1.7f, .22f}, {0xF4EFE2}, {0xD8402C});       // white post with a red top
      props.Box({0, 1.15f, 0}, {.26f, .3f, .26f}, {0xFF5A3C, Surface::Glow});  // reflector
    }
  });
}

// Adds a line of light along the outside of each bend.
void CommonProps::AddBendLights(const BendLights& lights) {
  for (const Course::Bend& bend : course.Bends()) {
    const auto line = [&](float up) {
      return RoadLine([=, this](float z) { return course.At(z, bend.outerSide * course.Widened(z, lights.d), lights.h + up); });
    };
    AddBandOnSide(
        *piece.scenery, course, bend.outerSide, line(0), line(lights.height), {lights.color, Surface::Glow}, bend.from, bend.to);
  }
}

// Adds a low rail along which cars slide past an obstacle. Its collider is as high as the obstacle behind it, and thick enough to
// stop the fastest car.
void CommonProps::AddRail(const Rail& rail) {
  constexpr float width = .3f, colliderWidth = 2;  // m
  props.SetOrigin(rail.position, rail.yaw);
  props.Box({0, -.5f, 0}, {width, 1.4f, rail.length}, rail.brush);
  AddSolidBox({rail.side * (colliderWidth - width) / 2, 0, 0}, {colliderWidth, rail.height, rail.length});
}

CommonProps::CaveLight CommonProps::AddCaveLight(float z, float end) {
  constexpr uint32_t crystalColor = 0x18B8B0;
  // `end` lies in the middle between two lamps. The last lamp before `end` has the index 0, the first lamp behind it 1.
  const int index = int(std::lround((z - end) / Course::lampSpacing + .5f));
  const bool isLantern = index % 2 != 0;
  const CaveLight light{.isLantern = isLantern, .side = index % 4 ? -1.f : 1.f};  // every second crystal is on the other side
  const float extraWidth = course.ExtraWidth(z);
  if (light.isLantern) {
    const float range = 21 + 1.4f * extraWidth;
    piece.lamps.push_back({course.At(z, 0, 6.8f), LinearLight(StyleOf(Area::Cave).lampColor) * 3.4f, range});
  } else {
    const float range = 25 + extraWidth;
    piece.lamps.push_back({course.At(z, light.side * (10.2f + extraWidth), 2.6f), LinearLight(crystalColor) * 4.2f, range});
  }
  return light;
}

}  // namespace content
