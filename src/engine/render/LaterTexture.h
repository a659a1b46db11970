#pragma once
#include <functional>
#include <memory>
#include "engine/render/Texture.h"

namespace engine {

// A texture that another thread makes: until it is ready it is clear, and has no pixels to read. Driven frames wait for it, so
// that the same is seen in the same frame every time. What `make` calls uses no scene objects.
Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make);
Owned<Texture> OnlyDrawn(Owned<Texture> picture);  // whose pixels nobody reads any more: they, too, are given back

// Its pixels are given back once the card has them; unloaded while nobody shows it, it is made again when it is next needed.
class LaterTexture : public Texture {
 public:
  // first: made already
  LaterTexture(int width, int height, std::function<Owned<Texture>()> make, std::shared_ptr<Texture> first = nullptr);
  bool Unload() override;
  int64_t ShownIn() const;                              // the last frame that showed it; -1: it takes no memory
  bool IsUnderWay() const { return isUnderWay; }        // there is nothing to see yet
  void PaintNow();                                      // for whoever can't wait, now or later: the next picture has it
  bool CanWait() const { return canWait; }              // until the card has time for it
  void MakeFrom(std::function<Owned<Texture>()> make);  // for one that was made of nothing
  void Begin();                                         // to make it, unless that is under way; without a display nobody else does
 private:
  void Take(std::shared_ptr<Texture> made);  // none: it failed
  std::function<Owned<Texture>()> make;      // none: not known yet, or never to be made again
  bool isUnderWay = false, canWait = true;
};

}  // namespace engine
