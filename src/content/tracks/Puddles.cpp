// Makes the texture that determines where wet roads have puddles.
#include "content/tracks/Dice.h"
#include "engine/core/Maths.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/ResourceMaker.h"

using engine::Clamp01, engine::Color, engine::Lerp, engine::Owned, engine::Texture;

namespace content {

static constexpr int puddleMapSize = 256;  // pixels

// Returns noise whose opposite edges fit together, by blending it with its shifted copies. u, v: place on the texture, 0 to 1;
// features: their number across the texture
static float TileableNoise(float u, float v, float features, uint32_t seed) {
  const float x = u * features, y = v * features;
  const float upper = Lerp(Noise(x, y, seed), Noise(x - features, y, seed), u);
  const float lower = Lerp(Noise(x, y - features, seed), Noise(x - features, y - features, seed), u);
  return Lerp(upper, lower, v);
}

// Paints the depth of the water: white in the middle of a puddle, black where the road is dry.
static Owned<Texture> PaintPuddles() {
  constexpr float steepness = 2.6f;  // gives puddles a clear edge
  Owned<Texture> picture = Texture::Create(puddleMapSize, puddleMapSize);
  for (int y = 0; y < puddleMapSize; ++y)
    for (int x = 0; x < puddleMapSize; ++x) {
      const float u = float(x) / puddleMapSize, v = float(y) / puddleMapSize;
      const float largePuddles = TileableNoise(u, v, /*features=*/5, /*seed=*/3);
      const float smallPuddles = TileableNoise(u, v, /*features=*/14, /*seed=*/8);
      const float depth = Clamp01(.5f + (largePuddles + .35f * smallPuddles) * steepness);
      picture->At(x, y) = Color{depth, depth, depth}.Packed();
    }
  return picture;
}

static const engine::ResourceMaker puddles("ColorManagement/Puddles", [](const std::string&) {
  Owned<Texture> picture = engine::MakeLater(puddleMapSize, puddleMapSize, &PaintPuddles);
  picture->wrap = engine::TextureWrap::Repeat;
  return picture;
});

}  // namespace content
