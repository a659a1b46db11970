#pragma once
#include <cstdint>
#include "engine/core/Maths.h"
#include "engine/render/GpuObjects.h"

namespace engine {

// The render targets of a picture while it consists of linear light (HDR), before it is turned into screen colours. Pictures share
// them if they agree in size, samples and precision. To be called for each picture, in this order:
//   For
//   BeginSolid, then draw the solid objects
//   BeginBlended, then draw the blended ones
//   MakeHalo, then read linearColors
//   ScreenColorFramebuffer, only if the edges are smoothed afterwards
class RenderTargets {
 public:
  // Returns the targets for pictures of this kind, and creates them if necessary. isLowPrecision: half the memory, and no alpha
  static RenderTargets& For(int width, int height, int samples, bool isLowPrecision);
  RenderTargets(int width, int height, int samples, bool isLowPrecision);  // only for For
  static void FreeUnused();                                                // frees targets that weren't used for some seconds
  bool IsLost() const { return !linearColors; }                            // its textures were lost with the OpenGL context

  void BeginSolid(bool keepsAlbedo);   // binds and clears the target of solid objects; keepsAlbedo: they fill Albedo(), too
  void BeginBlended(bool readsDepth);  // binds the target of blended objects, after the solid ones; readsDepth: Depths() is needed
  unsigned MakeHalo(bool isWide);      // returns the texture with the glow (bloom) around bright areas
  unsigned Depths() const;             // texture with the depth of solid objects, after BeginBlended(true)
  unsigned Albedo() const { return albedo; }  // texture with the unlit colours of solid objects, if keepsAlbedo was set
  unsigned ScreenColorFramebuffer();          // target for the picture in screen colours, before its edges are smoothed
  // Attaches the depth buffer to the bound framebuffer, for passes over the whole picture that use the depth test.
  void AttachDepth() const;
  static void DetachDepth();  // removes the depth buffer from the bound framebuffer

  // ---- what it was created for
  const int width;
  const int height;
  const int samples;  // per pixel
  const bool isLowPrecision;

  GlObject linearColors;  // texture
  GlObject screenColors;  // texture, only created when needed

 private:
  struct Halo {  // two textures, since a pass of the blur reads one and writes the other
    GlObject textures[2];
    GlObject framebuffers[2];
    int width = 0;
    int height = 0;
    void CreateOnce(int newWidth, int newHeight);  // does nothing if the textures exist already
  };

  void BindLinearColors();
  void BindSolidTextures();  // binds linearColors and, if it is needed, albedo
  void BindSamples();        // binds the shared buffer with several samples per pixel
  void AverageSamples();     // writes the average colour of each pixel's samples to the bound textures
  static void Blur(unsigned source, Halo& target, Vector2 spread, float threshold);

  bool hasAlbedo = false;  // solid objects of this picture fill `albedo`
  GlObject albedo;
  GlObject screenColorFramebuffer;
  Halo halo;
  Halo wideHalo;         // made from `halo`, but softer and with fewer pixels
  int64_t lastUsed = 0;  // Clock::frame
};

}  // namespace engine
