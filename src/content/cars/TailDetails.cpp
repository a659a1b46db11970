// The details of the rear face: lamps, licence plate, diffuser. Outlines are in the coordinates of FaceDetails: x is 0 in the car's
// middle and 1 at the flank, y is 0 at the lower edge and 1 at the upper one. Outlines that begin left of the middle (x < 0) are
// cut off there, since the left half is a mirror image.
#include <algorithm>
#include <cmath>
#include <span>
#include <string_view>
#include "content/cars/CarDetails.h"
#include "content/cars/HashPicks.h"

namespace content {
namespace {

constexpr float plateHalfWidth = .30f;  // half the width of the licence plate, relative to half the car's width

class TailDetails : public FaceDetails {
 public:
  explicit TailDetails(CarShell& shell) : FaceDetails(shell, Face::Rear) {}
  void CutRear();
  void WriteOnPlate();

 private:
  struct Disc {
    float radius;
    float depth;  // m; negative: raised
  };
  struct RoundLamp {  // from the outside to the middle
    Disc housing, ring, glass, core;
  };
  void PressRoundLamp(Vector2 center, const RoundLamp& lamp);
  void CutRoundTailLamps();
  void CutTailLamps();
  void BuildDiffuser();
  struct FinSize {
    float bottom, top;  // heights
    float depth;        // m by which the fin's foot stands out
  };
  void AddFin(float x, const FinSize& size);
  void WriteCharacter(std::string_view bars, Vector2 origin, Vector2 size, const std::vector<Triangle>& plate);
  struct PlateEdges {
    float lower, upper;
  };
  PlateEdges MeasurePlate() const;
};

}  // namespace

// Presses a lamp of a ring of light round red glass, with a light in its middle.
void TailDetails::PressRoundLamp(Vector2 center, const RoundLamp& lamp) {
  PressRound(center, lamp.housing.radius, Finish::LampHousing, lamp.housing.depth);
  PressRound(center, lamp.ring.radius, Finish::LampRear, lamp.ring.depth, Finish::LampHousing);
  PressRound(center, lamp.glass.radius, Finish::LampRed, lamp.glass.depth, Finish::LampRed);
  PressRound(center, lamp.core.radius, Finish::LampRear, lamp.core.depth, Finish::LampRed);
}

// Cuts two round lamps on each side. Those of Tail::Rings are deeper, and have a wider ring of light.
void TailDetails::CutRoundTailLamps() {
  if (shape.tail == Tail::Rings) {
    const auto ringLamp = [](float r) {
      return RoundLamp{.housing = {r, .008f}, .ring = {r * .86f, -.014f}, .glass = {r * .62f, .006f}, .core = {r * .26f, -.004f}};
    };
    PressRoundLamp({.50f, .70f}, ringLamp(.064f));
    PressRoundLamp({.78f, .70f}, ringLamp(.094f));
  } else {
    const RoundLamp lamp{.housing = {.082f, .006f}, .ring = {.068f, -.012f}, .glass = {.050f, .004f}, .core = {.024f, -.004f}};
    for (float x : {.52f, .78f}) PressRoundLamp({x, .72f}, lamp);
  }
}

// Cuts tail lamps of red glass over a dark housing, with lit areas.
void TailDetails::CutTailLamps() {
  constexpr float glassHeight = .006f, lightDepth = .004f;  // m; the glass stands out, and the light lies in it
  const auto housing = [&](const std::vector<Vector2>& polygon, float depth) { Press(polygon, Finish::LampHousing, depth); };
  const auto glass = [&](const std::vector<Vector2>& polygon) { Press(polygon, Finish::LampRed, -glassHeight, Finish::LampRed); };
  const auto light = [&](const std::vector<Vector2>& polygon) { Press(polygon, Finish::LampRear, lightDepth, Finish::LampRed); };
  switch (shape.tail) {
    case Tail::Rounds:
    case Tail::Rings: CutRoundTailLamps(); break;
    case Tail::Blocks:  // two lit blocks, with an indicator and a reversing lamp beside them
      housing(Rectangle({.50f, .58f}, {.97f, .86f}), .012f);
      glass(Rectangle({.655f, .605f}, {.955f, .86f}));
      light(Rectangle({.68f, .75f}, {.93f, .825f}));
      light(Rectangle({.68f, .63f}, {.93f, .70f}));
      Press(Rectangle({.53f, .73f}, {.63f, .83f}), Finish::Indicator, 0);
      Press(Rectangle({.53f, .61f}, {.63f, .70f}), Finish::LampLens, 0);
      break;
    case Tail::Bar:  // one light across the whole tail
      housing(Rectangle({-.95f, .64f}, {.95f, .86f}), .016f);
      glass(Rectangle({-.93f, .68f}, {.93f, .86f}));
      light(Rectangle({-.90f, .73f}, {.90f, .80f}));
      break;
    case Tail::Blades:  // a narrow, slanted light
      housing({{.40f, .70f}, {.97f, .62f}, {.99f, .88f}, {.44f, .84f}}, .012f);
      glass({{.43f, .73f}, {.97f, .665f}, {.985f, .88f}, {.45f, .84f}});
      light({{.46f, .765f}, {.955f, .745f}, {.965f, .825f}, {.49f, .80f}});
      break;
    case Tail::Towers:  // two lights above each other, at the car's corner
      housing({{.765f, .47f}, {.99f, .45f}, {.99f, .93f}, {.785f, .91f}}, .010f);
      glass({{.785f, .495f}, {.975f, .475f}, {.98f, .93f}, {.80f, .91f}});
      light({{.815f, .70f}, {.95f, .695f}, {.95f, .87f}, {.825f, .86f}});
      light({{.81f, .53f}, {.95f, .52f}, {.95f, .60f}, {.812f, .60f}});
      break;
    case Tail::Triple:  // three upright bars on each side
      housing(Rectangle({.40f, .58f}, {.95f, .87f}), .014f);
      for (float x : {.43f, .605f, .78f}) {
        glass(Rectangle({x, .61f}, {x + .14f, .84f}));
        light(Rectangle({x + .03f, .64f}, {x + .11f, .81f}));
      }
      break;
    case Tail::Corners:  // an L-shaped light
      housing({{.60f, .58f}, {.97f, .56f}, {.98f, .90f}, {.64f, .86f}}, .012f);
      glass({{.63f, .61f}, {.965f, .595f}, {.975f, .90f}, {.65f, .86f}});
      light({{.66f, .76f}, {.95f, .78f}, {.95f, .85f}, {.67f, .815f}});
      light({{.645f, .625f}, {.71f, .62f}, {.72f, .745f}, {.66f, .745f}});
      break;
  }
}

static float DiffuserTop(Diffuser diffuser) {
  switch (diffuser) {
    case Diffuser::Strip: return .20f;
    case Diffuser::Fins: return .30f;
    case Diffuser::Deep: return .37f;
  }
  return 0;
}

void TailDetails::CutRear() {
  if (shape.darkTail)  // a panel round lamps and plate
    Press({{-.93f, .44f}, {.93f, .44f}, {.95f, .90f}, {-.95f, .90f}}, Finish::Grille, .025f,
        shape.chromeTrim ? Finish::Chrome : Finish::Paint);
  CutTailLamps();
  const auto [lowerEdge, upperEdge] = MeasurePlate();
  Press(Rectangle({-plateHalfWidth, lowerEdge}, {plateHalfWidth, upperEdge}), Finish::Licence, .012f);

  const float diffuserTop = DiffuserTop(shape.diffuser);
  Press({{-.78f, -.1f}, {.78f, -.1f}, {.68f, diffuserTop}, {-.68f, diffuserTop}}, Finish::Plastic, .03f);
  BuildDiffuser();
  AssignPart(CarPart::Rear, Rectangle({shell.tail - .2f, 0}, {shell.tail + .30f, 2}));
}

// Builds fins that stand out a little along the bumper's foot and leave room for the exhausts.
void TailDetails::BuildDiffuser() {
  if (shape.diffuser == Diffuser::Strip) return;
  const bool isDeep = shape.diffuser == Diffuser::Deep, hasMiddleExhaust = shape.exhausts == ExhaustLayout::Middle;
  const float bottom = shell.BottomHeight(shell.tail) - .01f, height = isDeep ? .20f : .14f;
  const FinSize size{.bottom = bottom, .top = bottom + height, .depth = isDeep ? .055f : .035f};
  // Positions of the fins, relative to the car's half width. Exhausts stand in the middle, or between the second and the third fin.
  for (float fraction : hasMiddleExhaust ? std::array{.24f, .42f, .60f} : std::array{.12f, .28f, .66f})
    AddFin(fraction * shell.maxHalfWidth, size);
}

// Adds an upright fin: two sides, and the edge between them, which curves back to the tail.
void TailDetails::AddFin(float x, const FinSize& size) {
  const auto& [bottom, top, depth] = size;
  const float front = shell.tail + .3f;  // hidden in the car
  std::vector<Vector3> edge;
  for (float heightFraction : {0.f, .25f, .6f, 1.f}) {
    const float y = LerpUnclamped(bottom, top, heightFraction);
    edge.push_back({x, y, shell.FlankPoint(shell.outline.size() - 1, y).z - depth * (1 - heightFraction * heightFraction)});
  }
  const Vector3 halfThickness(.008f, 0, 0);
  for (Vector3 side : {-halfThickness, halfThickness}) {
    std::vector<Vector3> corners{Vector3(x, bottom, front) + side};
    for (Vector3 point : edge) corners.push_back(point + side);
    corners.push_back(Vector3(x, top, front) + side);
    sheet.AddPlate(corners, side, Finish::Carbon, CarPart::Rear);
  }
  for (size_t i = 0; i + 1 < edge.size(); i++)
    sheet.AddPlate({edge[i] - halfThickness, edge[i] + halfThickness, edge[i + 1] + halfThickness, edge[i + 1] - halfThickness},
        {0, 0, -1}, Finish::Carbon, CarPart::Rear);
}

// ---- the licence plate

// Returns the edges of the licence plate, which stays clear of the bumper's ledge, or of its bar.
TailDetails::PlateEdges TailDetails::MeasurePlate() const {
  if (shape.darkTail) return {.465f, .63f};  // below the lamps, within the dark panel
  constexpr float ledge = .45f, height = .18f;
  float lower = ledge;
  if (shape.bumper != Bumper::None) {
    const float faceHeight = shell.DeckHeight(0, shell.tail) - shell.BottomHeight(shell.tail);  // m
    constexpr float barBottom = .25f;  // the bumper bar's lower edge (see Bumpers.cpp) and a small gap above the bar
    lower = std::max(ledge, barBottom + shape.bumperHeight / faceHeight);
  }
  return {lower, lower + height};
}

// Returns the point just in front of the licence plate's surface at x and y. The plate may be bent, so this finds the triangle that
// contains the point, by its weights b and c for the triangle's second and third corner.
static Vector3 PointOnPlate(const std::vector<Triangle>& plate, Vector2 point) {
  constexpr float offset = .007f;  // m
  float depth = plate.front().corners[0].position.z;
  for (const Triangle& t : plate) {
    const Vector3 a = t.corners[0].position, ab = t.corners[1].position - a, ac = t.corners[2].position - a;
    const float area = ab.x * ac.y - ab.y * ac.x;
    const float x = point.x - a.x, y = point.y - a.y;
    const float b = (x * ac.y - y * ac.x) / area, c = (ab.x * y - ab.y * x) / area;
    if (b >= 0 && c >= 0 && b + c <= 1) depth = a.z + ab.z * b + ac.z * c;
  }
  return {point.x, point.y, depth - offset};
}

// Letters and digits on the plate consist of bars, each with a letter of its own: bars across at the top, middle and foot (T, M,
// B); and upright ones on the left and right, in the lower half (L, R) and the upper one (l, r), as the plate may be bent between
// them.

// Returns the height of a bar's lower edge, relative to the letter's height.
static float BarBottom(char bar, float thickness) {
  switch (bar) {
    case 'T': return 1 - thickness;
    case 'M': return .5f - thickness / 2;
    case 'l':
    case 'r': return .5f;
    default: return 0;
  }
}

// Adds a letter or a digit. origin: its lower left corner
void TailDetails::WriteCharacter(std::string_view bars, Vector2 origin, Vector2 size, const std::vector<Triangle>& plate) {
  // thickness of the bars, relative to the letter's height; thinner lines would look broken in a race
  constexpr float thickness = .2f;
  for (char bar : bars) {
    const bool isAcross = bar == 'T' || bar == 'M' || bar == 'B';
    const bool isOnRight = bar == 'R' || bar == 'r';
    const float barWidth = thickness * size.y;
    const Vector2 low = origin + Vector2(isOnRight ? size.x - barWidth : 0, BarBottom(bar, thickness) * size.y);
    const Vector2 high = low + (isAcross ? Vector2(size.x, barWidth) : Vector2(barWidth, size.y / 2));
    std::vector<Vector3> corners;
    for (Vector2 corner : Rectangle(low, high)) corners.push_back(PointOnPlate(plate, corner));
    sheet.AddPlate(corners, {0, 0, -1}, Finish::Plastic, plate.front().part);
  }
}

void TailDetails::WriteOnPlate() {
  struct Character {
    char name;
    std::string_view bars;
  };
  // Only characters that are easy to read when they consist of these bars
  static constexpr Character letters[] = {
      {'E', "LlTMB"}, {'F', "LlTM"}, {'H', "LlRrM"}, {'L', "LlB"}, {'U', "LlRrB"}, {'C', "LlTB"}, {'A', "LlRrTM"}, {'P', "LlTMr"}};
  static constexpr Character digits[] = {
      {'1', "Rr"}, {'7', "TRr"}, {'4', "lMRr"}, {'0', "LlRrTB"}, {'9', "lTMRr"}, {'8', "LlTMBRr"}};
  constexpr std::string_view pattern = "1AAA111";  // A: a letter, 1: a digit

  std::vector<Triangle> plate;
  std::ranges::copy_if(sheet.triangles, std::back_inserter(plate), [](const Triangle& t) { return t.finish == Finish::Licence; });
  if (plate.empty()) return;
  const auto [lowerEdge, upperEdge] = MeasurePlate();
  const Vector2 bottom = PointOnFace(0, lowerEdge), top = PointOnFace(0, upperEdge);
  const float plateWidth = PointOnFace(plateHalfWidth, 0).x * 2;

  // The characters have .62 of the plate's height, or less if seven of them, with their gaps, would fill more than 7/8 of its
  // width.
  const float height = std::min((top.y - bottom.y) * .62f, plateWidth / 7.2f);
  const float width = height * .62f, gap = height * .32f, step = width + gap;

  HashPicks picks(shape.plate);
  for (size_t i = 0; i < pattern.size(); ++i) {
    const float fromMiddle = (float(i) - float(pattern.size() - 1) / 2.f) * step;
    const Vector2 origin = (bottom + top) / 2.f + Vector2(fromMiddle - width / 2, -height / 2);
    const std::span<const Character> characters = pattern[i] == 'A' ? std::span<const Character>(letters) : digits;
    WriteCharacter(characters[size_t(picks.Next(int(characters.size())))].bars, origin, {width, height}, plate);
  }
}

void AddTailDetails(CarShell& shell) { TailDetails(shell).CutRear(); }
void WriteOnPlate(CarShell& shell) { TailDetails(shell).WriteOnPlate(); }

}  // namespace content
