#include "content/tracks/TankerWreck.h"
#include <glm/gtc/matrix_transform.hpp>
#include "content/cars/CarMeshes.h"
#include "content/cars/ModelPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/render/DrawnMesh.h"

namespace content {

// ---- the truck

// Removes the tank from the truck's mesh: all triangles above the frame and behind the cab.
static void RemoveTank(Mesh& truck) {
  std::vector<uint32_t> kept;
  for (size_t i = 0; i + 2 < truck.triangles.size(); i += 3) {
    Vector3 center{0};
    for (size_t k = i; k < i + 3; ++k) center += truck.vertices[truck.triangles[k]].position / 3.f;
    const bool isCabOrFrame = center.z > tankFront || center.y < tankBottom;
    if (isCabOrFrame) kept.insert(kept.end(), {truck.triangles[i], truck.triangles[i + 1], truck.triangles[i + 2]});
  }
  truck.triangles = std::move(kept);
}

namespace {
enum class Remains { Steel, Soot };  // what the fire has left of a part: steel under patches of ash, or black soot
}  // namespace

// Glass and grilles have become black holes.
static Remains RemainsOf(Finish finish) {
  switch (finish) {
    case Finish::Glass:
    case Finish::Frit:
    case Finish::Grille:
    case Finish::LampLens:
    case Finish::LampFront: return Remains::Soot;
    default: return Remains::Steel;
  }
}

// Returns by how much the explosion has moved a point of the truck. The lower parts keep their shape.
static Vector3 DentAt(Vector3 position) {
  const Vector3 direction(Noise(position.y * .9f, position.z * .7f, /*seed=*/1),
      Noise(position.x * .8f, position.z * .6f, /*seed=*/2), Noise(position.x, position.y * .9f, /*seed=*/3));
  const float depth = .3f * Clamp01(position.y / 2);  // m
  return direction * depth;
}

// Returns the colour of burnt steel. Ash lies on top, and in patches.
static uint32_t BurntSteel(Vector3 position, Vector3 normal) {
  constexpr uint32_t steel = 0x2C3034, ash = 0x84909A;
  const float patches = .5f + .5f * Noise(position.z * 1.7f, position.y * 1.7f + position.x, /*seed=*/4);
  return Mix(steel, ash, Clamp01(patches * patches * 1.2f + .35f * normal.y));
}

static void Burn(Vertex& vertex, Remains remains) {
  constexpr uint32_t soot = 0x0E0E10;
  constexpr float coat = 0, metal = 0, roughness = .9f;  // no shine
  vertex.color = VertexColor(remains == Remains::Soot ? soot : BurntSteel(vertex.position, vertex.normal), 1);
  vertex.detail = {coat, metal, roughness, vertex.detail.w};
  vertex.position += DentAt(vertex.position);
}

static Owned<Mesh> MakeBurntTruck(const Car& truck) {
  Owned<Mesh> mesh(new Mesh);
  for (const CarPiece& piece : truck.pieces) {
    const size_t first = mesh->vertices.size();
    AppendPiece(*mesh, piece, Matrix4(1), {.tint = truck.paint});
    for (size_t i = first; i < mesh->vertices.size(); ++i) Burn(mesh->vertices[i], RemainsOf(piece.finish));
  }
  RemoveTank(*mesh);
  for (size_t i = 0; i < truck.wheels.size(); ++i) {
    const Owned<Mesh> wheel = MakeWheel(truck, i);
    for (Vertex& vertex : wheel->vertices) Burn(vertex, Remains::Soot);
    Append(*mesh, *wheel, glm::translate(Matrix4(1), truck.wheels[i].center));
  }
  return mesh;
}

// ---- the tank, which has burst along its top

static constexpr int tankRings = 14;    // along the tank
static constexpr int facesOfRing = 12;  // from one torn edge round the bottom to the other edge

// Returns a corner of the torn tank, relative to the tank's middle. Its edges are ragged, and bent out.
static Vector3 TornTankCorner(int ring, int corner) {
  constexpr float meanOpening = 1.9f;  // radians from the bottom to the torn edges
  constexpr float raggedness = .55f;   // largest deviation from meanOpening, in radians
  constexpr float lipBend = .32f;      // how far the edges are bent out, relative to the radius
  constexpr float dents = .08f;        // depth of dents, relative to the radius
  constexpr float flattening = 1.2f;   // the burst tank is wider than high

  const float side = float(corner) / facesOfRing * 2 - 1;  // -1 and 1: the edges; 0: the bottom
  const float noiseRow = side > 0 ? 5.f : 9.f;             // any two numbers that are far apart, so that the edges differ
  const float openAngle = meanOpening + raggedness * Noise(float(ring) * 1.3f, noiseRow, /*seed=*/3);
  const float angle = side * openAngle;
  const float bend = std::pow(std::abs(side), 4.f);
  const float radius = tankRadius * (1 + lipBend * bend + dents * Noise(float(ring), float(corner), /*seed=*/7));
  const float z = Lerp(tankFront, tankBack, float(ring) / tankRings) - tankCenter.z;
  return {std::sin(angle) * radius * flattening, -std::cos(angle) * radius, z};
}

static Owned<Mesh> MakeTornTank() {
  const Brush ash{0x3C3630}, steel{0x57504A}, fire{0x9A3208, Surface::Glow}, embers{0x2A1208, Surface::Glow};
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  for (int ring = 0; ring < tankRings; ++ring)
    for (int face = 0; face < facesOfRing; ++face) {
      const Vector3 a = TornTankCorner(ring, face);
      const Vector3 b = TornTankCorner(ring, face + 1);
      const Vector3 c = TornTankCorner(ring + 1, face + 1);
      const Vector3 d = TornTankCorner(ring + 1, face);
      const bool hasAsh = (face + ring) % 3 != 0;
      builder.Quad(a, b, c, d, hasAsh ? ash : steel);  // outside

      // The rest of the fuel still burns at the bottom of the tank, in irregular patches.
      const bool isBottom = face >= facesOfRing / 3 && face < facesOfRing * 2 / 3;
      const bool isPatch = (face * 5 + ring * 3) % 4 != 0;            // any formula without a visible pattern
      builder.Quad(d, c, b, a, isBottom && isPatch ? fire : embers);  // inside
    }
  return mesh;
}

TankerWreck AddTankerWreck(SceneObject& parent) {
  const Ref<SceneObject> wreck = SceneObject::Create("Wreck", &parent);
  const Car truck = MakeCar("truckTanker", CarClass::None, /*tier=*/1);
  const Vector3 axleHeight(0, truck.wheels[Car::FrontLeft].radius, 0);
  AddPiece(*wreck, "burnt", MakeBurntTruck(truck))->object->Transform()->SetLocalPosition(-axleHeight);
  AddPiece(*wreck, "tank", MakeTornTank())->object->Transform()->SetLocalPosition(tankCenter - axleHeight);
  return {.object = wreck, .tankCenter = tankCenter - axleHeight};
}

}  // namespace content
