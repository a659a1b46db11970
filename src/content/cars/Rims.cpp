// Derives the look of rims from their names. Their shapes are in Wheels.cpp, their models in WheelModels.cpp.
#include "content/cars/Rims.h"
#include <map>
#include "content/PathParts.h"
#include "content/cars/Colors.h"
#include "content/cars/Wheels.h"
#include "core/TextHash.h"
#include "engine/core/Text.h"

namespace content {

// ---- metals

// Returns the colour of a rim whose name contains none of the words in MetalsOf. Rims that belong to a car, such as
// "rimCustomFORDescort", have a colour of their own.
static Color ColorWithoutMetal(const std::string& rim) {
  static constexpr std::pair<const char*, uint32_t> colorsOfCars[] = {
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
  for (const auto& [car, color] : colorsOfCars)
    if (HasWord(rim, car)) return Color::Hex(color);

  const Color silver = Color::Hex(0xAEB2B8);
  const bool belongsToCar = HasWord(rim, "Custom");  // the car's name may contain the word for a colour
  return belongsToCar ? silver : ColorNamed(rim).value_or(silver);
}

static RimMetal PolishedMetal(const std::string& word) {
  // "metal_Gold" is the gold of metallic paints, "Gold" the gold of plain paints; see Colors.cpp.
  return {.color = ColorNamed("metal_" + word).value(), .grain = {.4f, 1, .03f}};
}

static RimMetal GlossPaint(const std::string& word) { return {.color = ColorNamed(word).value(), .grain = {1, 0, .25f}}; }

static RimMetal MattePaint(const std::string& word) {
  const Color color = ColorNamed(word).value();
  const Color softBlack = Color::Hex(0x45474C);  // pure black would look like a hole
  const bool isBlack = color.g < .1f && color.r < .1f;
  return {.color = isBlack ? softBlack : color, .grain = {0, 0, .9f}};
}

RimMetals MetalsOf(const std::string& rim) {
  std::map<size_t, RimMetal> found;  // by the position of their words in the rim's name
  for (const char* word : {"Chrome", "Gold", "Brass"})
    if (HasWord(rim, word)) found[rim.find(word)] = PolishedMetal(word);
  const bool isMatte = HasWord(rim, "Matte");
  for (const char* word : {"Black", "White", "Pink", "Yellow", "Orange", "Red", "Blue", "Green", "Carbon"})
    if (HasWord(rim, word)) found[rim.find(word)] = isMatte ? MattePaint(word) : GlossPaint(word);

  if (found.empty()) {
    const RimMetal metal{ColorWithoutMetal(rim)};
    return {.spokes = metal, .edge = metal};
  }
  return {.spokes = found.begin()->second, .edge = found.rbegin()->second};
}

// ---- shape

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

std::vector<CarPiece> MakeNamedRim(const std::string& rim, const RimMetals& metals) {
  constexpr float colorfulEdge = .045f;  // relative to the tyre's diameter; wide enough to show the edge's colour
  const bool hasTwoColors = metals.edge.color != metals.spokes.color;
  return MakeRim(FamilyOf(rim), /*minEdge=*/hasTwoColors ? colorfulEdge : 0);
}

}  // namespace content
