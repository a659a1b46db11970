// Details that are cut and pressed into the front face: grilles, headlamps, and the seam of the bumper. Outlines are in the
// coordinates of FaceDetails. Outlines that begin left of the middle (x < 0) are cut off at the middle, since the left half is a
// mirror image. Press takes an outline, its finish, its depth in m (negative: raised), and the finish of the edge round it. All
// outlines are chosen by their look.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

class FrontDetails : public FaceDetails {
 public:
  explicit FrontDetails(CarShell& shell) : FaceDetails(shell, Face::Front) {}
  void CutFront();

 private:
  void AddSlats(Vector2 low, Vector2 high, int count);
  float InnerLampEdge() const;
  float BesideLamps() const { return InnerLampEdge() - .02f; }  // where grilles between the lamps end
  bool HasFullWidthGrille() const;
  float GrilleHalfWidth() const { return HasFullWidthGrille() ? .90f : BesideLamps(); }
  void CutUprightGrille();
  void CutLampBand();
  void CutGrille();
  void PressRoundLamp(Vector2 center, float radius);
  void BuildPopUpLamps();
  void PressLampHousing(const std::vector<Vector2>& polygon, float depth);     // depth: m
  void RaiseLight(const std::vector<Vector2>& polygon, float height = .004f);  // raises a light out of its housing; height: m
  void CutLampCovers();
  void CutHeadlamps();
  void CutModernHeadlamps();
  void PressFogLamp(float x);
  void AddRallyLamp(Vector3 center, float radius);
};

constexpr float raised = -.012f;  // a depth for Press
// The edges of the boxes of pop-up lamps, as fractions of the car's half width. Covers of hidden lamps have the same inner edge.
constexpr float innerBoxEdge = .44f, outerBoxEdge = .78f;

}  // namespace

// Adds bars across an opening in the front face. low, high: its corners
void FrontDetails::AddSlats(Vector2 low, Vector2 high, int count) {
  constexpr float halfThickness = .012f;
  for (int i = 1; i <= count; i++) {
    const float y = LerpUnclamped(low.y, high.y, i / (count + 1.0f));
    Press(Rectangle({low.x, y - halfThickness}, {high.x, y + halfThickness}), Finish::Plastic, raised, Finish::Plastic);
  }
}

// Returns where the lamps begin, as a fraction of the half width.
float FrontDetails::InnerLampEdge() const {
  switch (shape.lamp) {
    case LampStyle::Round: return .54f;
    case LampStyle::TwinRound: return .42f;
    case LampStyle::Square: return .53f;
    default: return .50f;
  }
}

// Returns true if the grille spans the whole width: round lamps stand within it, and hidden ones behind it.
bool FrontDetails::HasFullWidthGrille() const {
  return shape.lamp == LampStyle::Round || shape.lamp == LampStyle::TwinRound || shape.lamp == LampStyle::Hidden;
}

// Cuts the grille of an upright face with a separate bumper. The openings lie above the bumper, which would hide lower ones.
void FrontDetails::CutUprightGrille() {
  const bool isBarGrille = shape.grille == Grille::Bar;
  const float halfWidth = isBarGrille ? GrilleHalfWidth() : BesideLamps();
  const float low = isBarGrille ? .50f : .56f, high = isBarGrille ? .80f : .76f;
  if (shape.grille == Grille::Split) {
    Press(Rectangle({.03f, .50f}, {.13f, .80f}), Finish::Grille, .03f, Finish::Chrome);
    Press(Rectangle({.16f, .54f}, {InnerLampEdge(), .76f}), Finish::Grille, .03f);
  } else if (shape.grille != Grille::None) {
    Press(Rectangle({-halfWidth, low}, {halfWidth, high}), Finish::Grille, .03f,
        shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Gap);
    AddSlats({-.5f, low}, {BesideLamps(), high}, isBarGrille ? 3 : 2);
  }
  Press(Rectangle({-.56f, .04f}, {.56f, .17f}), Finish::Grille, .03f);  // the only opening below the bumper
}

// Cuts the dark band that holds the lamps of an upright face without a bumper bar. Other openings lie below it.
void FrontDetails::CutLampBand() {
  Press(Rectangle({-GrilleHalfWidth(), .54f}, {GrilleHalfWidth(), .80f}), Finish::Grille, .03f);
  AddSlats({-.5f, .54f}, {BesideLamps(), .80f}, 3);
}

