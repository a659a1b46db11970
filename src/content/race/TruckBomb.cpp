// The bombs that a boss truck throws at the player.
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/race/Missiles.h"
#include "content/tracks/MeshBuilder.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Lines.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/TruckBossProjectile.h"
#include "game/race/track/SmashableObject.h"

using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

namespace content {

static constexpr float bombRadius = .62f;  // m, without its spikes

// Adds an iron ball with a burning belt, and an orange ring above and below it.
static void AddBall(MeshBuilder& builder) {
  constexpr int sides = 16, rows = 10;
  const Brush iron{0x24272C}, ring{0xFF7A10}, belt{0xFF3010, Surface::Glow};
  const Brush rowBrushes[rows] = {iron, iron, ring, iron, belt, belt, iron, ring, iron, iron};  // from the top
  const auto pointAt = [](int side, int row) {
    const float longitude = float(side) / sides * 2 * Pi;
    const float latitude = float(row) / rows * Pi;  // 0 at the top
    return Vector3(std::sin(latitude) * std::cos(longitude), std::cos(latitude), std::sin(latitude) * std::sin(longitude)) *
        bombRadius;
  };
  for (int row = 0; row < rows; ++row)
    for (int side = 0; side < sides; ++side)
      builder.Quad(pointAt(side, row), pointAt(side + 1, row), pointAt(side + 1, row + 1), pointAt(side, row + 1), rowBrushes[row]);
}

// Adds spikes that are spread evenly over the ball: each is a little lower than the one before, and turned by the golden angle.
static void AddSpikes(MeshBuilder& builder) {
  constexpr int spikes = 12;
  constexpr float goldenAngle = 2.39996f;  // radians
  for (int i = 0; i < spikes; ++i) {
    const float y = 1 - 2 * (float(i) + .5f) / spikes;
    const float longitude = float(i) * goldenAngle;
    const float radius = std::sqrt(1 - y * y);  // radius of the unit sphere's cross-section at this height
    const Vector3 outward(std::cos(longitude) * radius, y, std::sin(longitude) * radius);
    builder.Pipe(
        outward * (bombRadius * .95f), outward * (bombRadius * 1.32f), /*radius=*/.07f, /*sides=*/6, {0xB8BEC6}, Ends::Closed);
  }
}

static Owned<Mesh> MakeBombBody() {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  AddBall(builder);
  AddSpikes(builder);
  return mesh;
}

static void AddBombTrail(SceneObject& bomb) {
  const Ref<TrailRenderer> trail = SceneObject::Create("trail", &bomb)->Add<TrailRenderer>();
  trail->SetSharedMaterial(GlowingLineMaterial());
  trail->startWidth = .5f;
  trail->endWidth = .05f;
  trail->life = .35f;
  trail->step = .5f;
  trail->startColor = Color::Hex(0xFF7020, .7f);
  trail->endColor = Color::Hex(0xFF2008, 0);
  trail->shine = 2.5f;
}

static Ref<FormationAttackTargetMarker> AddBombMarker(SceneObject& bomb) {
  const Ref<SceneObject> marker = Resources::Load<SceneObject>("Race/AttackMarker")->Copy(&bomb);
  return marker->Get<FormationAttackTargetMarker>();
}

static Owned<SceneObject> MakeTruckBomb(const std::string&) {
  Owned<SceneObject> bomb = SceneObject::CreateTemplate("TruckBomb");
  bomb->layer = Layers::EngineSmashable;  // cars report hits on this layer
  AddPiece(*bomb, "body", MakeBombBody());
  bomb->Add<SphereCollider>()->SetRadius(bombRadius * 1.1f);
  const Ref<RigidBody> body = bomb->Add<RigidBody>();
  body->SetMass(.3f);  // t
  body->SetInterpolated(true);
  bomb->Add<SmashableObject>();
  const Ref<MeshRenderer> flash = AddFlare(*bomb, "flash", /*size=*/9, {5, .9f, .25f});
  AddBombTrail(*bomb);

  const Ref<TruckBossProjectile> projectile = bomb->Add<TruckBossProjectile>();
  projectile->m_RigidBody = body;
  projectile->m_CollisionMask = LayerMasks::EngineRivalCar;  // explodes when it is knocked back at the truck
  projectile->explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  projectile->m_Flash = flash->object->Transform();
  projectile->m_Marker = AddBombMarker(*bomb);
  return bomb;
}

static const ResourceMaker truckBomb("Race/TruckBomb", &MakeTruckBomb);

}  // namespace content
