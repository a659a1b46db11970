// Makes the texture that determines where wet roads have puddles.
#include "content/tracks/Dice.h"
#include "engine/core/Maths.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/ResourceMaker.h"

using engine::Clamp01, engine::Color, engine::Lerp, engine::Owned, engine::Texture;

namespace content {

constexpr int puddlesSize = 256;  // pixels

// Returns noise that repeats itself after a period, by blending it with its shifted copies.
static float TileableNoise(float x, float y, float period, uint32_t seed) {
  const float u = x / period, v = y / period;
  const float upper = Lerp(Noise(x, y, seed), Noise(x - period, y, seed), u);
  const float lower = Lerp(Noise(x, y - period, seed), Noise(x - period, y - period, seed), u);
  return Lerp(upper, lower, v);
}

// Paints the depth of the water: white where the road is low, black where it is dry.
static Owned<Texture> PaintPuddles() {
  constexpr int size = puddlesSize;
  Owned<Texture> picture = Texture::Create(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const float u = float(x) / size, v = float(y) / size;
      const float low = TileableNoise(u * 5, v * 5, 5, 3) + .35f * TileableNoise(u * 14, v * 14, 14, 8);
      const float depth = Clamp01(.5f + low * 2.6f);
      picture->At(x, y) = Color{depth, depth, depth}.Packed();
    }
  return picture;
}

static const engine::ResourceMaker puddles("ColorManagement/Puddles", [](const std::string&) {
  Owned<Texture> picture = engine::MakeLater(puddlesSize, puddlesSize, &PaintPuddles);
  picture->wrap = engine::TextureWrap::Repeat;
  return picture;
});

}  // namespace content
