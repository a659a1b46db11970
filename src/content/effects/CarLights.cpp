// Cars' lamps, their glares, and their light on the road.
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "engine/render/Lines.h"
#include "engine/render/Shapes.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/CarLamps.h"

namespace content {

// ---- glares

// Returns the material of a glare, which all copies of a lamp's template share. light: the colour; above 1 it outshines its
// surroundings
static Ref<Material> GlareMaterial(const std::string& lampName, Vector3 light) {
  static Static<std::map<std::string, Owned<Material>>> materials;
  Owned<Material>& material = materials[lampName];
  if (!material) {
    material = Material::Create("Flare");
    material->SetVector("_Color", Vector4(light, 1));
  }
  return material.get();
}

// Adds a glare that shines along the lamp's z axis. size: m
static Ref<MeshRenderer> AddGlare(SceneObject& lamp, float size, Vector3 light) {
  const Ref<MeshRenderer> glare = SceneObject::Create("glare", &lamp)->Add<MeshRenderer>();
  glare->object->Transform()->SetLocalScale(Vector3(size));
  glare->mesh = SquareMesh();
  glare->castsShadow = false;
  glare->SetSharedMaterial(GlareMaterial(lamp.name, light));
  return glare;
}

// Adds a glare that shines against the lamp's z axis.
static Ref<MeshRenderer> AddGlareBehind(SceneObject& lamp, float size, Vector3 light) {
  const Ref<MeshRenderer> glare = AddGlare(lamp, size, light);
  glare->object->Transform()->SetLocalEulerAngles({0, 180, 0});
  return glare;
}

// ---- head lamps and tail lamps

static Owned<SceneObject> MakeLamp(const std::string& name, Color color, float size) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  const Ref<FXLightFlareLight> light = lamp->Add<FXLightFlareLight>();
  light->color = color;
  light->meshRenderer = AddGlareBehind(*lamp, size, {color.r, color.g, color.b});  // FxLightFlare turns z away from the viewer
  return lamp;
}

static const ResourceMaker headLamp("Vehicle/FX/fx_lightFront", [](const std::string& name) {
  return MakeLamp(name, {3, 2.7f, 2.1f}, 1.2f);
});

static const ResourceMaker rearLamp("Vehicle/FX/fx_lightRear", [](const std::string& name) {
  Owned<SceneObject> lamp = MakeLamp(name, {1, .04f, .025f}, 1.4f);
  // The lamps of each car have a shape of their own, so the glare has no bright core.
  lamp->Get<FXLightFlareLight>()->meshRenderer->SharedMaterial()->SetFloat("_Core", 0);
  return lamp;
});

// The glare of a braking car, which is larger and brighter than its tail lamps.
static const ResourceMaker brakeLight("Race/BrakeLight", [](const std::string& name) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  AddGlareBehind(*lamp, 3, {3.2f, .12f, .08f});  // z points to the car's front
  return lamp;
});

// The line of light behind the tail lamps of a car that boosts.
static const ResourceMaker lightLine("Vehicle/FX/fx_lightLine", [](const std::string& name) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  const Ref<TrailRenderer> line = lamp->Add<TrailRenderer>();
  line->SetSharedMaterial(GlowingLineMaterial());
  line->startWidth = .15f;
  line->endWidth = .15f;
  line->startColor = Color::Hex(0xFF3E36, .7f);
  line->endColor = line->startColor;
  line->shine = 2;
  line->life = .07f;
  line->across = Vector3Up;
  return lamp;
});

// ---- sirens and beacons

static Owned<SceneObject> MakeFlashingLamp(const std::string& name, Vector3 light) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  AddGlare(*lamp, 1.5f, light);
  return lamp;
}

static const ResourceMaker sirenRed("Vehicle/FX/fx_sirenRed", [](const std::string& name) {
  return MakeFlashingLamp(name, {4, .12f, .1f});
});
static const ResourceMaker sirenBlue("Vehicle/FX/fx_sirenBlue", [](const std::string& name) {
  return MakeFlashingLamp(name, {.15f, .5f, 5});
});
static const ResourceMaker beacon("Vehicle/FX/fx_beacon", [](const std::string& name) {
  return MakeFlashingLamp(name, {4, 1.7f, .1f});
});

// ---- light on the road

namespace {
// The area of the road that a projector lights, in m.
struct RoadArea {
  float width;
  float from, to;   // along the car; ahead of its origin is positive
  float maxHeight;  // objects on the road are lit up to this height, too
};
}  // namespace

// Adds a projector above the road that draws with this shader. It is off until CarLamps enables it.
static Ref<Projector> AddRoadProjector(SceneObject& lamps, const char* shader, const RoadArea& area) {
  static Static<std::map<std::string, Owned<Material>>> materials;
  Owned<Material>& material = materials[shader];
  if (!material) material = Material::Create(shader);

  constexpr float height = 1.2f;  // m above the wheels' lowest point
  constexpr float depth = 1.2f;   // m that the light reaches below the wheels' lowest point, for roads that slope down
  const float length = area.to - area.from;
  const Ref<Projector> projector = SceneObject::Create(shader, &lamps)->Add<Projector>();
  projector->object->Transform()->SetLocalPosition({0, height, (area.from + area.to) / 2});
  projector->object->Transform()->SetLocalEulerAngles({90, 0, 0});  // looks down
  projector->orthographicSize = length / 2;
  projector->aspectRatio = area.width / length;
  projector->nearClipPlane = height - area.maxHeight;
  projector->farClipPlane = height + depth;
  projector->SetSharedMaterial(material.get());
  projector->SetEnabled(false);
  return projector;
}

void AddCarLamps(SceneObject& car) {
  const Ref<CarLamps> lamps = SceneObject::Create("Lamps", &car)->Add<CarLamps>();
  lamps->beam = AddRoadProjector(*lamps->object, "Head Lamps", {.width = 9, .from = 2.2f, .to = 27, .maxHeight = .5f});
  lamps->mirror = AddRoadProjector(*lamps->object, "Wet Mirror", {.width = 2, .from = -5.8f, .to = -2.1f, .maxHeight = .1f});
}

}  // namespace content
