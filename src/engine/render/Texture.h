#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

namespace engine {

ENUM(TextureKind, Flat, Cube, Volume);
ENUM(TextureWrap, Repeat, Clamp);
ENUM(TextureFilter, Point, Bilinear, Trilinear);  // Trilinear uses mipmaps
// Plain formats name the channels in the order of their bytes. Unpack reads all formats but ARGBHalf. Cameras draw into RGBA32,
// ARGB32 and ARGBHalf.
ENUM(TextureFormat, RGBA32, ARGB32, RGB24, Alpha8, ETC_RGB4, ETC2_RGBA8, ARGBHalf);

struct GpuTexture;

struct PngOptions {
  bool withAlpha = true;
  int compression = 6;  // 0 to 9
};

// A picture for materials and the interface. Its pixels stay in memory, and are uploaded to the graphics card when it is first
// drawn, and again after Changed. Colours are sRGB, not premultiplied by alpha.
class Texture : public Object {
 public:
  static constexpr int maxSize = 16384;  // maximum width and height in pixels, as for graphics cards
  static Owned<Texture> Create(int width, int height, TextureKind kind = TextureKind::Flat, int depth = 1);

  std::string name;
  TextureWrap wrap = TextureWrap::Repeat;
  TextureFilter filter = TextureFilter::Trilinear;

  // ---- size
  int Width() const { return width; }
  int Height() const { return height; }
  int Depth() const { return depth; }  // number of layers of a volume; 6 for the sides of a cube: +x -x +y -y +z -z
  TextureKind Kind() const { return kind; }
  void Resize(int newWidth, int newHeight);  // scales the picture; throws if it has no pixels in memory

  // ---- pixels: RGBA, red in the lowest byte; bottom row first. Call Changed after writing them.
  std::vector<uint32_t> pixels;  // empty if only the graphics card has them
  uint32_t& At(int x, int y, int z = 0) { return pixels.at(size_t((z * height + y) * width + x)); }
  uint32_t At(int x, int y, int z = 0) const { return pixels.at(size_t((z * height + y) * width + x)); }
  void Changed() { ++version; }

  // ---- files
  // Reads PNG or JPEG. Null, with a log line, if the file is neither or damaged.
  static Owned<Texture> Decode(std::span<const uint8_t> file, std::string name = "");
  // Reads plain pixels or the compressed blocks of phones; the first row becomes the lowest one. Throws if there are too few bytes.
  static Owned<Texture> Unpack(int width, int height, TextureFormat format, std::span<const uint8_t> data);
  std::vector<uint8_t> EncodePng(const PngOptions& options = {}) const;
  std::vector<uint8_t> EncodeJpeg(int quality) const;  // without alpha; quality: 0 to 100

  // ---- the copy on the graphics card
  unsigned Upload();       // uploads the picture if necessary, and returns its OpenGL name; the context must be current
  uint64_t PictureId();    // uploads the picture if necessary, and returns a number that changes with it
  bool Unload() override;  // frees the copy, which Upload creates again

  // ---- for DeferredTexture, which overrides these functions
 protected:
  // Whether the picture can be sent to the graphics card now.
  enum class UploadState {
    Ready,
    Postponed,  // the picture is there, but is sent in a later frame
    Missing     // without pixels, the texture is transparent
  };
  virtual UploadState PrepareUpload() { return pixels.empty() ? UploadState::Missing : UploadState::Ready; }
  virtual void AtUploaded() {}

  Texture(int width, int height, int depth, TextureKind kind) : width(width), height(height), depth(depth), kind(kind) {}
  int width;
  int height;
  int depth;
  TextureKind kind;
  uint32_t version = 1;  // increased by each change of the pixels
  std::shared_ptr<GpuTexture> gpuCopy;

 private:
  void SendPicture();
  void SendTransparent();
  void Send(const std::vector<uint32_t>& source, int sourceWidth, int sourceHeight);
  void UpdateHalvings();
};

struct RenderTextureOptions {
  int samples = 1;                               // samples per pixel for smooth edges (multisampling)
  TextureFormat format = TextureFormat::ARGB32;  // also used in place of formats that cameras can't draw into
};

// A texture that cameras draw into. On the card its colours are premultiplied by alpha; those from Read aren't.
// Without OpenGL it stays transparent.
class RenderTexture : public Texture {
 public:
  static Owned<RenderTexture> Create(int width, int height, const RenderTextureOptions& options = {});

  // Takes a temporary texture from a pool. GiveBack returns it to the pool.
  static Ref<RenderTexture> Borrow(int width, int height, int samples = 1);
  static void GiveBack(Ref<RenderTexture> texture);

  Owned<Texture> Read();  // copies its current picture into a texture with readable pixels
  void Clear(Vector4 color = Vector4(0));
  int Samples() const { return samples; }  // samples per pixel; the graphics card may limit them
  unsigned Framebuffer();                  // the OpenGL framebuffer to draw into; the context must be current

 private:
  RenderTexture(int width, int height, int samples, TextureFormat format);
  void EnsureFramebuffer();  // creates the texture and its framebuffer on the card if they are missing

  int samples;  // cameras first draw into a buffer with this many samples per pixel
  TextureFormat format;
};

}  // namespace engine
