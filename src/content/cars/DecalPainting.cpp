#include "content/cars/DecalPainting.h"
#include "content/cars/DecalMapping.h"
#include "content/pictures/Lettering.h"

namespace content {

// ---- faces

Path DecalFace::ToPixels(Path path) const {
  for (Path::Point& point : path.points) point.position = toPixels(point.position);
  return path;
}
Paint DecalFace::ToPixels(Paint paint) const {
  paint.start = toPixels(paint.start);
  paint.end = toPixels(paint.end);
  return paint;
}
float DecalFace::Scale() const { return std::sqrt(std::abs(toPixels.x.x * toPixels.y.y - toPixels.x.y * toPixels.y.x)); }

void DecalFace::Fill(const Path& path, const Paint& paint) const { drawing->Fill(ToPixels(path), ToPixels(paint)); }
void DecalFace::Outline(const Path& path, float thickness, const Paint& paint) const {
  drawing->Outline(ToPixels(path), thickness * Scale(), ToPixels(paint));
}
void DecalFace::Stroke(const Path& path, float thickness, const Paint& paint) const {
  drawing->Stroke(ToPixels(path), thickness * Scale(), ToPixels(paint));
}

void DecalFace::Write(std::string_view word, Vector2 middle, float height, const Paint& paint, float lean) const {
  const Lettering letters{.size = height / 16.6f, .lean = lean};  // letters are 14 high, with strokes of 2.6
  for (const Path& line : letters.Paths(word, middle - Vector2(letters.Width(word), height) / 2.f))
    Stroke(line, letters.thickness * letters.size, paint);
}

DecalFace DecalFace::At(Vector2 origin, float scale, float degrees, bool turnsWithNose) const {
  const float flip = turnsWithNose ? nose : 1, c = std::cos(degrees * Deg2Rad) * scale, s = std::sin(degrees * Deg2Rad) * scale;
  return {drawing, toPixels * Affine({c * flip, s}, {-s * flip, c}, {origin.x * flip, origin.y}), turnsWithNose ? 1 : nose};
}

// ---- the picture

// Transform from a face to its picture. origin: the face's origin on the decal sheet (u, v); x, y: the sheet's directions that are
// right and down on the face.
static Affine OnSheet(int width, int height, Vector4 piece, Vector2 origin, Vector2 x, Vector2 y) {
  const Vector2 size(float(width), -float(height)), scale = Vector2(piece.x, piece.y) * size / DecalMapping::unit;
  return {
      x * scale, y * scale, (origin * Vector2(piece.x, piece.y) + Vector2(piece.z, piece.w)) * size + Vector2(0, float(height))};
}

DecalPainting::DecalPainting(int width, int height, Vector4 piece, bool isMirrored) : drawing(width, height, 1) {
  const auto face = [&](Vector2 origin, Vector2 x, Vector2 y, float nose = 1) {
    return DecalFace{&drawing, OnSheet(width, height, piece, origin, x, y), nose};
  };
  const Vector2 across(1, 0), back(0, 1);
  // Positions of the car's middle line and of its shoulders in the decal texture; see paint.frag.
  top = face({isMirrored ? .75f : .5f, .5f}, across, -back);
  if (isMirrored) flanks = {face({.51f, .5f}, -back, -across)};
  else flanks = {face({.345f, .5f}, -back, -across), face({.655f, .5f}, back, across, -1)};
}

Owned<Texture> DecalPainting::ToTexture() const {
  // Transparent pixels get the average colour of the edges, since texture filtering mixes their colour in.
  Vector4 edges(0);
  for (const Vector4& pixel : drawing.pixels)
    if (pixel.a > 0 && pixel.a < 1) edges += pixel;
  Owned<Texture> picture = Texture::Create(drawing.pixelWidth, drawing.pixelHeight);
  picture->wrap = TextureWrap::Clamp;
  for (int y = 0; y < drawing.pixelHeight; ++y)
    for (int x = 0; x < drawing.pixelWidth; ++x) {
      const Vector4 pixel = drawing.pixels[size_t(y * drawing.pixelWidth + x)], source = pixel.a > 0 ? pixel : edges;
      const float scale = source.a > 0 ? 1 / source.a : 0;
      picture->At(x, drawing.pixelHeight - 1 - y) = Color{source.r * scale, source.g * scale, source.b * scale, pixel.a}.Packed();
    }
  return picture;
}

}  // namespace content
