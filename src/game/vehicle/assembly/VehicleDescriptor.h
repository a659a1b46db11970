#pragma once
#include "game/data/cars/DCar.h"
#include "game/vehicle/assembly/PartTypeMask.h"

class UserCarData;
namespace Data_CarsTypes {
class Decal;
class Front;
class Hood;
class Paint;
class Rear;
class Rim;
class Side;
class Wing;
}  // namespace Data_CarsTypes

namespace KovraEngine::Vehicles {

class Vehicle;
class VehicleVisuals;

struct RandomVehicleOptions {
  PartTypeMask ExcludePartMask;  // these stay empty
  static constexpr RandomVehicleOptions ExcludeDecals() { return {{DPart::ePartType::Decal}}; }
};

// How a car looks: which car it is, and which part it wears in each slot. Everything that builds, shows, stores or sends a
// car passes this on; in files and calls it is a text, "Car=suv;Paint=paint_gloss_blackdeep;Rim=rimCustom".
class VehicleDescriptor {
 public:
  using Type = DPart::ePartType;
  static constexpr int slots = int(Type::MAX);
  enum class ValidationFlags { None = 0, MissingRequiredParts = 2, Default = 0, Full = -1 };

  VehicleDescriptor() = default;
  explicit VehicleDescriptor(Row<DCar> carType) { SetPart(Type::Car, carType); }
  explicit VehicleDescriptor(const std::string& serializedData, bool safeMode = true) { Deserialize(serializedData, safeMode); }
  explicit VehicleDescriptor(const UserCarData& userCarData);  // as the car looks now
  explicit VehicleDescriptor(const Vehicle& vehicle);          // what a built car wears

  // ---- slots, Car to Decal; any other type is a std::out_of_range
  Row<DPart> GetPart(Type type) const { return mParts.at(int(type)); }
  template <class T> Row<T> GetPart(Type type) const { return dynamic_cast<T*>(GetPart(type).Get()); }
  Row<DCar> CarData() const { return GetPart<DCar>(Type::Car); }
  Row<Data_CarsTypes::Front> Front() const;
  Row<Data_CarsTypes::Hood> Hood() const;
  Row<Data_CarsTypes::Side> Side() const;
  Row<Data_CarsTypes::Rear> Rear() const;
  Row<Data_CarsTypes::Wing> Wing() const;
  Row<Data_CarsTypes::Rim> Rim() const;
  Row<Data_CarsTypes::Paint> Paint() const;
  Row<Data_CarsTypes::Decal> Decal() const;
  std::vector<Row<DPart>> Parts() const;  // those that are set
  bool IsEmpty() const { return Parts().empty(); }
  bool IsSet(Type type) const { return GetPart(type); }
  bool AllSet(PartTypeMask types) const;
  bool AnySet(PartTypeMask types) const;
  bool Contains(Row<DPart> part) const;
  bool operator==(const VehicleDescriptor&) const = default;
  bool LooksLike(const VehicleDescriptor& other) const;  // an empty slot and the part "none" look the same

  // A part of another type, or none, empties the slot. Tyres are never set: they follow from the car.
  void SetPart(Type type, Row<DPart> part);
  VehicleDescriptor& SetPart(Row<DPart> part);                   // in its own slot
  VehicleDescriptor& SetPart(Type type, const std::string& id);  // an unknown id changes nothing
  VehicleDescriptor& ClearPart(Type type);
  VehicleDescriptor& ClearParts(PartTypeMask types);
  VehicleDescriptor& Clear();
  VehicleDescriptor& CopyFrom(const VehicleDescriptor& other);  // keeps what is empty in the other

  // ---- as text. Reading ignores white space and letter case of the types, and skips what names no part. In safe mode it
  // gives a car without a body, and parts that don't fit, a replacement.
  std::string Serialize() const;
  std::string ToString() const { return Serialize(); }
  static std::string Serialize(const std::function<Row<DPart>(Type)>& partGetter);
  static std::string Serialize(const VehicleVisuals& visuals);
  VehicleDescriptor& Deserialize(const std::string& serializedData, bool safeMode = true);
  VehicleDescriptor& FixInvalidParts();
  Row<DPart> SelectReplacementPart(Type partType, const VehicleDescriptor& carDefaultDescriptor) const;
  static std::string CleanSerializedString(const std::string& text);
  static Row<DPart> FindPart(const std::string& serializedData, Type partType);  // as reading in safe mode gives it

  bool Validate() const;  // it has a car, and a fitting part wherever the car needs one
  // Whether the text describes a usable car; error gets the reasons, each with a ";" behind it.
  static bool Validate(const std::string& serializedData, std::string& error, ValidationFlags flags = ValidationFlags::None);

  // ---- random looks
  static VehicleDescriptor Random(RandomCarSelectOptions cars = {}, RandomVehicleOptions options = {});
  static VehicleDescriptor Random(Row<DCar> carType, RandomVehicleOptions options = {});

 private:
  std::array<Row<DPart>, slots> mParts;
};

}  // namespace KovraEngine::Vehicles

template <> struct std::hash<KovraEngine::Vehicles::VehicleDescriptor> {
  size_t operator()(const KovraEngine::Vehicles::VehicleDescriptor& descriptor) const {
    size_t hash = 91;
    for (const auto& part : descriptor.Parts()) hash = hash * 7 + std::hash<DPart*>()(part);
    return hash;
  }
};
