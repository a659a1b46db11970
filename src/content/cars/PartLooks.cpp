#include "content/cars/PartLooks.h"
#include "engine/core/Text.h"

namespace content {
namespace {

// `words`: of which one stands in the names of parts that should look like this
struct FrontLook {
  std::initializer_list<const char*> words;
  Grille grille;
  NoseTrim trim;
  void Fit(CarShape& s) const {
    s.bumper = Bumper::None;
    s.grille = grille;
    s.noseTrim = trim;
  }
};
const FrontLook fronts[] = {
    {{"splitter", "wedge", "lip", "shelf"}, Grille::Slots, NoseTrim::Splitter},
    {{"shark", "jaw", "fang", "hook"}, Grille::Fangs, NoseTrim::Blades},
    {{"light", "eye", "illuminator"}, Grille::Bar, NoseTrim::Lamps},
    {{"plain", "closed", "blank", "toothless", "slim"}, Grille::None, NoseTrim::None},
    {{"cooler", "coola", "intake", "open", "gaping"}, Grille::Mouth, NoseTrim::None},
    {{"fins", "blade"}, Grille::Mouth, NoseTrim::Blades},
    {{"aero", "speed", "fast"}, Grille::Smile, NoseTrim::Splitter},
    {{"holer"}, Grille::Oval, NoseTrim::None},
    {{"bars", "grill"}, Grille::Bar, NoseTrim::None},
    {{"split"}, Grille::Split, NoseTrim::Splitter},
    {{}, Grille::Slots, NoseTrim::None},
    {{}, Grille::Smile, NoseTrim::Blades},
    {{}, Grille::Fangs, NoseTrim::None},
    {{}, Grille::Oval, NoseTrim::Splitter},
    {{}, Grille::Split, NoseTrim::None},
    {{}, Grille::Slots, NoseTrim::Blades},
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
constexpr float slim = .03f, deep = .075f;  // m that a skirt stands out
const SideLook sides[] = {
    {{"wide", "chunk", "bulk", "big"}, deep, SillTrim::None},
    {{"intake", "scoop"}, slim, SillTrim::Scoop},
    {{"bevel", "step", "linear", "split"}, slim, SillTrim::Band},
    {{"speed", "fast", "aero", "flow"}, slim, SillTrim::Fin},
    {{"metal", "chrome", "dual"}, slim, SillTrim::Pipe},
    {{"slim", "plain", "strip"}, slim, SillTrim::None},
    {{}, deep, SillTrim::Scoop},
    {{}, deep, SillTrim::Band},
    {{}, deep, SillTrim::Fin},
    {{}, deep, SillTrim::Pipe},
};

struct RearLook {
  std::initializer_list<const char*> words;
  bool darkTail;
  Diffuser diffuser;
  Outlets exhausts;
  void Fit(CarShape& s) const {
    s.bumper = Bumper::None;
    s.darkTail = darkTail;
    s.diffuser = diffuser;
    s.exhausts = exhausts;
  }
};
const RearLook rears[] = {
    {{"duals", "exhausts", "double"}, true, Diffuser::Deep, Outlets::Quad},
    {{"boxer", "ring", "circles"}, false, Diffuser::Deep, Outlets::Middle},
    {{"black", "hollow"}, true, Diffuser::Strip, Outlets::Large},
    {{"fast", "speed"}, false, Diffuser::Fins, Outlets::Quad},
    {{}, true, Diffuser::Fins, Outlets::Middle},
    {{"plain", "bare", "blank", "sane", "simple"}, false, Diffuser::Strip, Outlets::Twin},
    {{}, false, Diffuser::Deep, Outlets::Large},
    {{}, true, Diffuser::Strip, Outlets::Middle},
    {{}, false, Diffuser::Strip, Outlets::Middle},
    {{}, true, Diffuser::Deep, Outlets::Large},
    {{}, false, Diffuser::Fins, Outlets::Large},
    {{}, true, Diffuser::Fins, Outlets::Large},
    {{}, false, Diffuser::Strip, Outlets::Large},
};

struct HoodLook {
  std::initializer_list<const char*> words;
  Dome dome;
  Vents vents;
  void Fit(CarShape& s) const {
    s.dome = dome;
    s.vents = vents;
  }
};
const HoodLook hoods[] = {
    {{"scoop", "shaker"}, Dome::Shaker, Vents::None},
    {{"vent", "breathe", "sidecuts"}, Dome::None, Vents::Louvres},
    {{"double", "dual", "corners"}, Dome::Twin, Vents::None},
    {{"intake", "opening", "hole", "cutout"}, Dome::None, Vents::Mouth},
    {{"plain", "base", "simple", "sleeper"}, Dome::None, Vents::None},
    {{"slim", "split"}, Dome::None, Vents::Slits},
    {{"spine", "central"}, Dome::Long, Vents::None},
    {{}, Dome::Twin, Vents::Louvres},
    {{}, Dome::Shaker, Vents::Slits},
    {{}, Dome::Long, Vents::Louvres},
    {{}, Dome::Twin, Vents::Slits},
    {{}, Dome::Shaker, Vents::Louvres},
    {{"supercharger", "blower", "super", "engine"}, Dome::Blower, Vents::None},
    {{"mega", "overcharged"}, Dome::Tower, Vents::None},
};

struct WingLook {
  std::initializer_list<const char*> words;
  WingKind wing;
  WingMake make;
  void Fit(CarShape& s) const {
    s.wing = wing;
    s.wingMake = make;
  }
};
constexpr size_t wingsForAll = 10;  // the last ones
const WingLook wings[] = {
    {{"race", "fast", "speed", "sport"}, WingKind::Racing, WingMake::Plain},
    {{"duck"}, WingKind::Duck, WingMake::Plain},
    {{"boot", "square"}, WingKind::Pedestal, WingMake::Plain},
    {{"lip", "low", "slim"}, WingKind::Lip, WingMake::Deep},
    {{"extreme", "open", "framed"}, WingKind::Lip, WingMake::Double},
    {{"tail", "up"}, WingKind::Duck, WingMake::Deep},
    {{}, WingKind::Racing, WingMake::OtherFinish},
    {{}, WingKind::Lip, WingMake::OtherFinish},
    {{}, WingKind::Pedestal, WingMake::OtherFinish},
    {{}, WingKind::Duck, WingMake::OtherFinish},
    {{}, WingKind::Lip, WingMake::Plain},
    {{}, WingKind::Duck, WingMake::Bowed},
    {{"high", "tall"}, WingKind::Tall, WingMake::Plain},
    {{}, WingKind::Lip, WingMake::Bowed},
    {{}, WingKind::Duck, WingMake::Double},
    // for all
    {{}, WingKind::Pedestal, WingMake::Bowed},
    {{}, WingKind::Racing, WingMake::Bowed},
    {{}, WingKind::Tall, WingMake::OtherFinish},
    {{}, WingKind::Racing, WingMake::Double},
    {{}, WingKind::Pedestal, WingMake::Deep},
    {{}, WingKind::Tall, WingMake::Double},
    {{}, WingKind::Racing, WingMake::Deep},
    {{}, WingKind::Tall, WingMake::Bowed},
    {{}, WingKind::Pedestal, WingMake::Double},
    {{}, WingKind::Tall, WingMake::Deep},
};

template <class Look> bool IsNamed(const Look& look, const std::string& name) {
  return std::ranges::any_of(look.words, [&](const char* word) { return name.find(word) != name.npos; });
}

// Those whose name speaks of a look choose first.
template <class Look>
std::vector<int> Choose(std::span<const Look> looks, const CarShape& car, const std::vector<std::string>& names, size_t first = 0) {
  std::vector<int> chosen(names.size(), PartStyles::own);
  std::vector<bool> isTaken;
  for (const Look& look : looks) {
    CarShape fitted = car;
    look.Fit(fitted);
    isTaken.push_back(fitted == car);
  }
  for (const bool byName : {true, false})
    for (size_t i = first; i < names.size(); ++i)
      for (size_t look = 0; look < looks.size() && chosen[i] == PartStyles::own; ++look) {
        if (isTaken[look] || (byName && !IsNamed(looks[look], ToLower(names[i])))) continue;
        isTaken[look] = true;
        chosen[i] = int(look);
      }
  return chosen;
}

}  // namespace

std::vector<int> LooksOf(const CarShape& car, CarPart kind, const std::vector<std::string>& names) {
  switch (kind) {
    case CarPart::Front: return Choose(std::span<const FrontLook>(fronts), car, names);
    case CarPart::Side: return Choose(std::span<const SideLook>(sides), car, names);
    case CarPart::Rear: return Choose(std::span<const RearLook>(rears), car, names);
    case CarPart::Hood: return Choose(std::span<const HoodLook>(hoods), car, names);
    case CarPart::Wing:
      return Choose(std::span<const WingLook>(wings).first(std::size(wings) - wingsForAll), car, names, car.wing != WingKind::None);
    default: return std::vector<int>(names.size(), PartStyles::own);
  }
}
std::vector<int> LooksOfWingsForAll(size_t count) {
  std::vector<int> looks;
  for (size_t i = 0; i < count; ++i) looks.push_back(int(std::size(wings) - wingsForAll + i % wingsForAll));
  return looks;
}

CarShape Dressed(CarShape s, const PartStyles& styles) {
  if (styles.front >= 0) fronts[styles.front].Fit(s);
  if (styles.side >= 0) sides[styles.side].Fit(s);
  if (styles.rear >= 0) rears[styles.rear].Fit(s);
  if (styles.hood >= 0) hoods[styles.hood].Fit(s);
  if (styles.wing >= 0) wings[styles.wing].Fit(s);
  return s;
}

}  // namespace content
