#pragma once
#include <functional>
#include "engine/render/Texture.h"

namespace engine {

// A texture that another thread makes: until it is ready it is clear, and has no pixels to read. Driven frames wait for it, so
// that the same is seen in the same frame every time. What `make` calls uses no scene objects.
Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make);

// Its pixels are given back once the card has them; unloaded while nobody shows it, it is made again when it is next needed.
class LaterTexture : public Texture {
 public:
  LaterTexture(int width, int height, std::function<Owned<Texture>()> make);
  bool Unload() override;
  void Begin();                                        // to make it, unless that is under way
 private:
  const std::function<Owned<Texture>()> make;
  bool isUnderWay = false;
};

}  // namespace engine
