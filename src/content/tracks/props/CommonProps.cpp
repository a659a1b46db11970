#include "content/tracks/props/CommonProps.h"
#include <cmath>

namespace content {

// ---- placing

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

void CommonProps::PlaceEvery(float first, float step, const std::function<void(float)>& placeAt) {
  for (float z = first; z < course.length; z += step) placeAt(z);
}

void CommonProps::AddSolidBox(const Vector3& base, const Vector3& size) {
  const Vector3 center = base + Vector3(0, size.y / 2, 0);
  piece.boxes.push_back({.center = props.ToMeshSpace(center), .size = size, .yaw = props.Yaw()});
}

RoadLine CommonProps::LineAt(float d, float h) const {
  return [this, d, h](float z) { return course.At(z, course.Widened(z, d), h); };
}

void CommonProps::AddStrip(Vector2 left, Vector2 right, const Brush& brush, float from, float to) {
  AddBand(*piece.scenery, course, LineAt(left.x, left.y), LineAt(right.x, right.y), brush, from, to);
}

void AppendTriangles(Mesh& target, const Mesh& mesh, size_t from) {
  for (size_t i = from; i < mesh.triangles.size(); ++i) {
    target.triangles.push_back(uint32_t(target.vertices.size()));
    target.vertices.push_back({.position = mesh.vertices[mesh.triangles[i]].position});
  }
}

// ---- beside the road

void CommonProps::AddMarkers(float distance) {
  PlaceEvery(5, 10, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      const bool isOnRamp = course.RampHeight(z, side * distance) > 0;
      if (isOnRamp) continue;
      SetOriginOnGround(z, side * distance);
      props.Box(Vector3(0), {.22f, 1.7f, .22f}, {0xF4EFE2}, {0xD8402C});       // white post with a red top
      props.Box({0, 1.15f, 0}, {.26f, .3f, .26f}, {0xFF5A3C, Surface::Glow});  // reflector
    }
  });
}

// Adds one leaf of a palm, which rises from the top of the trunk and droops towards its tip. angle: radians, seen from above; lift:
// m by which the tip is higher than usual
static void AddPalmLeaf(MeshBuilder& props, const Vector3& trunkTop, float angle, float lift) {
  constexpr float halfWidth = .42f;  // m
  const Brush green{0x4F6B3A, Surface::Leaves};
  const Vector3 outward(std::sin(angle), 0, std::cos(angle));
  const Vector3 sideways(outward.z * halfWidth, 0, -outward.x * halfWidth);
  const Vector3 middle = trunkTop + outward * 1.7f + Vector3(0, .7f + lift * .5f, 0);
  const Vector3 tip = trunkTop + outward * 3.4f + Vector3(0, -.9f + lift, 0);
  props.Quad(trunkTop, middle - sideways, tip, middle + sideways, green);
  props.Quad(trunkTop, middle + sideways, tip, middle - sideways, green);  // underside
}

void CommonProps::AddPalm(float z, float d, float height) {
  constexpr float buried = .2f;  // m
  d = course.Widened(z, d);
  props.SetOrigin(course.At(z, d, course.GroundHeight(course.style, z, d) - buried), /*yaw=*/dice.Between(0, 3));
  props.Column(Vector3(0), .28f, .17f, height, 5, {0x6A5848}, Ends::Open);  // trunk
  for (int i = 0; i < 8; ++i) {
    const float angle = eighthOfTurn * float(i) + dice.Between(-.2f, .2f);
    const float lift = dice.Between(-.6f, .5f);
    AddPalmLeaf(props, {0, height, 0}, angle, lift);
  }
}

void CommonProps::AddRail(const Rail& rail) {
  constexpr float width = .3f;        // m
  constexpr float colliderWidth = 2;  // m; thick enough to stop the fastest car
  props.SetOrigin(rail.position, rail.yaw);
  props.Box({0, -.5f, 0}, {width, 1.4f, rail.length}, rail.brush);
  AddSolidBox({rail.side * (colliderWidth - width) / 2, 0, 0}, {colliderWidth, rail.height, rail.length});
}

}  // namespace content
