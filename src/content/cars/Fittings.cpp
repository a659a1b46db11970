// Solid pieces that are set on the finished shell.
#include "content/cars/Builder.h"

namespace content {
// A shelf along the lower edge between two columns of the outline.
void Builder::AddSkirt(size_t from, size_t to, float out, float thickness, float drop, Finish m, CarPart part) {
  std::vector<std::vector<Vector3>> rings;
  for (size_t i = from; i <= to; i++) {
    Vector2 p = outline[i], n = outlineNormals[i];
    float y = Low(p.y) - drop, ends = 1;
    if (i == from && i != 0) ends = 0.3f;
    if (i == to && i + 1 != outline.size()) ends = 0.3f;
    auto at = [&](float d, float h) {
      Vector2 q = p + n * d;
      return Vector3(i == 0 || i + 1 == outline.size() ? 0 : std::max(q.x, 0.0f), y + h, q.y);
    };
    rings.push_back({at(-0.12f, thickness + 0.015f), at(out * ends - 0.01f, thickness), at(out * ends, thickness * 0.5f),
        at(out * ends - 0.01f, 0), at(-0.14f, 0)});
  }
  sheet.AddLoft(rings, false, m, part);
}

// Returns the first outline column behind `front` and the last one ahead of `rear`.
std::pair<size_t, size_t> Builder::ColumnsBetween(float front, float rear) const {
  size_t from = 0, to = 0;
  for (size_t i = 0; i < outline.size(); i++) {
    if (!from && outline[i].y < front) from = i;
    if (outline[i].y > rear) to = i;
  }
  return {from, to};
}

void Builder::BuildSkirts() {
  const size_t frontEnd = ColumnsBetween(nose, frontAxle + s.wheelRadius * 1.12f).second;
  const auto [sideFrom, sideTo] = ColumnsBetween(frontAxle - s.wheelRadius * 1.12f, rearAxle + rearRadius * 1.12f);
  constexpr Finish m = Finish::Underbody;  // shiny skirts look torn in small pictures
  bool sporty = s.side == SideLine::Modern || s.side == SideLine::Wasp;
  if (s.noseTrim == NoseTrim::Splitter) AddSkirt(0, frontEnd, .085f, .022f, 0, m, CarPart::Front);
  else AddSkirt(0, frontEnd, sporty ? s.lip : s.lip - 0.045f, 0.022f, 0.012f, m, CarPart::Front);
  if (s.noseTrim == NoseTrim::Blades) BuildNoseBlades();
  if (sporty || s.skirt > 0.02f) AddSkirt(sideFrom, sideTo, s.skirt, 0.03f, 0.01f, m, CarPart::Side);
}

// Returns the point of the shell's wall at a height.
Vector3 Builder::PointOnFlank(size_t column, float height) const {
  const std::vector<Vector3> wall = ShellColumn(column);
  size_t i = 1;
  while (i + 1 < size_t(wallRows) && wall[i].y < height) i++;
  const Vector3 below = wall[i - 1], rise = wall[i] - below;
  return below + rise * Clamp01((height - below.y) / std::max(rise.y, .001f));
}

// Two blades at each corner of the nose, which rise and widen towards the wheel.
void Builder::BuildNoseBlades() {
  constexpr size_t from = 5;  // of the outline
  const size_t to = ColumnsBetween(nose, frontAxle + s.wheelRadius * 1.12f).second;
  for (float share : {.20f, .38f}) {
    std::vector<std::vector<Vector3>> rings;
    for (size_t i = from; i <= to; i++) {
      const float along = float(i - from) / float(std::max<size_t>(to - from, 1)),
                  y = PointOnFace(false, 0, share).y + .05f * along;
      const Vector3 foot = PointOnFlank(i, y), out(outlineNormals[i].x, 0, outlineNormals[i].y);
      const float wide = .02f + .055f * along;
      const Vector3 up(0, .012f, 0);
      rings.push_back({foot - out * .03f + up, foot + out * wide + up, foot + out * wide, foot - out * .03f});
    }
    sheet.AddLoft(rings, false, Finish::Carbon, CarPart::Front);
  }
}

// Old cars carry their bumpers in front of the body: a bar that follows the outline.
void Builder::BuildBumpers() {
  if (s.bumper == Bumper::None) return;
  Finish m = s.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic;
  for (int rear = 0; rear < 2; rear++) {
    std::vector<std::vector<Vector3>> rings;
    float z = rear ? tail : nose, low = LerpUnclamped(Low(z), Deck(0, z), rear ? .22f : .24f), high = low + s.bumperHeight;
    for (size_t k = 0; k < outline.size(); k++) {
      size_t i = rear ? outline.size() - 1 - k : k;
      if (std::abs(outline[i].y - z) > 0.34f) break;
      auto at = [&](float out, float y) {
        Vector2 p = InsetOutline(i, -out * 0.8f, -out, -out);
        return Vector3(p.x, y, p.y);
      };
      float h = high - low;
      rings.push_back({at(-0.03f, high), at(0.035f, high), at(0.052f, high - h * .22f), at(0.052f, low + h * .3f), at(0.035f, low),
          at(-0.03f, low)});
    }
    if (rear) std::reverse(rings.begin(), rings.end());
    sheet.AddLoft(rings, false, m, rear ? CarPart::Rear : CarPart::Front);
  }
}

// The boot lid's end kicks up into a lip.
void Builder::BuildDucktail() {
  const Finish m = s.wingMake == WingMake::OtherFinish ? Finish::Carbon : Finish::Paint;
  const float maxLift = s.wingMake == WingMake::Deep ? .14f : .075f;
  const auto lift = [&](float f) { return maxLift * (s.wingMake == WingMake::Bowed ? .3f + f * f : 1 - f * f * f * 0.85f); };
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    float f = i / 6.0f;
    float x = HalfWidth(tail + 0.2f) * 0.80f * f;
    float z = tail + 0.07f + 0.10f * f * f * f;
    float low = Deck(x, z + 0.3f) - 0.012f, high = Deck(x, z) + lift(f);
    rings.push_back({{x, Deck(x, z) - 0.06f, z - 0.005f}, {x, high - 0.012f, z - 0.025f}, {x, high, z - 0.012f},
        {x, LerpUnclamped(low, high, .42f), z + 0.13f}, {x, low, z + 0.30f}});
  }
  sheet.AddLoft(rings, false, m, CarPart::Wing, 50);
  if (s.wingMake == WingMake::Double)
    AddBlade(tail + .12f, HalfWidth(tail + .2f) * .74f, .14f, Finish::Carbon, [&](float x) { return Deck(x, tail + .1f) + .1f; });
}

