// Solid pieces that are set on the finished shell.
#include "content/cars/CarBuilder.h"

namespace content {
// A shelf along the lower edge between two columns of the outline. depth: how far it stands out; drop: how far it lies below the
// edge.
void CarBuilder::AddSkirt(size_t from, size_t to, float depth, float thickness, float drop, Finish finish, CarPart part) {
  std::vector<std::vector<Vector3>> rings;
  for (size_t i = from; i <= to; i++) {
    Vector2 p = outline[i], normal = outlineNormals[i];
    float y = BottomHeight(p.y) - drop, depthScale = 1;
    // Its ends taper off, except in the car's middle.
    if (i == from && i != 0) depthScale = 0.3f;
    if (i == to && i + 1 != outline.size()) depthScale = 0.3f;
    auto pointAt = [&](float distance, float height) {
      Vector2 point = p + normal * distance;
      return Vector3(i == 0 || i + 1 == outline.size() ? 0 : std::max(point.x, 0.0f), y + height, point.y);
    };
    rings.push_back({pointAt(-0.12f, thickness + 0.015f), pointAt(depth * depthScale - 0.01f, thickness),
        pointAt(depth * depthScale, thickness * 0.5f), pointAt(depth * depthScale - 0.01f, 0), pointAt(-0.14f, 0)});
  }
  sheet.AddLoft(rings, /*closed=*/false, finish, part);
}

// Returns the first outline column behind `front` and the last one ahead of `rear`.
std::pair<size_t, size_t> CarBuilder::ColumnsBetween(float front, float rear) const {
  size_t from = 0, to = 0;
  for (size_t i = 0; i < outline.size(); i++) {
    if (!from && outline[i].y < front) from = i;
    if (outline[i].y > rear) to = i;
  }
  return {from, to};
}

void CarBuilder::BuildSkirts() {
  // Skirts end clear of the wheel arches, 1.12 radii from the axles.
  const size_t frontEnd = ColumnsBetween(nose, frontAxle + shape.wheelRadius * 1.12f).second;
  const auto [sideFrom, sideTo] = ColumnsBetween(frontAxle - shape.wheelRadius * 1.12f, rearAxle + rearRadius * 1.12f);
  constexpr Finish finish = Finish::Underbody;  // shiny skirts look torn in small pictures
  bool isSporty = shape.side == SideLine::Modern || shape.side == SideLine::Wasp;
  if (shape.noseTrim == NoseTrim::Splitter)
    AddSkirt(0, frontEnd, /*depth=*/.085f, /*thickness=*/.022f, /*drop=*/0, finish, CarPart::Front);
  else
    AddSkirt(0, frontEnd, isSporty ? shape.lip : shape.lip - 0.045f, /*thickness=*/0.022f, /*drop=*/0.012f, finish, CarPart::Front);
  if (shape.noseTrim == NoseTrim::Blades) BuildNoseBlades();
  if (isSporty || shape.skirt > 0.02f)
    AddSkirt(sideFrom, sideTo, shape.skirt, /*thickness=*/0.03f, /*drop=*/0.01f, finish, CarPart::Side);
}

// Returns the point of the shell's wall at a height.
Vector3 CarBuilder::FlankPoint(size_t column, float height) const {
  const std::vector<Vector3> wall = ShellColumn(column);
  size_t i = 1;
  while (i + 1 < size_t(wallRows) && wall[i].y < height) i++;
  const Vector3 below = wall[i - 1], rise = wall[i] - below;
  return below + rise * Clamp01((height - below.y) / std::max(rise.y, .001f));
}

// Two blades at each corner of the nose, which rise and widen towards the wheel.
void CarBuilder::BuildNoseBlades() {
  constexpr size_t from = 5;  // of the outline
  const size_t to = ColumnsBetween(nose, frontAxle + shape.wheelRadius * 1.12f).second;
  for (float heightFraction : {.20f, .38f}) {
    std::vector<std::vector<Vector3>> rings;
    for (size_t i = from; i <= to; i++) {
      const float progress = float(i - from) / float(std::max<size_t>(to - from, 1)),
                  y = PointOnFace(/*rear=*/false, 0, heightFraction).y + .05f * progress;
      const Vector3 base = FlankPoint(i, y), outward(outlineNormals[i].x, 0, outlineNormals[i].y);
      const float width = .02f + .055f * progress;
      const Vector3 up(0, .012f, 0);
      rings.push_back({base - outward * .03f + up, base + outward * width + up, base + outward * width, base - outward * .03f});
    }
    sheet.AddLoft(rings, /*closed=*/false, Finish::Carbon, CarPart::Front);
  }
}

// Old cars carry their bumpers in front of the body: a bar that follows the outline.
void CarBuilder::BuildBumpers() {
  if (shape.bumper == Bumper::None) return;
  Finish finish = shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic;
  for (int rear = 0; rear < 2; rear++) {
    std::vector<std::vector<Vector3>> rings;
    float z = rear ? tail : nose, low = LerpUnclamped(BottomHeight(z), DeckHeight(0, z), rear ? .22f : .24f),
          high = low + shape.bumperHeight;
    for (size_t k = 0; k < outline.size(); k++) {
      size_t i = rear ? outline.size() - 1 - k : k;
      if (std::abs(outline[i].y - z) > 0.34f) break;
      auto pointAt = [&](float distance, float y) {
        Vector2 p = InsetOutline(i, -distance * 0.8f, -distance, -distance);
        return Vector3(p.x, y, p.y);
      };
      float h = high - low;
      rings.push_back({pointAt(-0.03f, high), pointAt(0.035f, high), pointAt(0.052f, high - h * .22f),
          pointAt(0.052f, low + h * .3f), pointAt(0.035f, low), pointAt(-0.03f, low)});
    }
    if (rear) std::reverse(rings.begin(), rings.end());
    sheet.AddLoft(rings, /*closed=*/false, finish, rear ? CarPart::Rear : CarPart::Front);
  }
}

// The boot lid's end kicks up into a lip.
void CarBuilder::BuildDucktail() {
  const Finish finish = shape.wingVariant == WingVariant::OtherFinish ? Finish::Carbon : Finish::Paint;
  const float maxLift = shape.wingVariant == WingVariant::Deep ? .14f : .075f;
  const auto lift = [&](float t) {
    return maxLift * (shape.wingVariant == WingVariant::Bowed ? .3f + t * t : 1 - t * t * t * 0.85f);
  };
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    float t = i / 6.0f;
    float x = HalfWidth(tail + 0.2f) * 0.80f * t;
    float z = tail + 0.07f + 0.10f * t * t * t;
    float low = DeckHeight(x, z + 0.3f) - 0.012f, high = DeckHeight(x, z) + lift(t);
    rings.push_back({{x, DeckHeight(x, z) - 0.06f, z - 0.005f}, {x, high - 0.012f, z - 0.025f}, {x, high, z - 0.012f},
        {x, LerpUnclamped(low, high, .42f), z + 0.13f}, {x, low, z + 0.30f}});
  }
  sheet.AddLoft(rings, /*closed=*/false, finish, CarPart::Wing, /*creaseDegrees=*/50);
  if (shape.wingVariant == WingVariant::Double)
    AddBlade(
        tail + .12f, HalfWidth(tail + .2f) * .74f, .14f, Finish::Carbon, [&](float x) { return DeckHeight(x, tail + .1f) + .1f; });
}

