/*
 * Holds the look of a car as one part per slot, and converts it from and to texts, built cars and
 * random choices. All changes to slots end in SetPart, ClearPart or Clear, which keep each part in
 * the slot of its own type and the tyre slot empty. Reading a text cleans it, splits it into
 * entries, looks up each part and, in safe mode, lets FixInvalidParts fill the gaps. That step
 * settles the car first, because the car decides which other parts fit. Writing uses a fixed order
 * of slots, so equal looks give equal texts.
 */
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include <charconv>
#include "core/extensions/EnumHelpers.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Split.h"
#include "game/data/sheets/cars/decal.h"
#include "game/data/sheets/cars/front.h"
#include "game/data/sheets/cars/hood.h"
#include "game/data/sheets/cars/paint.h"
#include "game/data/sheets/cars/rear.h"
#include "game/data/sheets/cars/rim.h"
#include "game/data/sheets/cars/side.h"
#include "game/data/sheets/cars/wing.h"
#include "game/profile/UserCarData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

namespace KovraEngine::Vehicles {

using Type = DPart::ePartType;
static constexpr char TokenPair = '=';   // separates a slot from the part in it
static constexpr char TokenBlock = ';';  // separates two slots

// The slots that players can fill: all except for the car itself and its tyres, which depend on the car.
static constexpr std::array changeableSlots{
    Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Wing, Type::Rim, Type::Paint, Type::Decal};

static std::string NameOf(Type type) { return std::string(engine::EnumNames<Type>::Of(type)); }

VehicleDescriptor::VehicleDescriptor(const UserCarData& userCarData) : VehicleDescriptor(userCarData.CarCustomiseData()) {}
// A car without visuals gives an empty look. The loop also visits the tyre slot, but SetPart drops
// the tyres.
VehicleDescriptor::VehicleDescriptor(const Vehicle& vehicle) {
  const engine::Ref<VehicleVisuals> visuals = vehicle.object->Get<VehicleVisuals>();
  if (!visuals) return;
  for (Type type : AllSlots) SetPart(type, visuals->GetPart(type));
}

// ---- reading slots

std::vector<Row<DPart>> VehicleDescriptor::Parts() const {
  std::vector<Row<DPart>> parts;
  // The result is in the order of Type, whatever the order in which the slots were filled. The
  // hash below relies on this.
  for (Row<DPart> part : mParts)
    if (part) parts.push_back(part);
  return parts;
}

bool VehicleDescriptor::LooksLike(const VehicleDescriptor& other) const {
  // Replaces an empty slot by the type's "none" part, so that a look with an empty wing slot
  // equals one with the part "none" there. The operator == tells these two apart.
  const auto visiblePart = [](const VehicleDescriptor& look, Type type) {
    return look.IsSet(type) ? look.GetPart(type) : DPart::GetNonePart(type);
  };
  return std::ranges::all_of(AllSlots, [&](Type type) { return visiblePart(*this, type) == visiblePart(other, type); });
}

// ---- changing slots

VehicleDescriptor& VehicleDescriptor::SetPart(Type type, Row<DPart> part) {
  // A part of the wrong type counts as no part: it empties the slot instead of leaving the
  // previous part there.
  if (!part || part->partType != type) return ClearPart(type);
  if (type != Type::Tyre) mParts.at(size_t(type)) = part;
  return *this;
}
// Without a part there is no type that tells which slot to clear, so null changes nothing here,
// unlike in the function above. CopyFrom and the lookup by id depend on this.
VehicleDescriptor& VehicleDescriptor::SetPart(Row<DPart> part) { return part ? SetPart(part->partType, part) : *this; }
VehicleDescriptor& VehicleDescriptor::SetPart(Type type, const std::string& id) { return SetPart(DPart::GetPart(type, id)); }

VehicleDescriptor& VehicleDescriptor::ClearPart(Type type) {
  mParts.at(size_t(type)) = nullptr;
  return *this;
}
VehicleDescriptor& VehicleDescriptor::Clear() {
  mParts.fill(nullptr);
  return *this;
}

// The car has to be settled first, since the checks and replacements below refer to it. Slots that
// already have a fitting part are left alone.
VehicleDescriptor& VehicleDescriptor::FixInvalidParts() {
  if (!CarData()) SetPart(Type::Car, DCar::GetRandomCar());  // the text was damaged, or names a car that no longer exists
  const Row<DCar> car = CarData();
  std::optional<VehicleDescriptor> carDefault;  // only read if a part has to be replaced
  for (Type type : changeableSlots) {
    // Optional slots are skipped before the check, so they may stay empty, and a part in them is
    // kept even if it doesn't fit the car.
    if (DPart::IsOptionalPartType(type) || DPart::IsPartValidForCar(car, GetPart(type))) continue;
    // SafeMode::Off is essential. With On, reading the default text would call this method again,
    // which could go on forever if a car's default text itself lacked a needed part.
    if (!carDefault) carDefault.emplace(car->GetDefaultSerializedDescriptor(), SafeMode::Off);
    // If there is no replacement either, null arrives here and the slot ends up empty.
    SetPart(type, SelectReplacementPart(type, *carDefault));
  }
  return *this;
}

// The car's default part has priority and isn't checked for fit again. The first part for the car
// is only looked up if the default text has none in this slot.
Row<DPart> VehicleDescriptor::SelectReplacementPart(Type partType, const VehicleDescriptor& carDefaultDescriptor) const {
  const Row<DPart> defaultPart = carDefaultDescriptor.GetPart(partType);
  return defaultPart ? defaultPart : DPart::GetFirstPartForCar(CarData(), partType);
}

// ---- writing texts

std::string VehicleDescriptor::Serialize(const std::function<Row<DPart>(Type)>& partGetter) {
  std::string text;
  // The texts also serve as keys, for example of thumbnails, so this order must not change.
  for (Type type : {Type::Car, Type::Paint, Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Wing, Type::Rim, Type::Decal}) {
    const Row<DPart> part = partGetter(type);
    // Empty slots and "none" parts are both left out, so two looks that differ only in this give
    // the same text.
    if (!part || part->id == "none") continue;  // the empty decal has the id "noned", and is written like a part
    // The separator goes before each entry but the first, so the text neither begins nor ends with
    // one.
    if (!text.empty()) text += TokenBlock;
    text += NameOf(type) + TokenPair + part->id;
  }
  return text;
}
std::string VehicleDescriptor::Serialize() const {
  return Serialize([this](Type type) { return GetPart(type); });
}
std::string VehicleDescriptor::Serialize(const VehicleVisuals& visuals) {
  return Serialize([&](Type type) { return visuals.GetPart(type); });
}

// ---- reading texts

std::string VehicleDescriptor::CleanSerializedString(const std::string& text) {
  // Compares each separator with the end of the cleaned text, not of the input, so separators with
  // only white space between them also count as repeated. For example, "Car = suv; ;Rim==x"
  // becomes "Car=suv;Rim=x".
  std::string clean;
  std::string_view rest = text;
  while (!rest.empty()) {
    // Reads whole characters rather than bytes, so that white space and control characters outside
    // ASCII are recognised too.
    const char32_t c = engine::TakeCharacter(rest);
    const bool isControl = c < 0x20 || (c >= 0x7F && c < 0xA0);
    const bool isRepeatedSeparator = (c == TokenPair || c == TokenBlock) && clean.ends_with(char(c));
    if (isControl || isRepeatedSeparator || Norv::Extensions::IsWhiteSpace(c)) continue;
    engine::AppendCharacter(clean, c);
  }
  return clean;
}

// Accepts the type's name in any case, or its number. Returns None for types that aren't slots.
static Type ParseSlot(const std::string& slotName) {
  int number = -1;
  const char* end = slotName.data() + slotName.size();
  const auto [parsedEnd, error] = std::from_chars(slotName.data(), end, number);
  // The number must use up the whole name: "2" is a number, but "2x" is looked up as a name.
  const bool isNumber = error == std::errc() && parsedEnd == end;
  const Type type = isNumber ? Type(number) : EnumHelpers::ToEnum(slotName, Type::None);
  // The cast above accepts any integer, so the range is checked here. Otherwise, a number such as
  // 99 would reach mParts.at and throw.
  return type >= Type::Car && type <= Type::Decal ? type : Type::None;
}

VehicleDescriptor& VehicleDescriptor::Deserialize(const std::string& serializedData, SafeMode mode) {
  // Clearing comes first, so nothing of the previous look survives. An empty text then returns at
  // once and leaves the look empty, even in safe mode, where a text without a valid car would get
  // a random one.
  Clear();
  if (serializedData.empty()) return *this;
  const std::string text = CleanSerializedString(serializedData);
  for (const std::string& entry : engine::Split(text, TokenBlock)) {
    const size_t separator = entry.find(TokenPair);
    // Skips entries without "=" and those with nothing after it, such as "Rim=". The first "="
    // separates, so an id may contain further ones.
    if (separator == entry.npos || separator + 1 == entry.size()) continue;
    const Type type = ParseSlot(entry.substr(0, separator));
    if (type == Type::None) continue;
    const std::string id = entry.substr(separator + 1);
    // If a slot occurs more than once, the last entry with a known part wins: an unknown id
    // doesn't clear what an earlier entry has set.
    if (const Row<DPart> part = DPart::GetPart(type, id)) SetPart(type, part);
    else engine::LogInfo("[VehicleDescriptor] Part not found: id=" + id + ", type=" + NameOf(type));
  }
  if (mode == SafeMode::Off) return *this;
  try {
    return FixInvalidParts();
  } catch (...) {
    // Logs the cleaned text and passes the exception on, so callers still have to handle it. By
    // then the slots may be partly filled.
    engine::LogInfo("[VehicleDescriptor] Fatal deserialization error: " + text);
    throw;
  }
}

Row<DPart> VehicleDescriptor::FindPart(const std::string& serializedData, Type partType) {
  // Reads in safe mode, so a needed slot that the text lacks gives a replacement. If the text
  // names no valid car either, that replacement belongs to a random car and can differ between
  // calls.
  return VehicleDescriptor(serializedData).GetPart(partType);
}

// ---- random looks

VehicleDescriptor VehicleDescriptor::Random(RandomCarSelectOptions cars, RandomVehicleOptions options) {
  return Random(DCar::GetRandomCar(cars), options);
}
VehicleDescriptor VehicleDescriptor::Random(Row<DCar> carType, RandomVehicleOptions options) {
  if (!carType) throw std::invalid_argument("a random look needs a type of car");
  VehicleDescriptor descriptor(carType);
  for (Type type : changeableSlots) {
    if (options.ExcludePartMask.IsSet(type)) continue;
    const std::vector<Row<DPart>> parts = DPart::GetPartsForCar(carType, type);
    // An empty list leaves the slot empty, as there is nothing to choose from. The index has to be
    // below the size, so this counts on Range leaving out its upper end.
    if (!parts.empty()) descriptor.SetPart(parts[engine::Random::Range(0, int(parts.size()))]);
  }
  return descriptor;
}

// ---- not called by the game yet

Row<Data_CarsTypes::Front> VehicleDescriptor::Front() const { return GetPart<Data_CarsTypes::Front>(Type::Front); }
Row<Data_CarsTypes::Hood> VehicleDescriptor::Hood() const { return GetPart<Data_CarsTypes::Hood>(Type::Hood); }
Row<Data_CarsTypes::Side> VehicleDescriptor::Side() const { return GetPart<Data_CarsTypes::Side>(Type::Side); }
Row<Data_CarsTypes::Rear> VehicleDescriptor::Rear() const { return GetPart<Data_CarsTypes::Rear>(Type::Rear); }
Row<Data_CarsTypes::Wing> VehicleDescriptor::Wing() const { return GetPart<Data_CarsTypes::Wing>(Type::Wing); }
Row<Data_CarsTypes::Rim> VehicleDescriptor::Rim() const { return GetPart<Data_CarsTypes::Rim>(Type::Rim); }
Row<Data_CarsTypes::Paint> VehicleDescriptor::Paint() const { return GetPart<Data_CarsTypes::Paint>(Type::Paint); }
Row<Data_CarsTypes::Decal> VehicleDescriptor::Decal() const { return GetPart<Data_CarsTypes::Decal>(Type::Decal); }

// Null has to be ruled out first, because empty slots hold null and the search would find one of
// them.
bool VehicleDescriptor::Contains(Row<DPart> part) const { return part && std::ranges::find(mParts, part) != mParts.end(); }
bool VehicleDescriptor::AllSet(PartTypeMask types) const {
  // Slots outside the mask count as fulfilled, so an empty mask gives true here but false in
  // AnySet.
  return std::ranges::all_of(AllSlots, [&](Type type) { return IsSet(type) || !types.IsSet(type); });
}
bool VehicleDescriptor::AnySet(PartTypeMask types) const {
  return std::ranges::any_of(AllSlots, [&](Type type) { return IsSet(type) && types.IsSet(type); });
}

VehicleDescriptor& VehicleDescriptor::ClearParts(PartTypeMask types) {
  for (Type type : AllSlots)
    if (types.IsSet(type)) ClearPart(type);
  return *this;
}
VehicleDescriptor& VehicleDescriptor::CopyFrom(const VehicleDescriptor& other) {
  for (Row<DPart> part : other.mParts) SetPart(part);
  return *this;
}

bool VehicleDescriptor::Validate() const {
  const Row<DCar> car = CarData();
  // Looks at the car only when called, and the return below calls it only if there is a car.
  const auto isValid = [&](Type type) { return DPart::IsOptionalPartType(type) || DPart::IsPartValidForCar(car, GetPart(type)); };
  return car && std::ranges::all_of(changeableSlots, isValid);
}

// Lists the parts that a complete text names, but this look lacks. A car without a decal needs the empty decal "noned". The paint
// may be missing, since reading the text adds the car's default paint.
static std::string MissingParts(const VehicleDescriptor& look) {
  // The look must have a car, since it is used without a check. Validate makes sure of that before
  // it calls this function.
  const Row<DCar> car = look.CarData();
  constexpr PartTypeMask bodyParts{Type::Front, Type::Hood, Type::Side, Type::Rear};
  const bool hasBodyParts = car->carType != eCarType::NonPlayer;  // traffic cars have no body parts
  std::string missing;
  for (Type type : {Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Rim, Type::Decal}) {
    if (!hasBodyParts && bodyParts.IsSet(type)) continue;
    // A part is only missed if the car has at least one to offer in this slot. A look without hood
    // and rims gives "Missing: Hood;Missing: Rim;".
    if (!look.IsSet(type) && DPart::GetFirstPartForCar(car, type)) missing += "Missing: " + NameOf(type) + ";";
  }
  return missing;
}

bool VehicleDescriptor::Validate(const std::string& serializedData, std::string& error, ValidationFlags flags) {
  // Read without safe mode, since otherwise the gaps would be filled before they could be
  // reported.
  const VehicleDescriptor descriptor(serializedData, SafeMode::Off);
  // The flags are bits. Full is -1, which has all bits set, so -1 & 2 is 2 and the parts are
  // checked. None & 2 is 0.
  const bool needsAllParts = int(flags) & int(ValidationFlags::MissingRequiredParts);
  if (serializedData.empty()) error = "Descriptor is null or an empty string;";
  else if (!descriptor.CarData()) error = "Missing: Car;";
  else error = needsAllParts ? MissingParts(descriptor) : "";
  return error.empty();
}

}  // namespace KovraEngine::Vehicles

size_t std::hash<KovraEngine::Vehicles::VehicleDescriptor>::operator()(
    const KovraEngine::Vehicles::VehicleDescriptor& descriptor) const {
  // Equal looks list the same parts in the same order and so get the same hash, as hashed
  // containers require. An empty look gives 91, and a single part with the hash 5 gives 91 * 7 + 5
  // = 642. The parts are hashed by address, so the result may change from run to run and shouldn't
  // be stored.
  size_t hash = 91;
  for (const auto& part : descriptor.Parts()) hash = hash * 7 + std::hash<DPart*>()(part);
  return hash;
}
