#include "content/cars/DecalShapes.h"

namespace content::decals {

void FillAll(DecalPainting& p, const Paint& paint) {
  p.drawing.Fill(Path::Rectangle(-1, -1, p.drawing.width + 2, p.drawing.height + 2), paint);
}
Paint FromNoseToTail(const DecalPainting& p, Colour nose, Colour tail) {
  return Paint::Down(tail, nose, p.drawing.height * .15f, p.drawing.height * .85f);
}
Path Mirrored(Path shape) {
  for (Path::Point& point : shape.points) point.at.x *= -1;
  return shape;
}

Path Outline(const Tongue& t, float grow) {
  const Vector2 way = t.tip - t.root;
  const Vector2 ahead = Normalized(way);
  const Vector2 side(-ahead.y, ahead.x);
  const Vector2 tip = t.tip + ahead * grow * 3.f;
  const Vector2 root = t.root - ahead * grow;
  const Vector2 middle = t.root + way * .45f + side * t.bend;
  const float half = t.width / 2 + grow;
  const Vector2 a = root + side * half, b = middle + side * half * 1.3f, c = middle - side * half * 1.3f, e = root - side * half;
  return Path().Move(a.x, a.y).Curve(b.x, b.y, tip.x, tip.y).Curve(c.x, c.y, e.x, e.y);
}
void Burn(const DecalFace& face, const std::vector<Tongue>& fire, const std::vector<Layer>& layers) {
  for (const Layer& layer : layers)
    for (const Tongue& tongue : fire)
      if (tongue.width / 2 + layer.grow > .008f) face.Fill(Outline(tongue, layer.grow), layer.ink);
}

void PaintWaves(const DecalFace& face, Vector2 low, Vector2 high, float radius, Colour ink, Colour line) {
  int row = 0;
  for (float y = low.y; y < high.y + radius; y += radius * .5f, ++row)
    for (float x = low.x + (row % 2 ? radius : 0); x < high.x; x += radius * 2)
      for (int ring = 0; ring < 5; ++ring) face.Fill(Path::Circle(x, y, radius * (1 - float(ring) * .2f)), ring % 2 ? ink : line);
}

}  // namespace content::decals
