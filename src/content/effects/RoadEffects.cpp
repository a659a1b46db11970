// Tyre marks on the road, and the dust and spray that cars throw up.
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "engine/render/Lines.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/effects/SkidLine.h"

namespace content {

// ---- dust that rises where something hits the road

namespace {
struct DustLook {
  std::string_view name;  // name by which DustEmitter requests the effect: the kind of surface, followed by "DustEffect"
  uint32_t startColor;
  uint32_t endColor;
  float opacity;  // 0 to 1
};
}  // namespace

static constexpr DustLook dustLooks[] = {
    {"AsphaltDustEffect", 0xA8A29A, 0xC8C4BE, .2f},
    {"DirtDustEffect", 0xB88048, 0xDCB080, .3f},
    {"WaterDustEffect", 0xD0DCE4, 0xE8F0F4, .25f},
    {"IceDustEffect", 0xF4F8FC, 0xFFFFFF, .4f},
};

// DustEmitter adds the number of particles, the factor of their size, and the radius of the area from which they rise.
static Owned<SceneObject> MakeDust(const std::string& path) {
  const std::string name = BaseName(path);
  const auto* look = std::ranges::find(dustLooks, name, &DustLook::name);
  if (look == std::end(dustLooks)) throw std::invalid_argument("unknown dust effect: " + name);

  Owned<SceneObject> dust = SceneObject::CreateTemplate(name);
  dust->Transform()->SetLocalRotation(LookRotation(Vector3Up, Vector3Forward));  // particles start along the z axis
  dust->Add<ParticleSystem>()->settings = {.look = ParticleLook::Puff,
      .life = {.5f, 1.2f},
      .size = {.3f, .8f},
      .speed = {.5f, 3},
      .shape = ParticleShape::Circle,
      .spread = 80,
      .gravity = -.5f,
      .drag = 2.5f,
      .swirl = .4f,
      .spin = 60,
      .soft = .3f,
      .sizes = {{0, .4f}, {1, 2}},
      .alphas = {{0, 0}, {.08f, look->opacity}, {1, 0}},
      .tints = {{0, look->startColor}, {1, look->endColor}}};
  return dust;
}

static const ResourceMaker dustOfSurfaces("DustEmitter/*", &MakeDust);

// ---- tyre marks

static Owned<SceneObject> MakeSkidLine(const std::string& path) {
  static Static<Owned<Material>> rubber;
  if (!rubber) {
    rubber = Material::Create("Line");
    rubber->EnableKeyword("RUBBER");
  }
  Owned<SceneObject> mark = SceneObject::CreateTemplate(BaseName(path));
  const Ref<LineRenderer> line = mark->Add<LineRenderer>();
  line->SetSharedMaterial(rubber.get());
  line->startColor = Color::Hex(0x222020, .8f);
  line->endColor = line->startColor;
  mark->Add<SkidLine>()->lr = line;
  return mark;
}

static const ResourceMaker skidLine("Race/SkidLine", &MakeSkidLine);

// ---- the spray behind a car on a wet road

// The settings contain no rate, since DriftCar emits the puffs one by one.
static Owned<SceneObject> MakeSpray(const std::string& path) {
  Owned<SceneObject> spray = SceneObject::CreateTemplate(BaseName(path));
  spray->Transform()->SetLocalRotation(LookRotation(-Vector3Forward));  // straight back, so that the spray doesn't hide the car
  spray->Add<ParticleSystem>()->settings = {.look = ParticleLook::Puff,
      .life = {.5f, 1},
      .size = {1.5f, 2.8f},
      .speed = {3, 8},
      .spread = 35,
      .volume = {.25f, .08f, .2f},
      .inherit = .5f,
      .gravity = -1,
      .drag = 1.5f,
      .spin = 57,
      .stretch = .035f,
      .soft = .5f,
      .sizes = {{0, .5f}, {1, 2}},
      .alphas = {{0, 0}, {.1f, .6f}, {1, 0}},
      .tints = {{0, 0xE4E6E8}}};
  return spray;
}

static const ResourceMaker surfaceSpray("Race/SurfaceSpray", &MakeSpray);

}  // namespace content
