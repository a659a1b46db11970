// Cars' lamps, their glares, and their light on the road.
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "engine/render/Lines.h"
#include "engine/render/Shapes.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/CarLamps.h"

namespace content {

// Adds a glare. It shines against the lamp's z axis, since FXLightFlareLight turns that axis away from the viewer. The colour is
// stored in a material for each lamp's name, so that copies of the template keep it. light: the colour; above 1 it outshines its
// surroundings
static Ref<MeshRenderer> AddGlare(SceneObject& lamp, float size, Vector3 light) {
  static Static<std::map<std::string, Owned<Material>>> flares;
  Owned<Material>& flare = flares[lamp.name];
  if (!flare) {
    flare = Material::Create("Flare");
    flare->SetVector("_Color", Vector4(light, 1));
  }
  Ref<SceneObject> glare = SceneObject::Create("glare", &lamp);
  glare->Transform()->SetLocalEulerAngles({0, 180, 0});
  glare->Transform()->SetLocalScale(Vector3(size));
  Ref<MeshRenderer> renderer = glare->Add<MeshRenderer>();
  renderer->mesh = SquareMesh();
  renderer->castsShadow = false;
  renderer->SetSharedMaterial(flare.get());
  return renderer;
}

static Owned<SceneObject> MakeLamp(const std::string& name, Color color, float size) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  Ref<FXLightFlareLight> light = lamp->Add<FXLightFlareLight>();
  light->color = color;
  light->meshRenderer = AddGlare(*lamp, size, {color.r, color.g, color.b});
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

// The glare of a braking car, which is larger and brighter than its tail lamps.
static const ResourceMaker brakeLight("Race/BrakeLight", [](const std::string& name) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  AddGlare(*lamp, 3, {3.2f, .12f, .08f});
  return lamp;
});

// Makes a flashing lamp, which shines along its z axis.
static Owned<SceneObject> MakeFlashingLamp(const std::string& name, Vector3 light) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  AddGlare(*lamp, 1.5f, light)->object->Transform()->SetLocalEulerAngles(Vector3(0));  // not turned round, unlike on other lamps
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

namespace {
struct RoadGlow {  // light of the lamps on the road; all lengths in m
  float width;
  float from, to;   // along the car; ahead of it is positive
  float maxHeight;  // objects on the road are lit up to this height, too
};
}  // namespace

// Adds a projector above the road, which draws the light of the head lamps ahead of a car, or the reflection of the tail lamps
// behind it.
static Ref<Projector> AddRoadProjector(SceneObject& lamps, const char* shader, const RoadGlow& size) {
  const auto& [width, from, to, maxHeight] = size;
  static Static<std::map<std::string, Owned<Material>>> glows;
  Owned<Material>& glow = glows[shader];
  if (!glow) glow = Material::Create(shader);
  constexpr float heightAbove = 1.2f, heightBelow = 1.2f;  // m above and below the wheels' lowest point; slopes need both
  const Ref<Projector> projector = SceneObject::Create(shader, &lamps)->Add<Projector>();
  projector->object->Transform()->SetLocalPosition({0, heightAbove, (from + to) / 2});
  projector->object->Transform()->SetLocalEulerAngles({90, 0, 0});
  projector->orthographicSize = (to - from) / 2;
  projector->aspectRatio = width / (to - from);
  projector->nearClipPlane = heightAbove - maxHeight;
  projector->farClipPlane = heightAbove + heightBelow;
  projector->SetSharedMaterial(glow.get());
  projector->SetEnabled(false);
  return projector;
}

void AddCarLamps(SceneObject& car) {
  const Ref<CarLamps> lamps = SceneObject::Create("Lamps", &car)->Add<CarLamps>();
  lamps->beam = AddRoadProjector(*lamps->object, "Head Lamps", {.width = 9, .from = 2.2f, .to = 27, .maxHeight = .5f});
  lamps->mirror = AddRoadProjector(*lamps->object, "Wet Mirror", {.width = 2, .from = -5.8f, .to = -2.1f, .maxHeight = .1f});
}

}  // namespace content
