// Everything that is cut or pressed into the shell: faces, lamps, doors, bonnet, boot.
#include "content/cars/Builder.h"

namespace content {
// Returns a point on the front or rear face: x as a share of the half width, y as a share of the face's height.
Vector2 Builder::PointOnFace(bool rear, float x, float y) const {
  float z = rear ? tail + 0.1f : nose - 0.15f;
  return {x * HalfWidth(z), LerpUnclamped(Low(z), Deck(0.3f, z), y)};
}

void Builder::Press(bool rear, const std::vector<Vector2>& shape, Finish m, float depth, Finish wall) {
  Tool tool;
  tool.from = {0, 0, rear ? -1 : 1};
  const size_t corner = outline.size() - cornerColumns;  // of the tail, which is narrower at the shoulder
  for (Vector2 p : shape) {
    Vector2 at = PointOnFace(rear, p.x, p.y);
    if (rear && p.x > .9f) at.x *= std::min(PointOnFlank(corner, at.y).x / outline[corner].x, 1.f);
    if (!rear && p.x > .9f) at.x = std::min(at.x, WidthAtSeam(at.y) * p.x);
    tool.outline.push_back(at);
  }
  tool.finish = int(m);
  tool.wall = int(wall);
  tool.depth = depth;
  tool.facing = 0.12f;
  tool.reach = rear ? -(tail + 0.45f) : nose - 0.62f;
  sheet.Apply(tool);
}

void Builder::PressRound(bool rear, Vector2 at, float radius, Finish m, float depth, Finish wall) {
  Tool tool;
  tool.from = {0, 0, rear ? -1 : 1};
  tool.outline = Circle(PointOnFace(rear, at.x, at.y), radius, 14);
  tool.reach = rear ? -(tail + 0.45f) : nose - 0.62f;
  tool.finish = int(m);
  tool.wall = int(wall);
  tool.depth = depth;
  sheet.Apply(tool);
}

// Assigns everything within an outline in side view to a part.
void Builder::AssignPart(CarPart part, const std::vector<Vector2>& shape) {
  Tool tool;
  tool.outline = shape;
  tool.part = int(part);
  tool.facing = -2;
  tool.layers = everyLayer;
  sheet.Apply(tool);
}

// The seam between the front bumper and the front wing, which leans from the arch forward to the lamp.
Vector2 Builder::Seam(float y) const {
  float foot = std::min(frontAxle + s.wheelRadius + 0.05f, nose - 0.24f), top = nose - std::min(0.30f, s.noseRound * 0.6f);
  return {LerpUnclamped(foot, std::max(top, foot), (y - 0.42f) / 0.42f), y};
}

static constexpr float highestSeam = .84f;  // m; higher up, on trucks, the seam would end in front of the nose

// Height at which the seam turns inwards, to the bonnet's corner.
float Builder::SeamTop() const { return std::min(shoulder(Seam(.7f).x) - .03f, highestSeam); }

// Returns the flank's distance from the car's middle.
float Builder::WidthAt(float z, float y) const {
  Vector3 last = PointOnFlank(0, y);
  for (size_t i = 1; i < outline.size(); i++) {
    const Vector3 next = PointOnFlank(i, y);
    if (next.z < z) return LerpUnclamped(last.x, next.x, Clamp01((last.z - z) / (last.z - next.z)));
    last = next;
  }
  return last.x;
}
float Builder::WidthAtSeam(float y) const { return WidthAt(Seam(std::min(y, highestSeam)).x, y); }

// The groove is cut from the side: it narrows towards the nose, so that its width on the metal stays the same.
void Builder::CutSeam() {
  constexpr int pieces = 5;
  const float low = s.chin, high = SeamTop();
  for (int i = 0; i < pieces; i++) {
    const Vector2 from = Seam(LerpUnclamped(low, high, float(i) / pieces)),
                  to = Seam(LerpUnclamped(low, high, float(i + 1) / pieces));
    const Vector2 middle = (from + to) / 2.f;
    const float turn = (WidthAt(middle.x - .03f, middle.y) - WidthAt(middle.x + .03f, middle.y)) / .06f;
    sheet.Groove({1, 0, 0}, {from, to}, .011f / std::sqrt(1 + turn * turn));
  }
}

// Bars across an opening in the front face.
void Builder::AddSlats(float x0, float x1, float y0, float y1, int count) {
  for (int i = 1; i <= count; i++) {
    float y = LerpUnclamped(y0, y1, i / (count + 1.0f));
    Press(
        false, {{x0, y - 0.012f}, {x1, y - 0.012f}, {x1, y + 0.012f}, {x0, y + 0.012f}}, Finish::Plastic, -0.012f, Finish::Plastic);
  }
}

// Where the lamps begin, as a share of the half width.
float Builder::LampEdge() const {
  return s.lamp == LampStyle::Round ? .54f : s.lamp == LampStyle::TwinRound ? .42f : s.lamp == LampStyle::Square ? .53f : .50f;
}

// An upright face behind a bumper bar: everything that shows sits above the bar.
void Builder::CutUprightGrille() {
  bool round = s.lamp == LampStyle::Round || s.lamp == LampStyle::TwinRound;
  bool isWide = s.grille == Grille::Bar;
  round |= s.lamp == LampStyle::Hidden;  // hidden lamps are behind the grille
  float x = isWide && round ? .90f : LampEdge() - .02f, low = isWide ? .50f : .56f, high = isWide ? .80f : .76f;
  if (s.grille == Grille::Split) {
    Press(false, {{.03f, .50f}, {.13f, .50f}, {.13f, .80f}, {.03f, .80f}}, Finish::Grille, 0.03f, Finish::Chrome);
    Press(false, {{.16f, .54f}, {LampEdge(), .54f}, {LampEdge(), .76f}, {.16f, .76f}}, Finish::Grille, 0.03f);
  } else if (s.grille != Grille::None) {
    Press(false, {{-x, low}, {x, low}, {x, high}, {-x, high}}, Finish::Grille, 0.03f,
        s.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Gap);
    AddSlats(-.5f, LampEdge() - .02f, low, high, isWide ? 3 : 2);
  }
  Press(false, {{-.56f, .04f}, {.56f, .04f}, {.56f, .17f}, {-.56f, .17f}}, Finish::Grille, 0.03f);
}

// An upright face without a bumper bar keeps the dark band that holds its lamps; other openings lie below it.
void Builder::CutBand() {
  const bool isWhole = s.lamp == LampStyle::Round || s.lamp == LampStyle::TwinRound || s.lamp == LampStyle::Hidden;
  const float x = isWhole ? .90f : LampEdge() - .02f;
  Press(false, {{-x, .54f}, {x, .54f}, {x, .80f}, {-x, .80f}}, Finish::Grille, 0.03f);
  AddSlats(-.5f, LampEdge() - .02f, .54f, .80f, 3);
}

void Builder::CutGrille() {
  const bool hasBand = s.noseLean < .7f && s.grille != Grille::Bar && s.grille != Grille::Split;
  if (hasBand) CutBand();
  const float lower = hasBand ? .8f : 1;
  switch (s.grille) {
    case Grille::Bar:
      Press(false, {{-.5f, .42f}, {LampEdge(), .42f}, {LampEdge() - .06f, .78f}, {-.5f, .78f}}, Finish::Grille, 0.035f,
          Finish::Chrome);
      AddSlats(-.5f, LampEdge() - .05f, .42f, .78f, 4);
      Press(false, {{-.7f, .10f}, {.72f, .10f}, {.62f, .27f}, {-.62f, .27f}}, Finish::Grille, 0.03f);
      break;
    case Grille::Mouth:
      Press(false, {{-.5f, .12f}, {.52f, .12f}, {.44f, .56f * lower}, {-.44f, .56f * lower}}, Finish::Grille, 0.04f);
      AddSlats(-.4f, .45f, .12f, .56f * lower, 3);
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
      for (Vector2 q : Circle({0, 0}, 1, 20)) ring.push_back({q.x * .46f, (.38f + q.y * .22f) * lower});
      Press(false, ring, Finish::Grille, 0.04f, Finish::Chrome);
      AddSlats(-.4f, .36f, .24f * lower, .52f * lower, 2);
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

void Builder::PressRoundLamp(Vector2 at, float radius) {
  PressRound(false, at, radius, Finish::Chrome, -0.012f, Finish::Chrome);
  PressRound(false, at, radius * 0.86f, Finish::LampLens, 0.010f, Finish::Chrome);
  PressRound(false, at, radius * 0.46f, Finish::LampFront, -0.006f, Finish::LampLens);
}

// Pop-up headlamps, which slope into the bonnet behind them.
void Builder::RaiseLamps() {
  const float inner = half * .44f, outer = half * .78f, front = nose - .27f, back = front - .30f;
  const float foot = Deck(inner, front) - .06f, top = std::max(Deck(inner, front) + .115f, Deck(inner, back) + .03f);
  const float low = std::min(Deck(inner, back), Deck(outer, back)) - .02f, end = top - .012f;
  sheet.AddPlate({{inner, top, front}, {outer, top, front}, {outer, end, back}, {inner, end, back}}, Vector3Up, Finish::Paint);
  sheet.AddPlate({{inner, low, back}, {outer, low, back}, {outer, end, back}, {inner, end, back}}, -Vector3Forward, Finish::Paint);
  for (float x : {inner, outer})
    sheet.AddPlate(
        {{x, foot, front}, {x, top, front}, {x, end, back}, {x, low, back}}, {x == inner ? -1.f : 1.f, 0, 0}, Finish::Paint);
  const auto face = [&](float rim, float offset, Finish m) {
    const float z = front + offset, left = inner + rim, right = outer - rim, high = top - rim;
    sheet.AddPlate({{left, foot + rim, z}, {right, foot + rim, z}, {right, high, z}, {left, high, z}}, Vector3Forward, m);
  };
  face(0, 0, Finish::Paint);
  face(.022f, .004f, Finish::LampHousing);
  face(.037f, .008f, Finish::LampFront);
}

void Builder::CutHeadlamps() {
  switch (s.lamp) {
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
      if (s.bumper != Bumper::None && s.grille == Grille::Bar) break;  // the lamps are behind the grille
      // The covers of hidden lamps show as seams ahead of the bonnet.
      sheet.Groove({0, 1, 0},
          {{.44f * half, nose - .22f}, {.44f * half, nose - .44f}, {.74f * half, nose - .46f}, {.72f * half, nose - .27f},
              {.44f * half, nose - .22f}},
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
void Builder::AddRallyLamp(Vector3 at, float radius) {
  constexpr int sides = 14;
  const auto disc = [&](float share, float offset, Finish m) {
    std::vector<Vector3> rim;
    for (Vector2 p : Circle(at, radius * share, sides)) rim.push_back({p, at.z + offset});
    sheet.AddPlate(rim, Vector3Forward, m, CarPart::Front);
    return rim;
  };
  const std::vector<Vector3> rim = disc(1, 0, Finish::Chrome);
  disc(.88f, .004f, Finish::LampLens);
  disc(.55f, .008f, Finish::LampFront);
  for (size_t i = 0; i < rim.size(); ++i) {
    const Vector3 a = rim[i], b = rim[(i + 1) % rim.size()], back(0, 0, .12f);
    sheet.AddPlate({a, b, b - back, a - back}, (a + b) / 2.f - at, Finish::Plastic, CarPart::Front);
  }
}

void Builder::CutFront() {
  if (s.bumper == Bumper::None) CutGrille();
  else CutUprightGrille();
  CutHeadlamps();
  if (s.noseTrim == NoseTrim::Lamps)
    for (float x : {.70f, .83f}) {
      PressRound(false, {x, .24f}, .047f, Finish::Chrome, -.01f, Finish::Chrome);
      PressRound(false, {x, .24f}, .037f, Finish::LampLens, .008f, Finish::Chrome);
    }
  if (s.rallyLamps)
    for (float x : {.20f, .52f}) AddRallyLamp({x * half, PointOnFace(false, 0, .50f).y, nose + .05f}, .098f);
  // The bumper is a part of its own: everything ahead of a line before the front wheel.
  const float top = std::max(shoulder(nose), middle(nose)) + .1f;  // higher up, the line would end in front of the nose
  AssignPart(CarPart::Front, {Seam(0), {nose + 0.2f, 0}, {nose + 0.2f, top}, {std::min(Seam(top).x, nose), top}});
}

// Red glass over a dark housing, with lit areas.
void Builder::CutTailLamps() {
  auto glass = [&](const std::vector<Vector2>& shape) { Press(true, shape, Finish::LampRed, -.006f, Finish::LampRed); };
  auto light = [&](const std::vector<Vector2>& shape) { Press(true, shape, Finish::LampRear, .004f, Finish::LampRed); };
  switch (s.tail) {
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
      for (auto [x, r] : {std::pair(.50f, .064f), {.78f, .094f}}) {
        PressRound(true, {x, .70f}, r, Finish::LampHousing, .008f);
        PressRound(true, {x, .70f}, r * .86f, Finish::LampRear, -.014f, Finish::LampHousing);
        PressRound(true, {x, .70f}, r * .62f, Finish::LampRed, .006f, Finish::LampRed);
        PressRound(true, {x, .70f}, r * .26f, Finish::LampRear, -.004f, Finish::LampRed);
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

void Builder::CutRear() {
  const float diffuser = s.diffuser == Diffuser::Deep ? .37f : s.diffuser == Diffuser::Fins ? .30f : .20f;
  if (s.darkTail)
    Press(true, {{-.93f, .44f}, {.93f, .44f}, {.95f, .90f}, {-.95f, .90f}}, Finish::Grille, 0.025f,
        s.chromeTrim ? Finish::Chrome : Finish::Paint);
  CutTailLamps();
  const Vector2 plate = PlateHeights();
  Press(true, {{-.30f, plate.x}, {.30f, plate.x}, {.30f, plate.y}, {-.30f, plate.y}}, Finish::Licence, 0.012f);
  Press(true, {{-.78f, -.1f}, {.78f, -.1f}, {.68f, diffuser}, {-.68f, diffuser}}, Finish::Plastic, 0.03f);
  BuildDiffuser();
  AssignPart(CarPart::Rear, {{tail - 0.2f, 0}, {tail + 0.30f, 0}, {tail + 0.30f, 2}, {tail - 0.2f, 2}});
}

// Fins that stand out a little along the bumper's foot and leave room for the exhausts.
void Builder::BuildDiffuser() {
  if (s.diffuser == Diffuser::Strip) return;
  constexpr float thin = .008f;
  const bool isDeep = s.diffuser == Diffuser::Deep, isMiddle = s.exhausts == Outlets::Middle;
  const float foot = Low(tail) - .01f, top = foot + (isDeep ? .20f : .14f), out = isDeep ? .055f : .035f, front = tail + .3f;
  for (float share : {isMiddle ? .24f : .12f, isMiddle ? .42f : .28f, isMiddle ? .60f : .66f}) {
    const float x = share * half;
    std::vector<Vector3> edge;
    for (float up : {0.f, .25f, .6f, 1.f}) {
      const float y = LerpUnclamped(foot, top, up);
      edge.push_back({x, y, PointOnFlank(outline.size() - 1, y).z - out * (1 - up * up)});
    }
    const Vector3 aside(thin, 0, 0);
    for (Vector3 side : {-aside, aside}) {
      std::vector<Vector3> face{Vector3(x, foot, front) + side};
      for (Vector3 point : edge) face.push_back(point + side);
      face.push_back(Vector3(x, top, front) + side);
      sheet.AddPlate(face, side, Finish::Carbon, CarPart::Rear);
    }
    for (size_t i = 0; i + 1 < edge.size(); i++)
      sheet.AddPlate(
          {edge[i] - aside, edge[i] + aside, edge[i + 1] + aside, edge[i + 1] - aside}, {0, 0, -1}, Finish::Carbon, CarPart::Rear);
  }
}

// The plate stays clear of the bumper's ledge, or of its bar.
Vector2 Builder::PlateHeights() const {
  if (s.darkTail) return {.465f, .63f};
  const float bar = s.bumper == Bumper::None ? 0 : .25f + s.bumperHeight / (Deck(0, tail) - Low(tail));
  const float foot = std::max(.45f, bar);
  return {foot, foot + .18f};
}

// Returns the point just in front of the licence plate's surface at x and y.
static Vector3 OnPlate(const std::vector<Triangle>& plate, Vector2 at) {
  constexpr float offset = .007f;  // m
  float depth = plate.front().corners[0].position.z;
  for (const Triangle& t : plate) {
    const Vector3 a = t.corners[0].position, ab = t.corners[1].position - a, ac = t.corners[2].position - a;
    const float area = ab.x * ac.y - ab.y * ac.x, x = at.x - a.x, y = at.y - a.y;
    const float b = (x * ac.y - y * ac.x) / area, c = (ab.x * y - ab.y * x) / area;
    if (b >= 0 && c >= 0 && b + c <= 1) depth = a.z + ab.z * b + ac.z * c;
  }
  return {at.x, at.y, depth - offset};
}

// Bars that make up letters and digits: across at the top, middle and foot; upright on the left and right, the lower halves (L, R)
// and the upper ones (l, r), as the plate may be bent between them.
void Builder::WriteOnPlate() {
  static constexpr const char* letters[] = {"LlTMB", "LlTM", "LlRrM", "LlB", "LlRrB", "LlTB", "LlRrTM", "LlTMr"};
  static constexpr const char* digits[] = {"Rr", "TRr", "lMRr", "LlRrTB", "lTMRr", "LlTMBRr"};
  constexpr int count = 7;
  constexpr float bar = .2f;  // relative to a letter's height; thick enough for whole lines in the player's view
  const Vector2 plate = PlateHeights(), middle = (PointOnFace(true, 0, plate.x) + PointOnFace(true, 0, plate.y)) / 2.f;
  const float room = PointOnFace(true, .30f, 0).x * 2;  // width of the plate
  const float height = std::min((PointOnFace(true, 0, plate.y).y - PointOnFace(true, 0, plate.x).y) * .62f, room / 7.2f);
  const float width = height * .62f, step = width + height * .32f;
  std::vector<Triangle> licence;
  std::ranges::copy_if(sheet.triangles, std::back_inserter(licence), [](const Triangle& t) { return t.finish == Finish::Licence; });
  uint32_t chance = s.plate;
  for (int i = 0; i < count && !licence.empty(); ++i) {
    chance = chance * 1664525u + 1013904223u;
    const bool isLetter = i > 0 && i < 4;
    const Vector2 foot = middle + Vector2((float(i) - (count - 1) / 2.f) * step - width / 2, -height / 2);
    for (const char* part = isLetter ? letters[(chance >> 16) % std::size(letters)] : digits[(chance >> 16) % std::size(digits)];
         *part; ++part) {
      const bool isAcross = *part == 'T' || *part == 'M' || *part == 'B', isUpper = *part == 'l' || *part == 'r';
      const float up = *part == 'T' ? 1 - bar : *part == 'M' ? .5f - bar / 2 : isUpper ? .5f : 0;
      const Vector2 low = foot + Vector2(*part == 'R' || *part == 'r' ? width - bar * height : 0, up * height);
      const Vector2 top = low + (isAcross ? Vector2(width, bar * height) : Vector2(bar * height, height / 2));
      std::vector<Vector3> corners;
      for (Vector2 corner : {low, Vector2(top.x, low.y), top, Vector2(low.x, top.y)}) corners.push_back(OnPlate(licence, corner));
      sheet.AddPlate(corners, {0, 0, -1}, Finish::Plastic, licence.front().part);
    }
  }
}

void Builder::CutSides() {
  float front = s.cowl - 0.10f, rear = std::max(s.roofEnd + 0.14f, rearAxle + rearRadius * 0.78f), low = s.sill + 0.10f;
  float behindWheel = frontAxle - s.wheelRadius * 1.1f - 0.05f;
  front = std::min(front, behindWheel - 0.02f);
  float highF = shoulder(front) + 0.02f, highR = shoulder(rear) + 0.02f;
  Tool door;
  door.outline = {{rear, low}, {front, low}, {front, highF}, {rear, highR}};
  door.part = int(CarPart::DoorR);
  if (s.cargo != Cargo::Casemate) {  // a casemate has its doors at the back
    sheet.Apply(door);
    const float inside = std::min(HalfWidth(front), HalfWidth(rear)) - .09f;
    sheet.AddPlate({{inside, low, rear}, {inside, low, front}, {inside, highF - .05f, front}, {inside, highR - .05f, rear}},
        -Vector3Right, Finish::Plastic, CarPart::DoorR);
    Mark("doorHinge", CarPart::DoorR, {HalfWidth(front) - 0.03f, LerpUnclamped(low, highF, 0.5f), front});
  }
  sheet.Groove({1, 0, 0},
      {{front - 0.02f, highF}, {front, LerpUnclamped(low, highF, .6f)}, {front, low + 0.05f}, {front - 0.05f, low},
          {rear + 0.10f, low}, {rear, low + 0.12f}, {rear, highR}},
      0.011f);
  if (s.chromeTrim) {
    Tool strip;
    float a = nose - 0.30f, b = tail + s.tailRound * .45f, h = LerpUnclamped(low, highF, .73f);
    strip.outline = {{b, h}, {a, h}, {a, h + 0.032f}, {b, h + 0.040f}};
    strip.depth = -0.008f;
    strip.finish = strip.wall = int(Finish::Chrome);
    sheet.Apply(strip);
  }
  if (s.rubbingStrip) {
    Tool strip;
    const float h = LerpUnclamped(low, highF, .46f), a = frontAxle - s.wheelRadius * 1.2f, b = rearAxle + rearRadius * 1.2f;
    strip.outline = {{b, h}, {a, h}, {a, h + .055f}, {b, h + .055f}};
    strip.depth = -.014f;
    strip.finish = strip.wall = int(Finish::Plastic);
    sheet.Apply(strip);
  }
  float y = LerpUnclamped(low, highR, s.chromeTrim ? .86f : .78f);
  Tool handle;
  handle.outline = {{rear + 0.06f, y}, {rear + 0.20f, y}, {rear + 0.20f, y + 0.024f}, {rear + 0.06f, y + 0.024f}};
  handle.depth = -0.016f;
  handle.finish = handle.wall = int(s.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic);
  sheet.Apply(handle);
  if (s.sideIntake) CutIntake(low, highR);
  if (s.darkBelow > 0) {
    Tool foot;
    const Vector2 ahead(s.isNoseDark ? nose : 0, 0);
    foot.outline = {{tail - .2f, 0}, Seam(0) + ahead, Seam(s.darkBelow) + ahead, {tail - .2f, s.darkBelow}};
    foot.over = int(Finish::Paint);
    foot.finish = int(Finish::Plastic);
    foot.facing = -2;
    sheet.Apply(foot);
  }
  // Seams between the bumpers and the flanks
  CutSeam();
  sheet.Groove({1, 0, 0}, {{tail + 0.30f, 0}, {tail + 0.30f, 2}}, 0.011f);
}

// Air for a mid-mounted engine: on hollow flanks a wedge that grows towards the wheel, otherwise a plain opening.
void Builder::CutIntake(float low, float high) {
  float z = rearAxle + rearRadius * 1.10f + 0.06f;
  Tool intake;
  intake.finish = int(Finish::Grille);
  intake.depth = 0.045f;
  if (s.side == SideLine::Wasp) {
    intake.outline = {{z, LerpUnclamped(low, high, .16f)}, {z + 0.16f, LerpUnclamped(low, high, .12f)},
        {z + 0.80f, LerpUnclamped(low, high, .50f)}, {z + 0.10f, LerpUnclamped(low, high, .70f)},
        {z - 0.02f, LerpUnclamped(low, high, .66f)}};
    sheet.Apply(intake);
    // A blade in the body's colour divides the opening.
    Tool blade;
    blade.outline = {{z + 0.01f, LerpUnclamped(low, high, .36f)}, {z + 0.62f, LerpUnclamped(low, high, .47f)},
        {z + 0.62f, LerpUnclamped(low, high, .50f)}, {z + 0.01f, LerpUnclamped(low, high, .46f)}};
    blade.finish = blade.wall = int(Finish::Paint);
    blade.depth = -0.034f;
    sheet.Apply(blade);
    return;
  }
  if (!s.midEngine) {
    // The engine sits in front, so the opening becomes a vent behind the front wheel.
    z = frontAxle - s.wheelRadius * 1.10f - 0.20f;
    intake.outline = {{z, LerpUnclamped(low, high, .40f)}, {z + 0.10f, LerpUnclamped(low, high, .36f)},
        {z + 0.14f, LerpUnclamped(low, high, .70f)}, {z + 0.02f, LerpUnclamped(low, high, .74f)}};
    sheet.Apply(intake);
    return;
  }
  intake.outline = {{z, LerpUnclamped(low, high, .34f)}, {z + 0.15f, LerpUnclamped(low, high, .30f)},
      {z + 0.25f, LerpUnclamped(low, high, .62f)}, {z + 0.05f, LerpUnclamped(low, high, .72f)}};
  sheet.Apply(intake);
}

void Builder::CutHood() {
  const bool flipsUp = s.lamp == LampStyle::Raised || (s.lamp == LampStyle::Hidden && s.grille != Grille::Bar);
  const float ahead = flipsUp ? .50f : .30f;  // pop-up lamps need room ahead of the bonnet
  float front = nose - ahead, rear = s.cowl + 0.06f, wf = HalfWidth(front) * 0.74f, wr = HalfWidth(rear) * 0.80f;
  if (rear > front - 0.2f) return;
  Tool hood;
  hood.from = {0, 1, 0};
  hood.outline = {{-wf, front}, {wf, front}, {wr, rear}, {-wr, rear}};
  hood.part = int(CarPart::Hood);
  if (s.bonnet != Finish::Paint) hood.finish = int(s.bonnet);
  sheet.Apply(hood);
  Mark("hoodHinge", CarPart::Hood, {0, Deck(0, rear), rear});
  const auto press = [&](const std::vector<Vector2>& shape, float depth) {
    Tool tool = hood;
    tool.outline = shape;
    tool.finish = int(Finish::Grille);
    tool.depth = depth;
    sheet.Apply(tool);
  };
  const auto along = [&](float share) { return LerpUnclamped(rear, front, share); };
  if (s.dome == Dome::Long)
    sheet.Swell({{-.20f, along(.78f)}, {.20f, along(.78f)}, {.26f, rear + .06f}, {-.26f, rear + .06f}}, .05f, .06f);
  if (s.dome == Dome::Twin)
    sheet.Swell({{.08f, along(.88f)}, {.20f, along(.88f)}, {.26f, rear + .04f}, {.10f, rear + .04f}}, .04f, .045f);
  const float m = along(.42f), x = wr * .55f;
  if (s.vents == Vents::Slits) press({{x - .11f, m}, {x + .10f, m + .05f}, {x + .10f, m + .13f}, {x - .09f, m + .07f}}, 0.025f);
  if (s.vents == Vents::Louvres)
    for (float share : {.24f, .36f, .48f, .60f})
      press(
          {{x - .06f, along(share)}, {x + .12f, along(share)}, {x + .12f, along(share) + .045f}, {x - .06f, along(share) + .045f}},
          .02f);
  if (s.vents == Vents::Mouth) press({{-.34f, along(.62f)}, {.34f, along(.62f)}, {.26f, along(.38f)}, {-.26f, along(.38f)}}, .04f);
  BuildDome(front, rear);
  BuildBay(front - .02f, rear + .02f, wf, wr);
  sheet.Groove({0, 1, 0}, {{0, front + 0.03f}, {wf * 0.8f, front + 0.02f}, {wf, front - 0.04f}, {wr, rear}, {0, rear}}, 0.011f);
  const float top = SeamTop();
  const Vector2 outer(WidthAtSeam(top), Seam(top).x), corner(wf, front - .04f);
  for (int i = 0; i < 4; i++) {  // narrower where the metal falls away
    const Vector2 from = LerpUnclamped(outer, corner, i / 4.f), to = LerpUnclamped(outer, corner, (i + 1) / 4.f);
    const float width = i == 0 ? .004f : .010f * DeckNormal(from.x, from.y).y;
    sheet.Groove({0, 1, 0}, {from, to}, width, shellLayer, Finish::Seam, .05f);
  }
}

// Scoops on the bonnet, or an engine that sticks out of it.
void Builder::BuildDome(float front, float rear) {
  const bool isTower = s.dome == Dome::Tower;
  const float z = LerpUnclamped(rear, front, .38f), deck = std::min(Deck(0, z - .2f), Deck(0, z + .2f)) - .03f;
  const auto block = [&](float from, float height, float wide, float ahead, float length, Finish m) {
    AddHalfBlock({0, deck + from + height / 2, z + ahead}, {wide, height, length}, std::min(.02f, height * .3f), m, CarPart::Hood);
  };
  if (s.dome == Dome::Shaker) {  // leans with the bonnet and sinks into it to the rear
    const size_t first = sheet.triangles.size();
    block(-.08f, .16f, .44f, 0, .42f, Finish::Paint);
    block(0, .05f, .38f, .205f, .02f, Finish::Gap);
    const float lean = (Deck(0, z + .2f) - Deck(0, z - .2f)) / .4f, middle = Deck(0, z) - .03f - deck;
    for (size_t i = first; i < sheet.triangles.size(); i++)
      for (Vertex& v : sheet.triangles[i].corners) v.position.y += middle + (lean + .18f) * (v.position.z - z);
  }
  if (s.dome != Dome::Blower && !isTower) return;
  const float top = isTower ? .2f : .11f;
  block(0, top, .34f, 0, .44f, Finish::Chrome);
  for (float ahead : {-.14f, -.05f, .04f, .13f}) block(.04f, top - .05f, .37f, ahead, .03f, Finish::Plastic);  // its ribs
  block(top, isTower ? .13f : .09f, .42f, .02f, .30f, isTower ? Finish::Chrome : Finish::Paint);
  block(top + .02f, isTower ? .09f : .05f, .36f, .165f, .02f, Finish::Gap);
}

// Seams of the boot lid, which the player sees most of the time: wide enough for whole lines from behind.
void Builder::CutBoot() {
  float from = s.deck - 0.06f, to = tail + 0.17f, x = HalfWidth(to) * 0.74f;
  if (s.bed > 0 || s.cargo != Cargo::None || from - to < 0.3f) return;
  sheet.Groove({0, 1, 0}, {{x * 0.97f, from}, {x, to + 0.13f}}, 0.02f);
  sheet.Groove({0, 1, 0}, {{x, to + 0.13f}, {x - 0.05f, to + 0.09f}, {x * 0.5f, to + 0.06f}, {0, to + 0.05f}}, 0.03f);
}

void Builder::CutBed() {
  if (s.bed <= 0) return;
  float from = tail + 0.12f, to = std::min(tail + 0.12f + s.bed, s.deck - 0.06f), x = half * 0.80f;
  Tool tool;
  tool.from = {0, 1, 0};
  tool.outline = {{-x, from}, {x, from}, {x, to}, {-x, to}};
  tool.depth = 0.42f;
  tool.finish = tool.wall = int(Finish::Plastic);
  sheet.Apply(tool);
  // The rear wheels reach up into the bed, so each gets a box round it.
  const float foot = Deck(x, rearAxle) - tool.depth, arch = rearRadius * 1.055f + .03f, top = rearRadius + arch;
  const float inside = half - s.tyreWidth - .08f, height = top - foot, length = 2 * arch;
  if (height > 0)
    sheet.AddBlock({(inside + x) / 2 + .02f, foot + height / 2, rearAxle}, {x - inside + .04f, height, length},
        std::min(.04f, height / 2), Finish::Plastic);
}
}  // namespace content
