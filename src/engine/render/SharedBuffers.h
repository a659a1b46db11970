#pragma once
#include <cstdint>
#include "engine/core/Maths.h"
#include "engine/render/GpuObjects.h"

// Buffers that a picture only needs while it is drawn. So pictures of all sizes share them. Only for RenderTargets.
namespace engine {

class RenderTargets;

constexpr int64_t maxUnusedFrames = 600;  // textures and buffers are freed after this number of frames without use
constexpr int maxPhotoSize = 512;         // pixels; greatest size of the photos of cars that menus show

// A framebuffer that begins with the size of the screen or of a photo, and grows with the largest picture. Software rendering never
// frees it, since clearing new memory takes longer there than drawing.
struct SharedBuffer {
  GlObject framebuffer;
  int width = 0;   // pixels
  int height = 0;  // pixels
  int64_t lastUsed = 0;

  // Makes room for a picture, and marks the buffer as used. Returns true if the framebuffer had to be replaced: then it is bound,
  // and needs new textures. minSize: of a new framebuffer, in pixels
  bool MakeRoomFor(const RenderTargets& picture, glm::ivec2 minSize);
  bool IsUnused() const;
};

// A buffer for solid objects, with several samples per pixel for smooth edges. A shader averages the samples.
struct SampleBuffer : SharedBuffer {
  int samples = 0;        // requested
  int actualSamples = 0;  // drivers may only support a higher number
  bool isLowPrecision = false;
  GlObject color;
  GlObject depth;
  GlObject albedo;  // see AddAlbedo

  void AddAlbedo();  // creates and attaches the texture if it is missing; the framebuffer has to be bound
};

// The depth of solid objects. Shaders can't read the texture that they are tested against, so BeginBlended makes a copy.
struct DepthBuffer : SharedBuffer {
  GlObject tested;  // written by solid objects; also used for the depth test of blended objects
  GlObject copy;    // read by the shaders of blended objects; the only texture of the framebuffer
};

// These return the buffer for a picture, after creating or enlarging it if necessary.
SampleBuffer& SamplesFor(const RenderTargets& picture);
DepthBuffer& DepthsFor(const RenderTargets& picture);
void FreeUnusedBuffers();

// ---- textures to draw into

unsigned LinearFormat(bool isLowPrecision);  // for linear light; the low-precision format has no alpha channel
GlObject CreateTargetTexture(unsigned format, int width, int height);
void AttachTexture(unsigned texture, unsigned attachment);  // to the bound framebuffer; 0: detaches the texture

}  // namespace engine
