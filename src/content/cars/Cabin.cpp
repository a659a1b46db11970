// The greenhouse and what sits on it.
#include "content/cars/Builder.h"

namespace content {
// Relative width of the window seals. Polished ones are wide, since narrow ones break up into dashes from afar.
static float SealWidth(const CarShape& shape) { return shape.chromeTrim ? 2.9f : 1.7f; }

// The greenhouse seen from above, from the middle of the windscreen to the middle of the rear glass.
std::vector<Builder::CabinColumn> Builder::CabinRing() const {
  std::vector<CabinColumn> ring;
  float roofY = s.height;
  float footBowF = 0.17f, headBowF = 0.09f, footBowR = 0.14f, headBowR = 0.06f;
  float footA = HalfWidth(s.cowl) - s.belt - 0.015f, footC = HalfWidth(s.deck) - s.belt - 0.05f - s.cabinTaper;
  float headA = s.roofHalf - 0.02f, headC = s.roofHalf - 0.045f - s.cabinTaper * .5f;
  auto foot = [&](float x, float z) { return Vector3(x, Deck(x, z) - 0.028f, z); };
  auto screen = [&](float f, CabinCell c) {
    float bow = f * f;
    ring.push_back({foot(footA * f, s.cowl - footBowF * bow), Vector3(headA * f, roofY - 0.045f, s.header - headBowF * bow), c});
  };
  auto flank = [&](float f, CabinCell c) {
    float zf = LerpUnclamped(s.cowl - footBowF, s.deck + footBowR, f);
    float zh = LerpUnclamped(s.header - headBowF, s.roofEnd + headBowR, f);
    float bulge = 0.035f * 4 * f * (1 - f);
    float drop = LerpUnclamped(0.045f, 0.045f + s.roofDrop, f) - 0.035f * 4 * f * (1 - f);
    ring.push_back(
        {foot(LerpUnclamped(footA, footC, f) + bulge, zf), Vector3(LerpUnclamped(headA, headC, f) + bulge, roofY - drop, zh), c});
  };
  auto back = [&](float f, CabinCell c) {
    float bow = f * f;
    ring.push_back(
        {foot(footC * f, s.deck + footBowR * bow), Vector3(headC * f, roofY - 0.045f - s.roofDrop, s.roofEnd + headBowR * bow), c});
  };
  float post = 0.52f, end = 1 - s.pillar, seal = SealWidth(s);
  screen(0, Pane);
  screen(.35f, Pane);
  screen(.65f, Pane);
  screen(.925f - .025f * seal, Rubber);
  screen(.925f, Pillar);
  screen(.975f, Pillar);
  flank(0.012f, Pillar);
  flank(.045f, Rubber);
  flank(.062f, Pane);
  flank(.28f, Pane);
  if (s.splitGlass && end > post + 0.12f) {
    flank(post - 0.022f, Post);
    flank(post + 0.022f, Pane);
  }
  flank(end > post + 0.05f ? LerpUnclamped(post, end, .55f) : LerpUnclamped(.28f, end, .5f), Pane);
  flank(end - 0.017f, Rubber);
  flank(end, Pillar);
  if (s.pillar > 0.12f) flank(LerpUnclamped(end, 1.0f, .5f), Pillar);
  flank(0.985f, Pillar);
  back(.96f, Pillar);
  back(.90f, Rubber);
  back(.90f - .025f * seal, Pane);
  back(.6f, Pane);
  back(.3f, Pane);
  if (s.splitRear) back(.1f, Pillar);
  back(0, Pane);
  return ring;
}

// Joins a ring of points at the cabin's foot to a smaller one at the roof, with glass between the pillars.
void Builder::BuildCabin() {
  const float wide = SealWidth(s), rows[] = {0, .05f, .05f + .035f * wide, .36f, .64f, .93f - .03f * wide, .93f, 1};
  const int count = 8;
  const auto ring = CabinRing();
  size_t first = sheet.triangles.size();
  Finish seal = s.chromeTrim ? Finish::Chrome : Finish::Frit;
  std::vector<std::vector<Vector3>> columns;
  for (size_t i = 0; i < ring.size(); i++) {
    Vector3 a = ring[i ? i - 1 : 0].foot, b = ring[std::min(i + 1, ring.size() - 1)].foot;
    Vector3 out = Normalized(Vector3(a.z - b.z, 0, b.x - a.x));
    if (i == 0 || i + 1 == ring.size()) out.x = 0;
    std::vector<Vector3> column;
    for (float v : rows)
      column.push_back(
          LerpUnclamped(ring[i].foot, ring[i].head, v) + (out * 0.9f + Vector3(0, 0.45f, 0)) * (0.042f * 4 * v * (1 - v)));
    // Roof: rounds off at the edge, then runs flat to the middle.
    Vector3 head = ring[i].head;
    for (float f : {.06f, .16f, .36f, .66f, 1.0f})
      column.push_back({head.x * (1 - f), head.y + 0.035f * (1 - std::pow(1 - f, 2.6f)) * head.x / s.roofHalf, head.z});
    columns.push_back(column);
  }
  for (size_t i = 0; i + 1 < columns.size(); i++)
    for (size_t j = 0; j + 1 < columns[i].size(); j++) {
      Finish m = s.roof;
      CabinCell c = ring[i].next;
      if (j >= 1 && j < count - 2) {
        bool rim = j == 1 || j == count - 3;
        if (c == Pane) m = rim ? seal : Finish::Glass;
        if (c == Rubber) m = seal;
        if (c == Post) m = Finish::Plastic;
      }
      sheet.AddQuad(columns[i][j], columns[i + 1][j], columns[i + 1][j + 1], columns[i][j + 1], m, cabinLayer);
    }
  sheet.Smooth(38, first);
  if (s.roofScoop) BuildRoofScoop();
  if (s.fin) BuildFin();
  if (s.sails > 0) BuildSails();
  if (s.louvres) BuildLouvres();
  float wipe = Deck(0.2f, s.cowl) + 0.035f;
  sheet.Groove({0, 0, 1}, {{0.10f, wipe}, {0.30f, wipe + 0.012f}, {(HalfWidth(s.cowl) - s.belt - 0.015f) * 0.80f, wipe + 0.002f}},
      0.010f, cabinLayer, Finish::Plastic);
}

// The interior, which shows in wrecks with burst windows and swinging doors: walls that face inwards, and seats.
void Builder::BuildInside() {
  std::vector<std::vector<Vector3>> rings;
  for (float t : {0.f, .33f, .66f, 1.f}) {
    const float back = std::max(s.deck + .10f, tail + .28f);  // ahead of the bumper's foot
    const float low = LerpUnclamped(s.cowl - .06f, back, t), high = LerpUnclamped(s.header - .05f, s.roofEnd + .05f, t);
    const float foot = Low(low) + .05f, top = s.height - .09f - s.roofDrop * t, side = HalfWidth(low) - .17f - s.cabinTaper * t;
    rings.push_back({{0, foot, low}, {side, foot, low}, {side, shoulder(low) - .04f, low},
        {s.roofHalf - .06f - s.cabinTaper * t, top, high}, {0, top, high}});
  }
  sheet.AddLoft(rings, false, Finish::Plastic);
  sheet.AddPlate(rings.front(), {0, 0, -1}, Finish::Plastic);
  sheet.AddPlate(rings.back(), {0, 0, 1}, Finish::Plastic);
  const float seat = LerpUnclamped(s.header, s.roofEnd, .45f);
  sheet.AddBlock({.37f, Low(seat) + .42f, seat}, {.46f, .66f, .15f}, .04f, Finish::Grille);
}

// Builds the engine bay below the bonnet. frontHalf, rearHalf: half widths at its front and rear.
void Builder::BuildBay(float front, float rear, float frontHalf, float rearHalf) {
  const float foot = std::min(Deck(0, front), Deck(0, rear)) - .24f;
  const auto at = [&](float x, float z, bool isHigh) { return Vector3(x, isHigh ? Deck(x, z) - .02f : foot, z); };
  const auto wall = [&](Vector2 a, Vector2 b, Vector3 out) {  // a, b: x and z
    const Vector3 from = at(a.x, a.y, true), to = at(b.x, b.y, true);
    Vector3 dip(0);  // how far the bonnet dips between its sides
    for (float share : {.25f, .5f, .75f}) {
      const Vector3 top = LerpUnclamped(from, to, share);
      dip.y = std::max(dip.y, top.y - at(top.x, top.z, true).y);
    }
    sheet.AddPlate({at(a.x, a.y, false), at(b.x, b.y, false), to - dip, from - dip}, out, Finish::Underbody);
  };
  sheet.AddPlate({at(0, front, false), at(frontHalf, front, false), at(rearHalf, rear, false), at(0, rear, false)}, Vector3Up,
      Finish::Underbody);
  wall({0, front}, {frontHalf, front}, -Vector3Forward);
  wall({frontHalf, front}, {rearHalf, rear}, -Vector3Right);
  wall({rearHalf, rear}, {0, rear}, Vector3Forward);
  if (!s.midEngine)
    AddHalfBlock({0, foot + .07f, (front + rear) / 2}, {.5f, .13f, (front - rear) * .55f}, .03f, Finish::LampHousing);
}

// Adds the right half of a block on the car's centre line; Mirror adds the left one.
void Builder::AddHalfBlock(Vector3 centre, Vector3 size, float bevel, Finish m, CarPart part) {
  size_t first = sheet.triangles.size();
  sheet.AddBlock(centre, size, bevel, m, part);
  std::vector<Triangle> kept;
  for (size_t i = first; i < sheet.triangles.size(); i++) {
    Triangle t = sheet.triangles[i];
    for (auto& v : t.corners) v.position.x = std::max(v.position.x, 0.0f);
    if (t.corners[0].position.x + t.corners[1].position.x + t.corners[2].position.x > 0) kept.push_back(t);
  }
  sheet.triangles.resize(first);
  sheet.triangles.insert(sheet.triangles.end(), kept.begin(), kept.end());
}

// An air intake above the windscreen that slopes into the roof behind it.
void Builder::BuildRoofScoop() {
  float front = s.header - 0.16f, back = s.roofEnd - 0.10f, roof = s.height - 0.03f;
  std::vector<std::vector<Vector3>> rings;
  for (float f : {0.0f, .10f, .35f, .70f, 1.0f}) {
    float z = LerpUnclamped(front, back, f);
    float h = 0.095f * (1 - f * f) * (f == 0 ? 0.86f : 1);
    float w = LerpUnclamped(0.17f, 0.07f, f);
    float y = roof - s.roofDrop * f * f;
    rings.push_back({{0, y + h, z}, {w * .7f, y + h, z}, {w * .95f, y + h * .72f, z}, {w + 0.03f, y - 0.02f, z}});
  }
  sheet.AddLoft(rings, false, s.roof);
  auto& mouth = rings[0];
  for (int i = 1; i < 3; i++) sheet.Add(Vector3(0, roof - 0.02f, front), mouth[i + 1], mouth[i], Finish::Gap);
  sheet.Add(Vector3(0, roof - 0.02f, front), mouth[1], mouth[0], Finish::Gap);
}

// The stabilising fin of long cars, from the roof's end to the tail.
void Builder::BuildFin() {
  float from = s.roofEnd + 0.04f, to = tail + 0.12f, t = 0.011f;
  Vector3 a(t, s.height - s.roofDrop, from);
  Vector3 b(t, Deck(0, to) + 0.15f, to + 0.10f);
  Vector3 c(t, Deck(0, to) - 0.02f, to);
  Vector3 d(t, Deck(0, s.deck) - 0.25f, from);
  Vector3 in(-t, 0, 0);
  const Finish m = s.roof;
  sheet.AddQuad(a, d, c, b, m);
  sheet.AddQuad(a, b, b + in, a + in, m);
  sheet.AddQuad(b, c, c + in, b + in, m);
}

// Flying buttresses: blades from the roof's sides down to the tail, with the rear glass between them.
void Builder::BuildSails() {
  constexpr int steps = 6;
  constexpr float thickness = .07f;
  const float from = s.roofEnd + .12f, to = std::max(s.deck - s.sails, tail + .2f);
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= steps; i++) {
    const float f = float(i) / steps, z = LerpUnclamped(from, to, f);
    const float foot = HalfWidth(z) - s.belt - .01f, low = Deck(foot, z) - .02f;
    const float top = LerpUnclamped(s.height - .05f - s.roofDrop, Deck(foot, to) + .004f, f + .12f * f * (1 - f));
    const float lean = (top - low) / (s.height - low), x = LerpUnclamped(foot, s.roofHalf + .005f, Clamp01(lean));
    rings.push_back({{foot, low, z}, {x + .012f, std::max(top - .03f, low), z}, {x - .01f, top, z}, {x - thickness, top - .012f, z},
        {foot - thickness - .03f, low, z}});
  }
  sheet.AddLoft(rings, false, s.roof, CarPart::Body, 50);
}

