// Materials of everything on a car that isn't painted, and their textures.
#include "content/PathParts.h"
#include "content/tracks/Dice.h"
#include "engine/core/Text.h"
#include "engine/render/Material.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"

using namespace engine;

namespace content {

// Makes a material whose colours are in the vertices.
static const ResourceMaker materials("Vehicle/Material/*", [](const std::string& path) -> Owned<Material> {
  Owned<Material> material = Material::Create("Surface");
  material->name = BaseName(path);
  if (material->name == "material_locked") material->SetColor("_Color", Color::Hex(0x14161A));
  if (material->name == "material_track")
    material->SetTexture("_MainTex", Resources::Load<Texture>("Vehicle/Material/Textures/Track"));
  return material;
});

// ---- textures

using PixelFunction = uint32_t (*)(int x, int y);  // returns a colour; red in the lowest byte

static Owned<Texture> PaintPixels(int size, PixelFunction pixelAt) {
  Owned<Texture> texture = Texture::Create(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) texture->At(x, y) = pixelAt(x, y);
  return texture;
}

// Returns a pixel of a tank's track, which runs along y. The left part shows the links from above: plates with a ridge. The right
// part shows their ends from the side, with the pins that join them.
static uint32_t TrackPixel(int x, int y) {
  constexpr uint32_t gap = 0xFF141414, edge = 0xFF3C3C3C, plate = 0xFF787878, raised = 0xFFEBEBEB;
  constexpr int linkLength = 16, gapLength = 3, rightPart = 48;  // pixels
  const int along = y % linkLength;
  if (along < gapLength) return gap;
  const bool isRidge = x < rightPart && along >= 8 && along < 12;
  const bool isPin = x >= 53 && x < 60 && along >= 7 && along < 12;
  if (isRidge || isPin) return raised;
  const bool isEdge = x % 24 < 2;
  return isEdge ? edge : plate;
}

static const ResourceMaker trackTexture(
    "Vehicle/Material/Textures/Track", [](const std::string&) { return PaintPixels(64, &TrackPixel); },
    ResourceSource::OnAnyThread);

constexpr int crackedPaneSize = 256;

// Returns a pixel of a broken window: cracks that run out from the middle, and others round it.
static uint32_t CrackedPixel(int x, int y) {
  constexpr uint32_t crack = 0xFFFFFFFF, pane = 0xFF606468;
  constexpr float middle = crackedPaneSize / 2;
  const float right = float(x) - middle, up = float(y) - middle;
  const float angle = std::atan2(up, right), distance = std::hypot(right, up);
  const bool isRay = std::abs(Noise(angle * 6, distance * .01f, 5)) < .05f;
  const bool isRing = std::abs(Noise(angle * 2, distance * .06f, 9)) < .03f;
  return isRay || isRing ? crack : pane;
}

// VehicleMaterials adds this texture to the material of broken windows. Its path looks like that of a material, but an exact path
// takes precedence over "Vehicle/Material/*".
static const ResourceMaker cracks(
    "Vehicle/Material/material_windowCracked", [](const std::string&) { return PaintPixels(crackedPaneSize, &CrackedPixel); },
    ResourceSource::OnAnyThread);

}  // namespace content
