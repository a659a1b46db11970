// The debris of the exploding tanker: plates of its tank, and wheels. Lengths are in m: x to the right, y up, z forward.
#include <cmath>
#include "content/race/WreckPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "content/tracks/TankerWreck.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/setpieces/Debris.h"

namespace content {

namespace {
struct PlateSize {
  float width;   // round the tank; 1 covers 1.8 radians
  float length;  // along the tank, relative to its radius
};
}  // namespace

// Builds both sides of a plate that is bent like the tank.
static void BuildPlate(MeshBuilder& builder, const PlateSize& size) {
  const Brush steel{0xB8BCC0}, burnt{0x2C2826};
  constexpr int faces = 4;  // across the plate
  const auto cornerAt = [&](int corner, float z) {
    constexpr float radiansPerWidth = 1.8f;
    constexpr float lowering = .85f;  // brings the plate close to its origin, about which it spins
    const float angle = (float(corner) / faces - .5f) * size.width * radiansPerWidth;
    return Vector3(std::sin(angle), std::cos(angle) - lowering, z) * tankRadius;
  };

  const float back = -size.length / 2, front = size.length / 2;
  for (int i = 0; i < faces; ++i) {
    const Vector3 backLeft = cornerAt(i, back), frontLeft = cornerAt(i, front);
    const Vector3 backRight = cornerAt(i + 1, back), frontRight = cornerAt(i + 1, front);
    builder.Quad(backLeft, frontLeft, frontRight, backRight, steel);  // outside
    builder.Quad(backRight, frontRight, frontLeft, backLeft, burnt);  // inside
  }
}

static void BuildWheel(MeshBuilder& builder) {
  const Brush rubber{0x101012}, rim{0x9AA0A8};
  builder.Pipe({-.18f, 0, 0}, {.18f, 0, 0}, .52f, 16, rubber, Ends::Closed);
  builder.Pipe({-.19f, 0, 0}, {.19f, 0, 0}, .3f, 12, rim, Ends::Closed);
}

// Adds nine plates of different sizes, alternately on the left and on the right, from front to rear.
static void AddPlates(SceneObject& debris) {
  for (int i = 0; i < 9; ++i) {
    const PlateSize size{.width = .8f + .3f * float(i % 3), .length = .9f + .45f * float(i % 4)};
    const float x = i % 2 ? .9f : -.9f;
    const float y = 1.8f + .3f * float(i % 3);
    const float z = .4f - .6f * float(i);
    const Vector3 colliderSize(size.width * 2, .3f, size.length);  // roughly the plate's size, since tankRadius is almost 1 m
    AddDebrisPiece(debris, "plate", {x, y, z}, colliderSize, [&](MeshBuilder& builder) { BuildPlate(builder, size); });
  }
}

static void AddWheelsOfRearAxles(SceneObject& debris) {
  for (float axleZ : {-2.6f, -3.9f})
    for (float x : {-1.1f, 1.1f}) AddDebrisPiece(debris, "wheel", {x, 0, axleZ}, {.4f, 1, 1}, &BuildWheel);
}

static Owned<SceneObject> MakeTankerDebris(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("TankerDebris");
  const Ref<KovraEngine::Debris> debris = root->Add<KovraEngine::Debris>();
  debris->m_Out = {5, 13};
  debris->m_Up = {8, 19};
  AddPlates(*root);
  AddWheelsOfRearAxles(*root);
  return root;
}
static const ResourceMaker tankerDebris("Race/TankerDebris", &MakeTankerDebris);

}  // namespace content