void FrontDetails::CutGrille() {
  // Faces that hardly lean back have the band for the lamps, unless their grille reaches as high.
  const bool hasBand = shape.noseLean < .7f && shape.grille != Grille::Bar && shape.grille != Grille::Split;
  if (hasBand) CutLampBand();
  const float heightScale = hasBand ? .8f : 1;  // lowers the mouth and the oval, which would reach into the lamps' band
  switch (shape.grille) {
    case Grille::Bar:
      Press({{-.5f, .42f}, {InnerLampEdge(), .42f}, {InnerLampEdge() - .06f, .78f}, {-.5f, .78f}}, Finish::Grille, .035f,
          Finish::Chrome);
      AddSlats({-.5f, .42f}, {InnerLampEdge() - .05f, .78f}, 4);
      Press({{-.7f, .10f}, {.72f, .10f}, {.62f, .27f}, {-.62f, .27f}}, Finish::Grille, .03f);  // the lower opening
      break;
    case Grille::Mouth:
      Press({{-.5f, .12f}, {.52f, .12f}, {.44f, .56f * heightScale}, {-.44f, .56f * heightScale}}, Finish::Grille, .04f);
      AddSlats({-.4f, .12f}, {.45f, .56f * heightScale}, 3);
      Press({{.62f, .14f}, {.88f, .16f}, {.86f, .38f}, {.58f, .30f}}, Finish::Grille, .03f);  // beside the mouth
      break;
    case Grille::Split:
      Press({{.04f, .50f}, {.26f, .50f}, {.30f, .76f}, {.04f, .76f}}, Finish::Grille, .03f, Finish::Chrome);
      Press({{-.6f, .10f}, {.66f, .10f}, {.56f, .36f}, {-.56f, .36f}}, Finish::Grille, .035f);  // the lower opening
      AddSlats({-.5f, .10f}, {.55f, .36f}, 1);
      break;
    case Grille::Smile:
      Press({{-.45f, .12f}, {.45f, .12f}, {.62f, .42f}, {-.62f, .42f}}, Finish::Grille, .04f);
      Press({{.70f, .10f}, {.90f, .18f}, {.92f, .52f}, {.77f, .42f}}, Finish::Grille, .04f);  // below the lamp
      AddSlats({-.4f, .12f}, {.5f, .42f}, 1);
      break;
    case Grille::Slots:
      Press(Rectangle({-.4f, .16f}, {.40f, .38f}), Finish::Grille, .03f);
      Press(Rectangle({.48f, .16f}, {.84f, .38f}), Finish::Grille, .03f);
      break;
    case Grille::Oval: {
      std::vector<Vector2> ring;
      for (Vector2 point : Circle({0, 0}, 1, 20)) ring.push_back({point.x * .46f, (.38f + point.y * .22f) * heightScale});
      Press(ring, Finish::Grille, .04f, Finish::Chrome);
      AddSlats({-.4f, .24f * heightScale}, {.36f, .52f * heightScale}, 2);
      break;
    }
    case Grille::Fangs:
      Press({{-.5f, .10f}, {.56f, .10f}, {.50f, .34f}, {-.50f, .34f}}, Finish::Grille, .04f);
      AddSlats({-.4f, .10f}, {.48f, .34f}, 1);
      Press({{.70f, .08f}, {.84f, .10f}, {.89f, .45f}, {.79f, .49f}}, Finish::Grille, .04f);  // a fang below the lamp
      break;
    case Grille::None: Press({{-.7f, .08f}, {.80f, .08f}, {.70f, .30f}, {-.66f, .30f}}, Finish::Grille, .03f); break;
  }
}

void FrontDetails::PressRoundLamp(Vector2 center, float radius) {
  PressRound(center, radius, Finish::Chrome, raised, Finish::Chrome);
  PressRound(center, radius * .86f, Finish::LampLens, .010f, Finish::Chrome);
  PressRound(center, radius * .46f, Finish::LampFront, -.006f, Finish::LampLens);
}

void FrontDetails::PressLampHousing(const std::vector<Vector2>& polygon, float depth) {
  Press(polygon, Finish::LampHousing, depth);
}

void FrontDetails::RaiseLight(const std::vector<Vector2>& polygon, float height) {
  Press(polygon, Finish::LampFront, -height, Finish::LampHousing);
}