// Stepped slats over the rear glass.
void Builder::BuildLouvres() {
  constexpr int count = 6;
  const float foot = HalfWidth(s.deck) - s.belt - .05f - s.cabinTaper, head = s.roofHalf - .045f - s.cabinTaper * .5f;
  const Vector2 low(s.deck, Deck(0, s.deck)), high(s.roofEnd, s.height - .045f - s.roofDrop);  // z, y
  for (int i = 0; i < count; i++) {
    const float f = (float(i) + .9f) / (count + .6f), width = LerpUnclamped(foot, head, f) * .93f;
    const Vector2 at = LerpUnclamped(low, high, f) + Vector2(0, .045f + .12f * f * (1 - f)), next = (high - low) / float(count + 1);
    const float back = at.x - next.x * .35f, front = at.x + next.x * .55f;
    const float bow = .10f;  // the slats' ends follow the curve of the glass
    sheet.AddPlate(
        {{0, at.y + .012f, back}, {width, at.y - .004f, back + bow}, {width, at.y - .004f, front + bow}, {0, at.y + .012f, front}},
        Vector3Up, Finish::Plastic);
    sheet.AddPlate({{0, at.y + .012f, back}, {width, at.y - .004f, back + bow}, {width, at.y - .03f, back + bow + .01f},
                       {0, at.y - .014f, back + .01f}},
        -Vector3Forward, Finish::Plastic);
  }
}

