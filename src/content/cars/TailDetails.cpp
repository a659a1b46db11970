// What is cut and pressed into the rear face: lamps, licence plate, diffuser.
#include <algorithm>
#include <cmath>
#include <string_view>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

class TailDetails : public FaceDetails {
 public:
  explicit TailDetails(CarShell& shell) : FaceDetails(shell, Face::Rear) {}
  void CutRear();
  void WriteOnPlate();

 private:
  void CutTailLamps();
  void BuildDiffuser();
  Vector2 PlateHeights() const;
};

}  // namespace

// Red glass over a dark housing, with lit areas.
void TailDetails::CutTailLamps() {
  auto glass = [&](const std::vector<Vector2>& polygon) { Press(polygon, Finish::LampRed, -.006f, Finish::LampRed); };
  auto light = [&](const std::vector<Vector2>& polygon) { Press(polygon, Finish::LampRear, .004f, Finish::LampRed); };
  switch (shape.tail) {
    case Tail::Rounds:
      for (float x : {.52f, .78f}) {
        PressRound({x, .72f}, 0.082f, Finish::LampHousing, 0.006f);
        PressRound({x, .72f}, 0.068f, Finish::LampRear, -0.012f, Finish::LampHousing);
        PressRound({x, .72f}, 0.050f, Finish::LampRed, .004f, Finish::LampRed);
        PressRound({x, .72f}, 0.024f, Finish::LampRear, -.004f, Finish::LampRed);
      }
      break;
    case Tail::Blocks:
      Press({{.50f, .58f}, {.97f, .58f}, {.97f, .86f}, {.50f, .86f}}, Finish::LampHousing, 0.012f);
      glass({{.655f, .605f}, {.955f, .605f}, {.955f, .86f}, {.655f, .86f}});
      light({{.68f, .75f}, {.93f, .75f}, {.93f, .825f}, {.68f, .825f}});
      light({{.68f, .63f}, {.93f, .63f}, {.93f, .70f}, {.68f, .70f}});
      Press({{.53f, .73f}, {.63f, .73f}, {.63f, .83f}, {.53f, .83f}}, Finish::Indicator, 0);
      Press({{.53f, .61f}, {.63f, .61f}, {.63f, .70f}, {.53f, .70f}}, Finish::LampLens, 0);
      break;
    case Tail::Bar:
      Press({{-.95f, .64f}, {.95f, .64f}, {.95f, .86f}, {-.95f, .86f}}, Finish::LampHousing, 0.016f);
      glass({{-.93f, .68f}, {.93f, .68f}, {.93f, .86f}, {-.93f, .86f}});
      light({{-.90f, .73f}, {.90f, .73f}, {.90f, .80f}, {-.90f, .80f}});
      break;
    case Tail::Blades:
      Press({{.40f, .70f}, {.97f, .62f}, {.99f, .88f}, {.44f, .84f}}, Finish::LampHousing, 0.012f);
      glass({{.43f, .73f}, {.97f, .665f}, {.985f, .88f}, {.45f, .84f}});
      light({{.46f, .765f}, {.955f, .745f}, {.965f, .825f}, {.49f, .80f}});
      break;
    case Tail::Towers:
      Press({{.765f, .47f}, {.99f, .45f}, {.99f, .93f}, {.785f, .91f}}, Finish::LampHousing, 0.010f);
      glass({{.785f, .495f}, {.975f, .475f}, {.98f, .93f}, {.80f, .91f}});
      light({{.815f, .70f}, {.95f, .695f}, {.95f, .87f}, {.825f, .86f}});
      light({{.81f, .53f}, {.95f, .52f}, {.95f, .60f}, {.812f, .60f}});
      break;
    case Tail::Rings:  // a large one outside, a small one inside
      for (auto [x, radius] : {std::pair(.50f, .064f), {.78f, .094f}}) {
        PressRound({x, .70f}, radius, Finish::LampHousing, .008f);
        PressRound({x, .70f}, radius * .86f, Finish::LampRear, -.014f, Finish::LampHousing);
        PressRound({x, .70f}, radius * .62f, Finish::LampRed, .006f, Finish::LampRed);
        PressRound({x, .70f}, radius * .26f, Finish::LampRear, -.004f, Finish::LampRed);
      }
      break;
    case Tail::Triple:  // three upright bars on each side
      Press({{.40f, .58f}, {.95f, .58f}, {.95f, .87f}, {.40f, .87f}}, Finish::LampHousing, .014f);
      for (float x : {.43f, .605f, .78f}) {
        glass({{x, .61f}, {x + .14f, .61f}, {x + .14f, .84f}, {x, .84f}});
        light({{x + .03f, .64f}, {x + .11f, .64f}, {x + .11f, .81f}, {x + .03f, .81f}});
      }
      break;
    case Tail::Corners:
      Press({{.60f, .58f}, {.97f, .56f}, {.98f, .90f}, {.64f, .86f}}, Finish::LampHousing, 0.012f);
      glass({{.63f, .61f}, {.965f, .595f}, {.975f, .90f}, {.65f, .86f}});
      light({{.66f, .76f}, {.95f, .78f}, {.95f, .85f}, {.67f, .815f}});
      light({{.645f, .625f}, {.71f, .62f}, {.72f, .745f}, {.66f, .745f}});
      break;
  }
}