// Builds pop-up headlamps: a box on each side, which slopes into the bonnet behind it.
void FrontDetails::BuildPopUpLamps() {
  constexpr float length = .30f;  // m
  const float inner = shell.maxHalfWidth * innerBoxEdge, outer = shell.maxHalfWidth * outerBoxEdge;
  const float front = shell.nose - .27f, back = front - length;
  const float frontBottom = shell.DeckHeight(inner, front) - .06f;
  const float frontTop = std::max(shell.DeckHeight(inner, front) + .115f, shell.DeckHeight(inner, back) + .03f);
  const float backBottom = std::min(shell.DeckHeight(inner, back), shell.DeckHeight(outer, back)) - .02f;
  const float backTop = frontTop - .012f;

  sheet.AddPlate({{inner, frontTop, front}, {outer, frontTop, front}, {outer, backTop, back}, {inner, backTop, back}}, Vector3Up,
      Finish::Paint);
  sheet.AddPlate({{inner, backBottom, back}, {outer, backBottom, back}, {outer, backTop, back}, {inner, backTop, back}},
      -Vector3Forward, Finish::Paint);
  for (float x : {inner, outer})
    sheet.AddPlate({{x, frontBottom, front}, {x, frontTop, front}, {x, backTop, back}, {x, backBottom, back}},
        {x == inner ? -1.f : 1.f, 0, 0}, Finish::Paint);

  const auto addFace = [&](float inset, float offset, Finish finish) {  // offset: ahead of the box; m
    const float left = inner + inset, right = outer - inset, lower = frontBottom + inset, upper = frontTop - inset;
    const float z = front + offset;
    sheet.AddPlate({{left, lower, z}, {right, lower, z}, {right, upper, z}, {left, upper, z}}, Vector3Forward, finish);
  };
  addFace(0, 0, Finish::Paint);
  addFace(.022f, .004f, Finish::LampHousing);
  addFace(.037f, .008f, Finish::LampFront);
}

// Cuts the seams round the covers of hidden lamps, ahead of the bonnet.
void FrontDetails::CutLampCovers() {
  const float inner = innerBoxEdge * shell.maxHalfWidth;
  const Vector2 innerFront(inner, shell.nose - .22f), innerRear(inner, shell.nose - .44f);  // seen from above
  const Vector2 outerRear(.74f * shell.maxHalfWidth, shell.nose - .46f), outerFront(.72f * shell.maxHalfWidth, shell.nose - .27f);
  sheet.Groove({0, 1, 0}, {innerFront, innerRear, outerRear, outerFront, innerFront}, .008f);
  Press(Rectangle({.50f, .66f}, {.90f, .74f}), Finish::Indicator, .004f);
}

void FrontDetails::CutHeadlamps() {
  switch (shape.lamp) {
    case LampStyle::Round: PressRoundLamp({.72f, .66f}, .098f); break;
    case LampStyle::TwinRound:
      PressRoundLamp({.55f, .65f}, .076f);
      PressRoundLamp({.77f, .65f}, .076f);
      break;
    case LampStyle::Square:
      PressLampHousing(Rectangle({.56f, .53f}, {.92f, .78f}), .014f);
      Press(Rectangle({.59f, .565f}, {.79f, .745f}), Finish::LampLens, -.006f, Finish::Chrome);
      Press(Rectangle({.64f, .61f}, {.74f, .70f}), Finish::LampFront, 0);
      Press(Rectangle({.82f, .565f}, {.92f, .745f}), Finish::Indicator, -.005f, Finish::LampHousing);
      break;
    case LampStyle::Hidden: {
      const bool areBehindGrille = shape.bumper != Bumper::None && shape.grille == Grille::Bar;
      if (!areBehindGrille) CutLampCovers();
      break;
    }
    case LampStyle::Raised:
      Press(Rectangle({.50f, .60f}, {.90f, .68f}), Finish::Indicator, .004f);
      BuildPopUpLamps();
      break;
    case LampStyle::Slant:
    case LampStyle::Blade:
    case LampStyle::Hook:
    case LampStyle::Slit:
    case LampStyle::Drop:
    case LampStyle::Strip:
    case LampStyle::Stack: CutModernHeadlamps(); break;
  }
}

