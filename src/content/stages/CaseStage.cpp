// The hall in which cases are opened, and the case: a shell in its rarity's colour with steel fittings, lamps, and a lid. Each kind
// of case has its own clips.
#include "content/cars/ModelPieces.h"
#include "content/pictures/CaseRarity.h"
#include "content/stages/Stage.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/interface/Colors.h"
#include "engine/storage/ResourceMaker.h"
#include "ui/cases/CaseAnimation.h"

using namespace engine;

namespace content {
namespace {

// Measures of the case, in m. Its front faces the camera, along -z. Places on the lid are measured from its hinge.
constexpr float width = 2.1f, depth = 1.1f, bodyHeight = .62f, lidHeight = .36f, hingeZ = .5f;
constexpr float front = -depth / 2, lidFront = front - hingeZ;
// White parts are tinted by a material; see CaseMaterials at the end.
const Brush white{0xFFFFFF}, steel{0xC9D2DB}, dark{0x28313D}, lamp{0xFFFFFF, Surface::Glow};

Ref<SceneObject> AddMesh(const std::string& name, const Ref<SceneObject>& parent, const std::function<void(MeshBuilder&)>& build) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);  // an open lid is visible from below
  build(builder);
  const Ref<SceneObject> object = SceneObject::Create(name, parent);
  object->Add<MeshRenderer>()->mesh = KeepMesh(object, std::move(mesh));
  return object;
}

// Adds one half of the shell with its ribs, and its steel corners.
void AddShellHalf(const Ref<SceneObject>& parent, float baseY, float height, float centerZ) {
  AddMesh("Shell", parent, [=](MeshBuilder& builder) {
    builder.Box({0, baseY, centerZ}, {width, height, depth}, white);
    for (float x = -.8f; x < .9f; x += .4f) builder.Box({x, baseY, centerZ}, {.14f, height + .02f, depth + .07f}, white);
  });
  AddMesh("Corners", parent, [=](MeshBuilder& builder) {
    for (float x : {-1.f, 1.f})
      for (float z : {-1.f, 1.f})
        builder.Box({x * width / 2, baseY - .01f, centerZ + z * depth / 2}, {.12f, height + .04f, .12f}, steel);
  });
}

// ---- the clips that hold the lid: a lower part on the body, an upper one on the lid. CaseNames.tsv names the clip of each kind of
// case; CaseAnimation hides the others.

struct Clip {
  std::string name;
  void (*buildLower)(MeshBuilder& builder);
  void (*buildUpper)(MeshBuilder& builder);
};
const Clip clips[] = {  // one row for each kind
    {"caseClips_common",
        [](MeshBuilder& builder) {
          for (float x : {-.62f, .62f}) builder.Box({x, bodyHeight - .16f, front - .05f}, {.2f, .18f, .06f}, steel);
        },
        [](MeshBuilder& builder) {
          for (float x : {-.62f, .62f}) builder.Box({x, .02f, lidFront - .05f}, {.16f, .08f, .05f}, steel);
        }},
    {"caseClips_uncommon",
        [](MeshBuilder& builder) {
          for (float x : {-.62f, .62f}) {
            builder.Box({x, bodyHeight - .2f, front - .05f}, {.36f, .2f, .07f}, steel);
            builder.Box({x, bodyHeight - .14f, front - .09f}, {.22f, .05f, .03f}, dark);
          }
        },
        [](MeshBuilder& builder) {
          for (float x : {-.62f, .62f}) builder.Box({x, .02f, lidFront - .05f}, {.36f, .12f, .06f}, steel);
        }},
    {"caseClips_mechanical",
        [](MeshBuilder& builder) {
          builder.Box({0, bodyHeight - .3f, front - .05f}, {1.7f, .06f, .06f}, dark);
          for (float x : {-.72f, -.3f, .3f, .72f})
            builder.Pipe({x, bodyHeight - .36f, front - .08f}, {x, bodyHeight - .03f, front - .08f}, .06f, 10, steel, Ends::Closed);
        },
        [](MeshBuilder& builder) {
          for (float x : {-.72f, -.3f, .3f, .72f}) builder.Box({x, .02f, lidFront - .06f}, {.17f, .1f, .1f}, steel);
        }},
    {"caseClips_flipClip",
        [](MeshBuilder& builder) {
          builder.Box({0, bodyHeight - .3f, front - .06f}, {.56f, .28f, .07f}, steel);
          builder.Box({0, bodyHeight - .24f, front - .1f}, {.4f, .07f, .03f}, dark);
        },
        [](MeshBuilder& builder) {
          for (float x : {-.8f, .8f}) builder.Box({x, -.1f, lidFront - .06f}, {.14f, .34f, .08f}, steel);
        }}};

// ---- the stage. CaseAnimation finds its objects by their names.

struct Emission {
  float rate;          // particles a second
  float duration = 0;  // s; 0: endless
};
Ref<ParticleSystem> AddParticles(const Ref<SceneObject>& root, const char* name, Vector3 position, const Emission& emission) {
  const Ref<ParticleSystem> system = SceneObject::Create(name, root)->Add<ParticleSystem>();
  system->object->Transform()->SetLocalPosition(position);
  system->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
  ParticleSettings& settings = system->settings;
  settings.rate = emission.rate;
  settings.loops = emission.duration <= 0;
  settings.life = {.7f, 1.5f};
  settings.size = {.02f, .07f};
  settings.speed = {1.5f, 4};
  settings.spread = 40;
  settings.gravity = 2.5f;
  return system;
}

