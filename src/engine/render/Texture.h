#pragma once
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
ENUM(TextureFilter, Point, Bilinear, Trilinear);  // the last one with smaller copies for what is far away
ENUM(TextureFormat, RGBA32, ARGB32, RGB24, Alpha8, ETC_RGB4, ETC2_RGBA8, ARGBHalf);

struct TextureOnCard;

// A picture for materials and the interface. Its pixels stay with the processor; the graphics card takes a copy when it
// is first drawn, and again after Changed. Colours as shown, not multiplied by alpha.
class Texture : public Object {
 public:
  static constexpr int largest = 16384;  // pixels of a side, as graphics cards have it
  static Owned<Texture> Create(int width, int height, TextureKind kind = TextureKind::Flat, int depth = 1);
  // PNG or JPEG; none, with a line in the log, when it is neither or damaged.
  static Owned<Texture> Decode(std::span<const uint8_t> file, std::string name = "");
  // Plain pixels or blocks as phones hold them, the first row at the bottom. Throws when there are too few bytes.
  static Owned<Texture> Unpack(int width, int height, TextureFormat format, std::span<const uint8_t> data);
  std::vector<uint8_t> EncodePng(bool withAlpha = true, int compression = 6) const;  // 0 to 9

  std::string name;
  TextureWrap wrap = TextureWrap::Repeat;
  TextureFilter filter = TextureFilter::Trilinear;

  int Width() const { return width; }
  int Height() const { return height; }
  int Depth() const { return depth; }  // of a volume; 6 sides of a cube: +x -x +y -y +z -z
  TextureKind Kind() const { return kind; }
  // RGBA, red in the lowest byte; the bottom row first. Empty when it lives on the graphics card only.
  std::vector<uint32_t> pixels;
  uint32_t& At(int x, int y, int z = 0) { return pixels.at(size_t((z * height + y) * width + x)); }
  void Resize(int newWidth, int newHeight);  // the picture goes with it, smoothly
  void Changed() { ++version; }              // after pixels were written

  bool Unload() override;  // from the graphics card
  unsigned OnCard();       // its OpenGL name, brought up to date; the context must be current
  uint64_t Look();         // likewise: another number whenever who draws it would show another picture

 protected:
  Texture(int width, int height, int depth, TextureKind kind) : width(width), height(height), depth(depth), kind(kind) {}
  int width, height, depth;
  TextureKind kind;
  uint32_t version = 1;
  std::shared_ptr<TextureOnCard> onCard;
};

// A texture that cameras draw into. On the card its colours are multiplied by alpha; Read gives them plain. Without OpenGL
// it stays clear.
class RenderTexture : public Texture {
 public:
  static Owned<RenderTexture> Create(int width, int height, int samples = 1, TextureFormat format = TextureFormat::ARGB32);

  // From a pool, for the time of a few calls.
  static Ref<RenderTexture> Borrow(int width, int height, int samples = 1);
  static void GiveBack(Ref<RenderTexture> texture);

  Owned<Texture> Read();  // its picture, as it is now, with readable pixels
  void Clear(Vector4 colour = Vector4(0));
  int Samples() const { return samples; }  // for smooth edges; as many as asked, or as the card has
  unsigned Frame();                        // the OpenGL frame buffer to draw into; the context must be current

 private:
  RenderTexture(int width, int height, int samples, TextureFormat format);
  int samples;
  TextureFormat format;
};

}  // namespace engine
