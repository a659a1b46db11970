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
  bool IsDeep() const { return shape.wingVariant == WingVariant::Deep; }
  bool IsDouble() const { return shape.wingVariant == WingVariant::Double; }
  bool HasBoot() const;
  float WingZ() const;
  float WingHalfWidth() const;
  float WingBaseHeight(float x, float z) const;
  void BuildDucktail();
  void BuildLip();
  void BuildRaisedWing();
  void AddEndPlate(Vector3 bladeEnd, float chord);
  void AddLeg(float x, float z, float bladeHeight, float chord, Finish finish);
};

}  // namespace

// Adds a wing's blade that reaches `span` m to each side. chord: its length along the car; height: returns that of its lower side,
// x m from the middle.
void Wing::AddBlade(float z, float span, float chord, Finish finish, const std::function<float(float)>& height) {
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    const float x = span * i / 6.0f, y = height(x);
    const float thicknessScale = 0.5f + chord * 2.2f;  // a deeper wing is thicker too
    rings.push_back({{x, y + 0.008f * thicknessScale, z + chord * .5f}, {x, y + 0.026f * thicknessScale, z + chord * .34f},
        {x, y + 0.036f * thicknessScale, z - chord * .05f}, {x, y + 0.072f * thicknessScale, z - chord * .5f},
        {x, y + 0.052f * thicknessScale, z - chord * .5f}, {x, y + 0.006f * thicknessScale, z}, {x, y, z + chord * .42f}});
  }
  std::reverse(rings.begin(), rings.end());
  sheet.AddTube(rings, finish, CarPart::Wing);
  const std::vector<Vector3>& tip = rings[0];
  for (size_t i = 1; i + 1 < tip.size(); i++) sheet.Add(tip[0], tip[i + 1], tip[i], finish, detailLayer, 0, CarPart::Wing);
}

// Where the rear glass stands upright at the tail, wings sit on the roof's end.
bool Wing::HasBoot() const { return shape.deckStart > shell.tail + .1f || shape.roofEnd - shape.deckStart > .8f; }
float Wing::WingZ() const { return HasBoot() ? shell.tail + .16f : shape.roofEnd; }
float Wing::WingHalfWidth() const { return HasBoot() ? shell.HalfWidth(WingZ()) : shape.roofHalfWidth * 1.12f; }
float Wing::WingBaseHeight(float x, float z) const {
  if (HasBoot()) return shell.DeckHeight(x, z);
  const float edgeDrop = .035f * std::pow(std::min(x / shape.roofHalfWidth, 1.f), 2.6f);
  return shape.height - shape.roofDrop - .01f - edgeDrop;
}

// The boot lid's end kicks up into a lip.
void Wing::BuildDucktail() {
  const Finish finish = shape.wingVariant == WingVariant::OtherFinish ? Finish::Carbon : Finish::Paint;
  const float maxLift = IsDeep() ? .14f : .075f;
  const auto lift = [&](float t) {
    return maxLift * (shape.wingVariant == WingVariant::Bowed ? .3f + t * t : 1 - t * t * t * 0.85f);
  };
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= 6; i++) {
    const float t = i / 6.0f;
    const float x = shell.HalfWidth(shell.tail + 0.2f) * 0.80f * t;
    const float z = shell.tail + 0.07f + 0.10f * t * t * t;
    const float low = shell.DeckHeight(x, z + 0.3f) - 0.012f, high = shell.DeckHeight(x, z) + lift(t);
    rings.push_back({{x, shell.DeckHeight(x, z) - 0.06f, z - 0.005f}, {x, high - 0.012f, z - 0.025f}, {x, high, z - 0.012f},
        {x, LerpUnclamped(low, high, .42f), z + 0.13f}, {x, low, z + 0.30f}});
  }
  sheet.AddLoft(rings, finish, CarPart::Wing, Crease{50});
  if (IsDouble())
    AddBlade(shell.tail + .12f, shell.HalfWidth(shell.tail + .2f) * .74f, .14f, Finish::Carbon,
        [&](float x) { return shell.DeckHeight(x, shell.tail + .1f) + .1f; });
}

