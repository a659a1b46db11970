#pragma once
#include <array>
#include <functional>
#include <string>
#include <vector>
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

// How to read a text that names no car, or parts that don't fit it.
enum class SafeMode {
  Off,  // the slots stay empty, or have the unsuitable parts
  On,   // replaces a missing car by a random car, and unsuitable parts by the car's default parts: see FixInvalidParts
};

struct RandomVehicleOptions {
  PartTypeMask ExcludePartMask;  // slots that stay empty
  static constexpr RandomVehicleOptions ExcludeDecals() { return {.ExcludePartMask = {DPart::ePartType::Decal}}; }
};

// Look of a car: its type and the part in each slot. Used wherever cars are built, displayed, stored or sent. In files and server
// calls it is a string such as "Car=suv;Paint=paint_gloss_blackdeep;Rim=rimCustom".
class VehicleDescriptor {
 public:
  using Type = DPart::ePartType;
  static constexpr std::array<Type, size_t(Type::MAX)> AllSlots{
      Type::Car, Type::Tyre, Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Wing, Type::Rim, Type::Paint, Type::Decal};

  VehicleDescriptor() = default;
  explicit VehicleDescriptor(Row<DCar> carType) { SetPart(Type::Car, carType); }
  explicit VehicleDescriptor(const std::string& serializedData, SafeMode mode = SafeMode::On) { Deserialize(serializedData, mode); }
  explicit VehicleDescriptor(const UserCarData& userCarData);  // current look of an owned car
  explicit VehicleDescriptor(const Vehicle& vehicle);          // parts of a built car

  // ---- reading slots; types without a slot throw std::out_of_range
  Row<DPart> GetPart(Type type) const { return mParts.at(size_t(type)); }
  template <class T> Row<T> GetPart(Type type) const { return dynamic_cast<T*>(GetPart(type).Get()); }
  Row<DCar> CarData() const { return GetPart<DCar>(Type::Car); }
  std::vector<Row<DPart>> Parts() const;  // without empty slots
  bool IsEmpty() const { return Parts().empty(); }
  bool IsSet(Type type) const { return GetPart(type); }
  bool operator==(const VehicleDescriptor&) const = default;
  bool LooksLike(const VehicleDescriptor& other) const;  // treats an empty slot like the part "none"

  // ---- changing slots
  // Null or a part of another type clears the slot. Tyres can't be set, since they depend on the car.
  VehicleDescriptor& SetPart(Type type, Row<DPart> part);
  VehicleDescriptor& SetPart(Row<DPart> part);                   // puts the part into the slot for its type
  VehicleDescriptor& SetPart(Type type, const std::string& id);  // ignores unknown ids
  VehicleDescriptor& ClearPart(Type type);
  VehicleDescriptor& Clear();
  VehicleDescriptor& FixInvalidParts();  // replaces a missing car, and missing or unsuitable parts that the car needs

  // ---- serialisation. Reading ignores white space, the case of type names, and entries without a valid part.
  std::string Serialize() const;
  std::string ToString() const { return Serialize(); }
  static std::string Serialize(const std::function<Row<DPart>(Type)>& partGetter);  // partGetter: returns the slot's part, or null
  static std::string Serialize(const VehicleVisuals& visuals);
  VehicleDescriptor& Deserialize(const std::string& serializedData, SafeMode mode = SafeMode::On);
  // Returns the part that the text has in this slot, or its replacement.
  static Row<DPart> FindPart(const std::string& serializedData, Type partType);

  // ---- random looks
  static VehicleDescriptor Random(RandomCarSelectOptions cars = {}, RandomVehicleOptions options = {});
  static VehicleDescriptor Random(Row<DCar> carType, RandomVehicleOptions options = {});

  // ---- not called by the game yet
  Row<Data_CarsTypes::Front> Front() const;
  Row<Data_CarsTypes::Hood> Hood() const;
  Row<Data_CarsTypes::Side> Side() const;
  Row<Data_CarsTypes::Rear> Rear() const;
  Row<Data_CarsTypes::Wing> Wing() const;
  Row<Data_CarsTypes::Rim> Rim() const;
  Row<Data_CarsTypes::Paint> Paint() const;
  Row<Data_CarsTypes::Decal> Decal() const;
  bool Contains(Row<DPart> part) const;
  bool AllSet(PartTypeMask types) const;
  bool AnySet(PartTypeMask types) const;
  VehicleDescriptor& ClearParts(PartTypeMask types);
  VehicleDescriptor& CopyFrom(const VehicleDescriptor& other);  // slots that are empty in the other descriptor stay unchanged
  bool Validate() const;  // true if it has a car, and a fitting part in each slot that the car needs
  // Returns whether the text names a car and, with the flag MissingRequiredParts, all parts that a complete text has. error
  // receives the reasons, each followed by ";".
  enum class ValidationFlags { None = 0, MissingRequiredParts = 2, Default = None, Full = -1 };  // Full: all checks
  static bool Validate(const std::string& serializedData, std::string& error, ValidationFlags flags = ValidationFlags::None);

 private:
  Row<DPart> SelectReplacementPart(Type partType, const VehicleDescriptor& carDefaultDescriptor) const;
  static std::string CleanSerializedString(const std::string& text);  // removes white space and repeated separators

  std::array<Row<DPart>, AllSlots.size()> mParts;  // by Type
};

}  // namespace KovraEngine::Vehicles

template <> struct std::hash<KovraEngine::Vehicles::VehicleDescriptor> {
  size_t operator()(const KovraEngine::Vehicles::VehicleDescriptor& descriptor) const;
};
