#pragma once
#include <span>
#include <string_view>
#include <vector>
#include "engine/interface/Drawing.h"
#include "engine/render/Texture.h"

namespace content {

using namespace engine;

// One face of a car as seen from outside, in metres on a car of usual size: x to the right, y down.
struct DecalFace {
  Drawing* drawing;
  Affine toPixels;          // converts metres on the face to pixels of the drawing
  float noseDirection = 1;  // on a flank: 1 if the car's nose points right, -1 if it points left

  void Fill(const Path& path, const Paint& paint) const;
  void Outline(const Path& path, float thickness, const Paint& paint) const;  // draws the line round a shape, and closes it
  void Stroke(const Path& path, float thickness, const Paint& paint) const;   // draws a line, and leaves it open
  // height: m, of the letters; lean: see Lettering
  void Write(std::string_view word, Vector2 middle, float height, const Paint& paint, float lean = 0) const;

  // Returns a moved, scaled and turned coordinate system on this face, in which the nose always points right.
  DecalFace At(Vector2 origin, float scale, float degrees = 0) const;
  DecalFace FacingRight() const { return At({0, 0}, 1); }

 private:
  Path ToPixels(Path path) const;
  Paint ToPixels(Paint paint) const;
  float Scale() const;  // pixels per metre
};

// A decal's picture. It shows the car's skin, unfolded to a flat sheet, or a piece of this sheet. There are two kinds of sheets: a
// whole one has both flanks, with the top of the car between them; a mirrored one has a single flank, which the car shows on both
// sides.
class DecalPainting {
 public:
  // width, height: pixels; piece: scale (x, y) and offset (z, w) from the whole sheet to the piece that the picture shows
  DecalPainting(int width, int height, Vector4 piece, bool isMirrored);
  DecalPainting(const DecalPainting&) = delete;  // the faces refer to `drawing`
  DecalPainting EmptyCopy() const { return {drawing.pixelWidth, drawing.pixelHeight, piece, isMirrored}; }

  Drawing drawing;

  // The car from above, with its nose pointing down: at y = 2.3. The bonnet ends at 0.8. Origin: the car's middle.
  DecalFace top;
  // The flank of a mirrored sheet, or the left and the right flank. Origin: the car's middle. The nose lies at x = 2.3, wheels at
  // 1.33 and -1.33, the shoulder at y = 0, the sill at 0.74. On the right flank, the nose points left, so x has the opposite sign.
  std::vector<DecalFace> flanks;

  float PixelsAcross() const { return top.toPixels.x.x; }  // pixels per metre across the car
  float MetersBelowShoulder(float pixelX) const;           // distance of a pixel on the first flank from the shoulder

  Owned<Texture> ToTexture() const;

 private:
  Vector4 piece;
  bool isMirrored;
};

// A decal with a paint function of its own. Decals.cpp generates all others from the words in their names.
struct DecalArt {
  std::string_view name;
  int width;   // pixels
  int height;  // pixels
  void (*paint)(DecalPainting& decal);
};
namespace decals {
std::span<const DecalArt> PictureWraps();  // DecalWraps.cpp
std::span<const DecalArt> PatternWraps();  // DecalPatterns.cpp
std::span<const DecalArt> CarDecals();     // DecalsOfCars.cpp
std::span<const DecalArt> TigerDecals();
std::span<const DecalArt> BlossomDecals();
std::span<const DecalArt> BirdDecals();
std::span<const DecalArt> OffroadDecals();
}  // namespace decals

}  // namespace content