void Builder::BuildMirrors() {
  float z = s.cowl - 0.34f, x = HalfWidth(z) - 0.09f, y = shoulder(z) + 0.075f;
  std::vector<std::vector<Vector3>> rings;
  const float along[] = {0.09f, 0.08f, 0.025f, -0.045f, -0.065f}, size[] = {0.3f, 0.72f, 1, 1, 0.9f};
  for (int k = 0; k < 5; k++) {
    std::vector<Vector3> ring;
    for (int i = 0; i < 10; i++) {
      float a = i * 2 * Pi / 10, c = std::cos(a), q = std::sin(a);
      auto power = [](float v) { return std::copysign(std::pow(std::abs(v), 0.7f), v); };
      const float height = q < 0 ? .036f : .046f;  // flatter below
      ring.push_back({x + 0.10f + power(c) * 0.08f * size[k], y + power(q) * height * size[k], z + along[k]});
    }
    rings.insert(rings.begin(), ring);
  }
  sheet.AddLoft(rings, true, Finish::Paint, CarPart::Body, 70);
  std::reverse(rings.begin(), rings.end());
  for (int i = 1; i < 9; i++) sheet.Add(rings[4][0], rings[4][i + 1], rings[4][i], Finish::Glass);
  for (int i = 1; i < 9; i++) sheet.Add(rings[0][0], rings[0][i], rings[0][i + 1], Finish::Paint);
  sheet.AddBlock({x, y - 0.045f, z}, {0.14f, 0.03f, 0.05f}, 0.008f, Finish::Plastic);
  sheet.AddBlock({x - 0.02f, y - 0.085f, z}, {0.08f, 0.11f, 0.06f}, 0.008f, Finish::Plastic);  // mounting foot on the door
}
}  // namespace content