// Adds a wing's blade that reaches `span` m to each side. chord: its length along the car; height: returns that of its lower side,
// x m from the middle.
void CarBuilder::AddBlade(float z, float span, float chord, Finish finish, const std::function<float(float)>& height) {
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    float x = span * i / 6.0f, y = height(x);
    float thicknessScale = 0.5f + chord * 2.2f;  // a deeper wing is thicker too
    rings.push_back({{x, y + 0.008f * thicknessScale, z + chord * .5f}, {x, y + 0.026f * thicknessScale, z + chord * .34f},
        {x, y + 0.036f * thicknessScale, z - chord * .05f}, {x, y + 0.072f * thicknessScale, z - chord * .5f},
        {x, y + 0.052f * thicknessScale, z - chord * .5f}, {x, y + 0.006f * thicknessScale, z}, {x, y, z + chord * .42f}});
  }
  std::reverse(rings.begin(), rings.end());
  sheet.AddLoft(rings, /*closed=*/true, finish, CarPart::Wing);
  auto& tip = rings[0];
  for (size_t i = 1; i + 1 < tip.size(); i++) sheet.Add(tip[0], tip[i + 1], tip[i], finish, detailLayer, 0, CarPart::Wing);
}

// Where the rear glass stands upright at the tail, wings sit on the roof's end.
bool CarBuilder::HasBoot() const { return shape.deckStart > tail + .1f || shape.roofEnd - shape.deckStart > .8f; }
float CarBuilder::WingZ() const { return HasBoot() ? tail + .16f : shape.roofEnd; }
float CarBuilder::WingHalfWidth() const { return HasBoot() ? HalfWidth(WingZ()) : shape.roofHalfWidth * 1.12f; }
float CarBuilder::WingBaseHeight(float x, float z) const {
  return HasBoot() ? DeckHeight(x, z)
                   : shape.height - shape.roofDrop - .01f - .035f * std::pow(std::min(x / shape.roofHalfWidth, 1.f), 2.6f);
}

