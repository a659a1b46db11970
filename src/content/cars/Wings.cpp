// Wings, lips and ducktails. Builds their right half (x from 0 up); SheetMetal::Mirror adds the left one. z points forwards.
// Lengths are in metres; sizes and proportions are chosen by their look.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

// A blade across the car.
struct Blade {
  float z;                         // of its middle
  float halfSpan;                  // from the car's middle to its tip
  float chord;                     // length along the car
  Finish finish = Finish::Carbon;  // additional blades are always carbon
};

// The size of a wing on legs.
struct WingSize {
  float lift;   // height of the blade above the boot or the roof
  float chord;  // length along the car
  float span;   // relative to the width of the boot or the roof
};

class Wing : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void Build();
  void MarkLegs();  // marks the places for the legs of wings that fit any car

 private:
  // ---- where the wing stands
  bool SitsOnRoof() const;
  float BaseZ() const;
  float BaseHalfWidth() const;
  float BaseHeight(float x, float z) const;

  // ---- kinds of wings
  void BuildDucktail();
  std::vector<Vector3> DucktailSection(float t) const;
  float LidHalfWidth() const { return shell.HalfWidth(shell.tail + .2f); }
  void BuildLip(float extraChord = 0);
  void BuildRaisedWing();
  WingSize SizeOfRaisedWing() const;
  void AddEndPlate(Vector3 bladeEnd, float chord);
  void AddLeg(Vector3 top, float chord, Finish finish);
  // heightAt: returns the height of the blade's lower side, x m from the car's middle
  void AddBlade(const Blade& blade, const std::function<float(float x)>& heightAt);

  // ---- variants
  bool IsDeep() const { return shape.wingVariant == WingVariant::Deep; }
  bool IsDouble() const { return shape.wingVariant == WingVariant::Double; }
  bool IsBowed() const { return shape.wingVariant == WingVariant::Bowed; }
  Finish VariantFinish(Finish usual) const;  // swaps carbon and paint for the variant OtherFinish
};

}  // namespace

void Wing::Build() {
  constexpr float ducktailChord = .16f;  // additional length of the lip that replaces a ducktail on roofs
  switch (shape.wing) {
    case WingKind::None: return;
    case WingKind::Lip: return BuildLip();
    case WingKind::Ducktail: return SitsOnRoof() ? BuildLip(ducktailChord) : BuildDucktail();
    case WingKind::Pedestal:
    case WingKind::Racing:
    case WingKind::Tall: return BuildRaisedWing();
  }
}

void Wing::MarkLegs() {
  constexpr float x = .4f;
  constexpr float sunkIn = .03f;  // depth of the legs' feet below the surface
  const float z = BaseZ();
  shell.AddMarker("wingLeg", CarPart::Body, {x, BaseHeight(x, z) - sunkIn, z});
}

Finish Wing::VariantFinish(Finish usual) const {
  if (shape.wingVariant != WingVariant::OtherFinish) return usual;
  return usual == Finish::Carbon ? Finish::Paint : Finish::Carbon;
}

// ---- where the wing stands

// Returns true for hatchbacks, whose rear glass (from roofEnd to deckStart) stands upright at the tail: their wings sit on the
// roof's end. Other wings sit on the boot, or on the foot of a long, sloping rear glass.
bool Wing::SitsOnRoof() const {
  const bool hasBoot = shape.deckStart > shell.tail + .1f;
  const bool isGlassSloping = shape.roofEnd - shape.deckStart > .8f;
  return !hasBoot && !isGlassSloping;
}

float Wing::BaseZ() const { return SitsOnRoof() ? shape.roofEnd : shell.tail + .16f; }

float Wing::BaseHalfWidth() const { return SitsOnRoof() ? shape.roofHalfWidth * 1.12f : shell.HalfWidth(BaseZ()); }

// Returns the height of the roof or the boot below the wing.
float Wing::BaseHeight(float x, float z) const {
  if (!SitsOnRoof()) return shell.DeckHeight(x, z);
  const float edgeDrop = .035f * std::pow(std::min(x / shape.roofHalfWidth, 1.f), 2.6f);  // roofs are lower at their sides
  return shape.height - shape.roofDrop - .01f - edgeDrop;
}