void TailDetails::CutRear() {
  float diffuserTop = .20f;
  if (shape.diffuser == Diffuser::Deep) diffuserTop = .37f;
  else if (shape.diffuser == Diffuser::Fins) diffuserTop = .30f;
  if (shape.darkTail)
    Press({{-.93f, .44f}, {.93f, .44f}, {.95f, .90f}, {-.95f, .90f}}, Finish::Grille, 0.025f,
        shape.chromeTrim ? Finish::Chrome : Finish::Paint);
  CutTailLamps();
  const Vector2 plateHeights = PlateHeights();
  Press(
      {{-.30f, plateHeights.x}, {.30f, plateHeights.x}, {.30f, plateHeights.y}, {-.30f, plateHeights.y}}, Finish::Licence, 0.012f);
  Press({{-.78f, -.1f}, {.78f, -.1f}, {.68f, diffuserTop}, {-.68f, diffuserTop}}, Finish::Plastic, 0.03f);
  BuildDiffuser();
  AssignPart(CarPart::Rear, {{shell.tail - 0.2f, 0}, {shell.tail + 0.30f, 0}, {shell.tail + 0.30f, 2}, {shell.tail - 0.2f, 2}});
}

// Fins that stand out a little along the bumper's foot and leave room for the exhausts.
void TailDetails::BuildDiffuser() {
  if (shape.diffuser == Diffuser::Strip) return;
  constexpr float halfThickness = .008f;
  const bool isDeep = shape.diffuser == Diffuser::Deep, hasMiddleExhaust = shape.exhausts == ExhaustLayout::Middle;
  const float bottom = shell.BottomHeight(shell.tail) - .01f, top = bottom + (isDeep ? .20f : .14f), depth = isDeep ? .055f : .035f,
              front = shell.tail + .3f;
  for (float fraction : hasMiddleExhaust ? std::array{.24f, .42f, .60f} : std::array{.12f, .28f, .66f}) {
    const float x = fraction * shell.maxHalfWidth;
    std::vector<Vector3> edge;
    for (float heightFraction : {0.f, .25f, .6f, 1.f}) {
      const float y = LerpUnclamped(bottom, top, heightFraction);
      edge.push_back({x, y, shell.FlankPoint(shell.outline.size() - 1, y).z - depth * (1 - heightFraction * heightFraction)});
    }
    const Vector3 sideways(halfThickness, 0, 0);
    for (Vector3 side : {-sideways, sideways}) {
      std::vector<Vector3> face{Vector3(x, bottom, front) + side};
      for (Vector3 point : edge) face.push_back(point + side);
      face.push_back(Vector3(x, top, front) + side);
      sheet.AddPlate(face, side, Finish::Carbon, CarPart::Rear);
    }
    for (size_t i = 0; i + 1 < edge.size(); i++)
      sheet.AddPlate({edge[i] - sideways, edge[i] + sideways, edge[i + 1] + sideways, edge[i + 1] - sideways}, {0, 0, -1},
          Finish::Carbon, CarPart::Rear);
  }
}