// A lip spoiler on the boot's end, slightly sunk in; a bowed one rises towards the sides.
void CarBuilder::BuildLip() {
  const bool isDeep = shape.wingVariant == WingVariant::Deep,
             isLong = shape.wing == WingKind::Ducktail;  // isLong: a duck tail on a roof
  const float chord = (isDeep ? .24f : .12f) + (isLong ? .16f : 0), span = WingHalfWidth() * .86f;
  float z = WingZ();
  if (!HasBoot()) z += .05f - chord / 2;
  else if (isDeep) z += .04f;
  const float rise = shape.wingVariant == WingVariant::Bowed ? .07f : 0;
  const auto baseHeight = [&](float x) {
    return std::min(WingBaseHeight(x, z + chord / 2), WingBaseHeight(x, z - chord / 2)) - .012f;
  };
  AddBlade(z, span, chord, shape.wingVariant == WingVariant::OtherFinish ? Finish::Carbon : Finish::Paint,
      [&](float x) { return baseHeight(x) + rise * x * x / (span * span); });
  if (shape.wingVariant == WingVariant::Double)  // a strip on its edge
    AddBlade(z - .04f, span * .96f, .05f, Finish::Carbon, [&](float x) { return baseHeight(x) + .045f; });
}

namespace {
struct WingSize {
  float lift, chord;  // m
  float span;         // relative to the car's width
};
}  // namespace
static WingSize SizeOfWing(WingKind kind) {
  switch (kind) {
    case WingKind::Pedestal: return {.13f, .19f, .86f};
    case WingKind::Racing: return {.21f, .26f, .95f};
    default: return {.34f, .30f, .92f};
  }
}

