#include "content/cars/PartLooks.h"
#include "engine/core/Text.h"

namespace content {
namespace {

// Each kind of part has a table of looks, from the most aggressive to the plainest. A part whose name contains one of a look's
// words gets that look, unless another part of the car already has it. Looks without words are only for the remaining parts.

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

const FrontLook fronts[] = {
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
const SideLook sides[] = {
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

const RearLook rears[] = {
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

const HoodLook hoods[] = {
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

const WingLook wings[] = {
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

// Wings that fit any car. No car's own wing looks like them. Their indices follow those of `wings`.
const WingLook universalWings[] = {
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

// ---- selecting and fitting looks

template <class Look> bool IsNamed(const Look& look, const std::string& name) {
  return std::ranges::any_of(look.words, [&](const char* word) { return name.find(word) != name.npos; });
}

// Chooses looks for a car's parts, each of them once.
template <class Look> class LookChooser {
 public:
  LookChooser(std::span<const Look> looks, const CarShape& car) : looks(looks), car(car) {
    for (const Look& look : looks) {
      CarShape fitted = car;
      look.Fit(fitted);
      isTaken.push_back(fitted == car);  // the car looks like this already
    }
  }

  // Parts whose names match a look choose first; the others follow, beginning with those earned last. isFirstOriginal: the first
  // part is the car's original one, and keeps its look
  std::vector<int> Choose(const std::vector<EarnedPart>& parts, bool isFirstOriginal) {
    std::vector<int> chosen(parts.size(), PartStyles::original);
    std::vector<size_t> order;
    for (size_t i = isFirstOriginal ? 1 : 0; i < parts.size(); ++i) order.push_back(i);
    std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return parts[i].level; });
    for (const size_t i : order) chosen[i] = TakeLook([&](const Look& look) { return IsNamed(look, ToLower(parts[i].name)); });
    for (const size_t i : order)
      if (chosen[i] == PartStyles::original) chosen[i] = TakeLook([](const Look&) { return true; });
    return chosen;
  }

 private:
  // Takes the first free look that is suitable, and returns its index.
  template <class F> int TakeLook(const F& isSuitable) {
    // The order of the first three looks depends on the car (by the seed of its licence number), so that not all cars end up alike.
    constexpr size_t rotatedLooks = 3;
    for (size_t rank = 0; rank < looks.size(); ++rank) {
      const size_t i = rank < rotatedLooks ? (rank + size_t(car.plate)) % rotatedLooks : rank;
      if (isTaken[i] || !isSuitable(looks[i])) continue;
      isTaken[i] = true;
      return int(i);
    }
    return PartStyles::original;
  }

  const std::span<const Look> looks;
  const CarShape& car;
  std::vector<bool> isTaken;  // whether a part already has this look, for each look
};

template <class Look, size_t count>
std::vector<int> ChooseFrom(
    const Look (&looks)[count], const CarShape& car, const std::vector<EarnedPart>& parts, bool isFirstOriginal = false) {
  return LookChooser<Look>(looks, car).Choose(parts, isFirstOriginal);
}

template <class Look, size_t count> void FitLook(CarShape& shape, const Look (&looks)[count], int look) {
  if (look != PartStyles::original) looks[look].Fit(shape);
}

}  // namespace

std::vector<int> ChooseLooks(const CarShape& car, CarPart kind, const std::vector<EarnedPart>& parts) {
  switch (kind) {
    case CarPart::Front: return ChooseFrom(fronts, car, parts);
    case CarPart::Side: return ChooseFrom(sides, car, parts);
    case CarPart::Rear: return ChooseFrom(rears, car, parts);
    case CarPart::Hood: return ChooseFrom(hoods, car, parts);
    case CarPart::Wing: return ChooseFrom(wings, car, parts, /*isFirstOriginal=*/car.wing != WingKind::None);
    default: return std::vector<int>(parts.size(), PartStyles::original);
  }
}

std::vector<int> UniversalWingLooks(size_t count) {
  std::vector<int> looks;
  for (size_t i = 0; i < count; ++i) looks.push_back(int(std::size(wings) + i % std::size(universalWings)));
  return looks;
}

CarShape WithParts(CarShape shape, const PartStyles& styles) {
  FitLook(shape, fronts, styles.front);
  FitLook(shape, sides, styles.side);
  FitLook(shape, rears, styles.rear);
  FitLook(shape, hoods, styles.hood);
  constexpr int ownWings = int(std::size(wings));
  if (styles.wing < ownWings) FitLook(shape, wings, styles.wing);
  else FitLook(shape, universalWings, styles.wing - ownWings);
  return shape;
}

}  // namespace content
