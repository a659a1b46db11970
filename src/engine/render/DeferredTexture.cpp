#include "engine/render/DeferredTexture.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"
#include "engine/render/Display.h"
#include "engine/render/GpuObjects.h"

namespace engine {

DeferredTexture::DeferredTexture(int width, int height, std::function<Owned<Texture>()> make, std::shared_ptr<Texture> initial)
    : Texture(width, height, 1, TextureKind::Flat), make(std::move(make)) {
  wrap = TextureWrap::Clamp;
  if (initial) TakePicture(*initial);
  else if (Display::IsOpen()) StartMaking();  // without a display, nothing is painted
}

void DeferredTexture::SetMaker(std::function<Owned<Texture>()> how) {
  make = std::move(how);
  if (Display::IsOpen()) StartMaking();
}

// ---- painting

void DeferredTexture::StartMaking() {
  if (!canWait) return PaintNow();
  if (!make || state != State::Idle) return;
  state = State::Making;
  static WorkerPool painters("Painter", /*count=*/2);

  // With frames of fixed length, the game waits for the picture. Another thread paints it even then, because an exception in that
  // thread only means that there is no picture.
  if (!Clock::isRealTime) {
    std::shared_ptr<Texture> made;
    StartTask<void>(painters, [&] { made = make(); })->Wait();
    return Finish(made);
  }

  painters.Run([make = make, to = Ref<DeferredTexture>(this)] {
    const std::shared_ptr<Texture> made = make();
    MainThread::Later([to, made] {
      const bool isWanted = to && to->state == State::Making;  // PaintNow may have been called meanwhile
      if (isWanted) to->Finish(made);
    });
  });
}

// Paints the picture, unless it exists already: in memory, or on the graphics card if SetMaker hasn't ordered another picture
// since.
void DeferredTexture::PaintNow() {
  canWait = false;
  const bool isOnGpu = gpuCopy && gpuCopy->uploadedVersion;
  const bool isOutdated = state != State::Idle;
  const bool hasPicture = !pixels.empty() || (isOnGpu && !isOutdated);
  if (make && !hasPicture) Finish(make());
}

void DeferredTexture::Finish(std::shared_ptr<Texture> made) {
  state = made ? State::Idle : State::Failed;
  if (made) TakePicture(*made);
  Changed();
}

// Takes over the pixels and size of a finished picture. The size can differ from the expected one: photos of cars are smaller
// without a graphics card.
void DeferredTexture::TakePicture(Texture& made) {
  width = made.Width();
  height = made.Height();
  pixels = std::move(made.pixels);
}

// ---- memory

// Sending textures to the graphics card is slow, so those that can wait are spread over several frames. In tests and scripted runs,
// whose frames have a fixed length, all are sent at once.
static bool TakeUploadBudget(size_t bytes) {
  constexpr size_t maxBytesPerFrame = 2'500'000;
  static int64_t frame = 0;
  static size_t sent = 0;
  if (frame != Clock::frame) sent = 0;
  frame = Clock::frame;
  const bool fits = !Clock::isRealTime || sent == 0 || sent + bytes <= maxBytesPerFrame;
  if (fits) sent += bytes;
  return fits;
}

Texture::UploadState DeferredTexture::PrepareUpload() {
  const bool wasUnloaded = pixels.empty() && !gpuCopy->uploadedVersion;
  if (wasUnloaded) StartMaking();
  if (pixels.empty()) return UploadState::Missing;
  return !canWait || TakeUploadBudget(pixels.size() * 4) ? UploadState::Ready : UploadState::Postponed;
}

void DeferredTexture::AtUploaded() {
  pixels = std::vector<uint32_t>();  // assigning {} would keep the memory
}

std::optional<int64_t> DeferredTexture::LastShownFrame() const {
  if (gpuCopy) return gpuCopy->lastUsedFrame;
  if (pixels.empty()) return std::nullopt;
  return Clock::frame;  // a picture that waits for the graphics card counts as just shown, so that it isn't unloaded
}

// Always returns true, so that Resources keeps the texture, even if nothing can be freed now.
bool DeferredTexture::Unload() {
  const bool canPaintAgain = bool(make);
  if (!canPaintAgain) {
    const bool isOnlyOnGpu = pixels.empty();
    if (!isOnlyOnGpu) Texture::Unload();  // doesn't free the only copy
    return true;
  }

  constexpr int64_t minUnusedFrames = 120;
  const bool isInUse = gpuCopy && Clock::frame - gpuCopy->lastUsedFrame < minUnusedFrames;
  if (IsUnfinished() || isInUse) return true;
  gpuCopy.reset();
  pixels = std::vector<uint32_t>();
  return true;
}

// ---- creation

Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make) {
  return Owned<Texture>(new DeferredTexture(width, height, std::move(make)));
}

Owned<Texture> KeepOnGpuOnly(Owned<Texture> picture) {
  Owned<Texture> kept = MakeLater(picture->Width(), picture->Height(), /*make=*/nullptr);
  kept->name = picture->name;
  kept->wrap = picture->wrap;
  kept->filter = picture->filter;
  if (Display::IsOpen()) kept->pixels = std::move(picture->pixels);
  return kept;
}

}  // namespace engine
