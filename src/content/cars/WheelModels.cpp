// Models of rims, tyres and brakes.
#include <algorithm>
#include <map>
#include <string>
#include "content/PathParts.h"
#include "content/cars/CarMeshes.h"
#include "content/cars/Colors.h"
#include "content/cars/ModelPieces.h"
#include "content/cars/Rims.h"
#include "content/cars/Wheels.h"
#include "core/TextHash.h"
#include "engine/core/Text.h"
#include "engine/storage/ResourceMaker.h"

namespace content {

// Radius of most cars' wheels in m, which is also the height of the wheel's middle above the ground, for the shading near the
// ground.
static constexpr float wheelRadius = .34f;

// ---- rims by their names

static RimFamily FamilyOf(const std::string& rim) {
  if (HasWord(ToLower(rim), "tank")) return RimFamily::SteelDisc;
  static constexpr std::pair<const char*, RimFamily> families[] = {
      {"rimDefault", RimFamily::FiveSpokes},
      {"rimFireno", RimFamily::TenSpokes},
      {"rimHyper", RimFamily::ForkedFive},
      {"rimModern", RimFamily::Turbine},
      {"rimMuscle", RimFamily::DeepFive},
      {"rimRally", RimFamily::SixBlocks},
      {"rimSolid", RimFamily::Lattice},
      {"rimSpoke", RimFamily::ThreeForks},
  };
  for (const auto& [prefix, family] : families)
    if (rim.starts_with(prefix)) return family;
  return RimFamily(TextHash(rim) % uint32_t(RimFamily::Count));  // always the same family for the same name
}

// Returns the colour of a rim whose name contains no metal. Rims that belong to a car ("rimCustomFORDescort") have a colour of
// their own; others have it in their name.
static Color ColorWithoutMetal(const std::string& rim) {
  const Color silver = Color::Hex(0xAEB2B8);
  static constexpr std::pair<const char*, uint32_t> colors[] = {
      {"impreza22b", 0xC8983C},
      {"SUBARUwrx", 0xB88C40},
      {"firebird", 0xB89448},
      {"escort", 0xC0A058},
      {"challengersrt", 0x4C4E54},
      {"focus", 0x8C9098},
      {"skylineQd", 0x8A7A68},
      {"gt40", 0x8C7C5C},
      {"vexlander", 0x3E4046},
      {"nemesis", 0x3E4046},
      {"fenyr", 0x54585E},
  };
  for (const auto& [car, color] : colors)
    if (HasWord(rim, car)) return Color::Hex(color);
  if (HasWord(rim, "Custom")) return silver;  // a rim that belongs to a car without a colour above
  return ColorNamed(rim).value_or(silver);
}

// A word in a rim's name that stands for a metal or a paint.
struct MetalWord {
  const char* word;
  bool isBare;  // polished metal instead of paint
};

static RimMetal MetalNamed(const MetalWord& metal, bool isMatte) {
  constexpr Vector3 polished(.4f, 1, .03f), glossPaint(1, 0, .25f), mattePaint(0, 0, .9f);  // see RimMetal::grain
  const Color softBlack = Color::Hex(0x45474C);                                             // pure black would look like a hole
  RimMetal result;
  // "metal_Gold" is the gold of metallic paints, "Gold" that of plain ones; see Colors.cpp.
  result.color = ColorNamed((metal.isBare ? "metal_" : "") + std::string(metal.word)).value();
  const bool isBlack = result.color.g < .1f && result.color.r < .1f;
  if (isMatte && isBlack) result.color = softBlack;
  result.grain = isMatte ? mattePaint : glossPaint;
  if (metal.isBare) result.grain = polished;
  return result;
}

RimMetals MetalsOf(const std::string& rim) {
  static constexpr MetalWord words[] = {
      {"Chrome", true},
      {"Gold", true},
      {"Brass", true},
      {"Black", false},
      {"White", false},
      {"Pink", false},
      {"Yellow", false},
      {"Orange", false},
      {"Red", false},
      {"Blue", false},
      {"Green", false},
      {"Carbon", false},
  };
  const bool isMatte = HasWord(rim, "Matte");
  std::map<size_t, RimMetal> found;  // metals that the rim's name mentions, by their position in the name
  for (const MetalWord& word : words)
    if (const size_t position = rim.find(word.word); position != rim.npos) found[position] = MetalNamed(word, isMatte);
  if (found.empty()) return {{ColorWithoutMetal(rim)}, {ColorWithoutMetal(rim)}};
  const RimMetal &first = found.begin()->second, &last = found.rbegin()->second;
  return {.spokes = first, .edge = last};
}

std::vector<CarPiece> MakeNamedRim(const std::string& rim, const RimMetals& metals) {
  constexpr float colorfulEdge = .045f;  // width of the rim's edge relative to the wheel's size; wide enough to show its colour
  const bool hasTwoColors = metals.edge.color != metals.spokes.color;
  return MakeRim(FamilyOf(rim), hasTwoColors ? colorfulEdge : 0);
}

// ---- models

static bool IsOfBrake(const CarPiece& piece) { return piece.finish == Finish::Disc || piece.finish == Finish::Caliper; }

// Makes a model of a single mesh. path: of the model; objectName: of the object that draws the mesh
static Owned<SceneObject> ModelOf(const std::string& path, const char* objectName, Owned<Mesh> mesh) {
  Owned<SceneObject> model = SceneObject::CreateTemplate(BaseName(path));
  AddPiece(*model, objectName, std::move(mesh), MeshUse::Readable);
  return model;
}

// Makes the model of one part of a wheel. finishes: only pieces with these are added; empty: all except disc and caliper
static Owned<SceneObject> MakeWheelPart(const std::string& path, const char* objectName, const std::vector<CarPiece>& pieces,
    std::initializer_list<Finish> finishes = {}) {
  Owned<Mesh> mesh(new Mesh);
  for (const CarPiece& piece : pieces) {
    const bool isIncluded = finishes.size() ? std::ranges::find(finishes, piece.finish) != finishes.end() : !IsOfBrake(piece);
    if (isIncluded) AppendPiece(*mesh, piece, Matrix4(1), {.shadingHeight = wheelRadius});
  }
  return ModelOf(path, objectName, std::move(mesh));
}

// Makes the models of rims, such as "Vehicle/Model/Rims/model_rimHyperBlackPink".
static const ResourceMaker rims("Vehicle/Model/Rims/*", [](const std::string& path) {
  const std::string rim = WithoutPrefix(BaseName(path), modelPrefix);
  const RimMetals metals = MetalsOf(rim);
  Owned<Mesh> mesh(new Mesh);
  for (const CarPiece& piece : MakeNamedRim(rim, metals)) {
    if (IsOfBrake(piece)) continue;
    const size_t first = mesh->vertices.size();
    const RimMetal& metal = piece.finish == Finish::RimEdge ? metals.edge : metals.spokes;
    AppendPiece(*mesh, piece, Matrix4(1), {.tint = metal.color, .shadingHeight = wheelRadius});
    if (piece.IsOfRim())
      for (size_t i = first; i < mesh->vertices.size(); ++i) mesh->vertices[i].detail = Vector4(metal.grain, wheelRadius);
  }
  return ModelOf(path, "rim", std::move(mesh));
});

static const ResourceMaker tyres("Vehicle/Model/Tyres/*", [](const std::string& path) {
  const bool isOld = path.ends_with("tyre07");  // the tyre of classic cars in the sheet of tyres, which has white walls
  return MakeWheelPart(path, "[tyre]", MakeTyre(isOld ? Sidewall::White : Sidewall::Black));
});

// Makes a brake caliper: a box whose colour comes from its material. Its sides share no corners, since their normals differ.
static Owned<Mesh> MakeCaliper() {
  constexpr Vector3 halfSize(.028f, .035f, .075f);  // m
  Owned<Mesh> box(new Mesh);
  for (Vector3 normal : {-Vector3Right, Vector3Right, -Vector3Up, Vector3Up, -Vector3Forward, Vector3Forward}) {
    // upward direction on this side of the box; any direction at right angles to the normal will do
    const Vector3 up(normal.y, normal.z, normal.x);
    const Vector3 right = Cross(up, normal);
    const uint32_t first = uint32_t(box->vertices.size());
    for (Vector3 corner : {-up - right, up - right, up + right, -up + right})
      box->vertices.push_back({.position = (normal + corner) * halfSize,
          .normal = normal,
          .detail = {.6f, .2f, .4f, wheelRadius},  // see Surface::Car
          .surface = float(Surface::Car)});
    for (uint32_t corner : {0u, 2u, 1u, 0u, 3u, 2u}) box->triangles.push_back(first + corner);
  }
  return box;
}

// Makes the models of brakes, such as "Vehicle/Model/discBrake/model_discBrake" and "…/model_discBrake_caliper".
static const ResourceMaker brakes("Vehicle/Model/*Brake/*", [](const std::string& path) {
  const bool isCaliper = path.ends_with("_caliper");
  if (isCaliper) return ModelOf(path, "[caliper]", MakeCaliper());
  return MakeWheelPart(path, "disc", MakeRim(RimFamily::FiveSpokes), {Finish::Disc});
});

}  // namespace content
