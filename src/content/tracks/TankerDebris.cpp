// The debris of the exploding tanker: plates of its tank, and wheels.
#include <cmath>
#include "content/race/WreckPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "content/tracks/TankerEnd.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/setpieces/Debris.h"

namespace content {

// Adds both sides of a plate that is bent like the tank. width: 1 reaches 1.8 radians (1.66 m) round the tank; length: relative to
// the tank's radius
static void AddPlate(MeshBuilder& builder, float width, float length) {
  const Brush steel{0xB8BCC0}, burnt{0x2C2826};
  constexpr int bends = 4;
  const auto pointAt = [&](int bend, float z) {
    constexpr float radiansPerWidth = 1.8f;
    const float angle = (float(bend) / bends - .5f) * width * radiansPerWidth;
    constexpr float lowering = .85f;  // brings the plate close to its origin, about which it spins
    return Vector3(std::sin(angle), std::cos(angle) - lowering, z) * truckTankRadius;
  };
  for (int i = 0; i < bends; ++i) {
    const Vector3 a = pointAt(i, -length / 2), b = pointAt(i, length / 2), c = pointAt(i + 1, length / 2),
                  d = pointAt(i + 1, -length / 2);
    builder.Quad(a, b, c, d, steel);
    builder.Quad(d, c, b, a, burnt);
  }
}

static void AddWheel(MeshBuilder& builder) {
  const Brush rubber{0x101012}, rim{0x9AA0A8};
  builder.Pipe({-.18f, 0, 0}, {.18f, 0, 0}, .52f, 16, rubber, Ends::Closed);
  builder.Pipe({-.19f, 0, 0}, {.19f, 0, 0}, .3f, 12, rim, Ends::Closed);
}

static Owned<SceneObject> MakeTankerDebris(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("TankerDebris");
  const Ref<KovraEngine::Debris> debris = root->Add<KovraEngine::Debris>();
  debris->m_Out = {5, 13};
  debris->m_Up = {8, 19};
  // Nine plates of different sizes, alternately on the left and on the right, from front to rear
  for (int i = 0; i < 9; ++i) {
    const float width = .8f + .3f * float(i % 3), length = .9f + .45f * float(i % 4);
    const Vector3 position(i % 2 ? .9f : -.9f, 1.8f + .3f * float(i % 3), .4f - .6f * float(i));
    AddDebrisPiece(
        *root, "plate", position, {width * 2, .3f, length}, [&](MeshBuilder& builder) { AddPlate(builder, width, length); });
  }
  // The wheels of the two rear axles
  for (int i = 0; i < 4; ++i) {
    const Vector3 position(i % 2 ? 1.1f : -1.1f, 0, i < 2 ? -2.6f : -3.9f);
    AddDebrisPiece(*root, "wheel", position, {.4f, 1, 1}, &AddWheel);
  }
  return root;
}
static const ResourceMaker tankerDebris("Race/TankerDebris", &MakeTankerDebris);

}  // namespace content
