#include "engine/render/DeferredTexture.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"
#include "engine/render/Display.h"
#include "engine/render/GpuObjects.h"

namespace engine {

DeferredTexture::DeferredTexture(int width, int height, Painter painter, std::shared_ptr<Texture> initial)
    : Texture(width, height, 1, TextureKind::Flat), painter(std::move(painter)) {
  wrap = TextureWrap::Clamp;
  if (initial) TakePicture(*initial);
  else StartPainting();
}

void DeferredTexture::SetPainter(Painter to) {
  painter = std::move(to);
  StartPainting();
}

// ---- painting

// Does nothing if the picture is being painted, or if painting has failed.
void DeferredTexture::StartPainting() {
  if (!Display::IsOpen()) return;  // nobody would see the picture
  if (isUrgent) return PaintNow();
  if (!painter || state != State::Idle) return;
  state = State::Painting;
  static WorkerPool threads("Painter", /*count=*/2);

  // Frames of fixed length wait for the picture, so that they are reproducible. Another thread paints it even then, because an
  // exception in that thread only means that there is no picture.
  if (!Clock::isRealTime) {
    std::shared_ptr<Texture> painted;
    StartTask<void>(threads, [&] { painted = painter(); })->Wait();
    return Finish(painted);
  }

  threads.Run([painter = painter, to = Ref<DeferredTexture>(this)] {
    const std::shared_ptr<Texture> painted = painter();
    MainThread::Later([to, painted] {
      const bool isWanted = to && to->state == State::Painting;  // PaintNow may have been called meanwhile
      if (isWanted) to->Finish(painted);
    });
  });
}

// Does nothing if the picture exists: in memory, or on the graphics card, unless SetPainter has ordered another picture since.
void DeferredTexture::PaintNow() {
  isUrgent = true;
  const bool isOnGpu = gpuCopy && gpuCopy->uploadedVersion;
  const bool isOutdated = state != State::Idle;
  const bool hasPicture = !pixels.empty() || (isOnGpu && !isOutdated);
  if (painter && !hasPicture) Finish(painter());
}

void DeferredTexture::Finish(std::shared_ptr<Texture> painted) {
  state = painted ? State::Idle : State::Failed;
  if (painted) TakePicture(*painted);
  Changed();
}

// Takes over the pixels and size of a finished picture. The size can differ from the expected one: photos of cars are smaller
// without a graphics card.
void DeferredTexture::TakePicture(Texture& painted) {
  width = painted.Width();
  height = painted.Height();
  pixels = std::move(painted.pixels);
}

// ---- uploading

// Returns true if this many bytes may be uploaded to the graphics card in this frame. Uploading is slow, so textures that can wait
// are spread over several frames. In tests and scripted runs, all textures are uploaded at once.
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
  if (wasUnloaded) StartPainting();
  if (pixels.empty()) return UploadState::Missing;
  const bool canSend = isUrgent || TakeUploadBudget(pixels.size() * sizeof pixels[0]);
  return canSend ? UploadState::Ready : UploadState::Postponed;
}

void DeferredTexture::AtUploaded() {
  pixels = std::vector<uint32_t>();  // assigning {} would keep the memory
}

// ---- unloading

std::optional<int64_t> DeferredTexture::LastShownFrame() const {
  if (gpuCopy) return gpuCopy->lastUsedFrame;
  if (pixels.empty()) return std::nullopt;
  return Clock::frame;  // a picture that waits for the graphics card counts as just shown, so that it isn't unloaded
}

// Always returns true, so that Resources keeps the texture, even if nothing can be freed now.
bool DeferredTexture::Unload() {
  const bool isOnlyCopyOnGpu = pixels.empty();
  if (painter) FreeUnusedPicture();
  else if (!isOnlyCopyOnGpu) Texture::Unload();
  return true;
}

// Frees the picture, which can be painted again, unless it was shown a short time ago.
void DeferredTexture::FreeUnusedPicture() {
  constexpr int64_t minUnusedFrames = 120;
  const bool isInUse = gpuCopy && Clock::frame - gpuCopy->lastUsedFrame < minUnusedFrames;
  if (IsUnfinished() || isInUse) return;
  gpuCopy.reset();
  pixels = std::vector<uint32_t>();
}

// ---- creation

Owned<Texture> MakeLater(int width, int height, DeferredTexture::Painter painter) {
  return Owned<Texture>(new DeferredTexture(width, height, std::move(painter)));
}

Owned<Texture> KeepOnGpuOnly(Owned<Texture> picture) {
  Owned<Texture> kept = MakeLater(picture->Width(), picture->Height(), /*painter=*/nullptr);
  kept->name = picture->name;
  kept->wrap = picture->wrap;
  kept->filter = picture->filter;
  if (Display::IsOpen()) kept->pixels = std::move(picture->pixels);
  return kept;
}

}  // namespace engine
