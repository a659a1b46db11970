#include "content/cars/DecalPainting.h"
#include <cmath>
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

// Returns the pixels per metre: the square root of the transform's determinant, which is the factor for areas.
float DecalFace::Scale() const { return std::sqrt(std::abs(toPixels.x.x * toPixels.y.y - toPixels.x.y * toPixels.y.x)); }

void DecalFace::Fill(const Path& path, const Paint& paint) const { drawing->Fill(ToPixels(path), ToPixels(paint)); }

void DecalFace::Outline(const Path& path, float thickness, const Paint& paint) const {
  drawing->Outline(ToPixels(path), thickness * Scale(), ToPixels(paint));
}

void DecalFace::Stroke(const Path& path, float thickness, const Paint& paint) const {
  drawing->Stroke(ToPixels(path), thickness * Scale(), ToPixels(paint));
}

void DecalFace::Write(std::string_view word, Vector2 middle, float height, const Paint& paint, float lean) const {
  const Lettering letters{.size = height / Lettering().Height(), .lean = lean};
  for (const Path& line : letters.Paths(word, middle - Vector2(letters.Width(word), height) / 2.f))
    Stroke(line, letters.thickness * letters.size, paint);
}

DecalFace DecalFace::At(Vector2 origin, float scale, float degrees) const {
  const float cosine = std::cos(degrees * Deg2Rad) * scale, sine = std::sin(degrees * Deg2Rad) * scale;
  const Affine move({cosine, sine}, {-sine, cosine}, origin);
  const Affine mirror({noseDirection, 0}, {0, 1}, {0, 0});
  return {drawing, toPixels * (mirror * move)};  // the nose now points right, so noseDirection is 1 again
}

// ---- the picture

// Where a face lies on its decal sheet, as (u, v): u runs across the car, v from its nose to its tail, both from 0 to 1.
struct FacePlace {
  Vector2 origin;
  Vector2 right, down;  // the directions that point right and down on the face
};

// Returns the transform from metres on a face to pixels of its picture. It has three steps: from metres to the whole decal sheet
// (u, v), then to the piece of the sheet that this picture covers (0 to 1), then to pixels. piece: see DecalPainting
static Affine FaceToPicture(int width, int height, Vector4 piece, const FacePlace& place) {
  const Vector2 pieceScale(piece.x, piece.y), pieceOffset(piece.z, piece.w);
  const Vector2 originInPiece = place.origin * pieceScale + pieceOffset;
  const Vector2 pictureSize(float(width), -float(height)), topLeft(0, float(height));  // v runs up, the picture's rows run down
  const Vector2 pixelsPerMeter = pieceScale * pictureSize / DecalMapping::unit;
  return {place.right * pixelsPerMeter, place.down * pixelsPerMeter, originInPiece * pictureSize + topLeft};
}

DecalPainting::DecalPainting(int width, int height, Vector4 piece, bool isMirrored)
    : drawing(width, height, 1), piece(piece), isMirrored(isMirrored) {
  constexpr float flankStart = DecalMapping::flankStart;
  const Vector2 across(1, 0), back(0, 1);
  const auto faceAt = [&](float u, Vector2 right, Vector2 down) {
    constexpr float middle = .5f;  // v, halfway between nose and tail
    return DecalFace{&drawing, FaceToPicture(width, height, piece, {{u, middle}, right, down})};
  };
  // paint.frag has the formulas for u, in which y is the place across the car sheet (see DecalMapping). On mirrored sheets, u is
  // .75 + y on the deck and .665 - |y| on the flanks; on others, it is .5 - y.
  if (isMirrored) {
    constexpr float middleLine = .75f, shoulder = .665f - flankStart;
    top = faceAt(middleLine, across, -back);
    flanks = {faceAt(shoulder, -back, -across)};
  } else {
    constexpr float middleLine = .5f, leftShoulder = middleLine - flankStart, rightShoulder = middleLine + flankStart;
    top = faceAt(middleLine, across, -back);
    flanks = {faceAt(leftShoulder, -back, -across), faceAt(rightShoulder, back, across)};
    flanks[1].noseDirection = -1;
  }
}

// On the first flank, down points along the x axis of the picture.
float DecalPainting::MetersBelowShoulder(float pixelX) const {
  return (pixelX - flanks[0].toPixels.origin.x) / flanks[0].toPixels.y.x;
}

// Converts a pixel of a drawing to a colour for textures. Drawings are premultiplied by alpha, textures aren't.
static Color WithoutPremultiplication(Vector4 pixel) {
  const float factor = pixel.a > 0 ? 1 / pixel.a : 0;
  return {pixel.r * factor, pixel.g * factor, pixel.b * factor, pixel.a};
}

// Returns the average colour of all half transparent pixels, weighted by their alpha.
static Color EdgeColorOf(const Drawing& drawing) {
  Vector4 sum(0);
  for (const Vector4& pixel : drawing.pixels)
    if (pixel.a > 0 && pixel.a < 1) sum += pixel;
  return WithoutPremultiplication(sum);
}

Owned<Texture> DecalPainting::ToTexture() const {
  // Texture filtering mixes the colour of transparent pixels into the edges of shapes. So they get the colour of these edges.
  Color transparent = EdgeColorOf(drawing);
  transparent.a = 0;
  Owned<Texture> picture = Texture::Create(drawing.pixelWidth, drawing.pixelHeight);
  picture->wrap = TextureWrap::Clamp;
  for (int y = 0; y < drawing.pixelHeight; ++y)
    for (int x = 0; x < drawing.pixelWidth; ++x) {
      const Vector4 pixel = drawing.pixels[size_t(y * drawing.pixelWidth + x)];
      const Color color = pixel.a > 0 ? WithoutPremultiplication(pixel) : transparent;
      picture->At(x, drawing.pixelHeight - 1 - y) = color.Packed();  // textures begin with the bottom row
    }
  return picture;
}

}  // namespace content
