// Everything that is cut or pressed into the shell: faces, lamps, doors, bonnet, boot.
#include "content/cars/CarBuilder.h"

namespace content {
// Returns a point on the front or rear face: x as a fraction of the half width, y as a fraction of the face's height.
Vector2 CarBuilder::PointOnFace(bool rear, float x, float y) const {
  float z = rear ? tail + 0.1f : nose - 0.15f;
  return {x * HalfWidth(z), LerpUnclamped(BottomHeight(z), DeckHeight(0.3f, z), y)};
}

// Presses a shape into the tail's face (if `rear`) or the nose's; see PointOnFace for its coordinates. depth: m; negative raises
// the shape.
void CarBuilder::Press(bool rear, const std::vector<Vector2>& polygon, Finish finish, float depth, Finish wallFinish) {
  Tool tool;
  tool.axis = {0, 0, rear ? -1 : 1};
  const size_t corner = outline.size() - cornerColumns;  // of the tail, which is narrower at the shoulder
  for (Vector2 p : polygon) {
    Vector2 point = PointOnFace(rear, p.x, p.y);
    // Shapes that reach the face's edge follow the slope of the flank.
    if (rear && p.x > .9f) point.x *= std::min(FlankPoint(corner, point.y).x / outline[corner].x, 1.f);
    if (!rear && p.x > .9f) point.x = std::min(point.x, FlankXAtSeam(point.y) * p.x);
    tool.outline.push_back(point);
  }
  tool.finish = int(finish);
  tool.wallFinish = int(wallFinish);
  tool.depth = depth;
  tool.minCosine = 0.12f;
  // Only metal near this end of the car is pressed.
  tool.minPosition = rear ? -(tail + 0.45f) : nose - 0.62f;
  sheet.Apply(tool);
}

void CarBuilder::PressRound(bool rear, Vector2 centre, float radius, Finish finish, float depth, Finish wallFinish) {
  Tool tool;
  tool.axis = {0, 0, rear ? -1 : 1};
  tool.outline = Circle(PointOnFace(rear, centre.x, centre.y), radius, 14);
  tool.minPosition = rear ? -(tail + 0.45f) : nose - 0.62f;
  tool.finish = int(finish);
  tool.wallFinish = int(wallFinish);
  tool.depth = depth;
  sheet.Apply(tool);
}

// Assigns everything within an outline in side view to a part.
void CarBuilder::AssignPart(CarPart part, const std::vector<Vector2>& polygon) {
  Tool tool;
  tool.outline = polygon;
  tool.part = int(part);
  tool.minCosine = -2;  // whichever way the metal faces
  tool.layers = everyLayer;
  sheet.Apply(tool);
}

// The seam between the front bumper and the front wing, which leans forward from the arch (.42 m high) to the lamp (.84 m).
Vector2 CarBuilder::SeamPoint(float y) const {
  float bottomZ = std::min(frontAxle + shape.wheelRadius + 0.05f, nose - 0.24f),
        topZ = nose - std::min(0.30f, shape.noseCurveLength * 0.6f);
  return {LerpUnclamped(bottomZ, std::max(topZ, bottomZ), (y - 0.42f) / 0.42f), y};
}

static constexpr float highestSeam = .84f;  // m; higher up, on trucks, the seam would end in front of the nose

// Height at which the seam turns inwards, to the bonnet's corner.
float CarBuilder::SeamTopHeight() const { return std::min(shoulderHeight(SeamPoint(.7f).x) - .03f, highestSeam); }

// Returns the flank's distance from the car's middle.
float CarBuilder::FlankX(float z, float y) const {
  Vector3 previous = FlankPoint(0, y);
  for (size_t i = 1; i < outline.size(); i++) {
    const Vector3 next = FlankPoint(i, y);
    if (next.z < z) return LerpUnclamped(previous.x, next.x, Clamp01((previous.z - z) / (previous.z - next.z)));
    previous = next;
  }
  return previous.x;
}
float CarBuilder::FlankXAtSeam(float y) const { return FlankX(SeamPoint(std::min(y, highestSeam)).x, y); }

// The groove is cut from the side: it narrows towards the nose, so that its width on the metal stays the same.
void CarBuilder::CutSeam() {
  constexpr int segments = 5;
  const float low = shape.chin, high = SeamTopHeight();
  for (int i = 0; i < segments; i++) {
    const Vector2 from = SeamPoint(LerpUnclamped(low, high, float(i) / segments)),
                  to = SeamPoint(LerpUnclamped(low, high, float(i + 1) / segments));
    const Vector2 middle = (from + to) / 2.f;
    const float slope = (FlankX(middle.x - .03f, middle.y) - FlankX(middle.x + .03f, middle.y)) / .06f;
    sheet.Groove({1, 0, 0}, {from, to}, .011f / std::sqrt(1 + slope * slope));
  }
}

// Bars across an opening in the front face.
void CarBuilder::AddSlats(float x0, float x1, float y0, float y1, int count) {
  for (int i = 1; i <= count; i++) {
    float y = LerpUnclamped(y0, y1, i / (count + 1.0f));
    Press(
        false, {{x0, y - 0.012f}, {x1, y - 0.012f}, {x1, y + 0.012f}, {x0, y + 0.012f}}, Finish::Plastic, -0.012f, Finish::Plastic);
  }
}

// Where the lamps begin, as a fraction of the half width.
float CarBuilder::InnerLampEdge() const {
  switch (shape.lamp) {
    case LampStyle::Round: return .54f;
    case LampStyle::TwinRound: return .42f;
    case LampStyle::Square: return .53f;
    default: return .50f;
  }
}

// An upright face behind a bumper bar: everything that shows sits above the bar.
void CarBuilder::CutUprightGrille() {
  const bool hasRoundLamps = shape.lamp == LampStyle::Round || shape.lamp == LampStyle::TwinRound;
  const bool hasHiddenLamps = shape.lamp == LampStyle::Hidden;  // behind the grille
  const bool isWide = shape.grille == Grille::Bar;
  const float x = isWide && (hasRoundLamps || hasHiddenLamps) ? .90f : InnerLampEdge() - .02f;
  const float low = isWide ? .50f : .56f, high = isWide ? .80f : .76f;
  if (shape.grille == Grille::Split) {
    Press(false, {{.03f, .50f}, {.13f, .50f}, {.13f, .80f}, {.03f, .80f}}, Finish::Grille, 0.03f, Finish::Chrome);
    Press(false, {{.16f, .54f}, {InnerLampEdge(), .54f}, {InnerLampEdge(), .76f}, {.16f, .76f}}, Finish::Grille, 0.03f);
  } else if (shape.grille != Grille::None) {
    Press(false, {{-x, low}, {x, low}, {x, high}, {-x, high}}, Finish::Grille, 0.03f,
        shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Gap);
    AddSlats(-.5f, InnerLampEdge() - .02f, low, high, isWide ? 3 : 2);
  }
  Press(false, {{-.56f, .04f}, {.56f, .04f}, {.56f, .17f}, {-.56f, .17f}}, Finish::Grille, 0.03f);
}

// An upright face without a bumper bar keeps the dark band that holds its lamps; other openings lie below it.
void CarBuilder::CutLampBand() {
  const bool isFullWidth = shape.lamp == LampStyle::Round || shape.lamp == LampStyle::TwinRound || shape.lamp == LampStyle::Hidden;
  const float x = isFullWidth ? .90f : InnerLampEdge() - .02f;
  Press(false, {{-x, .54f}, {x, .54f}, {x, .80f}, {-x, .80f}}, Finish::Grille, 0.03f);
  AddSlats(-.5f, InnerLampEdge() - .02f, .54f, .80f, 3);
}

void CarBuilder::CutGrille() {
  // Faces that hardly lean back have the band, unless their grille reaches as high.
  const bool hasBand = shape.noseLean < .7f && shape.grille != Grille::Bar && shape.grille != Grille::Split;
  if (hasBand) CutLampBand();
  const float heightScale = hasBand ? .8f : 1;  // leaves room for the band
  switch (shape.grille) {
    case Grille::Bar:
      Press(false, {{-.5f, .42f}, {InnerLampEdge(), .42f}, {InnerLampEdge() - .06f, .78f}, {-.5f, .78f}}, Finish::Grille, 0.035f,
          Finish::Chrome);
      AddSlats(-.5f, InnerLampEdge() - .05f, .42f, .78f, 4);
      Press(false, {{-.7f, .10f}, {.72f, .10f}, {.62f, .27f}, {-.62f, .27f}}, Finish::Grille, 0.03f);
      break;
    case Grille::Mouth:
      Press(false, {{-.5f, .12f}, {.52f, .12f}, {.44f, .56f * heightScale}, {-.44f, .56f * heightScale}}, Finish::Grille, 0.04f);
      AddSlats(-.4f, .45f, .12f, .56f * heightScale, 3);
      Press(false, {{.62f, .14f}, {.88f, .16f}, {.86f, .38f}, {.58f, .30f}}, Finish::Grille, 0.03f);
      break;
    case Grille::Split:
      Press(false, {{.04f, .50f}, {.26f, .50f}, {.30f, .76f}, {.04f, .76f}}, Finish::Grille, 0.03f, Finish::Chrome);
      Press(false, {{-.6f, .10f}, {.66f, .10f}, {.56f, .36f}, {-.56f, .36f}}, Finish::Grille, 0.035f);
      AddSlats(-.5f, .55f, .10f, .36f, 1);
      break;
    case Grille::Smile:
      Press(false, {{-.45f, .12f}, {.45f, .12f}, {.62f, .42f}, {-.62f, .42f}}, Finish::Grille, 0.04f);
      Press(false, {{.70f, .10f}, {.90f, .18f}, {.92f, .52f}, {.77f, .42f}}, Finish::Grille, 0.04f);
      AddSlats(-.4f, .5f, .12f, .42f, 1);
      break;
    case Grille::Slots:
      Press(false, {{-.4f, .16f}, {.40f, .16f}, {.40f, .38f}, {-.4f, .38f}}, Finish::Grille, 0.03f);
      Press(false, {{.48f, .16f}, {.84f, .16f}, {.84f, .38f}, {.48f, .38f}}, Finish::Grille, 0.03f);
      break;
    case Grille::Oval: {
      std::vector<Vector2> ring;
      for (Vector2 point : Circle({0, 0}, 1, 20)) ring.push_back({point.x * .46f, (.38f + point.y * .22f) * heightScale});
      Press(false, ring, Finish::Grille, 0.04f, Finish::Chrome);
      AddSlats(-.4f, .36f, .24f * heightScale, .52f * heightScale, 2);
      break;
    }
    case Grille::Fangs:
      Press(false, {{-.5f, .10f}, {.56f, .10f}, {.50f, .34f}, {-.50f, .34f}}, Finish::Grille, 0.04f);
      AddSlats(-.4f, .48f, .10f, .34f, 1);
      Press(false, {{.70f, .08f}, {.84f, .10f}, {.89f, .45f}, {.79f, .49f}}, Finish::Grille, 0.04f);
      break;
    case Grille::None: Press(false, {{-.7f, .08f}, {.80f, .08f}, {.70f, .30f}, {-.66f, .30f}}, Finish::Grille, 0.03f); break;
  }
}

void CarBuilder::PressRoundLamp(Vector2 centre, float radius) {
  PressRound(false, centre, radius, Finish::Chrome, -0.012f, Finish::Chrome);
  PressRound(false, centre, radius * 0.86f, Finish::LampLens, 0.010f, Finish::Chrome);
  PressRound(false, centre, radius * 0.46f, Finish::LampFront, -0.006f, Finish::LampLens);
}

// Pop-up headlamps, which slope into the bonnet behind them.
void CarBuilder::RaiseLamps() {
  const float inner = maxHalfWidth * .44f, outer = maxHalfWidth * .78f, front = nose - .27f, back = front - .30f;
  const float bottom = DeckHeight(inner, front) - .06f,
              top = std::max(DeckHeight(inner, front) + .115f, DeckHeight(inner, back) + .03f);
  const float backBottom = std::min(DeckHeight(inner, back), DeckHeight(outer, back)) - .02f, backTop = top - .012f;
  sheet.AddPlate(
      {{inner, top, front}, {outer, top, front}, {outer, backTop, back}, {inner, backTop, back}}, Vector3Up, Finish::Paint);
  sheet.AddPlate({{inner, backBottom, back}, {outer, backBottom, back}, {outer, backTop, back}, {inner, backTop, back}},
      -Vector3Forward, Finish::Paint);
  for (float x : {inner, outer})
    sheet.AddPlate({{x, bottom, front}, {x, top, front}, {x, backTop, back}, {x, backBottom, back}},
        {x == inner ? -1.f : 1.f, 0, 0}, Finish::Paint);
  const auto face = [&](float inset, float offset, Finish finish) {
    const float z = front + offset, left = inner + inset, right = outer - inset, upper = top - inset;
    sheet.AddPlate(
        {{left, bottom + inset, z}, {right, bottom + inset, z}, {right, upper, z}, {left, upper, z}}, Vector3Forward, finish);
  };
  face(0, 0, Finish::Paint);
  face(.022f, .004f, Finish::LampHousing);
  face(.037f, .008f, Finish::LampFront);
}

void CarBuilder::CutHeadlamps() {
  switch (shape.lamp) {
    case LampStyle::Round: PressRoundLamp({.72f, .66f}, 0.098f); break;
    case LampStyle::TwinRound:
      PressRoundLamp({.55f, .65f}, 0.076f);
      PressRoundLamp({.77f, .65f}, 0.076f);
      break;
    case LampStyle::Square:
      Press(false, {{.56f, .53f}, {.92f, .53f}, {.92f, .78f}, {.56f, .78f}}, Finish::LampHousing, 0.014f);
      Press(false, {{.59f, .565f}, {.79f, .565f}, {.79f, .745f}, {.59f, .745f}}, Finish::LampLens, -0.006f, Finish::Chrome);
      Press(false, {{.64f, .61f}, {.74f, .61f}, {.74f, .70f}, {.64f, .70f}}, Finish::LampFront, 0);
      Press(false, {{.82f, .565f}, {.92f, .565f}, {.92f, .745f}, {.82f, .745f}}, Finish::Indicator, -0.005f, Finish::LampHousing);
      break;
    case LampStyle::Slant:
      Press(false, {{.56f, .60f}, {.97f, .68f}, {.99f, .94f}, {.74f, .84f}}, Finish::LampHousing, 0.012f);
      Press(false, {{.62f, .645f}, {.76f, .67f}, {.80f, .80f}, {.74f, .79f}}, Finish::LampFront, -0.004f, Finish::LampHousing);
      Press(false, {{.79f, .68f}, {.92f, .71f}, {.93f, .86f}, {.84f, .82f}}, Finish::LampFront, -0.004f, Finish::LampHousing);
      break;
    case LampStyle::Blade:
      Press(false, {{.50f, .66f}, {.96f, .74f}, {.98f, .92f}, {.54f, .74f}}, Finish::LampHousing, 0.010f);
      Press(false, {{.54f, .685f}, {.94f, .765f}, {.95f, .82f}, {.55f, .715f}}, Finish::LampFront, -0.004f, Finish::LampHousing);
      break;
    case LampStyle::Hook:
      Press(false, {{.58f, .54f}, {.96f, .60f}, {.985f, .92f}, {.62f, .79f}}, Finish::LampHousing, 0.014f);
      Press(false, {{.61f, .57f}, {.68f, .58f}, {.71f, .79f}, {.645f, .77f}}, Finish::LampFront, -0.006f, Finish::LampHousing);
      Press(false, {{.70f, .59f}, {.94f, .63f}, {.95f, .69f}, {.71f, .65f}}, Finish::LampFront, -0.006f, Finish::LampHousing);
      PressRound(false, {.83f, .765f}, .036f, Finish::LampLens, -.004f, Finish::Chrome);
      break;
    case LampStyle::Slit:
      Press(false, {{.46f, .66f}, {.97f, .69f}, {.985f, .88f}, {.50f, .81f}}, Finish::LampHousing, 0.012f);
      for (float x : {.52f, .67f, .82f})
        Press(false, {{x, .715f}, {x + .115f, .725f}, {x + .13f, .81f}, {x + .02f, .79f}}, Finish::LampFront, -0.004f,
            Finish::LampHousing);
      break;
    case LampStyle::Drop:
      Press(false, {{.64f, .50f}, {.86f, .53f}, {.985f, .90f}, {.965f, .99f}, {.76f, .85f}}, Finish::LampHousing, 0.010f);
      PressRound(false, {.765f, .645f}, 0.050f, Finish::LampFront, -0.006f, Finish::Chrome);
      PressRound(false, {.865f, .80f}, 0.042f, Finish::LampFront, -0.006f, Finish::Chrome);
      break;
    case LampStyle::Strip:  // one light across the whole face
      Press(false, {{-.5f, .66f}, {.97f, .70f}, {.98f, .86f}, {-.5f, .78f}}, Finish::LampHousing, 0.010f);
      Press(false, {{-.5f, .70f}, {.95f, .745f}, {.955f, .80f}, {-.5f, .75f}}, Finish::LampFront, -0.004f, Finish::LampHousing);
      break;
    case LampStyle::Stack:  // three above each other
      Press(false, {{.70f, .40f}, {.88f, .44f}, {.985f, .95f}, {.80f, .88f}}, Finish::LampHousing, 0.012f);
      for (float y : {.47f, .61f, .75f}) {
        const float x = .735f + (y - .47f) * .26f;
        Press(false, {{x, y}, {x + .13f, y + .02f}, {x + .155f, y + .11f}, {x + .02f, y + .085f}}, Finish::LampFront, -0.004f,
            Finish::LampHousing);
      }
      break;
    case LampStyle::Hidden:
      if (shape.bumper != Bumper::None && shape.grille == Grille::Bar) break;  // the lamps are behind the grille
      // The covers of hidden lamps show as seams ahead of the bonnet.
      sheet.Groove({0, 1, 0},
          {{.44f * maxHalfWidth, nose - .22f}, {.44f * maxHalfWidth, nose - .44f}, {.74f * maxHalfWidth, nose - .46f},
              {.72f * maxHalfWidth, nose - .27f}, {.44f * maxHalfWidth, nose - .22f}},
          0.008f);
      Press(false, {{.50f, .66f}, {.90f, .66f}, {.90f, .74f}, {.50f, .74f}}, Finish::Indicator, 0.004f);
      break;
    case LampStyle::Raised:
      Press(false, {{.50f, .60f}, {.90f, .60f}, {.90f, .68f}, {.50f, .68f}}, Finish::Indicator, 0.004f);
      RaiseLamps();
      break;
  }
}

// A round rally lamp on the bumper.
void CarBuilder::AddRallyLamp(Vector3 centre, float radius) {
  constexpr int sides = 14;
  const auto disc = [&](float scale, float offset, Finish finish) {
    std::vector<Vector3> rim;
    for (Vector2 point : Circle(centre, radius * scale, sides)) rim.push_back({point, centre.z + offset});
    sheet.AddPlate(rim, Vector3Forward, finish, CarPart::Front);
    return rim;
  };
  const std::vector<Vector3> rim = disc(1, 0, Finish::Chrome);
  disc(.88f, .004f, Finish::LampLens);
  disc(.55f, .008f, Finish::LampFront);
  for (size_t i = 0; i < rim.size(); ++i) {
    const Vector3 a = rim[i], b = rim[(i + 1) % rim.size()], back(0, 0, .12f);
    sheet.AddPlate({a, b, b - back, a - back}, (a + b) / 2.f - centre, Finish::Plastic, CarPart::Front);
  }
}

void CarBuilder::CutFront() {
  if (shape.bumper == Bumper::None) CutGrille();
  else CutUprightGrille();
  CutHeadlamps();
  if (shape.noseTrim == NoseTrim::Lamps)
    for (float x : {.70f, .83f}) {
      PressRound(false, {x, .24f}, .047f, Finish::Chrome, -.01f, Finish::Chrome);
      PressRound(false, {x, .24f}, .037f, Finish::LampLens, .008f, Finish::Chrome);
    }
  if (shape.rallyLamps)
    for (float x : {.20f, .52f}) AddRallyLamp({x * maxHalfWidth, PointOnFace(/*rear=*/false, 0, .50f).y, nose + .05f}, .098f);
  // The bumper is a part of its own: everything ahead of a line before the front wheel.
  const float top = std::max(shoulderHeight(nose), centreHeight(nose)) + .1f;  // higher up, the line would end in front of the nose
  AssignPart(CarPart::Front, {SeamPoint(0), {nose + 0.2f, 0}, {nose + 0.2f, top}, {std::min(SeamPoint(top).x, nose), top}});
}

// Red glass over a dark housing, with lit areas.
void CarBuilder::CutTailLamps() {
  auto glass = [&](const std::vector<Vector2>& polygon) { Press(true, polygon, Finish::LampRed, -.006f, Finish::LampRed); };
  auto light = [&](const std::vector<Vector2>& polygon) { Press(true, polygon, Finish::LampRear, .004f, Finish::LampRed); };
  switch (shape.tail) {
    case Tail::Rounds:
      for (float x : {.52f, .78f}) {
        PressRound(true, {x, .72f}, 0.082f, Finish::LampHousing, 0.006f);
        PressRound(true, {x, .72f}, 0.068f, Finish::LampRear, -0.012f, Finish::LampHousing);
        PressRound(true, {x, .72f}, 0.050f, Finish::LampRed, .004f, Finish::LampRed);
        PressRound(true, {x, .72f}, 0.024f, Finish::LampRear, -.004f, Finish::LampRed);
      }
      break;
    case Tail::Blocks:
      Press(true, {{.50f, .58f}, {.97f, .58f}, {.97f, .86f}, {.50f, .86f}}, Finish::LampHousing, 0.012f);
      glass({{.655f, .605f}, {.955f, .605f}, {.955f, .86f}, {.655f, .86f}});
      light({{.68f, .75f}, {.93f, .75f}, {.93f, .825f}, {.68f, .825f}});
      light({{.68f, .63f}, {.93f, .63f}, {.93f, .70f}, {.68f, .70f}});
      Press(true, {{.53f, .73f}, {.63f, .73f}, {.63f, .83f}, {.53f, .83f}}, Finish::Indicator, 0);
      Press(true, {{.53f, .61f}, {.63f, .61f}, {.63f, .70f}, {.53f, .70f}}, Finish::LampLens, 0);
      break;
    case Tail::Bar:
      Press(true, {{-.95f, .64f}, {.95f, .64f}, {.95f, .86f}, {-.95f, .86f}}, Finish::LampHousing, 0.016f);
      glass({{-.93f, .68f}, {.93f, .68f}, {.93f, .86f}, {-.93f, .86f}});
      light({{-.90f, .73f}, {.90f, .73f}, {.90f, .80f}, {-.90f, .80f}});
      break;
    case Tail::Blades:
      Press(true, {{.40f, .70f}, {.97f, .62f}, {.99f, .88f}, {.44f, .84f}}, Finish::LampHousing, 0.012f);
      glass({{.43f, .73f}, {.97f, .665f}, {.985f, .88f}, {.45f, .84f}});
      light({{.46f, .765f}, {.955f, .745f}, {.965f, .825f}, {.49f, .80f}});
      break;
    case Tail::Towers:
      Press(true, {{.765f, .47f}, {.99f, .45f}, {.99f, .93f}, {.785f, .91f}}, Finish::LampHousing, 0.010f);
      glass({{.785f, .495f}, {.975f, .475f}, {.98f, .93f}, {.80f, .91f}});
      light({{.815f, .70f}, {.95f, .695f}, {.95f, .87f}, {.825f, .86f}});
      light({{.81f, .53f}, {.95f, .52f}, {.95f, .60f}, {.812f, .60f}});
      break;
    case Tail::Rings:  // a large one outside, a small one inside
      for (auto [x, radius] : {std::pair(.50f, .064f), {.78f, .094f}}) {
        PressRound(true, {x, .70f}, radius, Finish::LampHousing, .008f);
        PressRound(true, {x, .70f}, radius * .86f, Finish::LampRear, -.014f, Finish::LampHousing);
        PressRound(true, {x, .70f}, radius * .62f, Finish::LampRed, .006f, Finish::LampRed);
        PressRound(true, {x, .70f}, radius * .26f, Finish::LampRear, -.004f, Finish::LampRed);
      }
      break;
    case Tail::Triple:  // three upright bars on each side
      Press(true, {{.40f, .58f}, {.95f, .58f}, {.95f, .87f}, {.40f, .87f}}, Finish::LampHousing, .014f);
      for (float x : {.43f, .605f, .78f}) {
        glass({{x, .61f}, {x + .14f, .61f}, {x + .14f, .84f}, {x, .84f}});
        light({{x + .03f, .64f}, {x + .11f, .64f}, {x + .11f, .81f}, {x + .03f, .81f}});
      }
      break;
    case Tail::Corners:
      Press(true, {{.60f, .58f}, {.97f, .56f}, {.98f, .90f}, {.64f, .86f}}, Finish::LampHousing, 0.012f);
      glass({{.63f, .61f}, {.965f, .595f}, {.975f, .90f}, {.65f, .86f}});
      light({{.66f, .76f}, {.95f, .78f}, {.95f, .85f}, {.67f, .815f}});
      light({{.645f, .625f}, {.71f, .62f}, {.72f, .745f}, {.66f, .745f}});
      break;
  }
}

void CarBuilder::CutRear() {
  float diffuserTop = .20f;
  if (shape.diffuser == Diffuser::Deep) diffuserTop = .37f;
  else if (shape.diffuser == Diffuser::Fins) diffuserTop = .30f;
  if (shape.darkTail)
    Press(true, {{-.93f, .44f}, {.93f, .44f}, {.95f, .90f}, {-.95f, .90f}}, Finish::Grille, 0.025f,
        shape.chromeTrim ? Finish::Chrome : Finish::Paint);
  CutTailLamps();
  const Vector2 plateHeights = PlateHeights();
  Press(true, {{-.30f, plateHeights.x}, {.30f, plateHeights.x}, {.30f, plateHeights.y}, {-.30f, plateHeights.y}}, Finish::Licence,
      0.012f);
  Press(true, {{-.78f, -.1f}, {.78f, -.1f}, {.68f, diffuserTop}, {-.68f, diffuserTop}}, Finish::Plastic, 0.03f);
  BuildDiffuser();
  AssignPart(CarPart::Rear, {{tail - 0.2f, 0}, {tail + 0.30f, 0}, {tail + 0.30f, 2}, {tail - 0.2f, 2}});
}

// Fins that stand out a little along the bumper's foot and leave room for the exhausts.
void CarBuilder::BuildDiffuser() {
  if (shape.diffuser == Diffuser::Strip) return;
  constexpr float halfThickness = .008f;
  const bool isDeep = shape.diffuser == Diffuser::Deep, hasMiddleExhaust = shape.exhausts == ExhaustLayout::Middle;
  const float bottom = BottomHeight(tail) - .01f, top = bottom + (isDeep ? .20f : .14f), depth = isDeep ? .055f : .035f,
              front = tail + .3f;
  for (float fraction : hasMiddleExhaust ? std::array{.24f, .42f, .60f} : std::array{.12f, .28f, .66f}) {
    const float x = fraction * maxHalfWidth;
    std::vector<Vector3> edge;
    for (float heightFraction : {0.f, .25f, .6f, 1.f}) {
      const float y = LerpUnclamped(bottom, top, heightFraction);
      edge.push_back({x, y, FlankPoint(outline.size() - 1, y).z - depth * (1 - heightFraction * heightFraction)});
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
Vector2 CarBuilder::PlateHeights() const {
  if (shape.darkTail) return {.465f, .63f};
  const float bar = shape.bumper == Bumper::None ? 0 : .25f + shape.bumperHeight / (DeckHeight(0, tail) - BottomHeight(tail));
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
void CarBuilder::WriteOnPlate() {
  static constexpr const char* letters[] = {"LlTMB", "LlTM", "LlRrM", "LlB", "LlRrB", "LlTB", "LlRrTM", "LlTMr"};
  static constexpr const char* digits[] = {"Rr", "TRr", "lMRr", "LlRrTB", "lTMRr", "LlTMBRr"};
  constexpr int count = 7;
  constexpr float bar = .2f;  // relative to a letter's height; thick enough for whole lines in the player's view
  const Vector2 plateHeights = PlateHeights(),
                middle = (PointOnFace(/*rear=*/true, 0, plateHeights.x) + PointOnFace(/*rear=*/true, 0, plateHeights.y)) / 2.f;
  const float plateWidth = PointOnFace(/*rear=*/true, .30f, 0).x * 2;
  const float height =
      std::min((PointOnFace(/*rear=*/true, 0, plateHeights.y).y - PointOnFace(/*rear=*/true, 0, plateHeights.x).y) * .62f,
          plateWidth / 7.2f);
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

static void RaiseOnFlank(SheetMetal& sheet, std::vector<Vector2> outline, float height, Finish finish) {  // height: m
  Tool tool;
  tool.outline = std::move(outline);
  tool.depth = -height;
  tool.finish = int(finish);
  tool.wallFinish = int(finish);
  sheet.Apply(tool);
}

void CarBuilder::CutSides() {
  float front = shape.cowl - 0.10f, rear = std::max(shape.roofEnd + 0.14f, rearAxle + rearRadius * 0.78f),
        bottom = shape.sill + 0.10f;
  float behindWheel = frontAxle - shape.wheelRadius * 1.1f - 0.05f;
  front = std::min(front, behindWheel - 0.02f);
  float frontTop = shoulderHeight(front) + 0.02f, rearTop = shoulderHeight(rear) + 0.02f;
  Tool door;
  door.outline = {{rear, bottom}, {front, bottom}, {front, frontTop}, {rear, rearTop}};
  door.part = int(CarPart::DoorR);
  if (shape.cargo != Cargo::Casemate) {  // a casemate has its doors at the back
    sheet.Apply(door);
    // The door's lining, which shows when it swings open.
    const float innerX = std::min(HalfWidth(front), HalfWidth(rear)) - .09f;
    sheet.AddPlate(
        {{innerX, bottom, rear}, {innerX, bottom, front}, {innerX, frontTop - .05f, front}, {innerX, rearTop - .05f, rear}},
        -Vector3Right, Finish::Plastic, CarPart::DoorR);
    AddMarker("doorHinge", CarPart::DoorR, {HalfWidth(front) - 0.03f, LerpUnclamped(bottom, frontTop, 0.5f), front});
  }
  sheet.Groove({1, 0, 0},
      {{front - 0.02f, frontTop}, {front, LerpUnclamped(bottom, frontTop, .6f)}, {front, bottom + 0.05f}, {front - 0.05f, bottom},
          {rear + 0.10f, bottom}, {rear, bottom + 0.12f}, {rear, rearTop}},
      0.011f);
  if (shape.chromeTrim) {
    float frontEnd = nose - 0.30f, rearEnd = tail + shape.tailCurveLength * .45f, y = LerpUnclamped(bottom, frontTop, .73f);
    RaiseOnFlank(sheet, {{rearEnd, y}, {frontEnd, y}, {frontEnd, y + 0.032f}, {rearEnd, y + 0.040f}}, 0.008f, Finish::Chrome);
  }
  if (shape.rubbingStrip) {
    const float frontEnd = frontAxle - shape.wheelRadius * 1.2f, rearEnd = rearAxle + rearRadius * 1.2f,
                y = LerpUnclamped(bottom, frontTop, .46f);
    RaiseOnFlank(sheet, {{rearEnd, y}, {frontEnd, y}, {frontEnd, y + .055f}, {rearEnd, y + .055f}}, .014f, Finish::Plastic);
  }
  const float handleY = LerpUnclamped(bottom, rearTop, shape.chromeTrim ? .86f : .78f);
  RaiseOnFlank(sheet,
      {{rear + 0.06f, handleY}, {rear + 0.20f, handleY}, {rear + 0.20f, handleY + 0.024f}, {rear + 0.06f, handleY + 0.024f}},
      0.016f, shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic);
  if (shape.sideIntake) CutIntake(bottom, rearTop);
  if (shape.darkBelow > 0) {
    Tool lowerBody;
    const Vector2 ahead(shape.isNoseDark ? nose : 0, 0);
    lowerBody.outline = {{tail - .2f, 0}, SeamPoint(0) + ahead, SeamPoint(shape.darkBelow) + ahead, {tail - .2f, shape.darkBelow}};
    lowerBody.onlyFinish = int(Finish::Paint);
    lowerBody.finish = int(Finish::Plastic);
    lowerBody.minCosine = -2;
    sheet.Apply(lowerBody);
  }
  // Seams between the bumpers and the flanks
  CutSeam();
  sheet.Groove({1, 0, 0}, {{tail + 0.30f, 0}, {tail + 0.30f, 2}}, 0.011f);
}

// An opening in the flank: on hollow flanks a wedge that grows towards the rear wheel, on others a plain one ahead of it, or
// behind the front wheel if the engine sits in front.
void CarBuilder::CutIntake(float bottom, float top) {
  float z = rearAxle + rearRadius * 1.10f + 0.06f;
  Tool intake;
  intake.finish = int(Finish::Grille);
  intake.depth = 0.045f;
  if (shape.side == SideLine::Wasp) {
    intake.outline = {{z, LerpUnclamped(bottom, top, .16f)}, {z + 0.16f, LerpUnclamped(bottom, top, .12f)},
        {z + 0.80f, LerpUnclamped(bottom, top, .50f)}, {z + 0.10f, LerpUnclamped(bottom, top, .70f)},
        {z - 0.02f, LerpUnclamped(bottom, top, .66f)}};
    sheet.Apply(intake);
    // A blade in the body's colour divides the opening.
    RaiseOnFlank(sheet,
        {{z + 0.01f, LerpUnclamped(bottom, top, .36f)}, {z + 0.62f, LerpUnclamped(bottom, top, .47f)},
            {z + 0.62f, LerpUnclamped(bottom, top, .50f)}, {z + 0.01f, LerpUnclamped(bottom, top, .46f)}},
        0.034f, Finish::Paint);
    return;
  }
  if (!shape.midEngine) {
    z = frontAxle - shape.wheelRadius * 1.10f - 0.20f;
    intake.outline = {{z, LerpUnclamped(bottom, top, .40f)}, {z + 0.10f, LerpUnclamped(bottom, top, .36f)},
        {z + 0.14f, LerpUnclamped(bottom, top, .70f)}, {z + 0.02f, LerpUnclamped(bottom, top, .74f)}};
    sheet.Apply(intake);
    return;
  }
  intake.outline = {{z, LerpUnclamped(bottom, top, .34f)}, {z + 0.15f, LerpUnclamped(bottom, top, .30f)},
      {z + 0.25f, LerpUnclamped(bottom, top, .62f)}, {z + 0.05f, LerpUnclamped(bottom, top, .72f)}};
  sheet.Apply(intake);
}

void CarBuilder::CutHood() {
  const bool flipsUp = shape.lamp == LampStyle::Raised || (shape.lamp == LampStyle::Hidden && shape.grille != Grille::Bar);
  const float ahead = flipsUp ? .50f : .30f;  // pop-up lamps need room ahead of the bonnet
  float front = nose - ahead, rear = shape.cowl + 0.06f, frontHalfWidth = HalfWidth(front) * 0.74f,
        rearHalfWidth = HalfWidth(rear) * 0.80f;
  if (rear > front - 0.2f) return;  // no room for a bonnet
  Tool hood;
  hood.axis = {0, 1, 0};
  hood.outline = {{-frontHalfWidth, front}, {frontHalfWidth, front}, {rearHalfWidth, rear}, {-rearHalfWidth, rear}};
  hood.part = int(CarPart::Hood);
  if (shape.bonnet != Finish::Paint) hood.finish = int(shape.bonnet);
  sheet.Apply(hood);
  AddMarker("hoodHinge", CarPart::Hood, {0, DeckHeight(0, rear), rear});
  const auto pressIn = [&](const std::vector<Vector2>& polygon, float depth) {
    Tool tool = hood;
    tool.outline = polygon;
    tool.finish = int(Finish::Grille);
    tool.depth = depth;
    sheet.Apply(tool);
  };
  const auto zAt = [&](float fraction) { return LerpUnclamped(rear, front, fraction); };
  if (shape.dome == Dome::Long)
    sheet.RaiseArea({{-.20f, zAt(.78f)}, {.20f, zAt(.78f)}, {.26f, rear + .06f}, {-.26f, rear + .06f}}, .05f, .06f);
  if (shape.dome == Dome::Twin)
    sheet.RaiseArea({{.08f, zAt(.88f)}, {.20f, zAt(.88f)}, {.26f, rear + .04f}, {.10f, rear + .04f}}, .04f, .045f);
  const float ventZ = zAt(.42f), ventX = rearHalfWidth * .55f;
  if (shape.vents == Vents::Slits)
    pressIn(
        {{ventX - .11f, ventZ}, {ventX + .10f, ventZ + .05f}, {ventX + .10f, ventZ + .13f}, {ventX - .09f, ventZ + .07f}}, 0.025f);
  if (shape.vents == Vents::Louvres)
    for (float fraction : {.24f, .36f, .48f, .60f})
      pressIn({{ventX - .06f, zAt(fraction)}, {ventX + .12f, zAt(fraction)}, {ventX + .12f, zAt(fraction) + .045f},
                  {ventX - .06f, zAt(fraction) + .045f}},
          .02f);
  if (shape.vents == Vents::Mouth) pressIn({{-.34f, zAt(.62f)}, {.34f, zAt(.62f)}, {.26f, zAt(.38f)}, {-.26f, zAt(.38f)}}, .04f);
  BuildDome(front, rear);
  BuildEngineBay(front - .02f, rear + .02f, frontHalfWidth, rearHalfWidth);
  sheet.Groove({0, 1, 0},
      {{0, front + 0.03f}, {frontHalfWidth * 0.8f, front + 0.02f}, {frontHalfWidth, front - 0.04f}, {rearHalfWidth, rear},
          {0, rear}},
      0.011f);
  // From the top of the bumper's seam to the bonnet's corner.
  const float top = SeamTopHeight();
  const Vector2 outer(FlankXAtSeam(top), SeamPoint(top).x), corner(frontHalfWidth, front - .04f);
  for (int i = 0; i < 4; i++) {  // narrower where the metal falls away
    const Vector2 from = LerpUnclamped(outer, corner, i / 4.f), to = LerpUnclamped(outer, corner, (i + 1) / 4.f);
    const float width = i == 0 ? .004f : .010f * DeckNormal(from.x, from.y).y;
    sheet.Groove({0, 1, 0}, {from, to}, width, shellLayer, Finish::Seam, /*minCosine=*/.05f);
  }
}

// Scoops on the bonnet, or an engine that sticks out of it.
void CarBuilder::BuildDome(float front, float rear) {
  const bool isTower = shape.dome == Dome::Tower;
  const float z = LerpUnclamped(rear, front, .38f), deckHeight = std::min(DeckHeight(0, z - .2f), DeckHeight(0, z + .2f)) - .03f;
  // bottom: m above the bonnet; ahead: m from the dome's middle.
  const auto block = [&](float bottom, float height, float width, float ahead, float length, Finish finish) {
    AddHalfBlock({0, deckHeight + bottom + height / 2, z + ahead}, {width, height, length}, std::min(.02f, height * .3f), finish,
        CarPart::Hood);
  };
  if (shape.dome == Dome::Shaker) {  // leans with the bonnet and sinks into it to the rear
    const size_t first = sheet.triangles.size();
    block(-.08f, .16f, .44f, 0, .42f, Finish::Paint);
    block(0, .05f, .38f, .205f, .02f, Finish::Gap);
    const float lean = (DeckHeight(0, z + .2f) - DeckHeight(0, z - .2f)) / .4f, rise = DeckHeight(0, z) - .03f - deckHeight;
    for (size_t i = first; i < sheet.triangles.size(); i++)
      for (Vertex& v : sheet.triangles[i].corners) v.position.y += rise + (lean + .18f) * (v.position.z - z);
  }
  if (shape.dome != Dome::Blower && !isTower) return;
  const float top = isTower ? .2f : .11f;
  block(0, top, .34f, 0, .44f, Finish::Chrome);
  for (float ahead : {-.14f, -.05f, .04f, .13f}) block(.04f, top - .05f, .37f, ahead, .03f, Finish::Plastic);  // its ribs
  block(top, isTower ? .13f : .09f, .42f, .02f, .30f, isTower ? Finish::Chrome : Finish::Paint);
  block(top + .02f, isTower ? .09f : .05f, .36f, .165f, .02f, Finish::Gap);
}

// Seams of the boot lid, which the player sees most of the time: wide enough for whole lines from behind.
void CarBuilder::CutBoot() {
  float frontZ = shape.deckStart - 0.06f, backZ = tail + 0.17f, x = HalfWidth(backZ) * 0.74f;
  if (shape.bed > 0 || shape.cargo != Cargo::None || frontZ - backZ < 0.3f) return;  // no boot lid
  sheet.Groove({0, 1, 0}, {{x * 0.97f, frontZ}, {x, backZ + 0.13f}}, 0.02f);
  sheet.Groove({0, 1, 0}, {{x, backZ + 0.13f}, {x - 0.05f, backZ + 0.09f}, {x * 0.5f, backZ + 0.06f}, {0, backZ + 0.05f}}, 0.03f);
}

void CarBuilder::CutBed() {
  if (shape.bed <= 0) return;
  float backZ = tail + 0.12f, frontZ = std::min(tail + 0.12f + shape.bed, shape.deckStart - 0.06f), x = maxHalfWidth * 0.80f;
  Tool tool;
  tool.axis = {0, 1, 0};
  tool.outline = {{-x, backZ}, {x, backZ}, {x, frontZ}, {-x, frontZ}};
  tool.depth = 0.42f;
  tool.finish = int(Finish::Plastic);
  tool.wallFinish = int(Finish::Plastic);
  sheet.Apply(tool);
  // The rear wheels reach up into the bed, so each gets a box round it.
  const float floor = DeckHeight(x, rearAxle) - tool.depth, archRadius = rearRadius * 1.055f + .03f, top = rearRadius + archRadius;
  const float innerX = maxHalfWidth - shape.tyreWidth - .08f, height = top - floor, length = 2 * archRadius;
  if (height > 0)
    sheet.AddBlock({(innerX + x) / 2 + .02f, floor + height / 2, rearAxle}, {x - innerX + .04f, height, length},
        std::min(.04f, height / 2), Finish::Plastic);
}
}  // namespace content
