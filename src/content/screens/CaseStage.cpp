// The hall in which cases are opened, and the case: a shell in its rarity's colour with steel fittings, and a lid.
#include "content/screens/Stage.h"
#include "engine/core/Register.h"
#include "engine/render/Shapes.h"
#include "engine/storage/Resources.h"
#include "ui/cases/CaseAnimation.h"

using namespace engine;

namespace content {
namespace {

// Paints an open case black inside.
class CaseInside : public Component {
 public:
  void AtCreation() override {
    paint = Material::Create("Surface"), paint->SetColour("_Color", Colour::Hex(0x07090C));
    object->Get<MeshRenderer>()->SetSharedMaterial(paint.get());
  }
 private:
  Owned<Material> paint;
};
REGISTER(CaseInside);

static Ref<SceneObject> Box(const Ref<SceneObject>& parent, const char* name, Vector3 middle, Vector3 size) {
  const Ref<MeshRenderer> box = SceneObject::Create(name, parent)->Add<MeshRenderer>();
  box->mesh = CubeMesh();
  box->object->Transform()->SetLocalPosition(middle), box->object->Transform()->SetLocalScale(size);
  return box->object;
}

// One half of the shell, with ribs and steel corners. up: 1, or -1 for what hangs below the hinge's height
static void Half(const Ref<SceneObject>& parent, float height, float up, Vector3 from) {
  constexpr float wide = 2.1f, deep = 1.1f;
  const Vector3 middle = from + Vector3(0, up * height / 2, 0);
  Box(parent, "Shell", middle, {wide, height, deep});
  for (float x = -.8f; x < .9f; x += .4f) Box(parent, "ShellRib", middle + Vector3(x, up * .02f, 0), {.14f, height + .04f, deep + .07f});
  for (float x : {-1.f, 1.f})
    for (float z : {-1.f, 1.f}) Box(parent, "Corner", middle + Vector3(x * wide / 2, up * .03f, z * deep / 2), {.12f, height + .08f, .12f});
}

static Ref<ParticleSystem> Sparks(const Ref<SceneObject>& root, const char* name, Vector3 place, float rate, float seconds) {
  const Ref<ParticleSystem> system = SceneObject::Create(name, root)->Add<ParticleSystem>();
  system->object->Transform()->SetLocalPosition(place), system->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
  ParticleSettings& s = system->settings;
  s.rate = rate, s.loops = seconds <= 0, s.life = {.7f, 1.5f}, s.size = {.02f, .07f}, s.speed = {1.5f, 4}, s.spread = 40, s.gravity = 2.5f;
  return system;
}

const ResourceMaker stage("CaseAnimation/CaseAnimation", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CaseAnimation");
  const Ref<SceneObject> all = root.get();
  const Ref<SceneObject> eye = AddStage(all, true)->object, body = SceneObject::Create("Case", all), lid = SceneObject::Create("Lid", body),
                         glow = SceneObject::Create("Glow", body);
  eye->Transform()->SetLocalPosition({0, 2.1f, -8});
  eye->Transform()->SetLocalEulerAngles({9, 0, 0});

  constexpr float bottom = .62f, top = .36f, hinge = .5f;
  Half(body, bottom, 1, {0, 0, 0});
  lid->Transform()->SetLocalPosition({0, bottom, hinge});
  Half(lid, top, 1, {0, .02f, -hinge});
  for (float x : {-.62f, .62f}) Box(body, "Latch", {x, bottom - .04f, -.6f}, {.2f, .2f, .06f});
  Box(lid, "Plate", {0, top / 2, -hinge - .58f}, {.5f, .26f, .05f});
  for (float x : {-.3f, .3f}) Box(lid, "Handle", {x, top + .12f, -hinge}, {.07f, .2f, .07f});
  Box(lid, "Handle", {0, top + .22f, -hinge}, {.67f, .07f, .09f});
  Box(body, "Inside", {0, bottom + .016f, 0}, {1.9f, .02f, .92f})->Add<CaseInside>();
  const Ref<Light> light = glow->Add<Light>();
  light->kind = Light::Kind::Lamp, light->range = 7, light->intensity = 0;
  glow->Transform()->SetLocalPosition({0, 1.1f, -.1f});
  Sparks(all, "Embers", {0, .7f, 0}, 90, .5f), Sparks(all, "LevelUpEffects", {0, 0, 1}, 40, 0);
  all->Add<CaseAnimation>();
  return root;
});

// The colours of cases by the name of their kind; their fittings are steel.
const ResourceMaker colours("CaseMaterials/*", [](const std::string& path) -> Owned<Material> {
  static constexpr std::pair<std::string_view, uint32_t> kinds[] = {{"Uncommon", 0x46A3F4}, {"Rare", 0xFB6E07}, {"Epic", 0xB950FF}, {"Legendary", 0xE8B52E},
                                                                    {"Bonus", 0xD8262C}, {"Common", 0x97A3AC}};
  Owned<Material> material = Material::Create("Surface");
  Colour colour = Colour::Hex(path.find("caseLogo") != path.npos ? 0xC9D2DB : 0x97A3AC);
  if (path.find("caseLogo") == path.npos) for (auto& [kind, paint] : kinds) if (path.ends_with(kind)) { colour = Colour::Hex(paint); break; }
  material->SetColour("_Color", colour);
  return material;
});

}  // namespace
}  // namespace content
