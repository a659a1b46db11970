// The hall in which cases are opened, and the case: a shell in its rarity's colour with steel fittings, lamps, and a lid. Each kind
// of case has its own clips.
#include "content/pictures/Painted.h"
#include "content/screens/Stage.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/core/Static.h"
#include "engine/interface/Colours.h"
#include "engine/storage/Resources.h"
#include "ui/cases/CaseAnimation.h"

using namespace engine;

namespace content {
namespace {

constexpr float width = 2.1f, depth = 1.1f, bottom = .62f, top = .36f, hinge = .5f;  // m; the lid's own heights begin at the hinge
// The same front face in two systems of coordinates: z is -.55 in the body, but -1.05 in the lid,
// whose origin lies .5 behind the middle.
constexpr float front = -depth / 2, lidFront = front - hinge;
// White parts get their material's colour.
const Brush white{0xFFFFFF}, steel{0xC9D2DB}, dark{0x28313D}, lamp{0xFFFFFF, Surface::Glow};

// Makes a child of parent with a mesh that draw fills at once. The renderer gets only a pointer,
// so the meshes are kept in a static list, one for each type of F and thus for each lambda.
template <class F> Ref<SceneObject> Build(const char* name, const Ref<SceneObject>& parent, F draw) {
  static Static<std::vector<Owned<Mesh>>> built;
  // This reference holds only until the list grows, so draw must not call Build with the same F.
  Owned<Mesh>& mesh = built.emplace_back(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);  // an open lid is visible from below
  draw(builder);
  mesh->Changed();
  const Ref<SceneObject> object = SceneObject::Create(name, parent);
  object->Add<MeshRenderer>()->mesh = mesh.get();
  return object;
}

// One half of the shell with its ribs, and its steel corners.
void Half(const Ref<SceneObject>& parent, float foot, float height, float middle) {
  Build("Shell", parent, [=](MeshBuilder& to) {
    to.Box({0, foot, middle}, {width, height, depth}, white);
    // Ribs at -.8, -.4, 0, .4 and .8. The bound is .9 because the added floats may end slightly
    // beside .8. Each rib is .07 deeper than the shell and stands out by .035 in front and behind.
    for (float x = -.8f; x < .9f; x += .4f) to.Box({x, foot, middle}, {.14f, height + .02f, depth + .07f}, white);
  });
  Build("Corners", parent, [=](MeshBuilder& to) {
    for (float x : {-1.f, 1.f})
      for (float z : {-1.f, 1.f}) to.Box({x * width / 2, foot - .01f, middle + z * depth / 2}, {.12f, height + .04f, .12f}, steel);
  });
}

// ---- the clips: one part on the body, and one on the lid

struct Clip {
  // AddClips appends the half to it, which gives "caseClips_common_lower", for instance.
  const char* name;
  // lower draws in the body's coordinates, from bottom and front; upper draws in the lid's, from
  // lidFront. Being plain function pointers, they take only lambdas without captures.
  void (*lower)(MeshBuilder& to);
  void (*upper)(MeshBuilder& to);
};
const Clip clips[] = {{"caseClips_common",
                          [](MeshBuilder& to) {
                            for (float x : {-.62f, .62f}) to.Box({x, bottom - .16f, front - .05f}, {.2f, .18f, .06f}, steel);
                          },
                          [](MeshBuilder& to) {
                            for (float x : {-.62f, .62f}) to.Box({x, .02f, lidFront - .05f}, {.16f, .08f, .05f}, steel);
                          }},
    {"caseClips_uncommon",
        [](MeshBuilder& to) {
          for (float x : {-.62f, .62f}) {
            to.Box({x, bottom - .2f, front - .05f}, {.36f, .2f, .07f}, steel);
            to.Box({x, bottom - .14f, front - .09f}, {.22f, .05f, .03f}, dark);
          }
        },
        [](MeshBuilder& to) {
          for (float x : {-.62f, .62f}) to.Box({x, .02f, lidFront - .05f}, {.36f, .12f, .06f}, steel);
        }},
    {"caseClips_mechanical",
        [](MeshBuilder& to) {
          to.Box({0, bottom - .3f, front - .05f}, {1.7f, .06f, .06f}, dark);
          for (float x : {-.72f, -.3f, .3f, .72f})
            to.Pipe({x, bottom - .36f, front - .08f}, {x, bottom - .03f, front - .08f}, .06f, 10, steel, true);
        },
        [](MeshBuilder& to) {
          for (float x : {-.72f, -.3f, .3f, .72f}) to.Box({x, .02f, lidFront - .06f}, {.17f, .1f, .1f}, steel);
        }},
    {"caseClips_flipClip",
        [](MeshBuilder& to) {
          to.Box({0, bottom - .3f, front - .06f}, {.56f, .28f, .07f}, steel);
          to.Box({0, bottom - .24f, front - .1f}, {.4f, .07f, .03f}, dark);
        },
        [](MeshBuilder& to) {
          // These reach below the lid's origin, and so down over the edge of the body.
          for (float x : {-.8f, .8f}) to.Box({x, -.1f, lidFront - .06f}, {.14f, .34f, .08f}, steel);
        }}};

// draw points to a member of Clip and so picks the lower or the upper function from each row. All
// kinds are made and switched off, so no clips are seen until the wanted pair is switched on.
void AddClips(const Ref<SceneObject>& parent, const char* half, void (*Clip::*draw)(MeshBuilder&)) {
  const Ref<SceneObject> all = SceneObject::Create("Clips", parent);
  for (const Clip& clip : clips) Build((std::string(clip.name) + half).c_str(), all, clip.*draw)->SetActive(false);
}

// ---- the stage

Ref<ParticleSystem> Sparks(const Ref<SceneObject>& root, const char* name, Vector3 place, float rate, float seconds) {
  const Ref<ParticleSystem> system = SceneObject::Create(name, root)->Add<ParticleSystem>();
  system->object->Transform()->SetLocalPosition(place);
  // Turns the forward axis straight up.
  system->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
  ParticleSettings& s = system->settings;
  s.rate = rate;
  s.loops = seconds <= 0;
  s.life = {.7f, 1.5f};
  s.size = {.02f, .07f};
  s.speed = {1.5f, 4};
  s.spread = 40;
  s.gravity = 2.5f;
  return system;
}

void AddLamps(const Ref<SceneObject>& body, const Ref<SceneObject>& lid) {
  const struct {
    const char* name;
    float x;
  } lights[] = {{"Light1", -.4f}, {"Light2", 0}, {"Light3", .4f}};
  for (auto& [name, x] : lights)
    Build(name, body, [x = x](MeshBuilder& to) { to.Box({x, .1f, front - .045f}, {.1f, .05f, .03f}, lamp); });
  Build("Plate", lid, [](MeshBuilder& to) { to.Box({0, .06f, lidFront - .03f}, {.56f, .25f, .06f}, dark); });
  // The plate reaches from -1.05 to -1.11 in z and the logo from -1.105 to -1.135, so the logo
  // stands out without a gap behind it.
  Build("Logo", lid, [](MeshBuilder& to) { to.Box({0, .13f, lidFront - .07f}, {.22f, .11f, .03f}, white); });
  Build("LogoLight", lid, [](MeshBuilder& to) {
    for (float x : {-.2f, .2f}) to.Box({x, .13f, lidFront - .07f}, {.05f, .11f, .03f}, lamp);
  });
}

const ResourceMaker caseStage("CaseAnimation/CaseAnimation", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CaseAnimation");
  const Ref<SceneObject> all = root.get();
  const Ref<SceneObject> eye = AddStage(all, true)->object;
  const Ref<SceneObject> body = SceneObject::Create("Case", all);
  const Ref<SceneObject> lid = SceneObject::Create("Lid", body);
  const Ref<SceneObject> glow = SceneObject::Create("Glow", body);
  eye->Transform()->SetLocalPosition({0, 2.1f, -8});
  eye->Transform()->SetLocalEulerAngles({9, 0, 0});

  Half(body, 0, bottom, 0);
  // The shift by -hinge cancels the lid's own position: .5 - .5 = 0, right over the body.
  Half(lid, .02f, top, -hinge);
  // The origin is near the back edge, at the height of the body's top, so turning the lid about
  // its x axis opens it there.
  lid->Transform()->SetLocalPosition({0, bottom, hinge});
  // The body is a closed box without a hollow. This glowing slab on top passes for its inside once
  // the lid is up.
  Build("Inside", body, [](MeshBuilder& to) { to.Box({0, bottom, 0}, {1.9f, .025f, .92f}, lamp); });
  Build("Rim", body, [](MeshBuilder& to) {
    for (float side : {-1.f, 1.f}) {
      to.Box({0, bottom, side * (depth / 2 - .05f)}, {width - .04f, .07f, .07f}, steel);
      to.Box({side * (width / 2 - .05f), bottom, 0}, {.07f, .07f, depth - .04f}, steel);
    }
  });
  // The underside of the lid is visible once the lid is open.
  const auto under = [](MeshBuilder& to, float y, Vector2 half, const Brush& brush) {
    // Takes corners as -1 or 1, scales them by half the size and moves them to the lid's middle.
    const auto at = [&](float x, float z) { return Vector3(x * half.x, y, z * half.y - hinge); };
    // The order of the corners decides which side the quad faces, so it must stay the same.
    to.Quad(at(1, -1), at(1, 1), at(-1, 1), at(-1, -1), brush);
  };
  // A second "Shell" under the lid, beside that of Half: a search by this name has two to find.
  Build("Shell", lid, [&](MeshBuilder& to) { under(to, .015f, {width / 2, depth / 2}, white); });
  // Lies .005 below the white quad, so it is in front when seen from below, and is .09 smaller on
  // each side, which leaves a white border.
  Build("Lining", lid, [&](MeshBuilder& to) { under(to, .01f, {width / 2 - .09f, depth / 2 - .09f}, dark); });
  Build("Handle", lid, [](MeshBuilder& to) {
    for (float x : {-.3f, .3f}) to.Box({x, top, -hinge}, {.07f, .22f, .07f}, steel);
    to.Box({0, top + .18f, -hinge}, {.67f, .07f, .09f}, steel);
  });
  AddClips(body, "_lower", &Clip::lower);
  AddClips(lid, "_upper", &Clip::upper);
  AddLamps(body, lid);
  const Ref<Light> light = glow->Add<Light>();
  light->kind = Light::Kind::Lamp;
  light->range = 7;
  // Gives no light until something raises this.
  light->intensity = 0;
  glow->Transform()->SetLocalPosition({0, 1.1f, -.1f});
  AddShine(body, {0, bottom, 0}, {width * 1.6f, 2.6f});
  Sparks(all, "Embers", {0, .7f, 0}, 90, .5f);
  Sparks(all, "LevelUpEffects", {0, 0, 1}, 40, 0);
  // Changes what Sparks has set: these are slower, live longer and have the opposite gravity, so
  // they drift upwards. The settings belong to the component, so the reference outlives the
  // returned Ref.
  ParticleSettings& idle = Sparks(all, "IdleParticles", {0, .7f, 0}, 14, 0)->settings;
  idle.volume = Vector3(.8f, .3f, 0);
  idle.speed = {.2f, .7f};
  idle.gravity = -.2f;
  idle.life = {1.5f, 3};
  all->Add<CaseAnimation>();
  return root;
});

// "caseBodyEpic", "caseLightsEpic", "caseLogoBonus": in the colour of the rarity, like the case's picture. Glowing logos are white.
const ResourceMaker colours("CaseMaterials/*", [](const std::string& path) {
  Owned<Material> material = Material::Create("Surface");
  // "Glow" at the end goes before any rarity; a name without a known rarity becomes white, too.
  const Colour colour = path.ends_with("Glow") ? Colour{1, 1, 1, 1} : FindColour(CaseRarity(path)).value_or(Colour{1, 1, 1, 1});
  material->SetColour("_Color", path.find("caseLights") != path.npos ? colour.Lighter(.5f) : colour);
  return material;
});

}  // namespace
}  // namespace content
