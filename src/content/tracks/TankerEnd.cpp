// The tanker's wreck for the third training race, and the explosion for all races.
#include "content/tracks/TankerEnd.h"
#include <glm/gtc/matrix_transform.hpp>
#include "content/cars/CarMeshes.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/race/WreckPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Light.h"
#include "engine/storage/Resources.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/EffectLight.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/FxDamage.h"
#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "game/race/setpieces/Debris.h"

using KovraEngine::Debris, KovraEngine::ScriptedSequence;

namespace content {

// The truck's tank, in m. The origin is on the ground, in the middle of the wheelbase.
static constexpr float tankFront = .5f, tankBack = -5, tankBottom = 1.35f, tankRadius = truckTankRadius;
static constexpr Vector3 tankCenter{0, tankBottom + tankRadius - .05f, (tankFront + tankBack) / 2};  // sunk into the frame by 5 cm

namespace {
enum class Remains { Steel, Soot };  // what the fire has left of a part: steel under patches of ash, or black soot
}  // namespace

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

// Creates a tank that has burst along its top, with its edges bent out, still hot inside.
static Owned<Mesh> MakeTornTank() {
  constexpr int lengthSteps = 14, arcSteps = 12;
  constexpr float meanOpening = 1.9f;  // radians from the bottom to the torn edges
  constexpr float raggedness = .55f;   // largest deviation from meanOpening, in radians
  constexpr float lipBend = .32f;      // how far the edges are bent out, relative to the radius
  constexpr float dents = .08f;        // depth of dents, relative to the radius
  constexpr float flattening = 1.2f;   // the burst tank is wider than high

  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  const auto pointAt = [](int lengthStep, int arcStep) {
    const float fraction = float(lengthStep) / lengthSteps;
    const float side = float(arcStep) / arcSteps * 2 - 1;  // -1 and 1: the edges; 0: the bottom
    const float noiseRow = side > 0 ? 5.f : 9.f;           // any two numbers that are far apart, so that the edges differ
    const float openAngle = meanOpening + raggedness * Noise(float(lengthStep) * 1.3f, noiseRow, 3);
    const float angle = side * openAngle, bend = std::pow(std::abs(side), 4.f);
    const float radius = tankRadius * (1 + lipBend * bend + dents * Noise(float(lengthStep), float(arcStep), 7));
    const float z = Lerp(tankFront, tankBack, fraction) - tankCenter.z;
    return Vector3(std::sin(angle) * radius * flattening, -std::cos(angle) * radius, z);
  };

  const Brush ash{0x3C3630}, steel{0x57504A}, hot{0x9A3208, Surface::Glow}, dim{0x2A1208, Surface::Glow};
  for (int k = 0; k < lengthSteps; ++k)
    for (int i = 0; i < arcSteps; ++i) {
      const Vector3 a = pointAt(k, i), b = pointAt(k, i + 1), c = pointAt(k + 1, i + 1), d = pointAt(k + 1, i);
      // The rest of the fuel still burns at the bottom of the tank, in irregular patches.
      const bool isBottom = i >= arcSteps / 3 && i < arcSteps * 2 / 3;
      const bool isHot = isBottom && (i * 5 + k * 3) % 4;
      builder.Quad(a, b, c, d, (i + k) % 3 ? ash : steel);
      builder.Quad(d, c, b, a, isHot ? hot : dim);
    }
  return mesh;
}

// Bends a vertex of the truck, and colours it like burnt metal. The last argument of each Noise is a seed.
static void Burn(Vertex& corner, Remains remains) {
  const Vector3 position = corner.position;
  const Vector3 dent(Noise(position.y * .9f, position.z * .7f, 1), Noise(position.x * .8f, position.z * .6f, 2),
      Noise(position.x, position.y * .9f, 3));
  const float bend = .3f * Clamp01(position.y / 2);  // m; the truck's lower parts keep their shape
  corner.position += dent * bend;

  const float soot = .5f + .5f * Noise(position.z * 1.7f, position.y * 1.7f + position.x, 4);
  const float ash = Clamp01(soot * soot * 1.2f + .35f * corner.normal.y);  // ash lies on top, and in patches
  constexpr uint32_t black = 0x0E0E10, burntSteel = 0x2C3034, paleAsh = 0x84909A;
  corner.color = VertexColor(remains == Remains::Soot ? black : Mix(burntSteel, paleAsh, ash), 1);
  constexpr float coat = 0, metal = 0, roughness = .9f;  // no shine
  corner.detail = {coat, metal, roughness, corner.detail.w};
}

// Returns what the fire has left of a surface. Glass and grilles have become black holes.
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

static Owned<Mesh> MakeBurntTruck(const Car& truck) {
  Owned<Mesh> mesh(new Mesh);
  for (const CarPiece& piece : truck.pieces) {
    const size_t first = mesh->vertices.size();
    AppendPiece(*mesh, piece, Matrix4(1), truck.paint, Lamps::Off);
    for (size_t i = first; i < mesh->vertices.size(); ++i) Burn(mesh->vertices[i], RemainsOf(piece.finish));
  }
  RemoveTank(*mesh);
  for (size_t i = 0; i < truck.wheels.size(); ++i) {
    const Owned<Mesh> wheel = MakeWheel(truck, i);
    for (Vertex& corner : wheel->vertices) Burn(corner, Remains::Soot);
    Append(*mesh, *wheel, glm::translate(Matrix4(1), truck.wheels[i].center));
  }
  return mesh;
}

// Creates the particles of a large fire. Fire that fills the picture is expensive without a graphics card, so the lowest quality
// level has fewer, slightly larger particles.
static Ref<ParticleSystem> MakeGreatFire(std::string_view name, Ref<SceneObject> parent) {
  constexpr float rateFactor = .55f, sizeFactor = 1.2f;
  const Ref<ParticleSystem> fire = MakeEffect(name, parent);
  if (UserSettingsData::Quality()->levelQuality != eLevelQuality::Low) return fire;
  for (const auto& layer : fire->object->All<ParticleSystem>(Scope::Descendants)) {
    if (layer->settings.look != ParticleLook::Puff) continue;
    layer->settings.rate *= rateFactor;
    layer->settings.sizeFactor *= sizeFactor;
    for (auto& burst : layer->settings.bursts) {
      burst.maxCount = uint16_t(float(burst.maxCount) * rateFactor);
      burst.minCount = burst.maxCount;
    }
  }
  return fire;
}

static void AddFire(SceneObject& parent, Vector3 position) {
  for (auto [effect, strength] : {std::pair("truckFire", 1.f), {"truckSmoke", .4f}}) {
    const Ref<ParticleSystem> fire = MakeGreatFire(effect, &parent);
    fire->strength = strength;
    fire->object->Transform()->SetLocalPosition(position);
    fire->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
  }
}

// Adds the truck's wreck: bent, burnt and on fire. The game attaches it to the truck's collider, whose origin is at the height of
// the axles.
static Ref<SceneObject> AddWreck(SceneObject& parent) {
  const Ref<SceneObject> wreck = SceneObject::Create("Wreck", &parent);
  const Car truck = MakeCar("truckTanker", CarClass::None, /*tier=*/1);
  const Vector3 axleHeight(0, truck.wheels[Car::FrontLeft].radius, 0);
  AddPiece(*wreck, "burnt", MakeBurntTruck(truck))->object->Transform()->SetLocalPosition(-axleHeight);
  AddPiece(*wreck, "tank", MakeTornTank())->object->Transform()->SetLocalPosition(tankCenter - axleHeight);
  AddFire(*wreck, tankCenter - axleHeight);
  return wreck;
}

// Adds the explosion of the fuel, and returns its object. parent: the wreck, or the truck's template
static Ref<SceneObject> AddBlast(SceneObject& parent) {
  const Ref<SceneObject> object = SceneObject::Create("Blast", &parent);
  object->Transform()->SetLocalPosition({0, 1, tankCenter.z});
  const Ref<Explosion> blast = object->Add<Explosion>();
  blast->m_ParticleSystemRoot = MakeGreatFire("fuelBlast", object);
  Transform& fire = *blast->m_ParticleSystemRoot->object->Transform();
  fire.SetLocalEulerAngles({-90, 0, 0});
  blast->m_RandomizeRotation = false;
  blast->m_Lifetime = 12;
  const Ref<ParticleSystem> flash = MakeEffect("explosionFlash", blast->m_ParticleSystemRoot->object);
  blast->m_Flashes = {flash->object->Transform()};
  blast->m_FlashDistanceFudge = 4;  // moves the flash this many m towards the viewer, out of the smoke
  const Ref<Light> glow = SceneObject::Create("glow", object)->Add<Light>();  // lights the surroundings
  glow->kind = Light::Kind::Lamp;
  glow->range = 60;
  glow->intensity = 5;
  glow->color = {1, .55f, .18f};
  glow->object->Transform()->SetLocalPosition({0, 5, 0});
  glow->object->Add<EffectLight>()->strengthOverAge = Curve::Lines({{0, 1}, {.1f, 1}, {.4f, .45f}, {1.2f, .25f}, {3, 0}});
  return object;
}

// Films the explosion from the road ahead, in slow motion at first, and from further away as the fire grows.
static Ref<ScriptedSequence> AddOutro(SceneObject& parent) {
  const Ref<ScriptedSequence> film = SceneObject::Create("Outro", &parent)->Add<ScriptedSequence>();
  film->sequenceDuration = 9;
  film->runOnce = false;  // the player may repeat the lesson
  film->playerInvincibleInSequence = true;
  film->timeCurve = Curve::Lines({{0, .25f}, {.2f, .35f}, {.5f, .8f}, {1, 1}});
  // The sequence alone controls the camera, from beginning to end.
  film->cameraPositionOffsetCurve = Curve::Constant(1);
  film->cameraRotationOffsetCurve = Curve::Constant(1);
  film->customLookAtCurve = Curve::Constant(1);
  film->cameraDeviationTransformA = film->object->Transform();
  film->cameraFOVAdjust = 50;
  film->cameraFOVHijackCurve = Curve::Constant(1);
  film->LookOffset = {0, 3.5f, 0};  // the camera looks at the fire, which is above the truck
  film->LookOffsetCurve = Curve::Constant(1);
  return film;
}

void AddTankerBlast(SceneObject& truck, Vector3 carOrigin) {
  const Ref<SceneObject> burst = SceneObject::Create("Burst", &truck);
  burst->Transform()->SetLocalPosition(carOrigin);
  AddBlast(*burst);
  AddFire(*burst, tankCenter);
  for (const auto& fire : burst->All<ParticleSystem>(Scope::Descendants, Inactive::Include)) fire->settings.playsOnEnable = true;
  burst->SetActive(false);
  const Ref<FxBurst> end = truck.Add<FxBurst>();
  end->burst = burst;
  end->onlyTakenDown = true;
}

void AddTankerEnd(SceneObject& parent, KovraEngine::Tutorials::TutorialTankerTakedown& lesson) {
  lesson.m_TankerTakedownObject = AddWreck(parent);
  lesson.m_TankerTakedownExplosion = AddBlast(*lesson.m_TankerTakedownObject);
  lesson.m_Debris = Resources::Load<Debris>("Race/TankerDebris");
  // The camera stays between the walls.
  lesson.m_OutroSequence = {AddOutro(parent), /*CameraDistance=*/{13, 30}, /*LateralPan=*/{5.5f, 3}, /*VerticalPan=*/{2.6f, 5}};
}

}  // namespace content
