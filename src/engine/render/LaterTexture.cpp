/*
 * Has a texture's pixels made by worker threads and takes them over through MainThread::Later.
 * Begin starts the work, Take moves the resulting pixels in, and Changed follows. The flag
 * isUnderWay prevents a second job while one runs, and tells a late result whether it is still
 * wanted. The function that makes the picture is kept, so Unload can drop the pixels and a later
 * Begin can make them again.
 */
#include "engine/render/LaterTexture.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"
#include "engine/render/Card.h"
#include "engine/render/Display.h"

namespace engine {

LaterTexture::LaterTexture(int width, int height, std::function<Owned<Texture>()> make, std::shared_ptr<Texture> first)
    : Texture(width, height, 1, TextureKind::Flat), make(std::move(make)) {
  wrap = TextureWrap::Clamp;
  if (first) Take(first);
  else if (Display::IsOpen()) Begin();  // otherwise it is never visible
}

// Pixels that aren't on the card yet count as shown in the current frame.
int64_t LaterTexture::ShownIn() const { return onCard ? onCard->usedIn : pixels.empty() ? -1 : Clock::frame; }

void LaterTexture::Begin() {
  // PaintNow clears canWait for good, so later calls of Begin paint at once, too.
  if (!canWait) return PaintNow();
  static Workers painters("Painter", 2);
  if (!make || std::exchange(isUnderWay, true)) return;
  if (!Clock::isMeasured) {
    StartTask<void>(painters, [&] { Take(make()); })->Wait();
    isUnderWay = false;
    return Changed();
  }
  // The texture may be gone before the work is done, so the job holds a copy of the function and a
  // Ref that is checked later. The branch above can use the object itself because it waits.
  painters.Run([make = make, to = Ref<LaterTexture>(this)] {
    MainThread::Later([to, made = std::shared_ptr<Texture>(make())] {
      if (!to || !to->isUnderWay) return;  // PaintNow was called meanwhile
      to->isUnderWay = !made;              // a failed one isn't tried again
      to->Take(made);
      to->Changed();
    });
  });
}

// Takes the size of the result: photos of cars are smaller without a graphics card.
void LaterTexture::Take(std::shared_ptr<Texture> made) {
  if (made) {
    width = made->Width();
    height = made->Height();
    pixels = std::move(made->pixels);
  }
}

void LaterTexture::MakeFrom(std::function<Owned<Texture>()> how) {
  make = std::move(how);
  if (Display::IsOpen()) Begin();
}

void LaterTexture::PaintNow() {
  canWait = false;
  // There is nothing to do if the pixels are in memory, or if the card has them and no job is
  // under way.
  if (!make || !pixels.empty() || (onCard && onCard->version && !isUnderWay)) return;
  Take(make());
  // Makes a job that is still running drop its result.
  isUnderWay = false;
  Changed();
}

bool LaterTexture::Unload() {
  if (!make) return pixels.empty() || Texture::Unload();  // otherwise the card has the only copy
  constexpr int64_t recently = 120;                       // frames
  // In frame 1000, a texture last used in frame 900 is kept, and one last used in frame 880 is
  // unloaded.
  if (isUnderWay || (onCard && Clock::frame - onCard->usedIn < recently)) return true;
  onCard.reset();  // assigning {} would keep the memory
  pixels = std::vector<uint32_t>();
  return true;
}

Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make) {
  return Owned<Texture>(new LaterTexture(width, height, std::move(make)));
}
Owned<Texture> OnlyDrawn(Owned<Texture> picture) {
  Owned<Texture> kept = MakeLater(picture->Width(), picture->Height(), nullptr);
  kept->name = picture->name;
  kept->wrap = picture->wrap;
  kept->filter = picture->filter;
  // Without a display the pixels aren't taken over, and are freed together with the given picture.
  if (Display::IsOpen()) kept->pixels = std::move(picture->pixels);
  return kept;
}

}  // namespace engine
