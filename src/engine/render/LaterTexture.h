#pragma once
#include <functional>
#include "engine/render/Texture.h"

namespace engine {

// A texture that another thread makes: until it is ready it is clear, and has no pixels to read. Driven frames wait for it, so
// that the same is seen in the same frame every time. What `make` calls uses no scene objects.
Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make);
Owned<Texture> MakeOnceLater(int width, int height, std::function<Owned<Texture>()> make);       // from what needn't be kept for another time

// Its pixels are given back once the card has them; unloaded while nobody shows it, it is made again when it is next needed.
class LaterTexture : public Texture {
 public:
  LaterTexture(int width, int height, std::function<Owned<Texture>()> make, bool isMadeOnce);
  bool CanComeBack() const { return !isMadeOnce; }
  bool Unload() override;
  void PaintNow();                                     // for who can't wait; nothing when it is painted
  void Begin();                                        // to make it, unless that is under way; without a display nobody else does
 private:
  std::function<Owned<Texture>()> make;                // none: it was made for good
  const bool isMadeOnce;
  bool isUnderWay = false;
};

}  // namespace engine
