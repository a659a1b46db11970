#pragma once
#include "game/data/DCopy.h"

namespace engine {
class RawImage;
class Texture;
}  // namespace engine

// Cash sold for gold.
class DCashPack : public DCopy {
 public:
  int goldCost = 0;
  int cash = 0;
  engine::Ref<engine::Texture> GetIcon() const;

  // ---- not used by the game yet
  bool onSale = false;
  bool bestValue = false;
  void GetIconAsync(engine::Ref<engine::RawImage> image) const;  // shows the icon in the image once it is loaded
};