// height: of the blade's lower side, x m from the middle
void Builder::AddBlade(float z, float span, float chord, Finish m, const std::function<float(float)>& height) {
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    float x = span * i / 6.0f, y = height(x);
    float d = 0.5f + chord * 2.2f;  // a deeper wing is thicker too
    rings.push_back({{x, y + 0.008f * d, z + chord * .5f}, {x, y + 0.026f * d, z + chord * .34f},
        {x, y + 0.036f * d, z - chord * .05f}, {x, y + 0.072f * d, z - chord * .5f}, {x, y + 0.052f * d, z - chord * .5f},
        {x, y + 0.006f * d, z}, {x, y, z + chord * .42f}});
  }
  std::reverse(rings.begin(), rings.end());
  sheet.AddLoft(rings, true, m, CarPart::Wing);
  auto& tip = rings[0];
  for (size_t i = 1; i + 1 < tip.size(); i++) sheet.Add(tip[0], tip[i + 1], tip[i], m, detailLayer, 0, CarPart::Wing);
}

// Where the rear glass stands upright at the tail, wings sit on the roof's end.
bool Builder::HasBoot() const { return s.deck > tail + .1f || s.roofEnd - s.deck > .8f; }
float Builder::WingZ() const { return HasBoot() ? tail + .16f : s.roofEnd; }
float Builder::WingHalfWidth() const { return HasBoot() ? HalfWidth(WingZ()) : s.roofHalf * 1.12f; }
float Builder::WingBaseHeight(float x, float z) const {
  return HasBoot() ? Deck(x, z) : s.height - s.roofDrop - .01f - .035f * std::pow(std::min(x / s.roofHalf, 1.f), 2.6f);
}

