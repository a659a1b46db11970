// Wings, lips and duck tails. Builds their right half (x from 0 up); SheetMetal::Mirror adds the left one. Lengths are in metres;
// sizes and proportions are chosen by their look.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

struct WingSize {
  float lift;   // m
  float chord;  // m
  float span;   // width relative to the car's width
};

class Wing : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void BuildWing();
  void MarkLegs();  // marks the places for the legs of wings that fit any car

 private:
  void AddBlade(float z, float halfSpan, float chord, Finish finish, const std::function<float(float)>& height);
  bool IsDeep() const { return shape.wingVariant == WingVariant::Deep; }
  bool IsDouble() const { return shape.wingVariant == WingVariant::Double; }
  bool HasOtherFinish() const { return shape.wingVariant == WingVariant::OtherFinish; }
  bool IsBowed() const { return shape.wingVariant == WingVariant::Bowed; }
  bool SitsOnRoof() const;
  float WingZ() const;
  float WingHalfWidth() const;
  float WingBaseHeight(float x, float z) const;
  void BuildDucktail();
  void BuildLip();
  void BuildRaisedWing();
  WingSize SizeOfRaisedWing() const;
  void AddEndPlate(Vector3 bladeEnd, float chord);
  void AddLeg(float x, float z, float bladeHeight, float chord, Finish finish);
};

}  // namespace

// Adds a wing's blade. chord: its length along the car, in m; height: returns that of its lower side, x m from the middle
void Wing::AddBlade(float z, float halfSpan, float chord, Finish finish, const std::function<float(float)>& height) {
  // The blade's section: from its nose along the upper side to its tail, which kicks up, and back along the lower side
  static constexpr struct {
    float along;   // forwards from the blade's middle, relative to the chord
    float height;  // m above the lower side, before scaling
  } section[] = {{.5f, .008f}, {.34f, .026f}, {-.05f, .036f}, {-.5f, .072f}, {-.5f, .052f}, {0, .006f}, {.42f, 0}};
  constexpr int steps = 6;                       // number of steps from the wing's middle to its tip
  const float heightScale = .5f + chord * 2.2f;  // a wing with a longer chord is thicker, too
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= steps; i++) {
    const float x = halfSpan * i / float(steps), y = height(x);
    std::vector<Vector3>& ring = rings.emplace_back();
    for (const auto& point : section) ring.emplace_back(x, y + point.height * heightScale, z + chord * point.along);
  }
  std::reverse(rings.begin(), rings.end());
  sheet.AddTube(rings, finish, CarPart::Wing);

  const std::vector<Vector3>& tip = rings[0];  // the tube's open end, which is closed here
  for (size_t i = 1; i + 1 < tip.size(); i++) sheet.AddTriangle(tip[0], tip[i + 1], tip[i], {finish, CarPart::Wing});
}

// Returns true for hatchbacks, whose rear glass (from roofEnd to deckStart) stands upright at the tail: their wings sit on the
// roof's end. Other wings sit on the boot, or on the foot of a long, sloping rear glass.
bool Wing::SitsOnRoof() const {
  const bool hasBoot = shape.deckStart > shell.tail + .1f;
  const bool isGlassSloping = shape.roofEnd - shape.deckStart > .8f;
  return !hasBoot && !isGlassSloping;
}

float Wing::WingZ() const { return SitsOnRoof() ? shape.roofEnd : shell.tail + .16f; }
float Wing::WingHalfWidth() const { return SitsOnRoof() ? shape.roofHalfWidth * 1.12f : shell.HalfWidth(WingZ()); }
float Wing::WingBaseHeight(float x, float z) const {
  if (!SitsOnRoof()) return shell.DeckHeight(x, z);
  const float edgeDrop = .035f * std::pow(std::min(x / shape.roofHalfWidth, 1.f), 2.6f);
  return shape.height - shape.roofDrop - .01f - edgeDrop;
}

// Builds a duck tail: the boot lid's end kicks up into a lip.
void Wing::BuildDucktail() {
  constexpr int steps = 6;  // number of steps from the lid's middle to its side
  const float maxLift = IsDeep() ? .14f : .075f;
  const auto liftAt = [&](float t) {                // t: 0 in the middle, 1 at the side
    if (IsBowed()) return maxLift * (.3f + t * t);  // rises to the sides
    return maxLift * (1 - t * t * t * .85f);        // falls to the sides
  };
  const float halfWidth = shell.HalfWidth(shell.tail + .2f) * .80f;
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= steps; i++) {
    const float t = i / float(steps);
    const float x = halfWidth * t;
    const float z = shell.tail + .07f + .10f * t * t * t;  // the sides bend forwards
    const float deck = shell.DeckHeight(x, z), front = z + .3f;
    const float low = shell.DeckHeight(x, front) - .012f, high = deck + liftAt(t);
    const Vector3 backFoot(x, deck - .06f, z - .005f), backEdge(x, high - .012f, z - .025f), ridge(x, high, z - .012f),
        slope(x, LerpUnclamped(low, high, .42f), z + .13f), frontFoot(x, low, front);
    rings.push_back({backFoot, backEdge, ridge, slope, frontFoot});
  }
  sheet.AddLoft(rings, HasOtherFinish() ? Finish::Carbon : Finish::Paint, CarPart::Wing, Crease{50});

  if (IsDouble()) {  // a second blade above the duck tail
    constexpr float aboveDeck = .1f;
    const float bladeZ = shell.tail + .12f, deckZ = shell.tail + .1f;
    AddBlade(bladeZ, shell.HalfWidth(shell.tail + .2f) * .74f, .14f, Finish::Carbon,
        [&](float x) { return shell.DeckHeight(x, deckZ) + aboveDeck; });
  }
}

