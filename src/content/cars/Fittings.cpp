// Solid pieces that are set on the finished shell.
#include "content/cars/Builder.h"

namespace content {
// A shelf along the lower edge between two columns of the outline.
void Builder::Skirt(size_t from, size_t to, float out, float thick, float drop, Finish m, CarPart part) {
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
    rings.push_back({at(-0.12f, thick + 0.015f), at(out * ends - 0.01f, thick), at(out * ends, thick * 0.5f),
        at(out * ends - 0.01f, 0), at(-0.14f, 0)});
  }
  sheet.AddLoft(rings, false, m, part);
}

void Builder::BuildSkirts() {
  size_t frontEnd = 0, sideFrom = 0, sideTo = 0;
  float wheelF = frontAxle + s.wheelRadius * 1.12f, wheelB = frontAxle - s.wheelRadius * 1.12f;
  float rearF = rearAxle + rearRadius * 1.12f;
  for (size_t i = 0; i < outline.size(); i++) {
    if (outline[i].y > wheelF) frontEnd = i;
    if (!sideFrom && outline[i].y < wheelB) sideFrom = i;
    if (outline[i].y > rearF) sideTo = i;
  }
  Finish m = s.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Carbon;
  bool sporty = s.side == SideLine::Modern || s.side == SideLine::Wasp;
  Skirt(0, frontEnd, sporty ? s.lip : s.lip - 0.045f, 0.022f, 0.012f, m, CarPart::Front);
  if (sporty || s.skirt > 0.02f) Skirt(sideFrom, sideTo, s.skirt, 0.03f, 0.01f, m, CarPart::Side);
}

// Old cars carry their bumpers before the body: a bar that follows the outline.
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
        Vector2 p = Inner(i, -out * 0.8f, -out, -out);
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
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    float f = i / 6.0f;
    float x = HalfWidth(tail + 0.2f) * 0.80f * f;
    float z = tail + 0.07f + 0.10f * f * f * f;
    float lift = 0.075f * (1 - f * f * f * 0.85f);
    float low = Deck(x, z + 0.3f) - 0.012f, high = Deck(x, z) + lift;
    rings.push_back({{x, Deck(x, z) - 0.06f, z - 0.005f}, {x, high - 0.012f, z - 0.025f}, {x, high, z - 0.012f},
        {x, LerpUnclamped(low, high, .42f), z + 0.13f}, {x, low, z + 0.30f}});
  }
  sheet.AddLoft(rings, false, Finish::Paint, CarPart::Wing, 50);
}

void Builder::BuildWing() {
  if (s.wing == WingKind::None) return;
  if (s.wing == WingKind::Duck) return BuildDucktail();
  float z = tail + 0.16f, span = HalfWidth(z) * 0.86f, chord = 0.12f, lift = 0.02f;
  if (s.wing == WingKind::Pedestal) {
    lift = 0.13f;
    chord = 0.19f;
  }
  if (s.wing == WingKind::Racing) {
    lift = 0.21f;
    chord = 0.26f;
    span = HalfWidth(z) * 0.95f;
  }
  if (s.wing == WingKind::Tall) {
    lift = 0.34f;
    chord = 0.30f;
    span = HalfWidth(z) * 0.92f;
  }
  float base = Deck(0.3f, z);
  Finish m = s.wing == WingKind::Racing ? Finish::Carbon : Finish::Paint;
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    float f = i / 6.0f, x = span * f, y = base + lift - 0.03f * f * f * (lift < 0.1f ? 1 : 0);
    float d = 0.5f + chord * 2.2f;  // a deeper wing is thicker too
    rings.push_back({{x, y + 0.008f * d, z + chord * .5f}, {x, y + 0.026f * d, z + chord * .34f},
        {x, y + 0.036f * d, z - chord * .05f}, {x, y + 0.072f * d, z - chord * .5f}, {x, y + 0.052f * d, z - chord * .5f},
        {x, y + 0.006f * d, z}, {x, y, z + chord * .42f}});
  }
  std::reverse(rings.begin(), rings.end());
  sheet.AddLoft(rings, true, m, CarPart::Wing);
  auto& tip = rings[0];
  for (size_t i = 1; i + 1 < tip.size(); i++) sheet.Add(tip[0], tip[i + 1], tip[i], m, detailLayer, 0, CarPart::Wing);
  if (lift > 0.2f)
    sheet.AddBlock(
        {span + 0.006f, base + lift + 0.012f, z - 0.01f}, {0.012f, 0.085f, chord * 1.08f}, 0.004f, Finish::Carbon, CarPart::Wing);
  if (lift > 0.1f) {
    float x = s.wing == WingKind::Pedestal ? span * 0.86f : span * 0.5f, foot = Deck(x, z) - 0.04f, top = base + lift + 0.01f;
    sheet.AddBlock({x, (foot + top) * 0.5f, z}, {0.020f, top - foot, chord * 0.36f}, 0.005f, m, CarPart::Wing);
  }
}

void Builder::BuildExhausts() {
  float y = Low(tail) + 0.048f, z = tail + 0.065f;
  for (int pair = 0; pair < s.exhausts / 2; pair++) {
    Vector3 place(half * (0.52f - 0.12f * pair), y, z);
    sheet.AddPipe(place, 0.042f, 0.12f, CarPart::Rear);
    Mark("exhaust", CarPart::Rear, place);
  }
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
    HalfBlock({0, (base + top) * 0.5f, middleZ}, {s.width * 1.02f, top - base, length}, 0.05f, Finish::Paint);
    for (int i = 1; i < 7; i++)  // ribs
      HalfBlock({0, (base + top) * 0.5f, to + length * i / 7}, {s.width * 1.02f + 0.05f, top - base - 0.12f, 0.05f}, 0.01f,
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
