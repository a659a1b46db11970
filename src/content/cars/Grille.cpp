// The grille, and the other openings in the nose.
//
// Outlines are fractions of the front face: x is 0 in the car's middle and 1 at the flank, y is 0 at the lower edge and 1 at the
// upper edge. Only the car's right half is built, so outlines that begin left of the middle (x < 0) are cut off there.
#include "content/cars/CarDetails.h"

namespace content {
namespace {

struct OpeningStyle {
  float depth = .03f;  // m
  Finish edge = Finish::Gap;
};

// A wide opening across the car's middle, with horizontal slats.
struct SlattedOpening {
  float halfWidth;
  float low, high;
  int slats;
  Finish edge = Finish::Gap;
};

class GrilleCutter : public FaceDetails {
 public:
  explicit GrilleCutter(CarShell& shell) : FaceDetails(shell, Face::Front) {}
  void CutAboveBumper();
  void CutIntoBumper();

 private:
  float LampStart() const;
  float GrilleEnd() const { return LampStart() - .02f; }  // x at which a grille between the lamps ends
  float BandEnd() const;

  void CutOpening(const std::vector<Vector2>& outline, const OpeningStyle& style = {});
  void CutSlattedOpening(const SlattedOpening& opening);
  void AddSlats(int count, Vector2 low, Vector2 high);
};

}  // namespace

// ---- widths, which depend on the lamps

// Returns the x at which the space for the lamps begins. Headlamps.cpp has their outlines.
float GrilleCutter::LampStart() const {
  switch (shape.lamp) {
    case LampStyle::Round: return .54f;
    case LampStyle::TwinRound: return .42f;
    case LampStyle::Square: return .53f;
    default: return .50f;
  }
}

// Returns the x at which a dark band across the face ends. Round lamps stand within such a band, and hidden lamps behind it.
float GrilleCutter::BandEnd() const {
  const bool includesLamps =
      shape.lamp == LampStyle::Round || shape.lamp == LampStyle::TwinRound || shape.lamp == LampStyle::Hidden;
  return includesLamps ? .90f : GrilleEnd();
}

// ---- openings

void GrilleCutter::CutOpening(const std::vector<Vector2>& outline, const OpeningStyle& style) {
  Press(outline, Finish::Grille, style.depth, style.edge);
}

// Adds bars across an opening. low, high: opposite corners of the opening
void GrilleCutter::AddSlats(int count, Vector2 low, Vector2 high) {
  constexpr float halfThickness = .012f;  // fraction of the face's height
  constexpr float height = .012f;         // m by which the bars stand out
  for (int i = 1; i <= count; i++) {
    const float y = LerpUnclamped(low.y, high.y, i / (count + 1.0f));
    Press(Rectangle({low.x, y - halfThickness}, {high.x, y + halfThickness}), Finish::Plastic, -height, Finish::Plastic);
  }
}

void GrilleCutter::CutSlattedOpening(const SlattedOpening& opening) {
  const auto& [halfWidth, low, high, slats, edge] = opening;
  CutOpening(Rectangle({-halfWidth, low}, {halfWidth, high}), {.edge = edge});
  AddSlats(slats, {-.5f, low}, {GrilleEnd(), high});
}

// Cuts the openings of old cars. Their bumper is a bar in front of the face, and the grille lies above this bar.
void GrilleCutter::CutAboveBumper() {
  const Finish edge = shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Gap;
  switch (shape.grille) {
    case Grille::None: break;
    case Grille::Split:
      CutOpening(Rectangle({.03f, .50f}, {.13f, .80f}), {.edge = Finish::Chrome});
      CutOpening(Rectangle({.16f, .54f}, {LampStart(), .76f}));
      break;
    case Grille::Bar: CutSlattedOpening({.halfWidth = BandEnd(), .low = .50f, .high = .80f, .slats = 3, .edge = edge}); break;
    default: CutSlattedOpening({.halfWidth = GrilleEnd(), .low = .56f, .high = .76f, .slats = 2, .edge = edge});
  }
  CutOpening(Rectangle({-.56f, .04f}, {.56f, .17f}));  // below the bumper
}

// Cuts the openings of other cars, whose face is the bumper.
void GrilleCutter::CutIntoBumper() {
  // Upright faces have a dark band that holds the lamps, unless their grille reaches as high.
  const bool hasBand = shape.noseLean < .7f && shape.grille != Grille::Bar && shape.grille != Grille::Split;
  if (hasBand) CutSlattedOpening({.halfWidth = BandEnd(), .low = .54f, .high = .80f, .slats = 3});
  const float heightScale = hasBand ? .8f : 1;  // keeps high openings below the band
  switch (shape.grille) {
    case Grille::Bar:
      CutOpening(
          {{-.5f, .42f}, {LampStart(), .42f}, {LampStart() - .06f, .78f}, {-.5f, .78f}}, {.depth = .035f, .edge = Finish::Chrome});
      AddSlats(4, {-.5f, .42f}, {LampStart() - .05f, .78f});
      CutOpening({{-.7f, .10f}, {.72f, .10f}, {.62f, .27f}, {-.62f, .27f}});  // the lower opening
      break;
    case Grille::Mouth:
      CutOpening({{-.5f, .12f}, {.52f, .12f}, {.44f, .56f * heightScale}, {-.44f, .56f * heightScale}}, {.depth = .04f});
      AddSlats(3, {-.4f, .12f}, {.45f, .56f * heightScale});
      CutOpening({{.62f, .14f}, {.88f, .16f}, {.86f, .38f}, {.58f, .30f}});  // beside the mouth
      break;
    case Grille::Split:
      CutOpening({{.04f, .50f}, {.26f, .50f}, {.30f, .76f}, {.04f, .76f}}, {.edge = Finish::Chrome});
      CutOpening({{-.6f, .10f}, {.66f, .10f}, {.56f, .36f}, {-.56f, .36f}}, {.depth = .035f});  // the lower opening
      AddSlats(1, {-.5f, .10f}, {.55f, .36f});
      break;
    case Grille::Smile:
      CutOpening({{-.45f, .12f}, {.45f, .12f}, {.62f, .42f}, {-.62f, .42f}}, {.depth = .04f});
      CutOpening({{.70f, .10f}, {.90f, .18f}, {.92f, .52f}, {.77f, .42f}}, {.depth = .04f});  // below the lamp
      AddSlats(1, {-.4f, .12f}, {.5f, .42f});
      break;
    case Grille::Slots:
      CutOpening(Rectangle({-.4f, .16f}, {.40f, .38f}));
      CutOpening(Rectangle({.48f, .16f}, {.84f, .38f}));
      break;
    case Grille::Oval: {
      std::vector<Vector2> oval;
      for (Vector2 point : Circle({0, 0}, 1, 20)) oval.push_back({point.x * .46f, (.38f + point.y * .22f) * heightScale});
      CutOpening(oval, {.depth = .04f, .edge = Finish::Chrome});
      AddSlats(2, {-.4f, .24f * heightScale}, {.36f, .52f * heightScale});
      break;
    }
    case Grille::Fangs:
      CutOpening({{-.5f, .10f}, {.56f, .10f}, {.50f, .34f}, {-.50f, .34f}}, {.depth = .04f});
      AddSlats(1, {-.4f, .10f}, {.48f, .34f});
      CutOpening({{.70f, .08f}, {.84f, .10f}, {.89f, .45f}, {.79f, .49f}}, {.depth = .04f});  // a fang below the lamp
      break;
    case Grille::None: CutOpening({{-.7f, .08f}, {.80f, .08f}, {.70f, .30f}, {-.66f, .30f}}); break;
  }
}

void AddGrille(CarShell& shell) {
  GrilleCutter cutter(shell);
  if (shell.shape.bumper == Bumper::None) cutter.CutIntoBumper();
  else cutter.CutAboveBumper();
}

}  // namespace content
