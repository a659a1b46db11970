#pragma once
#include <cstdint>
#include "engine/render/Card.h"

namespace engine {

// The buffers of a picture while it consists of linear light, before it is turned into screen colours.
// Pictures of one size share them.
class LightTable {
 public:
  // isRough: half the memory, with lower precision and no alpha
  LightTable(int width, int height, int samples, bool isRough);
  static LightTable& For(int width, int height, int samples, bool isRough);
  static void Forget();  // frees those that were unused for a while

  void BeginSolid(bool keepsPaint);           // binds and clears the target of solid objects
  void BeginBlended(bool readsDepth);         // binds the target of blended objects, after the solid ones
  unsigned MakeHalo(bool isWide);             // returns the texture with the glow around bright areas
  unsigned Depths() const;                    // texture with the depth of solid objects, after BeginBlended(true)
  unsigned Paints() const { return paints; }  // texture with the unlit colours of solid objects, if keepsPaint was set
  unsigned ShownFrame();                      // target for the picture in screen colours, before its edges are smoothed
  // attaches the depth buffer to the bound framebuffer, once solid objects no longer need it; false detaches it
  void LendDepth(bool to) const;

  const int width, height, samples;
  const bool isRough;
  CardName light, shown;  // textures; `shown` is only created when needed
 private:
  void BindLight(bool withPaint = false);
  void AverageSamples();

  bool keepsPaint = false;
  CardName paints, shownFrame, halo[2], wideHalo[2], haloFrames[2], wideFrames[2];
  int64_t lastUsed = 0;
};

}  // namespace engine
