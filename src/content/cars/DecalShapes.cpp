#include "content/cars/DecalShapes.h"

namespace content::decals {

void FillAll(DecalPainting& decal, const Paint& paint) {
  decal.drawing.Fill(Path::Rectangle(-1, -1, decal.drawing.width + 2, decal.drawing.height + 2), paint);
}

Paint FromNoseToTail(const DecalPainting& decal, Color nose, Color tail) {
  // In the picture, the car's tail is at the top, and its nose at the bottom.
  return Paint::Down(tail, nose, decal.drawing.height * .15f, decal.drawing.height * .85f);
}

Path Mirrored(Path shape) {
  for (Path::Point& point : shape.points) point.position.x *= -1;
  return shape;
}

Tongue Mirrored(const Tongue& tongue) {
  const Vector2 flip(-1, 1);
  return {tongue.root * flip, tongue.tip * flip, tongue.width, -tongue.bend};
}

Path PathOf(const Tongue& tongue, float outset) {
  constexpr float widestAt = .45f;  // 0 at the tongue's root, 1 at its tip
  constexpr float tipOutset = 3;    // factor for the outset at the pointed tip, where the edge would otherwise look thinner
  const Vector2 spine = tongue.tip - tongue.root;
  const Vector2 direction = Normalized(spine), sideways(-direction.y, direction.x);
  const Vector2 root = tongue.root - direction * outset;
  const Vector2 middle = tongue.root + spine * widestAt + sideways * tongue.bend;
  const Vector2 tip = tongue.tip + direction * outset * tipOutset;

  // The outline leads from one corner of the root over the tip to the other corner. Curves don't reach their control points, so
  // these lie further out than the tongue is wide.
  constexpr float controlWidth = 1.3f;
  const float halfWidth = tongue.width / 2 + outset;
  const Vector2 from = root + sideways * halfWidth, to = root - sideways * halfWidth;
  const Vector2 firstControl = middle + sideways * halfWidth * controlWidth;
  const Vector2 secondControl = middle - sideways * halfWidth * controlWidth;
  return Path()
      .Move(from.x, from.y)
      .Curve(firstControl.x, firstControl.y, tip.x, tip.y)
      .Curve(secondControl.x, secondControl.y, to.x, to.y);
}

void PaintTongues(const DecalFace& face, const std::vector<Tongue>& tongues, const std::vector<Layer>& layers) {
  constexpr float minHalfWidth = .008f;  // m
  for (const Layer& layer : layers)
    for (const Tongue& tongue : tongues)
      if (tongue.width / 2 + layer.outset > minHalfWidth) face.Fill(PathOf(tongue, layer.outset), layer.ink);
}

void PaintWaves(const DecalFace& face, Vector2 low, Vector2 high, float radius, Color ink, Color line) {
  constexpr int rings = 5;  // number of rings in each disc, in alternating colours
  const auto paintDisc = [&](float x, float y) {
    for (int ring = 0; ring < rings; ++ring) {
      const float scale = 1 - float(ring) / rings;
      face.Fill(Path::Circle(x, y, radius * scale), ring % 2 ? ink : line);
    }
  };
  bool isIndented = false;
  for (float y = low.y; y < high.y + radius; y += radius * .5f) {
    for (float x = low.x + (isIndented ? radius : 0); x < high.x; x += radius * 2) paintDisc(x, y);
    isIndented = !isIndented;
  }
}

void PaintRoundel(const DecalFace& face, Vector2 center, float radius, std::string_view number, Color ring) {
  face.Fill(Path::Circle(center.x, center.y, radius * 1.14f), ring);
  face.Fill(Path::Circle(center.x, center.y, radius), inkWhite);
  face.Write(number, center, radius * 1.1f, inkBlack, /*lean=*/.12f);
}

void PaintTopNumbers(DecalPainting& decal, std::string_view number, Color ring) {
  constexpr float aheadOfScoops = 1.83f;  // m ahead of the car's middle; scoops in the bonnet lie further back
  PaintRoundel(decal.top, {0, aheadOfScoops}, .19f, number, ring);  // on the bonnet
  PaintRoundel(decal.top, {0, -.4f}, .3f, number, ring);            // on the roof
}

}  // namespace content::decals
