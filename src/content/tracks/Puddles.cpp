// Makes the texture that determines where wet roads have puddles.
#include "content/tracks/Dice.h"
#include "engine/core/Maths.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/ResourceMaker.h"

using engine::Clamp01, engine::Color, engine::Lerp, engine::Owned, engine::Texture;

namespace content {

constexpr int puddlesSize = 256;  // pixels

// Returns noise that repeats itself at the texture's edges, by blending it with its shifted copies. u, v: place on the texture, 0
// to 1; period: number of features across the texture
static float TileableNoise(float u, float v, float period, uint32_t seed) {
  const float x = u * period, y = v * period;
  const float upper = Lerp(Noise(x, y, seed), Noise(x - period, y, seed), u);
  const float lower = Lerp(Noise(x, y - period, seed), Noise(x - period, y - period, seed), u);
  return Lerp(upper, lower, v);
}

// Paints the depth of the water: white in the middle of a puddle, black where the road is dry.
static Owned<Texture> PaintPuddles() {
  constexpr int size = puddlesSize;
  Owned<Texture> picture = Texture::Create(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const float u = float(x) / size, v = float(y) / size;
      const float low = TileableNoise(u, v, 5, /*seed=*/3) + .35f * TileableNoise(u, v, 14, /*seed=*/8);
      const float depth = Clamp01(.5f + low * 2.6f);  // steep, so that puddles have a clear edge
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