// A lip spoiler on the boot's end, slightly sunk in; a bowed one rises towards the sides.
void Builder::BuildLip() {
  const bool isDeep = s.wingMake == WingMake::Deep, isLong = s.wing == WingKind::Duck;  // isLong: a duck tail on a roof
  const float chord = (isDeep ? .24f : .12f) + (isLong ? .16f : 0), span = WingHalfWidth() * .86f;
  const float z = WingZ() + (HasBoot() ? (isDeep ? .04f : 0) : .05f - chord / 2);
  const float rise = s.wingMake == WingMake::Bowed ? .07f : 0;
  const auto deck = [&](float x) { return std::min(WingBaseHeight(x, z + chord / 2), WingBaseHeight(x, z - chord / 2)) - .012f; };
  AddBlade(z, span, chord, s.wingMake == WingMake::OtherFinish ? Finish::Carbon : Finish::Paint,
      [&](float x) { return deck(x) + rise * x * x / (span * span); });
  if (s.wingMake == WingMake::Double)  // a strip on its edge
    AddBlade(z - .04f, span * .96f, .05f, Finish::Carbon, [&](float x) { return deck(x) + .045f; });
}

void Builder::BuildWing() {
  if (s.wing == WingKind::None) return;
  if (s.wing == WingKind::Duck && HasBoot()) return BuildDucktail();
  if (s.wing == WingKind::Duck || s.wing == WingKind::Lip) return BuildLip();
  struct Size {
    float lift, chord, span;
  };
  const bool isRacing = s.wing == WingKind::Racing, isDeep = s.wingMake == WingMake::Deep,
             isDouble = s.wingMake == WingMake::Double;
  Size size = s.wing == WingKind::Pedestal ? Size{.13f, .19f, .86f} : isRacing ? Size{.21f, .26f, .95f} : Size{.34f, .30f, .92f};
  if (s.wingOnCorners) size = {size.lift + .17f, size.chord * .8f, .90f};
  const float z = WingZ(), span = WingHalfWidth() * size.span, base = WingBaseHeight(.3f, z),
              chord = size.chord * (isDeep ? 1.4f : 1);
  const float lift = size.lift * (HasBoot() ? 1 : .45f);
  const float bow = s.wingMake != WingMake::Bowed ? 0 : isRacing ? -.06f : .07f;  // m by which the middle is higher
  const Finish m = isRacing != (s.wingMake == WingMake::OtherFinish) ? Finish::Carbon : Finish::Paint;
  const auto height = [&](float x) { return base + lift + bow * (1 - x * x / (span * span)); };
  AddBlade(z, span, chord, m, height);
  if (isDouble) AddBlade(z - chord * .3f, span, chord * .5f, Finish::Carbon, [&](float x) { return height(x) + .12f; });
  if (size.lift > 0.2f || isDeep || isDouble) {
    const float tall = isDouble ? .2f : isDeep ? .16f : .085f;
    sheet.AddBlock({span + 0.004f, height(span) + 0.012f + (isDouble ? .05f : 0), z - 0.01f}, {0.012f, tall, chord * 1.08f}, 0.004f,
        Finish::Carbon, CarPart::Wing);
  }
  const float x = s.wingOnCorners ? span * .97f : s.wing == WingKind::Pedestal ? span * .86f : span * .5f;
  const float foot = WingBaseHeight(x, z) - 0.04f, top = height(x) + 0.01f;
  const Vector2 leg = s.wingOnCorners ? Vector2(.045f, 1.1f) : Vector2(.02f, .36f);
  sheet.AddBlock({x, (foot + top) * 0.5f, z}, {leg.x, top - foot, chord * leg.y}, 0.005f, m, CarPart::Wing);
}

void Builder::BuildExhausts() {
  const bool isMiddle = s.exhausts == Outlets::Middle, isLarge = s.exhausts == Outlets::Large;
  const float radius = isLarge ? .068f : .05f;
  for (int pair = 0; pair < (s.exhausts == Outlets::Quad ? 2 : 1); pair++) {
    const float share = isMiddle ? .07f : 0.52f - 0.12f * float(pair);
    const float x = half * share, y = Low(tail) + .048f + (radius - .042f) * .7f;
    size_t column = outline.size() - 1;
    while (column > 0 && outline[column].x < x) column--;
    const Vector3 place(x, y, std::min(tail + .065f, PointOnFlank(column, y).z));  // sticks out of an upright tail, too
    sheet.AddPipe(place, radius, 0.12f, CarPart::Rear);
    Mark("exhaust", CarPart::Rear, place);
  }
}