void BuildBody(const Ref<SceneObject>& body) {
  AddShellHalf(body, /*baseY=*/0, bodyHeight, /*centerZ=*/0);
  AddMesh("Inside", body, [](MeshBuilder& builder) { builder.Box({0, bodyHeight, 0}, {1.9f, .025f, .92f}, lamp); });
  AddMesh("Rim", body, [](MeshBuilder& builder) {
    for (float side : {-1.f, 1.f}) {
      builder.Box({0, bodyHeight, side * (depth / 2 - .05f)}, {width - .04f, .07f, .07f}, steel);
      builder.Box({side * (width / 2 - .05f), bodyHeight, 0}, {.07f, .07f, depth - .04f}, steel);
    }
  });
  const Ref<SceneObject> lowerClips = SceneObject::Create("Clips", body);
  for (const Clip& clip : clips) AddMesh(clip.name + "_lower", lowerClips, clip.buildLower)->SetActive(false);
}

void BuildLid(const Ref<SceneObject>& lid) {
  AddShellHalf(lid, /*baseY=*/.02f, lidHeight, -hingeZ);
  lid->Transform()->SetLocalPosition({0, bodyHeight, hingeZ});
  // The underside is visible once the lid is open.
  const auto addUnderside = [](MeshBuilder& builder, float y, Vector2 halfSize, const Brush& brush) {
    const auto corner = [&](float x, float z) { return Vector3(x * halfSize.x, y, z * halfSize.y - hingeZ); };
    builder.Quad(corner(1, -1), corner(1, 1), corner(-1, 1), corner(-1, -1), brush);
  };
  // Named "Shell" like the upper side, so that both get the same material.
  AddMesh("Shell", lid, [&](MeshBuilder& builder) { addUnderside(builder, .015f, {width / 2, depth / 2}, white); });
  AddMesh("Lining", lid, [&](MeshBuilder& builder) { addUnderside(builder, .01f, {width / 2 - .09f, depth / 2 - .09f}, dark); });
  AddMesh("Handle", lid, [](MeshBuilder& builder) {
    for (float x : {-.3f, .3f}) builder.Box({x, lidHeight, -hingeZ}, {.07f, .22f, .07f}, steel);
    builder.Box({0, lidHeight + .18f, -hingeZ}, {.67f, .07f, .09f}, steel);
  });
  const Ref<SceneObject> upperClips = SceneObject::Create("Clips", lid);
  for (const Clip& clip : clips) AddMesh(clip.name + "_upper", upperClips, clip.buildUpper)->SetActive(false);
}

void AddLamps(const Ref<SceneObject>& body, const Ref<SceneObject>& lid) {
  const struct {
    const char* name;
    float x;
  } lights[] = {{"Light1", -.4f}, {"Light2", 0}, {"Light3", .4f}};
  for (auto& [name, x] : lights)
    AddMesh(name, body, [x = x](MeshBuilder& builder) { builder.Box({x, .1f, front - .045f}, {.1f, .05f, .03f}, lamp); });
  AddMesh("Plate", lid, [](MeshBuilder& builder) { builder.Box({0, .06f, lidFront - .03f}, {.56f, .25f, .06f}, dark); });
  AddMesh("Logo", lid, [](MeshBuilder& builder) { builder.Box({0, .13f, lidFront - .07f}, {.22f, .11f, .03f}, white); });
  AddMesh("LogoLight", lid, [](MeshBuilder& builder) {
    for (float x : {-.2f, .2f}) builder.Box({x, .13f, lidFront - .07f}, {.05f, .11f, .03f}, lamp);
  });
}

const ResourceMaker caseStage("CaseAnimation/CaseAnimation", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CaseAnimation");
  const Ref<SceneObject> stage = root.get();
  const Ref<SceneObject> camera = AddStage(stage, {.isDark = true})->object;
  const Ref<SceneObject> body = SceneObject::Create("Case", stage);
  const Ref<SceneObject> lid = SceneObject::Create("Lid", body);
  const Ref<SceneObject> glow = SceneObject::Create("Glow", body);
  camera->Transform()->SetLocalPosition({0, 2.1f, -8});
  camera->Transform()->SetLocalEulerAngles({9, 0, 0});

  BuildBody(body);
  BuildLid(lid);
  AddLamps(body, lid);
  const Ref<Light> light = glow->Add<Light>();
  light->kind = Light::Kind::Lamp;
  light->range = 7;
  light->intensity = 0;  // CaseAnimation turns it up when the case opens
  glow->Transform()->SetLocalPosition({0, 1.1f, -.1f});
  AddShine(body, {0, bodyHeight, 0}, {width * 1.6f, 2.6f});
  AddParticles(stage, "Embers", {0, .7f, 0}, {.rate = 90, .duration = .5f});
  AddParticles(stage, "LevelUpEffects", {0, 0, 1}, {.rate = 40});
  // These particles drift up slowly, from the whole width of the case.
  ParticleSettings& idleParticles = AddParticles(stage, "IdleParticles", {0, .7f, 0}, {.rate = 14})->settings;
  idleParticles.volume = Vector3(.8f, .3f, 0);
  idleParticles.speed = {.2f, .7f};
  idleParticles.gravity = -.2f;
  idleParticles.life = {1.5f, 3};
  stage->Add<CaseAnimation>();
  return root;
});

// "caseBodyEpic", "caseLightsEpic", "caseLogoBonus": in the colour of the rarity, like the case's picture. Glowing logos are white.
const ResourceMaker materials("CaseMaterials/*", [](const std::string& path) {
  const bool isGlowingLogo = path.ends_with("Glow"), isLamp = path.find("caseLights") != path.npos;
  const Color color = isGlowingLogo ? colors::White : FindColor(CaseRarity(path)).value_or(colors::White);
  Owned<Material> material = Material::Create("Surface");
  material->SetColor("_Color", isLamp ? color.Lighter(.5f) : color);
  return material;
});

}  // namespace
}  // namespace content
