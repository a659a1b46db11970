#pragma once
#include <span>
#include <string_view>
#include "engine/interface/Drawing.h"
#include "engine/render/Texture.h"

namespace content {

using namespace engine;

// One face of a car as who stands before it sees it, in metres on a car of usual size: x to the right, y down.
struct DecalFace {
  Drawing* drawing;
  Affine place;    // to the drawing's pixels
  float nose = 1;  // of a flank: 1 to the right, -1 to the left

  void Fill(const Path& path, const Paint& paint) const;
  void Stroke(const Path& path, float thickness, const Paint& paint, bool closed = false) const;
  void Inside(const Path& path) const { drawing->Inside(To(path)); }  // as Drawing has it
  void Write(std::string_view word, Vector2 middle, float height, const Paint& paint, float lean = 0) const;
  // Another frame on it: for shapes in units of their own, and for what is drawn with the nose to the right.
  DecalFace At(Vector2 origin, float scale, float degrees = 0, bool turnsWithNose = true) const;

 private:
  Path To(Path path) const;
  Paint To(Paint paint) const;
  float Scale() const;
};

// A decal's picture, which covers a piece of the sheet that lies over cars (see DecalPlaces).
class DecalPainting {
 public:
  // piece: scale and offset that lead from the sheet to the picture; isMirrored: both flanks show the same
  DecalPainting(int width, int height, Vector4 piece, bool isMirrored);

  Drawing drawing;  // in pixels
  DecalFace top;    // from the car's middle; its nose lies at y = 2.3, the bonnet from there to 0.8
  // From the car's middle: the nose lies at x = 2.3, wheels at 1.33; from the shoulder at y = 0 to the sill at 0.74.
  std::vector<DecalFace> flanks;

  Owned<Texture> Picture() const;
};

// What isn't painted by the words of its name.
struct DecalArt {
  std::string_view name;
  int width, height;  // of the picture, pixels
  void (*paint)(DecalPainting& p);
};
namespace decals {
std::span<const DecalArt> Wraps();
std::span<const DecalArt> OfCars();
}  // namespace decals

}  // namespace content
