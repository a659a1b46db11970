// The model of a case: a body and a lid in the colour of its rarity, with steel fittings, lamps, and the clips that hold the lid.
#include "content/stages/CaseModel.h"
#include "content/cars/ModelPieces.h"
#include "content/pictures/CaseRarity.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/core/Transform.h"
#include "engine/interface/Colors.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"

using namespace engine;

namespace content {
namespace {

// Measures in m: x to the right, y up, z to the back. Places on the body are measured from the middle of its underside, those on
// the lid from the middle of its hinge.
constexpr float width = caseWidth, depth = 1.1f, bodyHeight = caseBodyHeight, lidHeight = .36f, hingeZ = .5f;
constexpr float front = -depth / 2, lidFront = front - hingeZ;

// White parts get their colour from a material; see CaseMaterials at the end.
const Brush white{0xFFFFFF}, steel{0xC9D2DB}, dark{0x28313D}, lamp{0xFFFFFF, Surface::Glow};

// ---- parts

Ref<SceneObject> AddMesh(const std::string& name, const Ref<SceneObject>& parent, Owned<Mesh> mesh) {
  const Ref<SceneObject> object = SceneObject::Create(name, parent);
  object->Add<MeshRenderer>()->mesh = KeepMesh(object, std::move(mesh));
  return object;
}

void AddPart(const std::string& name, const Ref<SceneObject>& parent, const std::function<void(MeshBuilder&)>& build) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);  // an open lid is visible from below
  build(builder);
  AddMesh(name, parent, std::move(mesh));
}

// Adds the shell of the body or the lid with its ribs, and its steel corners. baseY, centerZ: place of the shell
void AddShell(const Ref<SceneObject>& parent, float baseY, float height, float centerZ) {
  AddPart("Shell", parent, [=](MeshBuilder& builder) {
    builder.Box({0, baseY, centerZ}, {width, height, depth}, white);
    for (float x = -.8f; x < .9f; x += .4f) builder.Box({x, baseY, centerZ}, {.14f, height + .02f, depth + .07f}, white);
  });
  AddPart("Corners", parent, [=](MeshBuilder& builder) {
    for (float x : {-1.f, 1.f})
      for (float z : {-1.f, 1.f})
        builder.Box({x * width / 2, baseY - .01f, centerZ + z * depth / 2}, {.12f, height + .04f, .12f}, steel);
  });
}

// ---- clips. Each function adds all clips of a kind: the lower halves to the body, and the upper halves to the lid.

// Returns a place on the front of the body. forward: m from there towards the viewer
Vector3 OnBody(float x, float belowRim, float forward) { return {x, bodyHeight - belowRim, front - forward}; }
Vector3 OnLid(float x, float y, float forward) { return {x, y, lidFront - forward}; }

void AddPlainClips(MeshBuilder& lower, MeshBuilder& upper) {
  for (float x : {-.62f, .62f}) {
    lower.Box(OnBody(x, .16f, .05f), {.2f, .18f, .06f}, steel);
    upper.Box(OnLid(x, .02f, .05f), {.16f, .08f, .05f}, steel);
  }
}

void AddWideClips(MeshBuilder& lower, MeshBuilder& upper) {
  for (float x : {-.62f, .62f}) {
    lower.Box(OnBody(x, .2f, .05f), {.36f, .2f, .07f}, steel);
    lower.Box(OnBody(x, .14f, .09f), {.22f, .05f, .03f}, dark);
    upper.Box(OnLid(x, .02f, .05f), {.36f, .12f, .06f}, steel);
  }
}

// Four bolts over a bar
void AddBolts(MeshBuilder& lower, MeshBuilder& upper) {
  lower.Box(OnBody(0, .3f, .05f), {1.7f, .06f, .06f}, dark);
  for (float x : {-.72f, -.3f, .3f, .72f}) {
    lower.Pipe(OnBody(x, .36f, .08f), OnBody(x, .03f, .08f), .06f, 10, steel, Ends::Closed);
    upper.Box(OnLid(x, .02f, .06f), {.17f, .1f, .1f}, steel);
  }
}

// One large buckle on the body, and two hooks on the lid
void AddBuckle(MeshBuilder& lower, MeshBuilder& upper) {
  lower.Box(OnBody(0, .3f, .06f), {.56f, .28f, .07f}, steel);
  lower.Box(OnBody(0, .24f, .1f), {.4f, .07f, .03f}, dark);
  for (float x : {-.8f, .8f}) upper.Box(OnLid(x, -.1f, .06f), {.14f, .34f, .08f}, steel);
}

