#pragma once
#include <cstdint>
#include "engine/render/GpuObjects.h"

namespace engine {

// The render targets of a picture while it consists of linear light (HDR), before it is turned into screen colours. Pictures of one
// size share them.
class RenderTargets {
 public:
  // isLowPrecision: half the memory, and no alpha
  RenderTargets(int width, int height, int samples, bool isLowPrecision);
  static RenderTargets& For(int width, int height, int samples, bool isLowPrecision);
  static void FreeUnused();  // those that weren't used for a while

  void BeginSolid(bool keepsAlbedo);   // binds and clears the target of solid objects; keepsAlbedo: they fill Albedo(), too
  void BeginBlended(bool readsDepth);  // binds the target of blended objects, after the solid ones; readsDepth: Depths() is needed
  unsigned MakeHalo(bool isWide);      // returns the texture with the glow (bloom) around bright areas
  unsigned Depths() const;             // texture with the depth of solid objects, after BeginBlended(true)
  unsigned Albedo() const { return albedo; }  // texture with the unlit colours of solid objects, if keepsAlbedo was set
  unsigned ScreenColorFramebuffer();          // target for the picture in screen colours, before its edges are smoothed
  // attaches the depth buffer to the bound framebuffer, once solid objects no longer need it; false detaches it
  void AttachDepth(bool to) const;

  const int width;
  const int height;
  const int samples;
  const bool isLowPrecision;
  GlObject linearColors;  // texture
  GlObject screenColors;  // texture, only created when needed
 private:
  void BindLinearColors(bool withAlbedo = false);
  void AverageSamples();

  bool keepsAlbedo = false;
  GlObject albedo;
  GlObject screenColorFramebuffer;
  // Each halo has two textures, since a pass of the blur reads one and writes the other.
  GlObject halo[2];
  GlObject wideHalo[2];
  GlObject haloFramebuffers[2];
  GlObject wideHaloFramebuffers[2];
  int64_t lastUsed = 0;
};

}  // namespace engine
