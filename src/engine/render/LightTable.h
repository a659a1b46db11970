#pragma once
#include <cstdint>
#include "engine/render/Card.h"

namespace engine {

// Where a picture stands while it is light, before it is developed into colours. Kept for all pictures of one size.
class LightTable {
 public:
  // isRough: half the memory, in coarser steps and without alpha
  LightTable(int width, int height, int samples, bool isRough);
  static LightTable& For(int width, int height, int samples, bool isRough);
  static void Forget();  // what nobody used for a while

  void BeginSolid(bool keepsPaint);           // binds what solid things are drawn into, and clears it
  void BeginBlended(bool readsDepth);         // the solid ones are done
  unsigned MakeHalo(bool isWide);             // its texture
  unsigned Depths() const;                    // texture: how far solid things are, once it was asked for
  unsigned Paints() const { return paints; }  // texture: solid things before any light, if that was kept
  unsigned ShownFrame();                      // to be developed into, but for its edges
  void LendDepth(bool to) const;              // to the frame that is bound, once solid things no longer need it

  const int width, height, samples;
  const bool isRough;
  CardName light, shown;  // textures; the second only once it was needed
 private:
  void BindLight(bool withPaint = false);
  void AverageSamples();

  bool keepsPaint = false;
  CardName paints, shownFrame, halo[2], wideHalo[2], haloFrames[2], wideFrames[2];
  int64_t lastUsed = 0;
};

}  // namespace engine
