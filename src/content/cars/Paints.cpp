// Materials for paints and other surfaces of cars, made from their names.
#include "content/PathParts.h"
#include "content/cars/Colors.h"
#include "content/cars/DecalMapping.h"
#include "content/tracks/Dice.h"
#include "engine/render/Material.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"

using namespace engine;

namespace content {

// ---- paints. Their names consist of words, such as "paint_metal_red"; HasWord finds any part of a name.

static bool IsMetallic(const std::string& name) { return HasWord(name, "_metal_"); }
static bool IsMatte(const std::string& name) {
  return HasWord(name, "_matte_") || HasWord(name, "_textured_") || HasWord(name, "camo");
}

static Color GlanceColor(const std::string& name, const PaintColors& colors) {
  if (IsMetallic(name)) return colors.base.Darker(.45f);  // metallic paint darkens where the surface turns away
  return IsMatte(name) ? colors.base : colors.glance;
}

// Returns how soon a paint shows its second colour when it is seen at an angle, which painters call the flop. Higher: sooner
static float Flop(const std::string& name) {
  if (HasWord(name, "_pearl_")) return 2;
  return IsMetallic(name) ? 1.2f : .5f;
}

static float Reflection(const std::string& name) {
  if (IsMatte(name)) return .1f;
  if (name.ends_with("_carbon")) return .4f;
  return name.ends_with("_chrome") ? 5 : 1;  // chrome mirrors more than paint can
}

// paint.frag explains the names of the material's values.
static const ResourceMaker paintMaterials("Vehicle/Paint/*", [](const std::string& path) {
  const std::string name = BaseName(path);
  const PaintColors colors = PaintColorsNamed(name);
  Owned<Material> paint = Material::Create("Kovra/VF_Shadows_CarPaint");
  paint->name = name;
  paint->SetColor("_MainColor", colors.base);
  paint->SetColor("_SpecColor", GlanceColor(name, colors));
  paint->SetFloat("_Flop", Flop(name));
  paint->SetFloat("_Reflection", Reflection(name));
  if (HasWord(name, "_pattern_")) {
    const float size = HasWord(name, "carbon") ? .6f : 2.2f;  // m
    paint->SetTexture("_MainTex", Resources::Load<Texture>("Vehicle/Paint/Textures/" + name));
    paint->SetVector("_MainTex_ST", {DecalMapping::unit / size, DecalMapping::unit / size, 0, 0});
  }
  return paint;
});

// ---- patterns that are multiplied with the paint's colour. Each function returns the brightness of a pixel.

// Carbon fibre: threads that cross each other.
static uint8_t CarbonWeave(int x, int y) {
  constexpr int width = 8;  // width of a thread in pixels
  // The threads are shifted by half their width, so that the mipmaps are even; otherwise, waves are visible from afar.
  const int column = (x + width / 2) / width, row = (y + width / 2) / width;
  const int fibre = (x + y) % 4 * 5;  // fine diagonal lines within the threads
  return uint8_t(((column + row) % 2 ? 150 : 235) + fibre);
}

static uint8_t WoodGrain(int x, int y) { return uint8_t(170 + 80 * Noise(float(x) * .02f, float(y) * .25f, 3)); }

// Camouflage: spots in three shades, which consist of squares. grain: size of a square in pixels
static uint8_t Camouflage(int x, int y, float grain) {
  const float spots = Noise(std::floor(float(x) / grain) * grain * .03f, std::floor(float(y) / grain) * grain * .03f, 7);
  if (spots > .25f) return 255;
  return spots > -.1f ? 180 : 105;
}
static uint8_t RoundCamouflage(int x, int y) { return Camouflage(x, y, 1); }
static uint8_t DigitalCamouflage(int x, int y) { return Camouflage(x, y, 8); }

// Returns a pixel of burnt paint: clouds of soot, and scratches that run along the car.
static uint8_t BurntPaint(int x, int y) {
  const float clouds = Noise(float(x) * .022f, float(y) * .022f, 13), smallClouds = Noise(float(x) * .07f, float(y) * .07f, 14);
  const float soot = clouds + .5f * smallClouds;
  const bool isScratched = std::abs(Noise(float(x) * .16f, float(y) * .025f, 15)) < .035f;
  return uint8_t(isScratched ? 40 : 45 + 185 * glm::smoothstep(-.8f, .55f, soot));
}

// Returns a pixel of soft lines across the car; a grid would look like a wireframe.
static uint8_t GhostLines(int x, int) { return uint8_t(255 * std::pow(.5f + .5f * std::cos(float(x) * Pi / 128), 4.f)); }

static uint32_t Grey(uint32_t value) { return value | value << 8 | value << 16 | 0xFF000000u; }

using PatternFunction = uint8_t (*)(int x, int y);
static PatternFunction PatternNamed(const std::string& name) {
  if (HasWord(name, "GhostGrid")) return GhostLines;
  if (HasWord(name, "Burnt")) return BurntPaint;
  if (HasWord(name, "carbon")) return CarbonWeave;
  if (HasWord(name, "wood")) return WoodGrain;
  return HasWord(name, "digital") ? DigitalCamouflage : RoundCamouflage;
}

static const ResourceMaker patterns(
    "Vehicle/Paint/Textures/*",
    [](const std::string& path) {
      Owned<Texture> texture = Texture::Create(256, 256);
      const PatternFunction pattern = PatternNamed(path);
      for (int y = 0; y < 256; ++y)
        for (int x = 0; x < 256; ++x) texture->At(x, y) = Grey(pattern(x, y));
      return texture;
    },
    ResourceSource::OnAnyThread);

// ---- other materials: their colours are in the vertices

static const ResourceMaker materials("Vehicle/Material/*", [](const std::string& path) -> Owned<Material> {
  Owned<Material> material = Material::Create("Surface");
  material->name = BaseName(path);
  if (material->name == "material_locked") material->SetColor("_Color", Color::Hex(0x14161A));
  if (material->name == "material_track")
    material->SetTexture("_MainTex", Resources::Load<Texture>("Vehicle/Material/Textures/Track"));
  return material;
});

// Four links of a tank's track: plates with a ridge each, and gaps between them. The right part shows the links' ends from the
// side.
static const ResourceMaker links(
    "Vehicle/Material/Textures/Track",
    [](const std::string&) {
      Owned<Texture> texture = Texture::Create(64, 64);
      for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x) {
          const int along = y % 16;
          const bool isEnd = x >= 48;
          const bool isGap = along < 3;
          const bool isRidge = !isEnd && along >= 8 && along < 12;
          const bool isPin = isEnd && along >= 7 && along < 12 && x >= 53 && x < 60;
          const bool isEdge = x % 24 < 2;
          uint32_t value = isEdge ? 60 : 120;
          if (isGap) value = 20;
          else if (isRidge || isPin) value = 235;
          texture->At(x, y) = Grey(value);
        }
      return texture;
    },
    ResourceSource::OnAnyThread);

// The texture of broken windows, which VehicleMaterials adds to their material. Its path looks like that of a material, but an
// exact path takes precedence over "Vehicle/Material/*".
static const ResourceMaker cracks(
    "Vehicle/Material/material_windowCracked",
    [](const std::string&) {
      constexpr int size = 256;
      constexpr float middle = size / 2;
      Owned<Texture> texture = Texture::Create(size, size);
      for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
          const float right = float(x) - middle, up = float(y) - middle;
          const float angle = std::atan2(up, right), distance = std::hypot(right, up);
          const bool isRay = std::abs(Noise(angle * 6, distance * .01f, 5)) < .05f;
          const bool isRing = std::abs(Noise(angle * 2, distance * .06f, 9)) < .03f;
          texture->At(x, y) = isRay || isRing ? 0xFFFFFFFFu : 0xFF606468u;
        }
      return texture;
    },
    ResourceSource::OnAnyThread);

}  // namespace content
