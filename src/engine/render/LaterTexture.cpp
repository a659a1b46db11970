#include "engine/render/LaterTexture.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"

namespace engine {

namespace {
struct LaterTexture : Texture {
  LaterTexture(int width, int height) : Texture(width, height, 1, TextureKind::Flat) { wrap = TextureWrap::Clamp; }
};
}  // namespace

Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make) {
  static Workers painters("Painter", 2);
  Owned<Texture> texture(new LaterTexture(width, height));
  using Pixels = std::vector<uint32_t>;
  const auto paint = [make = std::move(make)] {
    const Owned<Texture> made = make();
    return made ? std::move(made->pixels) : Pixels();
  };
  if (!Clock::isMeasured) {
    StartTask<void>(painters, [&] { texture->pixels = paint(); })->Wait();
    return texture;
  }
  painters.Run([paint, to = Ref<Texture>(texture.get())] {
    MainThread::Later([to, pixels = paint()]() mutable { if (to && !pixels.empty()) to->pixels = std::move(pixels), to->Changed(); });
  });
  return texture;
}

}  // namespace engine