void CarBuilder::BuildWing() {
  if (shape.wing == WingKind::None) return;
  if (shape.wing == WingKind::Ducktail && HasBoot()) return BuildDucktail();
  if (shape.wing == WingKind::Ducktail || shape.wing == WingKind::Lip) return BuildLip();
  const bool isRacing = shape.wing == WingKind::Racing, isDeep = shape.wingVariant == WingVariant::Deep,
             isDouble = shape.wingVariant == WingVariant::Double;
  WingSize size = SizeOfWing(shape.wing);
  if (shape.wingOnCorners) size = {size.lift + .17f, size.chord * .8f, .90f};
  const float z = WingZ(), span = WingHalfWidth() * size.span, base = WingBaseHeight(.3f, z),
              chord = size.chord * (isDeep ? 1.4f : 1);
  const float lift = size.lift * (HasBoot() ? 1 : .45f);
  float bow = 0;  // m by which the middle is higher
  if (shape.wingVariant == WingVariant::Bowed) bow = isRacing ? -.06f : .07f;
  const Finish finish = isRacing != (shape.wingVariant == WingVariant::OtherFinish) ? Finish::Carbon : Finish::Paint;
  const auto height = [&](float x) { return base + lift + bow * (1 - x * x / (span * span)); };
  AddBlade(z, span, chord, finish, height);
  if (isDouble) AddBlade(z - chord * .3f, span, chord * .5f, Finish::Carbon, [&](float x) { return height(x) + .12f; });
  if (size.lift > 0.2f || isDeep || isDouble) {
    float plateHeight = .085f;
    if (isDouble) plateHeight = .2f;
    else if (isDeep) plateHeight = .16f;
    sheet.AddBlock({span + 0.004f, height(span) + 0.012f + (isDouble ? .05f : 0), z - 0.01f}, {0.012f, plateHeight, chord * 1.08f},
        0.004f, Finish::Carbon, CarPart::Wing);
  }
  float x = span * .5f;  // of its legs
  if (shape.wingOnCorners) x = span * .97f;
  else if (shape.wing == WingKind::Pedestal) x = span * .86f;
  const float bottom = WingBaseHeight(x, z) - 0.04f, top = height(x) + 0.01f;
  // x: a leg's thickness in m; y: its length relative to the chord
  const Vector2 leg = shape.wingOnCorners ? Vector2(.045f, 1.1f) : Vector2(.02f, .36f);
  sheet.AddBlock({x, (bottom + top) * 0.5f, z}, {leg.x, top - bottom, chord * leg.y}, 0.005f, finish, CarPart::Wing);
}

void CarBuilder::BuildExhausts() {
  const bool isMiddle = shape.exhausts == ExhaustLayout::Middle, isLarge = shape.exhausts == ExhaustLayout::Large;
  const float radius = isLarge ? .068f : .05f;
  for (int pair = 0; pair < (shape.exhausts == ExhaustLayout::Quad ? 2 : 1); pair++) {
    const float fraction = isMiddle ? .07f : 0.52f - 0.12f * float(pair);
    const float x = maxHalfWidth * fraction, y = BottomHeight(tail) + .048f + (radius - .042f) * .7f;
    size_t column = outline.size() - 1;
    while (column > 0 && outline[column].x < x) column--;
    const Vector3 position(x, y, std::min(tail + .065f, FlankPoint(column, y).z));  // sticks out even if the tail stands upright
    sheet.AddPipe(position, radius, 0.12f, CarPart::Rear);
    AddMarker("exhaust", CarPart::Rear, position);
  }
}

// Trim beside the skirts, on the flank between the wheels.
void CarBuilder::BuildSillTrim() {
  const float front = frontAxle - shape.wheelRadius * 1.12f, rear = rearAxle + rearRadius * 1.12f, low = BottomHeight(rear);
  switch (shape.sillTrim) {
    case SillTrim::None: break;
    case SillTrim::Pipe:
      sheet.AddPipe({HalfWidth(rear + .2f) + .01f, low + .07f, rear + .1f}, .055f, (front - rear) * .78f, CarPart::Side);
      break;
    case SillTrim::Band: {
      const auto [from, to] = ColumnsBetween(front - .06f, rear + .06f);
      AddSkirt(from, to, /*depth=*/.014f, /*thickness=*/.12f, /*drop=*/-.05f, Finish::Carbon, CarPart::Side);
      break;
    }
    case SillTrim::Fin: {  // it rises towards the rear wheel
      const float x = HalfWidth(rear + .2f) + shape.skirt * .7f, z = rear + .02f;
      for (float side : {-.007f, .007f})
        sheet.AddPlate({{x + side, low, z}, {x + side, low, z + .62f}, {x + side, low + .26f, z}}, {side, 0, 0}, Finish::Carbon,
            CarPart::Side);
      break;
    }
    case SillTrim::Scoop: BuildSideScoop(rear + .04f); break;
  }
}