// Builds a lip spoiler on the boot's or the roof's end, slightly sunk in; a bowed one rises towards the sides. On a roof, a longer
// lip takes the place of a ducktail.
void Wing::BuildLip() {
  const bool isDucktailOnRoof = shape.wing == WingKind::Ducktail;
  const float chord = (IsDeep() ? .24f : .12f) + (isDucktailOnRoof ? .16f : 0);
  const float halfSpan = WingHalfWidth() * .86f;
  float z = WingZ();
  if (SitsOnRoof()) z += .05f - chord / 2;  // the lip's front edge lies 5 cm ahead of the roof's end
  else if (IsDeep()) z += .04f;

  const float rise = IsBowed() ? .07f : 0;  // how much higher the ends are than the middle
  const auto baseHeight = [&](float x) {
    return std::min(WingBaseHeight(x, z + chord / 2), WingBaseHeight(x, z - chord / 2)) - .012f;
  };
  AddBlade(z, halfSpan, chord, HasOtherFinish() ? Finish::Carbon : Finish::Paint,
      [&](float x) { return baseHeight(x) + rise * x * x / (halfSpan * halfSpan); });
  if (IsDouble())  // a strip on the lip's edge
    AddBlade(z - .04f, halfSpan * .96f, .05f, Finish::Carbon, [&](float x) { return baseHeight(x) + .045f; });
}

WingSize Wing::SizeOfRaisedWing() const {
  WingSize size{};
  switch (shape.wing) {
    case WingKind::Pedestal: size = {.lift = .13f, .chord = .19f, .span = .86f}; break;
    case WingKind::Racing: size = {.lift = .21f, .chord = .26f, .span = .95f}; break;
    default: size = {.lift = .34f, .chord = .30f, .span = .92f};  // a tall wing
  }
  if (shape.wingOnCorners) size = {.lift = size.lift + .17f, .chord = size.chord * .8f, .span = .90f};
  return size;
}

// Builds a wing on legs.
void Wing::BuildRaisedWing() {
  const bool isRacing = shape.wing == WingKind::Racing;
  const WingSize size = SizeOfRaisedWing();
  const float z = WingZ();
  const float halfSpan = WingHalfWidth() * size.span;
  const float chord = size.chord * (IsDeep() ? 1.4f : 1);

  constexpr float besideMiddle = .3f;  // m from the car's middle, where the boot has about its average height
  const float base = WingBaseHeight(besideMiddle, z), lift = size.lift * (SitsOnRoof() ? .45f : 1);
  float bow = 0;  // how much higher the wing's middle is than its ends, in m
  if (IsBowed()) bow = isRacing ? -.06f : .07f;
  const auto height = [&](float x) { return base + lift + bow * (1 - x * x / (halfSpan * halfSpan)); };

  // Racing wings are made of carbon, the others are painted; some variants swap the two.
  const Finish finish = isRacing != HasOtherFinish() ? Finish::Carbon : Finish::Paint;
  AddBlade(z, halfSpan, chord, finish, height);
  if (IsDouble()) AddBlade(z - chord * .3f, halfSpan, chord * .5f, Finish::Carbon, [&](float x) { return height(x) + .12f; });

  const bool hasEndPlates = size.lift > .2f || IsDeep() || IsDouble();  // high wings, and special ones
  if (hasEndPlates) AddEndPlate({halfSpan, height(halfSpan), z}, chord);

  float legX = halfSpan * .5f;
  if (shape.wingOnCorners) legX = halfSpan * .97f;
  else if (shape.wing == WingKind::Pedestal) legX = halfSpan * .86f;
  AddLeg(legX, z, height(legX), chord, finish);
}

void Wing::AddEndPlate(Vector3 bladeEnd, float chord) {
  float height = .085f;
  if (IsDouble()) height = .2f;
  else if (IsDeep()) height = .16f;
  const Vector3 center(bladeEnd.x + .004f, bladeEnd.y + .012f + (IsDouble() ? .05f : 0), bladeEnd.z - .01f);
  sheet.AddBlock(center, {.012f, height, chord * 1.08f}, .004f, Finish::Carbon, CarPart::Wing);
}

void Wing::AddLeg(float x, float z, float bladeHeight, float chord, Finish finish) {
  const float bottom = WingBaseHeight(x, z) - .04f, top = bladeHeight + .01f;
  const float thickness = shape.wingOnCorners ? .045f : .02f;
  const float length = chord * (shape.wingOnCorners ? 1.1f : .36f);
  sheet.AddBlock({x, (bottom + top) * .5f, z}, {thickness, top - bottom, length}, .005f, finish, CarPart::Wing);
}

void Wing::BuildWing() {
  switch (shape.wing) {
    case WingKind::None: return;
    case WingKind::Lip: return BuildLip();
    case WingKind::Ducktail: return SitsOnRoof() ? BuildLip() : BuildDucktail();
    case WingKind::Pedestal:
    case WingKind::Racing:
    case WingKind::Tall: BuildRaisedWing();
  }
}

void Wing::MarkLegs() {
  constexpr float x = .4f, sunkIn = .03f;  // distance in m of the legs from the car's middle, and of their feet below the surface
  const float z = WingZ();
  shell.AddMarker("wingLeg", CarPart::Body, {x, WingBaseHeight(x, z) - sunkIn, z});
}

void AddWing(CarShell& shell) {
  Wing wing(shell);
  wing.BuildWing();
  wing.MarkLegs();
}

}  // namespace content