// Adds the clips of all kinds, hidden. CaseNames.tsv names those of each case, which CaseAnimation shows.
void AddClips(const Ref<SceneObject>& body, const Ref<SceneObject>& lid) {
  const struct {
    std::string name;
    void (*add)(MeshBuilder& lower, MeshBuilder& upper);
  } kinds[] = {
      {"caseClips_common", &AddPlainClips},
      {"caseClips_uncommon", &AddWideClips},
      {"caseClips_mechanical", &AddBolts},
      {"caseClips_flipClip", &AddBuckle},
  };
  const Ref<SceneObject> lowerClips = SceneObject::Create("Clips", body), upperClips = SceneObject::Create("Clips", lid);
  for (const auto& kind : kinds) {
    Owned<Mesh> lowerMesh(new Mesh), upperMesh(new Mesh);
    MeshBuilder lower(*lowerMesh, MeshBuilder::Kind::Moving), upper(*upperMesh, MeshBuilder::Kind::Moving);
    kind.add(lower, upper);
    AddMesh(kind.name + "_lower", lowerClips, std::move(lowerMesh))->SetActive(false);
    AddMesh(kind.name + "_upper", upperClips, std::move(upperMesh))->SetActive(false);
  }
}

// ---- the body and the lid

void AddLamp(const Ref<SceneObject>& body, const char* name, float x) {
  AddPart(name, body, [=](MeshBuilder& builder) { builder.Box({x, .1f, front - .045f}, {.1f, .05f, .03f}, lamp); });
}

void BuildBody(const Ref<SceneObject>& body) {
  AddShell(body, /*baseY=*/0, bodyHeight, /*centerZ=*/0);
  AddPart("Inside", body, [](MeshBuilder& builder) { builder.Box({0, bodyHeight, 0}, {1.9f, .025f, .92f}, lamp); });
  AddPart("Rim", body, [](MeshBuilder& builder) {
    for (float side : {-1.f, 1.f}) {
      builder.Box({0, bodyHeight, side * (depth / 2 - .05f)}, {width - .04f, .07f, .07f}, steel);
      builder.Box({side * (width / 2 - .05f), bodyHeight, 0}, {.07f, .07f, depth - .04f}, steel);
    }
  });
  AddLamp(body, "Light1", -.4f);
  AddLamp(body, "Light2", 0);
  AddLamp(body, "Light3", .4f);
}

// Adds a face to the lid's underside, which is visible once the lid is open.
void AddUnderside(const Ref<SceneObject>& lid, const char* name, float y, Vector2 halfSize, const Brush& brush) {
  AddPart(name, lid, [&](MeshBuilder& builder) {
    const auto corner = [&](float x, float z) { return Vector3(x * halfSize.x, y, z * halfSize.y - hingeZ); };
    builder.Quad(corner(1, -1), corner(1, 1), corner(-1, 1), corner(-1, -1), brush);
  });
}

void BuildLid(const Ref<SceneObject>& lid) {
  lid->Transform()->SetLocalPosition({0, bodyHeight, hingeZ});
  AddShell(lid, /*baseY=*/.02f, lidHeight, -hingeZ);
  AddUnderside(lid, "Shell", .015f, {width / 2, depth / 2}, white);  // the name selects the upper side's material
  AddUnderside(lid, "Lining", .01f, {width / 2 - .09f, depth / 2 - .09f}, dark);
  AddPart("Handle", lid, [](MeshBuilder& builder) {
    for (float x : {-.3f, .3f}) builder.Box({x, lidHeight, -hingeZ}, {.07f, .22f, .07f}, steel);
    builder.Box({0, lidHeight + .18f, -hingeZ}, {.67f, .07f, .09f}, steel);
  });

  // A plate on the front, with the logo between two lamps
  AddPart("Plate", lid, [](MeshBuilder& builder) { builder.Box({0, .06f, lidFront - .03f}, {.56f, .25f, .06f}, dark); });
  AddPart("Logo", lid, [](MeshBuilder& builder) { builder.Box({0, .13f, lidFront - .07f}, {.22f, .11f, .03f}, white); });
  AddPart("LogoLight", lid, [](MeshBuilder& builder) {
    for (float x : {-.2f, .2f}) builder.Box({x, .13f, lidFront - .07f}, {.05f, .11f, .03f}, lamp);
  });
}

// The materials of a case's parts, such as "caseBodyEpic", "caseLightsEpic" and "caseLogoBonus". They have the colour of the
// rarity, as on the case's picture. Only glowing logos are white.
const ResourceMaker materials("CaseMaterials/*", [](const std::string& path) {
  const bool isGlowingLogo = path.ends_with("Glow"), isLamp = path.find("caseLights") != path.npos;
  const Color color = isGlowingLogo ? colors::White : FindColor(CaseRarity(path)).value_or(colors::White);
  Owned<Material> material = Material::Create("Surface");
  material->SetColor("_Color", isLamp ? color.Lighter(.5f) : color);
  return material;
});

}  // namespace

Ref<SceneObject> AddCase(Ref<SceneObject> parent) {
  const Ref<SceneObject> body = SceneObject::Create("Case", parent), lid = SceneObject::Create("Lid", body);
  BuildBody(body);
  BuildLid(lid);
  AddClips(body, lid);
  return body;
}

}  // namespace content
