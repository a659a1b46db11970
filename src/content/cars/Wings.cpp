// Wings, lips and duck tails.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

struct WingSize {
  float lift;   // m
  float chord;  // m
  float span;   // relative to the car's width
};

class Wing : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void BuildWing();
  void MarkLegs();  // where universal wings stand

 private:
  void AddBlade(float z, float span, float chord, Finish finish, const std::function<float(float)>& height);
  bool HasBoot() const;
  float WingZ() const;
  float WingHalfWidth() const;
  float WingBaseHeight(float x, float z) const;
  void BuildDucktail();
  void BuildLip();
};

}  // namespace

// Adds a wing's blade that reaches `span` m to each side. chord: its length along the car; height: returns that of its lower side,
// x m from the middle.
void Wing::AddBlade(float z, float span, float chord, Finish finish, const std::function<float(float)>& height) {
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    float x = span * i / 6.0f, y = height(x);
    float thicknessScale = 0.5f + chord * 2.2f;  // a deeper wing is thicker too
    rings.push_back({{x, y + 0.008f * thicknessScale, z + chord * .5f}, {x, y + 0.026f * thicknessScale, z + chord * .34f},
        {x, y + 0.036f * thicknessScale, z - chord * .05f}, {x, y + 0.072f * thicknessScale, z - chord * .5f},
        {x, y + 0.052f * thicknessScale, z - chord * .5f}, {x, y + 0.006f * thicknessScale, z}, {x, y, z + chord * .42f}});
  }
  std::reverse(rings.begin(), rings.end());
  sheet.AddTube(rings, finish, CarPart::Wing);
  auto& tip = rings[0];
  for (size_t i = 1; i + 1 < tip.size(); i++) sheet.Add(tip[0], tip[i + 1], tip[i], finish, detailLayer, 0, CarPart::Wing);
}

// Where the rear glass stands upright at the tail, wings sit on the roof's end.
bool Wing::HasBoot() const { return shape.deckStart > shell.tail + .1f || shape.roofEnd - shape.deckStart > .8f; }
float Wing::WingZ() const { return HasBoot() ? shell.tail + .16f : shape.roofEnd; }
float Wing::WingHalfWidth() const { return HasBoot() ? shell.HalfWidth(WingZ()) : shape.roofHalfWidth * 1.12f; }
float Wing::WingBaseHeight(float x, float z) const {
  return HasBoot() ? shell.DeckHeight(x, z)
                   : shape.height - shape.roofDrop - .01f - .035f * std::pow(std::min(x / shape.roofHalfWidth, 1.f), 2.6f);
}

// The boot lid's end kicks up into a lip.
void Wing::BuildDucktail() {
  const Finish finish = shape.wingVariant == WingVariant::OtherFinish ? Finish::Carbon : Finish::Paint;
  const float maxLift = shape.wingVariant == WingVariant::Deep ? .14f : .075f;
  const auto lift = [&](float t) {
    return maxLift * (shape.wingVariant == WingVariant::Bowed ? .3f + t * t : 1 - t * t * t * 0.85f);
  };
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    float t = i / 6.0f;
    float x = shell.HalfWidth(shell.tail + 0.2f) * 0.80f * t;
    float z = shell.tail + 0.07f + 0.10f * t * t * t;
    float low = shell.DeckHeight(x, z + 0.3f) - 0.012f, high = shell.DeckHeight(x, z) + lift(t);
    rings.push_back({{x, shell.DeckHeight(x, z) - 0.06f, z - 0.005f}, {x, high - 0.012f, z - 0.025f}, {x, high, z - 0.012f},
        {x, LerpUnclamped(low, high, .42f), z + 0.13f}, {x, low, z + 0.30f}});
  }
  sheet.AddLoft(rings, finish, CarPart::Wing, Crease{50});
  if (shape.wingVariant == WingVariant::Double)
    AddBlade(shell.tail + .12f, shell.HalfWidth(shell.tail + .2f) * .74f, .14f, Finish::Carbon,
        [&](float x) { return shell.DeckHeight(x, shell.tail + .1f) + .1f; });
}

// A lip spoiler on the boot's end, slightly sunk in; a bowed one rises towards the sides.
void Wing::BuildLip() {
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

static WingSize SizeOfWing(WingKind kind) {
  switch (kind) {
    case WingKind::Pedestal: return {.13f, .19f, .86f};
    case WingKind::Racing: return {.21f, .26f, .95f};
    default: return {.34f, .30f, .92f};
  }
}

void Wing::BuildWing() {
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

void Wing::MarkLegs() {
  const float z = WingZ();
  shell.AddMarker("wingLeg", CarPart::Body, {.4f, WingBaseHeight(.4f, z) - .03f, z});
}

void AddWing(CarShell& shell) {
  Wing wing(shell);
  wing.BuildWing();
  wing.MarkLegs();
}

}  // namespace content
