#include "engine/render/LaterTexture.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"
#include "engine/render/Card.h"
#include "engine/render/Display.h"

namespace engine {

LaterTexture::LaterTexture(int width, int height, std::function<Owned<Texture>()> make, bool isMadeOnce)
    : Texture(width, height, 1, TextureKind::Flat), make(std::move(make)), isMadeOnce(isMadeOnce) {
  wrap = TextureWrap::Clamp;
  if (isMadeOnce || Display::IsOpen()) Begin();        // else nobody will see it
}

void LaterTexture::Begin() {
  static Workers painters("Painter", 2);
  if (!make || std::exchange(isUnderWay, true)) return;
  const auto paint = [make = isMadeOnce ? std::exchange(make, nullptr) : make] {
    const Owned<Texture> made = make();
    return made ? std::move(made->pixels) : std::vector<uint32_t>();
  };
  if (!Clock::isMeasured) {
    StartTask<void>(painters, [&] { pixels = paint(); })->Wait();
    isUnderWay = false;
    return;
  }
  painters.Run([paint, to = Ref<LaterTexture>(this)] {
    MainThread::Later([to, made = paint()]() mutable {
      if (!to || !to->isUnderWay) return;              // someone couldn't wait
      to->isUnderWay = made.empty();                   // what failed isn't tried again
      to->pixels = std::move(made), to->Changed();
    });
  });
}

void LaterTexture::PaintNow() {
  if (!make || !pixels.empty() || (onCard && !isUnderWay)) return;
  pixels = std::move(make()->pixels), isUnderWay = false;
  Changed();
}

bool LaterTexture::Unload() {
  if (isMadeOnce) return Texture::Unload();
  constexpr int64_t recently = 120;                    // frames
  if (isUnderWay || (onCard && Clock::frame - onCard->usedIn < recently)) return true;
  onCard.reset(), pixels = std::vector<uint32_t>();       // "{}" would keep the memory
  return true;
}

Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make) {
  return Owned<Texture>(new LaterTexture(width, height, std::move(make), false));
}
Owned<Texture> MakeOnceLater(int width, int height, std::function<Owned<Texture>()> make) {
  return Owned<Texture>(new LaterTexture(width, height, std::move(make), true));
}

}  // namespace engine
