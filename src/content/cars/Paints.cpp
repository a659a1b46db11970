// Materials of car paints, made from their names. CarMaterials.cpp makes all others.
#include "content/PathParts.h"
#include "content/cars/Colors.h"
#include "content/cars/DecalMapping.h"
#include "content/tracks/Dice.h"
#include "engine/render/Material.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"

using namespace engine;

namespace content {

// ---- materials. The names consist of words, such as "paint_metal_red"; HasWord finds any part of a name.

static bool IsMetallic(const std::string& name) { return HasWord(name, "_metal_"); }
static bool IsMatte(const std::string& name) {
  return HasWord(name, "_matte_") || HasWord(name, "_textured_") || HasWord(name, "camo");
}

// Returns the paint's second colour, which shows where the surface turns away.
static Color GlanceColor(const std::string& name, const PaintColors& colors) {
  if (IsMetallic(name)) return colors.base.Darker(.45f);
  return IsMatte(name) ? colors.base : colors.glance;
}

// Returns how soon the second colour shows when the surface turns away, which painters call the flop. Higher: sooner
static float Flop(const std::string& name) {
  if (HasWord(name, "_pearl_")) return 2;
  return IsMetallic(name) ? 1.2f : .5f;
}

static float Reflection(const std::string& name) {
  if (IsMatte(name)) return .1f;
  if (name.ends_with("_carbon")) return .4f;
  return name.ends_with("_chrome") ? 5 : 1;  // chrome mirrors more than paint can
}

static void SetPattern(Material& paint, const std::string& name) {
  const float size = HasWord(name, "carbon") ? .6f : 2.2f;  // m
  const float repetitions = DecalMapping::unit / size;
  paint.SetTexture("_MainTex", Resources::Load<Texture>("Vehicle/Paint/Textures/" + name));
  paint.SetVector("_MainTex_ST", {repetitions, repetitions, 0, 0});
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
  if (HasWord(name, "_pattern_")) SetPattern(*paint, name);
  return paint;
});

// ---- patterns, which are multiplied with the paint's colour. Each function returns the brightness of a pixel. x runs across the
// car, y along it.

// Returns a pixel of carbon fibre: threads that cross each other.
static uint8_t CarbonWeave(int x, int y) {
  constexpr int width = 8;  // width of a thread in pixels
  // The threads are shifted by half their width, so that the mipmaps are even; otherwise, waves are visible from afar.
  const int column = (x + width / 2) / width, row = (y + width / 2) / width;
  const int fibre = (x + y) % 4 * 5;  // fine diagonal lines within the threads
  return uint8_t(((column + row) % 2 ? 150 : 235) + fibre);
}

static uint8_t WoodGrain(int x, int y) { return uint8_t(170 + 80 * Noise(float(x) * .02f, float(y) * .25f, 3)); }

// Returns a pixel of spots in three shades. squareSize: size in pixels of the squares of which the spots consist
static uint8_t Camouflage(int x, int y, float squareSize) {
  const float left = std::floor(float(x) / squareSize) * squareSize, bottom = std::floor(float(y) / squareSize) * squareSize;
  const float spots = Noise(left * .03f, bottom * .03f, 7);
  if (spots > .25f) return 255;
  return spots > -.1f ? 180 : 105;
}
static uint8_t RoundCamouflage(int x, int y) { return Camouflage(x, y, 1); }
static uint8_t DigitalCamouflage(int x, int y) { return Camouflage(x, y, 8); }

// Returns a pixel of the paint of a wreck: clouds of soot, and scratches that run along the car.
static uint8_t BurntPaint(int x, int y) {
  const float clouds = Noise(float(x) * .022f, float(y) * .022f, 13), smallClouds = Noise(float(x) * .07f, float(y) * .07f, 14);
  const float soot = clouds + .5f * smallClouds;
  const bool isScratched = std::abs(Noise(float(x) * .16f, float(y) * .025f, 15)) < .035f;
  return uint8_t(isScratched ? 40 : 45 + 185 * glm::smoothstep(-.8f, .55f, soot));
}

// Returns a pixel of the soft lines across the ghost of a car. Unlike in the patterns, x runs along the car.
static uint8_t GhostLines(int x, int) { return uint8_t(255 * std::pow(.5f + .5f * std::cos(float(x) * Pi / 128), 4.f)); }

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
      constexpr int size = 256;
      Owned<Texture> texture = Texture::Create(size, size);
      const PatternFunction brightnessAt = PatternNamed(path);
      for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
          const uint32_t brightness = brightnessAt(x, y);
          texture->At(x, y) = 0xFF000000u | brightness << 16 | brightness << 8 | brightness;
        }
      return texture;
    },
    ResourceSource::OnAnyThread);

}  // namespace content