// The plate stays clear of the bumper's ledge, or of its bar.
Vector2 TailDetails::PlateHeights() const {
  if (shape.darkTail) return {.465f, .63f};
  const float bar = shape.bumper == Bumper::None
      ? 0
      : .25f + shape.bumperHeight / (shell.DeckHeight(0, shell.tail) - shell.BottomHeight(shell.tail));
  const float bottom = std::max(.45f, bar);
  return {bottom, bottom + .18f};
}

// Returns the point just in front of the licence plate's surface at x and y.
static Vector3 PointOnPlate(const std::vector<Triangle>& plate, Vector2 point) {
  constexpr float offset = .007f;  // m
  float depth = plate.front().corners[0].position.z;
  for (const Triangle& t : plate) {
    const Vector3 a = t.corners[0].position, ab = t.corners[1].position - a, ac = t.corners[2].position - a;
    const float area = ab.x * ac.y - ab.y * ac.x, x = point.x - a.x, y = point.y - a.y;
    const float b = (x * ac.y - y * ac.x) / area, c = (ab.x * y - ab.y * x) / area;
    if (b >= 0 && c >= 0 && b + c <= 1) depth = a.z + ab.z * b + ac.z * c;
  }
  return {point.x, point.y, depth - offset};
}

// Bars that make up letters and digits: across at the top, middle and foot (T, M, B); upright on the left and right, in the lower
// half (L, R) and the upper one (l, r), as the plate may be bent between them.
static float BarBottom(char bar, float thickness) {  // relative to the letter's height
  switch (bar) {
    case 'T': return 1 - thickness;
    case 'M': return .5f - thickness / 2;
    case 'l':
    case 'r': return .5f;
    default: return 0;
  }
}

void TailDetails::WriteOnPlate() {
  static constexpr const char* letters[] = {"LlTMB", "LlTM", "LlRrM", "LlB", "LlRrB", "LlTB", "LlRrTM", "LlTMr"};
  static constexpr const char* digits[] = {"Rr", "TRr", "lMRr", "LlRrTB", "lTMRr", "LlTMBRr"};
  constexpr int count = 7;
  constexpr float bar = .2f;  // relative to a letter's height; thick enough for whole lines in the player's view
  const Vector2 plateHeights = PlateHeights(), middle = (PointOnFace(0, plateHeights.x) + PointOnFace(0, plateHeights.y)) / 2.f;
  const float plateWidth = PointOnFace(.30f, 0).x * 2;
  const float height = std::min((PointOnFace(0, plateHeights.y).y - PointOnFace(0, plateHeights.x).y) * .62f, plateWidth / 7.2f);
  const float width = height * .62f, step = width + height * .32f;
  std::vector<Triangle> plateTriangles;
  std::ranges::copy_if(
      sheet.triangles, std::back_inserter(plateTriangles), [](const Triangle& t) { return t.finish == Finish::Licence; });
  uint32_t random = shape.plate;
  for (int i = 0; i < count && !plateTriangles.empty(); ++i) {
    random = random * 1664525u + 1013904223u;
    const bool isLetter = i > 0 && i < 4;  // a digit, three letters, three digits
    const Vector2 origin = middle + Vector2((float(i) - (count - 1) / 2.f) * step - width / 2, -height / 2);
    const std::string_view parts =
        isLetter ? letters[(random >> 16) % std::size(letters)] : digits[(random >> 16) % std::size(digits)];
    for (char part : parts) {
      const bool isAcross = part == 'T' || part == 'M' || part == 'B', isOnRight = part == 'R' || part == 'r';
      const Vector2 low = origin + Vector2(isOnRight ? width - bar * height : 0, BarBottom(part, bar) * height);
      const Vector2 top = low + (isAcross ? Vector2(width, bar * height) : Vector2(bar * height, height / 2));
      std::vector<Vector3> corners;
      for (Vector2 corner : {low, Vector2(top.x, low.y), top, Vector2(low.x, top.y)})
        corners.push_back(PointOnPlate(plateTriangles, corner));
      sheet.AddPlate(corners, {0, 0, -1}, Finish::Plastic, plateTriangles.front().part);
    }
  }
}

void AddTailDetails(CarShell& shell) { TailDetails(shell).CutRear(); }
void WriteOnPlate(CarShell& shell) { TailDetails(shell).WriteOnPlate(); }

}  // namespace content