// ---- blades

void Wing::AddBlade(const Blade& blade, const std::function<float(float x)>& heightAt) {
  // The cross-section: from the blade's nose along the upper side to its tail, which kicks up, and back along the lower side
  static constexpr struct {
    float along;   // forwards from the blade's middle, relative to the chord
    float height;  // m above the lower side, before scaling
  } section[] = {{.5f, .008f}, {.34f, .026f}, {-.05f, .036f}, {-.5f, .072f}, {-.5f, .052f}, {0, .006f}, {.42f, 0}};
  constexpr int steps = 6;                             // between the blade's tip and the car's middle
  const float heightScale = .5f + blade.chord * 2.2f;  // a longer blade is thicker, too
  SheetMetal::Lines rings;
  for (int i = steps; i >= 0; i--) {  // from the tip to the middle, so that the faces look outwards
    const float x = blade.halfSpan * i / float(steps);
    const float y = heightAt(x);
    std::vector<Vector3>& ring = rings.emplace_back();
    for (const auto& point : section) ring.emplace_back(x, y + point.height * heightScale, blade.z + blade.chord * point.along);
  }
  sheet.AddTube(rings, blade.finish, CarPart::Wing);

  const std::vector<Vector3>& tip = rings.front();  // the tube's open end, which is closed here
  for (size_t i = 1; i + 1 < tip.size(); i++) sheet.AddTriangle(tip[0], tip[i + 1], tip[i], {blade.finish, CarPart::Wing});
}

// Builds a lip spoiler on the boot's or the roof's end, slightly sunk in. A bowed lip rises towards the sides.
void Wing::BuildLip(float extraChord) {
  const float chord = (IsDeep() ? .24f : .12f) + extraChord;
  float z = BaseZ();
  if (SitsOnRoof()) z += .05f - chord / 2;  // the lip's front edge lies 5 cm ahead of the roof's end
  else if (IsDeep()) z += .04f;
  const auto footAt = [&](float x) {
    constexpr float sunkIn = .012f;
    return std::min(BaseHeight(x, z + chord / 2), BaseHeight(x, z - chord / 2)) - sunkIn;
  };

  const float halfSpan = BaseHalfWidth() * .86f;
  const float rise = IsBowed() ? .07f : 0;  // how much higher the ends are than the middle
  AddBlade({.z = z, .halfSpan = halfSpan, .chord = chord, .finish = VariantFinish(Finish::Paint)},
      [&](float x) { return footAt(x) + rise * x * x / (halfSpan * halfSpan); });
  if (IsDouble())  // a strip on the lip's edge
    AddBlade({.z = z - .04f, .halfSpan = halfSpan * .96f, .chord = .05f}, [&](float x) { return footAt(x) + .045f; });
}

// ---- ducktails

// Builds a ducktail: the boot lid's end kicks up into a lip.
void Wing::BuildDucktail() {
  constexpr int steps = 6;  // between the lid's middle and its side
  SheetMetal::Lines sections;
  for (int i = 0; i <= steps; i++) sections.push_back(DucktailSection(i / float(steps)));
  sheet.AddLoft(sections, VariantFinish(Finish::Paint), CarPart::Wing, Crease{.degrees = 50});

  if (IsDouble()) {  // a second blade above the ducktail
    constexpr float aboveDeck = .1f;
    AddBlade({.z = shell.tail + .12f, .halfSpan = LidHalfWidth() * .74f, .chord = .14f},
        [&](float x) { return shell.DeckHeight(x, shell.tail + .1f) + aboveDeck; });
  }
}

