// The missiles of attackers, their flash at the launch, and the ring on the road that marks their target.
#include "content/race/Missiles.h"
#include <array>
#include <map>
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/core/Static.h"
#include "engine/render/Shapes.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/setpieces/TurretGroup.h"

using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

namespace content {

// ---- missiles, which fly along their z axis

static void AddMissileBody(SceneObject& missile) {
  const Brush white = Brush::Lacquer(0xD8DCE0, {.roughness = .4f}), red = Brush::Lacquer(0xD02020, {.roughness = .4f});
  const Brush dark{0x1C2026};
  // The missile is 1.95 long: 1.6 for the body and .35 for the thinner tip. The exhaust flame is
  // placed to suit `back`.
  const Vector3 back(0, 0, -.9f), neck(0, 0, .7f), tip(0, 0, 1.05f);
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Pipe(back, neck, /*radius=*/.13f, /*sides=*/8, white, Ends::Closed);
  builder.Pipe(neck, tip, /*radius=*/.08f, /*sides=*/8, red, Ends::Closed);
  // Each pass adds one fin along x and one along y. The fins start at .1, inside the body's radius
  // of .13, so they leave no gap.
  for (float side : {-1.f, 1.f}) {  // four fins
    builder.Beam({side * .1f, 0, -.7f}, {side * .4f, 0, -.85f}, /*thickness=*/.05f, dark);
    builder.Beam({0, side * .1f, -.7f}, {0, side * .4f, -.85f}, /*thickness=*/.05f, dark);
  }
  // This gives the mesh away, so everything must have been built before.
  AddPiece(missile, "body", std::move(mesh));
}

static Ref<TrailRenderer> AddMissileTrail(SceneObject& missile) {
  // The trail has an object of its own, so it can be hidden while the body and the flame stay
  // visible. MakeHarmlessMissile's counterpart for exploding missiles leaves it active.
  const Ref<TrailRenderer> trail = SceneObject::Create("trail", &missile)->Add<TrailRenderer>();
  trail->SetSharedMaterial(GlowingLineMaterial());
  trail->startWidth = .1f;
  trail->endWidth = .7f;
  trail->life = .5f;
  trail->step = 1;
  trail->startColor = Color::Hex(0xFFB060, .1f);
  trail->endColor = Color::Hex(0xFF7020);
  trail->shine = 3;
  return trail;
}

static void AddExhaustFlame(SceneObject& missile) {
  const Ref<ParticleSystem> flame = MakeEffect("exhaust", &missile);
  // The flame sits .05 behind the body's end and is turned round, so that it points against the
  // direction of flight.
  flame->object->Transform()->SetLocalPosition({0, 0, -.95f});
  flame->object->Transform()->SetLocalEulerAngles({0, 180, 0});
  flame->object->Transform()->SetLocalScale(Vector3(2.4f));
  flame->Play();
}

// Makes a missile that explodes. T: its class
template <class T> static Owned<SceneObject> MakeExplodingMissile(const char* name) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  // T needs the members m_ExplosionEffects and m_Trail. The harmless missile keeps its trail in
  // another member and gets no explosion, so it is put together separately.
  const Ref<T> missile = object->Add<T>();
  missile->m_ExplosionEffects = {Resources::Load<Explosion>("Race/Explosion")};
  AddMissileBody(*object);
  missile->m_Trail = AddMissileTrail(*object);
  AddExhaustFlame(*object);
  return object;
}

static const ResourceMaker gunshipMissile("Race/GunshipMissile", [](const std::string&) {
  Owned<SceneObject> missile = MakeExplodingMissile<BlackHawkMissile>("GunshipMissile");
  // The two exploding missiles set their shake through different members, which is why this is
  // done here and not in the shared template function.
  missile->Get<BlackHawkMissile>()->m_CameraShakeImpulse = ImpulseOf("missile");
  return missile;
});

static const ResourceMaker turretMissile("Race/TurretMissile", [](const std::string&) {
  Owned<SceneObject> missile = MakeExplodingMissile<TurretMissile>("TurretMissile");
  missile->Get<TurretMissile>()->m_ShakeMultiplier = 5;
  return missile;
});