// Cuts lamps of any outline: lights in a dark housing.
void FrontDetails::CutModernHeadlamps() {
  switch (shape.lamp) {
    case LampStyle::Slant:
      PressLampHousing({{.56f, .60f}, {.97f, .68f}, {.99f, .94f}, {.74f, .84f}}, .012f);
      RaiseLight({{.62f, .645f}, {.76f, .67f}, {.80f, .80f}, {.74f, .79f}});
      RaiseLight({{.79f, .68f}, {.92f, .71f}, {.93f, .86f}, {.84f, .82f}});
      break;
    case LampStyle::Blade:
      PressLampHousing({{.50f, .66f}, {.96f, .74f}, {.98f, .92f}, {.54f, .74f}}, .010f);
      RaiseLight({{.54f, .685f}, {.94f, .765f}, {.95f, .82f}, {.55f, .715f}});
      break;
    case LampStyle::Hook:
      PressLampHousing({{.58f, .54f}, {.96f, .60f}, {.985f, .92f}, {.62f, .79f}}, .014f);
      RaiseLight({{.61f, .57f}, {.68f, .58f}, {.71f, .79f}, {.645f, .77f}}, .006f);
      RaiseLight({{.70f, .59f}, {.94f, .63f}, {.95f, .69f}, {.71f, .65f}}, .006f);
      PressRound({.83f, .765f}, .036f, Finish::LampLens, -.004f, Finish::Chrome);
      break;
    case LampStyle::Slit:
      PressLampHousing({{.46f, .66f}, {.97f, .69f}, {.985f, .88f}, {.50f, .81f}}, .012f);
      for (float x : {.52f, .67f, .82f}) RaiseLight({{x, .715f}, {x + .115f, .725f}, {x + .13f, .81f}, {x + .02f, .79f}});
      break;
    case LampStyle::Drop:
      PressLampHousing({{.64f, .50f}, {.86f, .53f}, {.985f, .90f}, {.965f, .99f}, {.76f, .85f}}, .010f);
      PressRound({.765f, .645f}, .050f, Finish::LampFront, -.006f, Finish::Chrome);
      PressRound({.865f, .80f}, .042f, Finish::LampFront, -.006f, Finish::Chrome);
      break;
    case LampStyle::Strip:  // one light across the whole face
      PressLampHousing({{-.5f, .66f}, {.97f, .70f}, {.98f, .86f}, {-.5f, .78f}}, .010f);
      RaiseLight({{-.5f, .70f}, {.95f, .745f}, {.955f, .80f}, {-.5f, .75f}});
      break;
    case LampStyle::Stack:  // three above each other
      PressLampHousing({{.70f, .40f}, {.88f, .44f}, {.985f, .95f}, {.80f, .88f}}, .012f);
      for (float y : {.47f, .61f, .75f}) {
        const float x = .735f + (y - .47f) * .26f;  // the stack leans outwards
        RaiseLight({{x, y}, {x + .13f, y + .02f}, {x + .155f, y + .11f}, {x + .02f, y + .085f}});
      }
      break;
    default: break;  // CutHeadlamps cuts the older styles
  }
}

// Adds a round rally lamp ahead of the grille. It belongs to the bumper, and players replace both together.
void FrontDetails::AddRallyLamp(Vector3 center, float radius) {
  constexpr int sides = 14;
  const auto disc = [&](float scale, float offset, Finish finish) {
    std::vector<Vector3> rim;
    for (Vector2 point : Circle(center, radius * scale, sides)) rim.push_back({point, center.z + offset});
    sheet.AddPlate(rim, Vector3Forward, finish, CarPart::Front);
    return rim;
  };
  const std::vector<Vector3> rim = disc(1, 0, Finish::Chrome);
  disc(.88f, .004f, Finish::LampLens);
  disc(.55f, .008f, Finish::LampFront);
  for (size_t i = 0; i < rim.size(); ++i) {
    const Vector3 a = rim[i], b = rim[(i + 1) % rim.size()], back(0, 0, .12f);
    sheet.AddPlate({a, b, b - back, a - back}, (a + b) / 2.f - center, Finish::Plastic, CarPart::Front);
  }
}

void FrontDetails::PressFogLamp(float x) {
  PressRound({x, .24f}, .047f, Finish::Chrome, -.01f, Finish::Chrome);
  PressRound({x, .24f}, .037f, Finish::LampLens, .008f, Finish::Chrome);
}

void FrontDetails::CutFront() {
  if (shape.bumper == Bumper::None) CutGrille();
  else CutUprightGrille();
  CutHeadlamps();
  if (shape.noseTrim == NoseTrim::Lamps)
    for (float x : {.70f, .83f}) PressFogLamp(x);
  if (shape.rallyLamps)
    for (float x : {.20f, .52f}) AddRallyLamp({x * shell.maxHalfWidth, PointOnFace(0, .50f).y, shell.nose + .05f}, .098f);

  // The bumper is a part of its own: everything ahead of its seam, which leans forward and must not end in front of the nose.
  const float aboveNose = std::max(shell.shoulderHeight(shell.nose), shell.centerHeight(shell.nose)) + .1f;  // height
  const float aheadZ = shell.nose + .2f, seamTopZ = std::min(shell.SeamZ(aboveNose), shell.nose);
  AssignPart(CarPart::Front, {shell.SeamPoint(0), {aheadZ, 0}, {aheadZ, aboveNose}, {seamTopZ, aboveNose}});
}

void AddFrontDetails(CarShell& shell) { FrontDetails(shell).CutFront(); }

}  // namespace content