// A rounded air scoop above the skirt, which sinks into the flank ahead of the rear wheel.
void CarBuilder::BuildSideScoop(float back) {
  constexpr float length = .64f, maxHeight = .23f, lean = .35f;  // lean: how far its upper edge lies back, by its height
  constexpr int sides = 7;
  const float low = BottomHeight(back) + .02f;
  const auto ring = [&](float t, float margin, float inward) {  // t: 0 at its end, 1 at its mouth
    const float z = back + length * t, innerX = HalfWidth(z) - .08f, width = .045f + .095f * std::sqrt(t) - margin,
                height = maxHeight * (.3f + .7f * std::sqrt(t));
    std::vector<Vector3> points;
    for (int i = 0; i <= sides; i++) {  // from its top to its foot
      const float angle = Pi / 2 * float(i) / sides, rise = (height - margin) * std::pow(std::max(std::cos(angle), 0.f), .6f);
      points.push_back({innerX + width * std::pow(std::sin(angle), .6f), low + rise, z - lean * rise * t - inward});
    }
    points.push_back({innerX, low, z - inward});
    return points;
  };
  std::vector<std::vector<Vector3>> rings;
  for (float t : {1.f, .8f, .6f, .4f, .2f, .08f, 0.f}) rings.push_back(ring(t, 0, 0));
  const std::vector<Vector3> innerEdge = ring(1, .016f, 0), innerEnd = ring(1, .016f, .09f);
  sheet.AddLoft(rings, /*closed=*/false, Finish::Paint, CarPart::Side, /*creaseDegrees=*/50);
  sheet.AddLoft({innerEdge, rings.front()}, /*closed=*/false, Finish::Paint, CarPart::Side);
  sheet.AddLoft({innerEnd, innerEdge}, /*closed=*/false, Finish::Gap, CarPart::Side);
  sheet.AddPlate(innerEnd, Vector3Forward, Finish::Gap, CarPart::Side);
}

void CarBuilder::BuildCargo() {
  if (shape.cargo == Cargo::None || shape.cargo == Cargo::Casemate) return;
  float from = shape.deckStart - 0.25f;
  float to = tail + 0.05f;
  float base = DeckHeight(0, (from + to) * 0.5f);
  float top = shape.height + 0.25f;
  float length = from - to;
  float middleZ = (from + to) * 0.5f;
  if (shape.cargo == Cargo::Box) {
    AddHalfBlock({0, (base + top) * 0.5f, middleZ}, {shape.width * 1.02f, top - base, length}, 0.05f, Finish::Paint);
    for (int i = 1; i < 7; i++)  // ribs
      AddHalfBlock({0, (base + top) * 0.5f, to + length * i / 7}, {shape.width * 1.02f + 0.05f, top - base - 0.12f, 0.05f}, 0.01f,
          Finish::Plastic);
    return;
  }
  std::vector<std::vector<Vector3>> rings;
  float radius = (top - base) * 0.5f;
  const float along[] = {0, .012f, .04f, .96f, .988f, 1}, size[] = {0, .75f, 1, 1, .75f, 0};
  for (int k = 0; k < 6; k++) {
    std::vector<Vector3> ring;
    for (int i = 0; i <= 12; i++) {
      float angle = Pi * i / 12;
      ring.push_back({std::sin(angle) * maxHalfWidth * 1.02f * size[k], base + radius + std::cos(angle) * radius * size[k],
          LerpUnclamped(from, to, along[k])});
    }
    rings.push_back(ring);
  }
  sheet.AddLoft(rings, /*closed=*/false, Finish::Chrome);
}
}  // namespace content
