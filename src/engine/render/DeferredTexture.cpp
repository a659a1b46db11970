#include "engine/render/DeferredTexture.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"
#include "engine/render/Display.h"
#include "engine/render/GpuObjects.h"

namespace engine {

DeferredTexture::DeferredTexture(int width, int height, std::function<Owned<Texture>()> make, std::shared_ptr<Texture> initial)
    : Texture(width, height, 1, TextureKind::Flat), make(std::move(make)) {
  wrap = TextureWrap::Clamp;
  if (initial) SetResult(initial);
  else if (Display::IsOpen()) StartMaking();  // otherwise it is never visible
}

int64_t DeferredTexture::LastShownFrame() const {
  if (gpuCopy) return gpuCopy->lastUsedFrame;
  return pixels.empty() ? -1 : Clock::frame;
}

void DeferredTexture::StartMaking() {
  if (!canWait) return PaintNow();
  static WorkerPool painters("Painter", 2);
  if (!make || isPending) return;
  isPending = true;
  if (!Clock::isRealTime) {
    StartTask<void>(painters, [&] { SetResult(make()); })->Wait();
    isPending = false;
    return Changed();
  }
  painters.Run([make = make, to = Ref<DeferredTexture>(this)] {
    MainThread::Later([to, made = std::shared_ptr<Texture>(make())] {
      if (!to || !to->isPending) return;  // PaintNow was called meanwhile
      to->isPending = !made;              // a failed one isn't tried again
      to->SetResult(made);
      to->Changed();
    });
  });
}

// Takes the size of the result: photos of cars are smaller without a graphics card.
void DeferredTexture::SetResult(std::shared_ptr<Texture> made) {
  if (made) {
    width = made->Width();
    height = made->Height();
    pixels = std::move(made->pixels);
  }
}

void DeferredTexture::SetMaker(std::function<Owned<Texture>()> how) {
  make = std::move(how);
  if (Display::IsOpen()) StartMaking();
}

void DeferredTexture::PaintNow() {
  canWait = false;
  if (!make || !pixels.empty() || (gpuCopy && gpuCopy->uploadedVersion && !isPending))
    return;  // it can't be created, or is there already
  SetResult(make());
  isPending = false;
  Changed();
}

bool DeferredTexture::Unload() {
  if (!make) return pixels.empty() || Texture::Unload();  // can't be created again, so it stays while the card has the only copy
  constexpr int64_t recently = 120;                       // frames
  if (isPending || (gpuCopy && Clock::frame - gpuCopy->lastUsedFrame < recently)) return true;
  gpuCopy.reset();  // assigning {} would keep the memory
  pixels = std::vector<uint32_t>();
  return true;
}

Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make) {
  return Owned<Texture>(new DeferredTexture(width, height, std::move(make)));
}
Owned<Texture> KeepOnGpuOnly(Owned<Texture> picture) {
  Owned<Texture> kept = MakeLater(picture->Width(), picture->Height(), nullptr);
  kept->name = picture->name;
  kept->wrap = picture->wrap;
  kept->filter = picture->filter;
  if (Display::IsOpen()) kept->pixels = std::move(picture->pixels);
  return kept;
}

}  // namespace engine