static const ResourceMaker harmlessMissile("Race/HarmlessMissile", [](const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("HarmlessMissile");
  // The class must be on the root object, because the helicopter loads this resource as a
  // BlackHawkMissileOld.
  const Ref<BlackHawkMissileOld> missile = object->Add<BlackHawkMissileOld>();
  AddMissileBody(*object);
  missile->missileTrail = AddMissileTrail(*object);
  missile->missileTrail->object->SetActive(false);  // hidden until the launch, so that the trail begins there
  AddExhaustFlame(*object);
  return object;
});

// ---- flares and markers: squares whose shaders draw the shape

static Ref<MeshRenderer> AddSquare(SceneObject& parent, const char* name, Ref<Material> material) {
  const Ref<MeshRenderer> square = SceneObject::Create(name, &parent)->Add<MeshRenderer>();
  square->mesh = SquareMesh();
  // The visible shape comes from the shader, so a shadow of the mesh would be a square.
  square->castsShadow = false;
  square->SetSharedMaterial(material);
  return square;
}

Ref<MeshRenderer> AddFlare(SceneObject& parent, const char* name, float size, Vector3 color) {
  static Static<std::map<std::array<float, 3>, Owned<Material>>> materials;  // by colour
  // An unknown colour adds an empty entry, which is filled below; later flares of that colour find
  // it and share the material. The key compares the exact numbers, so even a tiny difference makes
  // another material. The map keeps ownership, and a change to one flare's material changes all
  // flares of its colour.
  Owned<Material>& material = materials[{color.r, color.g, color.b}];
  if (!material) {
    material = Material::Create("Flare");
    material->SetVector("_Color", Vector4(color, 1));
  }
  const Ref<MeshRenderer> flare = AddSquare(parent, name, material.get());
  flare->object->Transform()->SetLocalScale(Vector3(size));
  return flare;
}

Ref<BlackHawkMissileLaunchEffect> AddLaunchFlare(SceneObject& muzzle) {
  const Ref<BlackHawkMissileLaunchEffect> effect = muzzle.Add<BlackHawkMissileLaunchEffect>();
  // The red and green parts exceed 1, which makes the flare brighter than a plain colour. As the
  // colour is fixed, the flares of all muzzles share one material.
  effect->m_Flare = AddFlare(muzzle, "flare", /*size=*/6, {4, 2.4f, 1})->object->Transform();
  return effect;
}

// Makes a ring of light on the road, below a column of light that is visible from afar.
static Owned<SceneObject> MakeAttackMarker(const std::string&) {
  static Static<Owned<Material>> ringMaterial, columnMaterial;
  // Both materials are created together, so checking one is enough. They have to be separate
  // because the keyword applies to a whole material and would otherwise affect the ring as well.
  // All markers share the two.
  if (!ringMaterial) {
    ringMaterial = Material::Create("AttackMarker");
    columnMaterial = Material::Create("AttackMarker");
    columnMaterial->EnableKeyword("STANDS");
  }
  Owned<SceneObject> object = SceneObject::CreateTemplate("AttackMarker");
  const Ref<MeshRenderer> ring = AddSquare(*object, "ring", ringMaterial.get());
  // The ring is raised a little so that the road doesn't cover it, and turned by 90 degrees
  // because the square stands upright by default.
  ring->object->Transform()->SetLocalPosition({0, .15f, 0});
  ring->object->Transform()->SetLocalEulerAngles({90, 0, 0});

  // The marker turns the pointer, and the column with it, towards the player.
  const Ref<SceneObject> pointer = SceneObject::Create("pointer", object.get());
  const Ref<MeshRenderer> column = AddSquare(*pointer, "column", columnMaterial.get());
  // The half turn is on the column and not on the pointer, whose rotation the marker sets. The
  // ring stays outside the pointer and so doesn't turn with it.
  column->object->Transform()->SetLocalEulerAngles({0, 180, 0});

  const Ref<FormationAttackTargetMarker> marker = object->Add<FormationAttackTargetMarker>();
  marker->m_Ring = ring;
  marker->m_Pointer = pointer->Transform();
  marker->m_Curtain = column;
  return object;
}

static const ResourceMaker attackMarker("Race/AttackMarker", &MakeAttackMarker);

}  // namespace content