// Returns a cross-section of the ducktail, from its foot at the back to its foot at the front. t: 0 in the lid's middle, 1 at its
// side
std::vector<Vector3> Wing::DucktailSection(float t) const {
  const float maxLift = IsDeep() ? .14f : .075f;
  const float lift = IsBowed() ? maxLift * (.3f + t * t)            // rises to the sides
                               : maxLift * (1 - t * t * t * .85f);  // falls to the sides
  const float x = LidHalfWidth() * .80f * t;
  const float z = shell.tail + .07f + .10f * t * t * t;  // the sides bend forwards
  const float frontZ = z + .3f;
  const float deck = shell.DeckHeight(x, z);
  const float low = shell.DeckHeight(x, frontZ) - .012f;
  const float high = deck + lift;
  const Vector3 backFoot(x, deck - .06f, z - .005f);
  const Vector3 backEdge(x, high - .012f, z - .025f);
  const Vector3 ridge(x, high, z - .012f);
  const Vector3 slope(x, LerpUnclamped(low, high, .42f), z + .13f);
  const Vector3 frontFoot(x, low, frontZ);
  return {backFoot, backEdge, ridge, slope, frontFoot};
}

// ---- wings on legs

WingSize Wing::SizeOfRaisedWing() const {
  WingSize size{.lift = .34f, .chord = .30f, .span = .92f};  // a tall wing
  if (shape.wing == WingKind::Pedestal) size = {.lift = .13f, .chord = .19f, .span = .86f};
  if (shape.wing == WingKind::Racing) size = {.lift = .21f, .chord = .26f, .span = .95f};
  if (shape.wingOnCorners) size = {.lift = size.lift + .17f, .chord = size.chord * .8f, .span = .90f};
  if (SitsOnRoof()) size.lift *= wingHeightOnRoof;
  if (IsDeep()) size.chord *= 1.4f;
  return size;
}

void Wing::BuildRaisedWing() {
  const bool isRacing = shape.wing == WingKind::Racing;
  const WingSize size = SizeOfRaisedWing();
  const float z = BaseZ();
  const float halfSpan = BaseHalfWidth() * size.span;
  constexpr float besideMiddle = .3f;  // x where the boot has about its average height
  const float base = BaseHeight(besideMiddle, z);
  float bow = 0;  // how much higher the wing's middle is than its ends
  if (IsBowed()) bow = isRacing ? -.06f : .07f;
  const auto heightAt = [&](float x) { return base + size.lift + bow * (1 - x * x / (halfSpan * halfSpan)); };

  const Finish finish = VariantFinish(isRacing ? Finish::Carbon : Finish::Paint);
  AddBlade({.z = z, .halfSpan = halfSpan, .chord = size.chord, .finish = finish}, heightAt);
  if (IsDouble())
    AddBlade(
        {.z = z - size.chord * .3f, .halfSpan = halfSpan, .chord = size.chord * .5f}, [&](float x) { return heightAt(x) + .12f; });
  const bool isHigh = shape.wing != WingKind::Pedestal || shape.wingOnCorners;
  if (isHigh || IsDeep() || IsDouble()) AddEndPlate({halfSpan, heightAt(halfSpan), z}, size.chord);

  float legX = halfSpan * .5f;
  if (shape.wingOnCorners) legX = halfSpan * .97f;
  else if (shape.wing == WingKind::Pedestal) legX = halfSpan * .86f;
  AddLeg({legX, heightAt(legX), z}, size.chord, finish);
}

void Wing::AddEndPlate(Vector3 bladeEnd, float chord) {
  float height = .085f;
  if (IsDouble()) height = .2f;
  else if (IsDeep()) height = .16f;
  const Vector3 center(bladeEnd.x + .004f, bladeEnd.y + .012f + (IsDouble() ? .05f : 0), bladeEnd.z - .01f);
  sheet.AddBlock(center, {.012f, height, chord * 1.08f}, .004f, Finish::Carbon, CarPart::Wing);
}

// Adds a leg from the boot or the roof to a point on the blade's lower side.
void Wing::AddLeg(Vector3 top, float chord, Finish finish) {
  const float low = BaseHeight(top.x, top.z) - .04f;  // the leg reaches into the car's body and the blade, to avoid gaps
  const float high = top.y + .01f;
  const float thickness = shape.wingOnCorners ? .045f : .02f;
  const float length = chord * (shape.wingOnCorners ? 1.1f : .36f);
  sheet.AddBlock({top.x, (low + high) * .5f, top.z}, {thickness, high - low, length}, .005f, finish, CarPart::Wing);
}

void AddWing(CarShell& shell) {
  Wing wing(shell);
  wing.Build();
  wing.MarkLegs();
}

}  // namespace content
