#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include "engine/render/Texture.h"

namespace engine {

// A texture that is created in another thread. Until then it is transparent, and has no pixels to read. Frames of fixed length wait
// for it, so that pictures are reproducible. `make` must not use scene objects.
Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make);
Owned<Texture> KeepOnGpuOnly(Owned<Texture> picture);  // frees the pixels once they are on the card; they can't be read afterwards

// The texture that MakeLater and KeepOnGpuOnly return. It frees its pixels once they are on the card. If it was unloaded while
// invisible, it is created again when it is next needed.
class DeferredTexture : public Texture {
 public:
  // initial: a finished picture to begin with
  DeferredTexture(int width, int height, std::function<Owned<Texture>()> make, std::shared_ptr<Texture> initial = nullptr);
  bool Unload() override;
  int64_t LastShownFrame() const;               // last frame that showed it; -1: it takes no memory
  bool IsPending() const { return isPending; }  // still being created, and not visible yet
  void PaintNow();  // creates it at once, now and after each time it was unloaded, so that no picture lacks it
  bool CanWait() const { return canWait; }              // false: the card has to take it at once
  void SetMaker(std::function<Owned<Texture>()> make);  // for a texture that was created without `make`
  void StartMaking();  // starts creating it, unless that is under way; without a display this has to be called
 private:
  void SetResult(std::shared_ptr<Texture> made);  // null: it has failed
  std::function<Owned<Texture>()> make;           // empty: not known yet, or it can't be created again
  bool isPending = false;
  bool canWait = true;
};

}  // namespace engine
