// Models of rims, tyres and brakes.
#include <algorithm>
#include <map>
#include <string>
#include "content/PathParts.h"
#include "content/cars/CarMaker.h"
#include "content/cars/Colors.h"
#include "content/cars/Models.h"
#include "content/cars/Rims.h"
#include "core/TextHash.h"
#include "engine/core/Text.h"
#include "engine/storage/Resources.h"

namespace content {

static constexpr float wheelRadius = .34f;  // m, of most cars

// ---- rims by their names

static RimFamily FamilyOf(const std::string& rim) {
  if (ToLower(rim).find("tank") != rim.npos) return RimFamily::SteelDisc;
  static constexpr std::pair<const char*, RimFamily> families[] = {{"rimDefault", RimFamily::FiveSpokes},
      {"rimFireno", RimFamily::TenSpokes}, {"rimHyper", RimFamily::ForkedFive}, {"rimModern", RimFamily::Turbine},
      {"rimMuscle", RimFamily::DeepFive}, {"rimRally", RimFamily::SixBlocks}, {"rimSolid", RimFamily::Lattice},
      {"rimSpoke", RimFamily::ThreeForks}};
  for (const auto& [prefix, family] : families)
    if (rim.starts_with(prefix)) return family;
  return RimFamily(TextHash(rim) % uint32_t(RimFamily::Count));
}

// Rims that belong to a car are named after it, but have a colour of their own.
static Color ColorOfCarRim(const std::string& rim) {
  constexpr uint32_t silver = 0xAEB2B8;
  static constexpr std::pair<const char*, uint32_t> ofCars[] = {{"impreza22b", 0xC8983C}, {"SUBARUwrx", 0xB88C40},
      {"firebird", 0xB89448}, {"escort", 0xC0A058}, {"challengersrt", 0x4C4E54}, {"focus", 0x8C9098}, {"skylineQd", 0x8A7A68},
      {"gt40", 0x8C7C5C}, {"vexlander", 0x3E4046}, {"nemesis", 0x3E4046}, {"fenyr", 0x54585E}, {"Custom", silver}};
  for (const auto& [car, color] : ofCars)
    if (rim.find(car) != rim.npos) return Color::Hex(color);
  const Color color = ColorNamed(rim);
  return color.a == 0 ? Color::Hex(silver) : color;
}

RimMetals MetalsOf(const std::string& rim) {
  const bool isMatte = rim.find("Matte") != rim.npos;
  const Vector3 mirror(.4f, 1, .03f), paint = isMatte ? Vector3(0, 0, .9f) : Vector3(1, 0, .25f);
  // Finishes that occur in the names of rims; true: bare metal, false: paint.
  static constexpr std::pair<const char*, bool> words[] = {{"Chrome", true}, {"Gold", true}, {"Brass", true}, {"Black", false},
      {"White", false}, {"Pink", false}, {"Yellow", false}, {"Orange", false}, {"Red", false}, {"Blue", false}, {"Green", false},
      {"Carbon", false}};
  std::map<size_t, RimMetal> found;  // by their positions in the name
  for (const auto& [word, isBare] : words)
    if (const size_t position = rim.find(word); position != rim.npos)
      found[position] = {ColorNamed((isBare ? "metal_" : "") + std::string(word)), isBare ? mirror : paint};
  for (auto& [position, metal] : found)
    // Pure matte black would look like a hole.
    if (isMatte && metal.color.g < .1f && metal.color.r < .1f) metal.color = Color::Hex(0x45474C);
  if (found.empty()) return {{ColorOfCarRim(rim)}, {ColorOfCarRim(rim)}};
  // The first metal in the name is that of the spokes, the last one that of the edge.
  return {found.begin()->second, found.rbegin()->second};
}

std::vector<CarPiece> MakeRim(const std::string& rim, const RimMetals& metals) {
  constexpr float colorfulEdge = .045f;  // relative to the wheel's size; wide enough to show its colour
  const bool hasTwo = metals.edge.color != metals.spokes.color;
  return MakeRim(FamilyOf(rim), hasTwo ? colorfulEdge : 0);
}

// ---- models

static bool IsOfBrake(const CarPiece& piece) { return piece.finish == Finish::Disc || piece.finish == Finish::Caliper; }

// finishes: those of the pieces that the part consists of; empty: all but the brake's
static Owned<SceneObject> MakeWheelPart(const std::string& name, const char* piece, const std::vector<CarPiece>& pieces, Color tint,
    std::initializer_list<Finish> finishes = {}) {
  Owned<Mesh> mesh(new Mesh);
  for (const CarPiece& part : pieces) {
    const bool isIncluded = finishes.size() ? std::ranges::find(finishes, part.finish) != finishes.end() : !IsOfBrake(part);
    if (isIncluded) AppendPiece(*mesh, part, Matrix4(1), tint, Lamps::Off, wheelRadius);
  }
  Owned<SceneObject> model = SceneObject::CreateTemplate(name);
  AddCarPiece(*model, piece, std::move(mesh));
  return model;
}

static const ResourceMaker rims("Vehicle/Model/Rims/*", [](const std::string& path) {
  const std::string rim = WithoutPrefix(BaseName(path), modelPrefix);
  const RimMetals metals = MetalsOf(rim);
  Owned<Mesh> mesh(new Mesh);
  for (const CarPiece& piece : MakeRim(rim, metals)) {
    if (IsOfBrake(piece)) continue;
    const size_t first = mesh->vertices.size();
    const RimMetal& metal = piece.finish == Finish::RimEdge ? metals.edge : metals.spokes;
    AppendPiece(*mesh, piece, Matrix4(1), metal.color, Lamps::Off, wheelRadius);
    if (piece.IsOfRim())
      for (size_t i = first; i < mesh->vertices.size(); ++i) mesh->vertices[i].detail = Vector4(metal.grain, wheelRadius);
  }
  Owned<SceneObject> model = SceneObject::CreateTemplate(BaseName(path));
  AddCarPiece(*model, "rim", std::move(mesh));
  return model;
});

static const ResourceMaker tyres("Vehicle/Model/Tyres/*", [](const std::string& path) {
  const bool isOld = path.ends_with("tyre07");  // old tyres have white walls
  return MakeWheelPart(BaseName(path), "[tyre]", MakeTyre(isOld), Color());
});

// A box, which materials tint.
static Owned<Mesh> MakeCaliper() {
  constexpr Vector3 halfSize(.028f, .035f, .075f);  // m
  Owned<Mesh> box(new Mesh);
  for (int side = 0; side < 6; ++side) {
    const Vector3 normal = Vector3(side / 2 == 0, side / 2 == 1, side / 2 == 2) * (side % 2 ? 1.f : -1.f);
    const Vector3 vertical = Vector3(normal.y, normal.z, normal.x);
    const Vector3 right = Cross(vertical, normal);
    const uint32_t first = uint32_t(box->vertices.size());
    for (auto [u, r] : {std::pair(-1.f, -1.f), {1.f, -1.f}, {1.f, 1.f}, {-1.f, 1.f}})
      box->vertices.push_back({.position = (normal + vertical * u + right * r) * halfSize,
          .normal = normal,
          .detail = {.6f, .2f, .4f, wheelRadius},
          .surface = float(Surface::Car)});
    for (uint32_t corner : {0u, 2u, 1u, 0u, 3u, 2u}) box->triangles.push_back(first + corner);
  }
  return box;
}

static const ResourceMaker brakes("Vehicle/Model/*Brake/*", [](const std::string& path) {
  const bool isCaliper = path.ends_with("_caliper");
  if (!isCaliper) return MakeWheelPart(BaseName(path), "disc", MakeRim(RimFamily::FiveSpokes), Color(), {Finish::Disc});
  Owned<SceneObject> model = SceneObject::CreateTemplate(BaseName(path));
  AddCarPiece(*model, "[caliper]", MakeCaliper());
  return model;
});

}  // namespace content