// A lip spoiler on the boot's end, slightly sunk in; a bowed one rises towards the sides.
void Wing::BuildLip() {
  const bool isDucktailOnRoof = shape.wing == WingKind::Ducktail;
  const float chord = (IsDeep() ? .24f : .12f) + (isDucktailOnRoof ? .16f : 0), span = WingHalfWidth() * .86f;
  float z = WingZ();
  if (!HasBoot()) z += .05f - chord / 2;
  else if (IsDeep()) z += .04f;
  const float rise = shape.wingVariant == WingVariant::Bowed ? .07f : 0;
  const auto baseHeight = [&](float x) {
    return std::min(WingBaseHeight(x, z + chord / 2), WingBaseHeight(x, z - chord / 2)) - .012f;
  };
  AddBlade(z, span, chord, shape.wingVariant == WingVariant::OtherFinish ? Finish::Carbon : Finish::Paint,
      [&](float x) { return baseHeight(x) + rise * x * x / (span * span); });
  if (IsDouble())  // a strip on its edge
    AddBlade(z - .04f, span * .96f, .05f, Finish::Carbon, [&](float x) { return baseHeight(x) + .045f; });
}

static WingSize SizeOfWing(WingKind kind) {
  switch (kind) {
    case WingKind::Pedestal: return {.13f, .19f, .86f};
    case WingKind::Racing: return {.21f, .26f, .95f};
    default: return {.34f, .30f, .92f};
  }
}

// A wing on legs.
void Wing::BuildRaisedWing() {
  const bool isRacing = shape.wing == WingKind::Racing;
  WingSize size = SizeOfWing(shape.wing);
  if (shape.wingOnCorners) size = {size.lift + .17f, size.chord * .8f, .90f};
  const float z = WingZ(), span = WingHalfWidth() * size.span, chord = size.chord * (IsDeep() ? 1.4f : 1);
  const float base = WingBaseHeight(.3f, z), lift = size.lift * (HasBoot() ? 1 : .45f);
  float bow = 0;  // m by which the middle is higher
  if (shape.wingVariant == WingVariant::Bowed) bow = isRacing ? -.06f : .07f;
  const auto height = [&](float x) { return base + lift + bow * (1 - x * x / (span * span)); };

  // Racing wings are made of carbon, the others are painted; the variant swaps that.
  const Finish finish = isRacing != (shape.wingVariant == WingVariant::OtherFinish) ? Finish::Carbon : Finish::Paint;
  AddBlade(z, span, chord, finish, height);
  if (IsDouble()) AddBlade(z - chord * .3f, span, chord * .5f, Finish::Carbon, [&](float x) { return height(x) + .12f; });
  if (size.lift > 0.2f || IsDeep() || IsDouble()) AddEndPlate({span, height(span), z}, chord);

  float legX = span * .5f;
  if (shape.wingOnCorners) legX = span * .97f;
  else if (shape.wing == WingKind::Pedestal) legX = span * .86f;
  AddLeg(legX, z, height(legX), chord, finish);
}

void Wing::AddEndPlate(Vector3 bladeEnd, float chord) {
  float height = .085f;
  if (IsDouble()) height = .2f;
  else if (IsDeep()) height = .16f;
  const Vector3 centre(bladeEnd.x + 0.004f, bladeEnd.y + 0.012f + (IsDouble() ? .05f : 0), bladeEnd.z - 0.01f);
  sheet.AddBlock(centre, {0.012f, height, chord * 1.08f}, 0.004f, Finish::Carbon, CarPart::Wing);
}

void Wing::AddLeg(float x, float z, float bladeHeight, float chord, Finish finish) {
  const float bottom = WingBaseHeight(x, z) - 0.04f, top = bladeHeight + 0.01f;
  const float thickness = shape.wingOnCorners ? .045f : .02f;
  const float length = chord * (shape.wingOnCorners ? 1.1f : .36f);
  sheet.AddBlock({x, (bottom + top) * 0.5f, z}, {thickness, top - bottom, length}, 0.005f, finish, CarPart::Wing);
}

void Wing::BuildWing() {
  switch (shape.wing) {
    case WingKind::None: return;
    case WingKind::Lip: return BuildLip();
    case WingKind::Ducktail: return HasBoot() ? BuildDucktail() : BuildLip();
    default: BuildRaisedWing();
  }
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
