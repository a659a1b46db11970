// The licence plate at a car's tail, and the number on it.
#include <algorithm>
#include <span>
#include <string_view>
#include "content/cars/CarDetails.h"
#include "content/cars/HashPicks.h"

namespace content {
namespace {

class LicencePlate : public FaceDetails {
 public:
  explicit LicencePlate(CarShell& shell) : FaceDetails(shell, Face::Rear) {}
  void PressIntoTail();
  void Write();

 private:
  static constexpr float halfWidth = .30f;  // fraction of the car's half width
  struct Edges {                            // fractions of the tail's height
    float lower, upper;
  };
  Edges Measure() const;
  void WriteCharacter(std::string_view barNames, Vector2 lowerLeft, Vector2 size);
  Vector3 PointOnPlate(Vector2 point) const;

  std::vector<Triangle> plate;  // the plate's surface; it may be bent
};

// A stroke of a letter or digit. Upright strokes have half of its height, since the plate may be bent in the middle.
struct PlateBar {
  char name;
  bool isAcross = false;
  bool isOnRight = false;
  float bottom = 0;  // relative to the character's height
};

constexpr float barThickness = .2f;  // relative to the character's height; thinner lines would look broken in a race
constexpr PlateBar plateBars[] = {
    {.name = 'T', .isAcross = true, .bottom = 1 - barThickness},
    {.name = 'M', .isAcross = true, .bottom = .5f - barThickness / 2},
    {.name = 'B', .isAcross = true},
    {.name = 'l', .bottom = .5f},
    {.name = 'L'},
    {.name = 'r', .isOnRight = true, .bottom = .5f},
    {.name = 'R', .isOnRight = true},
};

// The letters and digits of plates, each as the names of its bars. Only characters that are easy to read in this form.
constexpr std::string_view letterBars[] = {
    "LlTMB",   // E
    "LlTM",    // F
    "LlRrM",   // H
    "LlB",     // L
    "LlRrB",   // U
    "LlTB",    // C
    "LlRrTM",  // A
    "LlTMr",   // P
};
constexpr std::string_view digitBars[] = {
    "Rr",       // 1
    "TRr",      // 7
    "lMRr",     // 4
    "LlRrTB",   // 0
    "lTMRr",    // 9
    "LlTMBRr",  // 8
};

}  // namespace

// Returns the edges of the plate, which must not overlap the bumper's ledge or bar.
LicencePlate::Edges LicencePlate::Measure() const {
  if (shape.darkTail) return {.465f, .63f};  // below the lamps, within the dark panel
  constexpr float ledge = .45f, height = .18f;
  float lower = ledge;
  if (shape.bumper != Bumper::None) {
    const float tailHeight = shell.DeckHeight(0, shell.tail) - shell.BottomHeight(shell.tail);  // m
    constexpr float barBottom = .25f;  // the bumper bar's lower edge (see Bumpers.cpp) and a small gap above the bar
    lower = std::max(ledge, barBottom + shape.bumperHeight / tailHeight);
  }
  return {lower, lower + height};
}

void LicencePlate::PressIntoTail() {
  const Edges edges = Measure();
  Press(Rectangle({-halfWidth, edges.lower}, {halfWidth, edges.upper}), Finish::Licence, /*depth=*/.012f);
}

// Writes a random number, which is always the same for the same car.
void LicencePlate::Write() {
  std::ranges::copy_if(sheet.triangles, std::back_inserter(plate), [](const Triangle& t) { return t.finish == Finish::Licence; });
  if (plate.empty()) return;
  const Edges edges = Measure();
  const Vector2 bottom = PointOnFace(0, edges.lower);
  const Vector2 top = PointOnFace(0, edges.upper);
  const float plateWidth = PointOnFace(halfWidth, 0).x * 2;

  constexpr std::string_view pattern = "1AAA111";  // A: a letter, 1: a digit
  // Characters fill 62 % of the plate's height, or less on a narrow plate: seven of them, with their gaps, are 6.3 times as wide as
  // they are high, and 7.2 leaves a margin on both sides.
  const float height = std::min((top.y - bottom.y) * .62f, plateWidth / 7.2f);
  const Vector2 size(height * .62f, height);
  const float step = size.x + height * .32f;

  HashPicks picks(shape.plate);
  for (size_t i = 0; i < pattern.size(); ++i) {
    const float fromMiddle = (float(i) - float(pattern.size() - 1) / 2.f) * step;
    const Vector2 lowerLeft = (bottom + top) / 2.f + Vector2(fromMiddle - size.x / 2, -height / 2);
    const std::span<const std::string_view> characters =
        pattern[i] == 'A' ? std::span<const std::string_view>(letterBars) : digitBars;
    const std::string_view barNames = characters[size_t(picks.Next(int(characters.size())))];
    WriteCharacter(barNames, lowerLeft, size);
  }
}

void LicencePlate::WriteCharacter(std::string_view barNames, Vector2 lowerLeft, Vector2 size) {
  const float thickness = barThickness * size.y;
  for (char name : barNames) {
    const PlateBar& bar = *std::ranges::find(plateBars, name, &PlateBar::name);
    const Vector2 low = lowerLeft + Vector2(bar.isOnRight ? size.x - thickness : 0, bar.bottom * size.y);
    const Vector2 high = low + (bar.isAcross ? Vector2(size.x, thickness) : Vector2(thickness, size.y / 2));
    std::vector<Vector3> corners;
    for (Vector2 corner : Rectangle(low, high)) corners.push_back(PointOnPlate(corner));
    sheet.AddPlate(corners, -Vector3Forward, Finish::Plastic, plate.front().part);
  }
}

// Returns the point just behind the plate's surface at x and y, where cameras behind the car see it.
Vector3 LicencePlate::PointOnPlate(Vector2 point) const {
  constexpr float offset = .007f;  // m
  float z = plate.front().corners[0].position.z;
  for (const Triangle& t : plate) {
    // The point is within the triangle if its weights for all three corners (the barycentric coordinates) are positive.
    const Vector3 a = t.corners[0].position;
    const Vector3 ab = t.corners[1].position - a;
    const Vector3 ac = t.corners[2].position - a;
    const float area = ab.x * ac.y - ab.y * ac.x;
    const float x = point.x - a.x;
    const float y = point.y - a.y;
    const float weightB = (x * ac.y - y * ac.x) / area;
    const float weightC = (ab.x * y - ab.y * x) / area;
    if (weightB >= 0 && weightC >= 0 && weightB + weightC <= 1) z = a.z + ab.z * weightB + ac.z * weightC;
  }
  return {point.x, point.y, z - offset};
}

void PressPlate(CarShell& shell) { LicencePlate(shell).PressIntoTail(); }
void WriteOnPlate(CarShell& shell) { LicencePlate(shell).Write(); }

}  // namespace content
