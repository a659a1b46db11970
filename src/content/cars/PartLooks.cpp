#include "content/cars/PartLooks.h"
#include "content/cars/LookChooser.h"

namespace content {
namespace {

// Each kind of part has a table of looks, from the most aggressive to the plainest. A part whose name contains one of a look's
// words gets that look, unless another part of the car already has it. Looks without words are only for the remaining parts. `Fit`
// changes a car's shape to the look.

struct FrontLook {
  std::initializer_list<const char*> words;
  Grille grille;
  NoseTrim trim;
  void Fit(CarShape& s) const {
    s.bumper = Bumper::None;
    s.isNoseDark = false;  // a dark nose would hide the trim
    s.grille = grille;
    s.noseTrim = trim;
  }
};

const FrontLook frontLooks[] = {
    {{"shark", "jaw", "fang", "hook"}, Grille::Fangs, NoseTrim::Blades},
    {{"fins", "blade"}, Grille::Mouth, NoseTrim::Blades},
    {{"aero", "speed", "fast"}, Grille::Smile, NoseTrim::Splitter},
    {{}, Grille::Slots, NoseTrim::Blades},
    {{}, Grille::Smile, NoseTrim::Blades},
    {{"light", "eye", "illuminator"}, Grille::Bar, NoseTrim::Lamps},
    {{"splitter", "wedge", "lip", "shelf"}, Grille::Slots, NoseTrim::Splitter},
    {{}, Grille::Oval, NoseTrim::Splitter},
    {{"cooler", "coola", "intake", "open", "gaping"}, Grille::Mouth, NoseTrim::None},
    {{}, Grille::Fangs, NoseTrim::None},
    {{"bars", "grill"}, Grille::Bar, NoseTrim::None},
    {{}, Grille::Split, NoseTrim::Splitter},
    {{"holer"}, Grille::Oval, NoseTrim::None},
    {{}, Grille::Slots, NoseTrim::None},
    {{"plain", "closed", "blank", "toothless", "slim"}, Grille::None, NoseTrim::None},
    {{}, Grille::Split, NoseTrim::None},
};

struct SideLook {
  std::initializer_list<const char*> words;
  float skirt;
  SillTrim trim;
  void Fit(CarShape& s) const {
    s.skirt = skirt;
    s.sillTrim = trim;
  }
};

constexpr float slimSkirt = .03f, deepSkirt = .075f;  // how far side skirts stand out, in m
const SideLook sideLooks[] = {
    {{}, deepSkirt, SillTrim::Fin},
    {{}, deepSkirt, SillTrim::Scoop},
    {{}, deepSkirt, SillTrim::Band},
    {{}, deepSkirt, SillTrim::Pipe},
    {{"speed", "fast", "aero", "flow"}, slimSkirt, SillTrim::Fin},
    {{"intake", "scoop"}, slimSkirt, SillTrim::Scoop},
    {{"metal", "chrome", "dual"}, slimSkirt, SillTrim::Pipe},
    {{"bevel", "step", "linear", "split"}, slimSkirt, SillTrim::Band},
    {{"wide", "chunk", "bulk", "big"}, deepSkirt, SillTrim::None},
    {{"slim", "plain", "strip"}, slimSkirt, SillTrim::None},
};

struct RearLook {
  std::initializer_list<const char*> words;
  bool darkTail;
  Diffuser diffuser;
  ExhaustLayout exhausts;
  void Fit(CarShape& s) const {
    s.bumper = Bumper::None;
    s.darkTail = darkTail;
    s.diffuser = diffuser;
    s.exhausts = exhausts;
  }
};

const RearLook rearLooks[] = {
    {{"duals", "exhausts", "double"}, true, Diffuser::Deep, ExhaustLayout::Quad},
    {{}, true, Diffuser::Deep, ExhaustLayout::Large},
    {{}, true, Diffuser::Fins, ExhaustLayout::Middle},
    {{"fast", "speed"}, false, Diffuser::Fins, ExhaustLayout::Quad},
    {{"boxer", "ring", "circles"}, false, Diffuser::Deep, ExhaustLayout::Middle},
    {{}, true, Diffuser::Fins, ExhaustLayout::Large},
    {{}, false, Diffuser::Deep, ExhaustLayout::Large},
    {{"black", "hollow"}, true, Diffuser::Strip, ExhaustLayout::Large},
    {{}, false, Diffuser::Fins, ExhaustLayout::Large},
    {{}, true, Diffuser::Strip, ExhaustLayout::Middle},
    {{}, false, Diffuser::Strip, ExhaustLayout::Large},
    {{}, false, Diffuser::Strip, ExhaustLayout::Middle},
    {{"plain", "bare", "blank", "sane", "simple"}, false, Diffuser::Strip, ExhaustLayout::Twin},
};

struct HoodLook {
  std::initializer_list<const char*> words;
  Dome dome;
  Vents vents;
  void Fit(CarShape& s) const {
    s.dome = dome;
    s.vents = vents;
    s.bonnet = Finish::Paint;
  }
};

const HoodLook hoodLooks[] = {
    {{}, Dome::Shaker, Vents::Louvres}, {{}, Dome::Twin, Vents::Louvres}, {{}, Dome::Shaker, Vents::Slits},
    {{}, Dome::Long, Vents::Louvres}, {{}, Dome::Twin, Vents::Slits}, {{"scoop", "shaker"}, Dome::Shaker, Vents::None},
    {{"vent", "breathe", "sidecuts"}, Dome::None, Vents::Louvres}, {{"double", "dual", "corners"}, Dome::Twin, Vents::None},
    {{"intake", "opening", "hole", "cutout"}, Dome::None, Vents::Mouth}, {{"spine", "central"}, Dome::Long, Vents::None},
    {{"slim", "split"}, Dome::None, Vents::Slits}, {{"plain", "base", "simple", "sleeper"}, Dome::None, Vents::None},
    // Engines that stick out of the bonnet. They come last, so that parts with other names get them only if nothing else is left.
    {{"supercharger", "blower", "super", "engine"}, Dome::Blower, Vents::None}, {{"mega", "overcharged"}, Dome::Tower, Vents::None},
    {{"blower", "mega"}, Dome::Blower, Vents::Louvres},  // for a second part with one of the names above
};

struct WingLook {
  std::initializer_list<const char*> words;
  WingKind wing;
  WingVariant variant;
  void Fit(CarShape& s) const {
    s.wing = wing;
    s.wingVariant = variant;
  }
};

const WingLook wingLooks[] = {
    {{"race", "fast", "speed", "sport"}, WingKind::Racing, WingVariant::Plain},
    {{"high", "tall", "up"}, WingKind::Tall, WingVariant::Plain},
    {{}, WingKind::Racing, WingVariant::OtherFinish},
    {{"extreme", "open", "framed"}, WingKind::Lip, WingVariant::Double},
    {{"boot", "square"}, WingKind::Pedestal, WingVariant::Plain},
    {{"tail"}, WingKind::Ducktail, WingVariant::Deep},
    {{}, WingKind::Pedestal, WingVariant::OtherFinish},
    {{}, WingKind::Ducktail, WingVariant::Double},
    {{"lip", "low", "slim", "down"}, WingKind::Lip, WingVariant::Deep},
    {{}, WingKind::Ducktail, WingVariant::Bowed},
    {{"duck"}, WingKind::Ducktail, WingVariant::Plain},
    {{}, WingKind::Ducktail, WingVariant::OtherFinish},
    {{}, WingKind::Lip, WingVariant::Bowed},
    {{}, WingKind::Lip, WingVariant::OtherFinish},
    {{}, WingKind::Lip, WingVariant::Plain},
};

// Wings that fit any car. No car's own wing looks like them.
const WingLook universalWingLooks[] = {
    {{}, WingKind::Pedestal, WingVariant::Bowed},
    {{}, WingKind::Racing, WingVariant::Bowed},
    {{}, WingKind::Tall, WingVariant::OtherFinish},
    {{}, WingKind::Racing, WingVariant::Double},
    {{}, WingKind::Pedestal, WingVariant::Deep},
    {{}, WingKind::Tall, WingVariant::Double},
    {{}, WingKind::Racing, WingVariant::Deep},
    {{}, WingKind::Tall, WingVariant::Bowed},
    {{}, WingKind::Pedestal, WingVariant::Double},
    {{}, WingKind::Tall, WingVariant::Deep},
};

}  // namespace

// If the car comes with a wing, this wing has to be the first of `wings`. It keeps its look.
static std::vector<int> ChooseWingLooks(const CarShape& car, std::span<const EarnedPart> wings) {
  LookChooser chooser(wingLooks, car);
  const bool hasOriginalWing = car.wing != WingKind::None && !wings.empty();
  if (!hasOriginalWing) return chooser.Choose(wings);
  std::vector<int> looks = chooser.Choose(wings.subspan(1));
  looks.insert(looks.begin(), PartStyles::original);
  return looks;
}

std::vector<int> ChooseLooks(const CarShape& car, CarPart kind, const std::vector<EarnedPart>& parts) {
  switch (kind) {
    case CarPart::Front: return LookChooser(frontLooks, car).Choose(parts);
    case CarPart::Side: return LookChooser(sideLooks, car).Choose(parts);
    case CarPart::Rear: return LookChooser(rearLooks, car).Choose(parts);
    case CarPart::Hood: return LookChooser(hoodLooks, car).Choose(parts);
    case CarPart::Wing: return ChooseWingLooks(car, parts);
    default: return std::vector<int>(parts.size(), PartStyles::original);
  }
}

// The indices of universal wings begin after those of `wingLooks`.
static constexpr int firstUniversalWing = int(std::size(wingLooks));

std::vector<int> UniversalWingLooks(size_t count) {
  std::vector<int> looks;
  for (size_t i = 0; i < count; ++i) looks.push_back(firstUniversalWing + int(i % std::size(universalWingLooks)));
  return looks;
}

static const WingLook& WingLookAt(int index) {
  return index < firstUniversalWing ? wingLooks[index] : universalWingLooks[index - firstUniversalWing];
}

CarShape WithParts(CarShape shape, const PartStyles& styles) {
  if (styles.front != PartStyles::original) frontLooks[styles.front].Fit(shape);
  if (styles.side != PartStyles::original) sideLooks[styles.side].Fit(shape);
  if (styles.rear != PartStyles::original) rearLooks[styles.rear].Fit(shape);
  if (styles.hood != PartStyles::original) hoodLooks[styles.hood].Fit(shape);
  if (styles.wing != PartStyles::original) WingLookAt(styles.wing).Fit(shape);
  return shape;
}

}  // namespace content
