// Tyre marks on the road, and the dust and spray that cars throw up.
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "engine/render/Lines.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/effects/CarEffects.h"

namespace content {

// Dust that rises where something hits the road, named after the surface, as DustEmitter asks for it. The emitter sets the
// particles' number, size and spread.
static const ResourceMaker dust("DustEmitter/*", [](const std::string& path) {
  const std::string name = BaseName(path);
  struct Kind {
    std::string_view name;
    uint32_t from;  // colour as it rises
    uint32_t to;    // colour as it fades
    float opacity;  // 0 to 1
  };
  static const Kind kinds[] = {{"AsphaltDustEffect", 0xA8A29A, 0xC8C4BE, .2f}, {"DirtDustEffect", 0xB88048, 0xDCB080, .3f},
      {"WaterDustEffect", 0xD0DCE4, 0xE8F0F4, .25f}, {"IceDustEffect", 0xF4F8FC, 0xFFFFFF, .4f}};
  const Kind* kind = std::ranges::find(kinds, name, &Kind::name);
  if (kind == std::end(kinds)) throw std::invalid_argument("unknown dust effect: " + name);
  Owned<SceneObject> holder = SceneObject::CreateTemplate(name);
  holder->Transform()->SetLocalRotation(LookRotation(Vector3Up, Vector3Forward));
  holder->Add<ParticleSystem>()->settings = {.look = ParticleLook::Puff,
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
      .alphas = {{0, 0}, {.08f, kind->opacity}, {1, 0}},
      .tints = {{0, kind->from}, {1, kind->to}}};
  return holder;
});

// A tyre mark, which TyreMarks.cpp draws.
static const ResourceMaker skidLine("Race/SkidLine", [](const std::string& path) {
  static Static<Owned<Material>> rubber;
  if (!rubber) {
    rubber = Material::Create("Line");
    rubber->EnableKeyword("RUBBER");
  }
  Owned<SceneObject> line = SceneObject::CreateTemplate(BaseName(path));
  Ref<LineRenderer> mark = line->Add<LineRenderer>();
  mark->SetSharedMaterial(rubber.get());
  mark->startColor = Color::Hex(0x222020, .8f);
  mark->endColor = mark->startColor;
  line->Add<SkidLine>()->lr = mark;
  return line;
});

// The spray behind a car on a wet road.
static const ResourceMaker spray("Race/SurfaceSpray", [](const std::string& path) {
  Owned<SceneObject> holder = SceneObject::CreateTemplate(BaseName(path));
  // The drops fly straight back from the car, which they would otherwise hide.
  holder->Transform()->SetLocalRotation(LookRotation(-Vector3Forward));
  Ref<ParticleSystem> drops = holder->Add<ParticleSystem>();
  drops->settings = EffectNamed("spray").front();
  drops->settings.rate = 0;  // the car sets the rate
  drops->settings.size = {1.5f, 2.8f};
  drops->settings.life = {.5f, 1};
  drops->settings.inherit = .5f;
  drops->settings.sizes = {{0, .5f}, {1, 2}};
  drops->settings.alphas = {{0, 0}, {.1f, .6f}, {1, 0}};
  return holder;
});

}  // namespace content