// Trim beside the skirts, on the flank between the wheels.
void Builder::BuildSillTrim() {
  const float front = frontAxle - s.wheelRadius * 1.12f, rear = rearAxle + rearRadius * 1.12f, low = Low(rear);
  switch (s.sillTrim) {
    case SillTrim::None: break;
    case SillTrim::Pipe:
      sheet.AddPipe({HalfWidth(rear + .2f) + .01f, low + .07f, rear + .1f}, .055f, (front - rear) * .78f, CarPart::Side);
      break;
    case SillTrim::Band: {
      const auto [from, to] = ColumnsBetween(front - .06f, rear + .06f);
      AddSkirt(from, to, .014f, .12f, -.05f, Finish::Carbon, CarPart::Side);
      break;
    }
    case SillTrim::Fin: {  // it rises towards the rear wheel
      const float x = HalfWidth(rear + .2f) + s.skirt * .7f, z = rear + .02f;
      for (float side : {-.007f, .007f})
        sheet.AddPlate({{x + side, low, z}, {x + side, low, z + .62f}, {x + side, low + .26f, z}}, {side, 0, 0}, Finish::Carbon,
            CarPart::Side);
      break;
    }
    case SillTrim::Scoop: BuildSideScoop(rear + .04f); break;
  }
}

// A rounded air scoop above the skirt, which sinks into the flank ahead of the rear wheel.
void Builder::BuildSideScoop(float back) {
  constexpr float length = .64f, maxHeight = .23f, lean = .35f;  // lean: how far its upper edge lies back, by its height
  constexpr int sides = 7;
  const float low = Low(back) + .02f;
  const auto ring = [&](float f, float margin, float inward) {  // f: 0 at its end, 1 at its mouth
    const float z = back + length * f, in = HalfWidth(z) - .08f, out = .045f + .095f * std::sqrt(f) - margin,
                height = maxHeight * (.3f + .7f * std::sqrt(f));
    std::vector<Vector3> points;
    for (int i = 0; i <= sides; i++) {  // from its top to its foot
      const float angle = Pi / 2 * float(i) / sides, up = (height - margin) * std::pow(std::max(std::cos(angle), 0.f), .6f);
      points.push_back({in + out * std::pow(std::sin(angle), .6f), low + up, z - lean * up * f - inward});
    }
    points.push_back({in, low, z - inward});
    return points;
  };
  std::vector<std::vector<Vector3>> rings;
  for (float f : {1.f, .8f, .6f, .4f, .2f, .08f, 0.f}) rings.push_back(ring(f, 0, 0));
  const std::vector<Vector3> lip = ring(1, .016f, 0), deep = ring(1, .016f, .09f);
  sheet.AddLoft(rings, false, Finish::Paint, CarPart::Side, 50);
  sheet.AddLoft({lip, rings.front()}, false, Finish::Paint, CarPart::Side);
  sheet.AddLoft({deep, lip}, false, Finish::Gap, CarPart::Side);
  sheet.AddPlate(deep, Vector3Forward, Finish::Gap, CarPart::Side);
}

void Builder::BuildCargo() {
  if (s.cargo == Cargo::None || s.cargo == Cargo::Casemate) return;
  float from = s.deck - 0.25f;
  float to = tail + 0.05f;
  float base = Deck(0, (from + to) * 0.5f);
  float top = s.height + 0.25f;
  float length = from - to;
  float middleZ = (from + to) * 0.5f;
  if (s.cargo == Cargo::Box) {
    AddHalfBlock({0, (base + top) * 0.5f, middleZ}, {s.width * 1.02f, top - base, length}, 0.05f, Finish::Paint);
    for (int i = 1; i < 7; i++)  // ribs
      AddHalfBlock({0, (base + top) * 0.5f, to + length * i / 7}, {s.width * 1.02f + 0.05f, top - base - 0.12f, 0.05f}, 0.01f,
          Finish::Plastic);
    return;
  }
  std::vector<std::vector<Vector3>> rings;
  float r = (top - base) * 0.5f;
  const float along[] = {0, .012f, .04f, .96f, .988f, 1}, size[] = {0, .75f, 1, 1, .75f, 0};
  for (int k = 0; k < 6; k++) {
    std::vector<Vector3> ring;
    for (int i = 0; i <= 12; i++) {
      float a = Pi * i / 12;
      ring.push_back(
          {std::sin(a) * half * 1.02f * size[k], base + r + std::cos(a) * r * size[k], LerpUnclamped(from, to, along[k])});
    }
    rings.push_back(ring);
  }
  sheet.AddLoft(rings, false, Finish::Chrome);
}
}  // namespace content
