#pragma once
#include <functional>
#include <string>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Maths.h"
#include "game/data/cars/DManufacturer.h"
#include "game/data/cars/DPart.h"

class DUpgradeData;
class ICarFilter;
namespace Data_CarsTypes {
class Tyre;
}
namespace KovraEngine::Vehicles {
class VehicleDescriptor;
}
namespace engine {
class TextLabel;
}  // namespace engine

// Which cars a list contains. By default, it excludes cars that players can't own, and cars of special events that the player
// doesn't own.
struct CarFilterOptions {
  bool IncludeUnplayableCars = false;
  bool IncludeSpecialEventCars = false;
  bool Match(Row<DCar> car) const;
  static constexpr CarFilterOptions IncludeSpecialEvent() { return {.IncludeSpecialEventCars = true}; }
};
// Which cars can be chosen at random. Unlike lists, random choices include all event cars. By default, they exclude cars that
// players can't own, and hero cars, which are the prizes of series.
struct RandomCarSelectOptions {
  bool AllowNonPlayableCars = false;
  bool AllowHeroCars = false;
};

struct CarNameOptions {
  bool boldModel = false;
};

// A car of players, opponents or traffic. It is also the part for the slot Car.
//   DCar.cpp       unlocking, presets of parts, performance and damage
//   DCarLists.cpp  lists of cars, random cars, and the restrictions of races
//   DCarNames.cpp  names, descriptions and icons
class DCar : public DPart {
 public:
  ENUM_IN_CLASS(eDoorType, Normal, Suicide, Scissor, Gullwing, BackAngled, Butterfly)

  bool inGame = false;  // false: players never see it in lists of cars
  std::string engineSound;
  Row<DManufacturer> manufacturer;
  eCarTier tier = eCarTier::None;
  eCarType carType = eCarType::Classic;
  Row<Data_CarsTypes::Tyre> tyre;
  eUnlockType unlockType = eUnlockType::UserLevel;
  int userUnlockLevel = 0;
  int versusLeagueUnlockLevel = 0;  // index of the league
  eDoorType doorType = eDoorType::Normal;
  float cameraHeightOffset = 0;  // m
  float versusOffset = 0;        // how much further back the car stands on the versus screen in portrait format, in m
  std::string defaultParts;      // presets of parts, one per line: "Car=suv;Paint=paint_gloss_blackdeep"
  std::string caseFoundIn;       // id of a case; "" if no case contains it
  engine::Vector3 cameraPivotGarage;
  float windowTint = 0.6f;
  bool usesDrumBrake = false;
  float frontBrakeAngle = 0;  // angle of the front brakes' callipers, in degrees
  float backBrakeAngle = 0;   // angle of the rear brakes' callipers, in degrees
  engine::Color caliperColor{1, 0, 0, 1};
  engine::Vector3 caliperSizeFront{1};  // factor for each axis
  engine::Vector3 caliperSizeBack{1};
  float boostFlameAngle = 0;        // degrees by which the flames of the exhaust point to the side
  float mass = 0;                   // t
  engine::Vector3 centerOfMass{1};  // m; x and z from the car's origin, y above the middle of its body
  float springLength = 0;           // m
  float springUpper = 0;            // how far the wheels can move up towards the car, in m
  float suspensionForce = 0;        // factor on the force of the springs
  float springDamp = 0;             // factor on their damping

  // ---- derived by Init
  bool IsPlayable = false;     // players can own it: it is inGame, and has a rarity, a type and a known manufacturer
  bool IsFoundInCase = false;  // caseFoundIn is set

  void Init() override;
  float GetWeightFromRarity() const override;

  // ---- unlocking
  // These functions tell in which way players get the car, not whether this player has it.
  // True for cars that require a certain level of the player. Hero cars do, too, besides being won in a series.
  bool IsUserLevelUnlocked() const { return unlockType == eUnlockType::UserLevel || unlockType == eUnlockType::Hero; }
  bool IsSpecialEventUnlocked() const { return unlockType == eUnlockType::SpecialEvent; }
  bool IsHeroUnlocked() const { return unlockType == eUnlockType::Hero; }
  bool IsLeagueUnlocked() const { return unlockType == eUnlockType::VersusLeague; }
  // These functions check the conditions that the player has to meet to get the car.
  bool HasUserLevelUnlockBeenMet() const;  // true if no level is required
  bool HasLeagueUnlockBeenMet() const;     // true if no league is required

  // ---- presets: looks defined by the sheet, as serialised descriptors. The first one is the default.
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  int PartPresetsCount() const { return int(splitParts.size()); }
  engine::Shared<Descriptor> GetPresetDescriptor(int index) const;  // null if out of range
  engine::Shared<Descriptor> GetDefaultDescriptor() const { return GetPresetDescriptor(0); }
  struct RandomPreset {
    int index = 0;
    engine::Shared<Descriptor> descriptor;
  };
  RandomPreset GetRandomPresetDescriptor() const;
  std::string GetDefaultSerializedDescriptor() const { return splitParts.at(0); }
  std::string GetPresetSerializedDescriptor(int index) const;  // the default preset if out of range
  // Returns the ids of the parts from Front to Decal. The list always includes "none", the part for an empty slot.
  static std::vector<std::string> GetCosmeticPartsFromCar(const Descriptor* descriptor);

  // ---- names and pictures
  std::string GetIcon(IconType type) const override;
  std::string GetManufacturerIcon() const { return manufacturer->GetIcon(); }
  std::string GetNameOfManufacturer() const { return manufacturer->Name(); }
  std::string GetModelAndManufacturer(CarNameOptions options = {}) const;
  // Shows the name in capitals, unless it defines its letter case itself.
  static void SetTextFieldToCarDisplayName(engine::Ref<engine::TextLabel> textField, Row<DCar> car);
  static std::string GetTierName();  // "PI": tiers have no names of their own
  Row<DCopy> GetCarTypeCopy() const { return GetCarTypeCopy(carType); }
  static Row<DCopy> GetCarTypeCopy(eCarType carType);
  std::string GetCarTypeDescription() const;
  std::string GetCarTypeIcon() const { return GetCarTypeIcon(carType); }
  static std::string GetCarTypeIcon(eCarType carType);
  std::string GetCarCardRarityBadgeImage() const { return GetCarCardRarityBadgeImage(rarity); }
  static std::string GetCarCardRarityBadgeImage(eRarity rarity);
  static std::string GetCategoryFilterCopy(eCarType category);  // name of a category in the garage
  std::string HowToUnlock() const;                              // text that tells players how to get the car
  static std::string CarToPopupId(Row<DCar> car);               // "Sport/escort", as a path in the lists for developers
  static std::string PopupIdToCarId(const std::string& id);

  // ---- numbers
  static eCarTier GetTierByPI(int pi);
  static DamageState GetDamageState(float damage);                       // 0 to 1
  static Row<DUpgradeData> TryGetCarUpgradeData(const std::string& id);  // id of the car; null if it doesn't exist

  // ---- lists of cars, in the order of the sheet. Functions with an outList append the matching cars to it.
  using List = std::vector<Row<DCar>>;
  static Rows<DCar> AllCars();
  static void GetPlayableCars(List& outList, CarFilterOptions options = {});  // appends all cars that the options allow
  static void GetHeroCars(List& outList, CarFilterOptions options = {});
  static List GetAllOwnedCars();
  bool ShouldShowInShowroom() const;  // false for event cars that the player doesn't own
  static int GetAllCarsCount(CarFilterOptions options = {});
  static int GetCarsCount(const ICarFilter& filter, CarFilterOptions options = {});
  static void FilterCars(const ICarFilter& filter, const List& inList, List& outList, CarFilterOptions options = {});
  static void FilterCars(const ICarFilter& filter, List& outList, CarFilterOptions options = {});
  // Finds the cars of a type, or of a category in the garage.
  static void FilterCars(eCarType type, List& outList, CarFilterOptions options = {});
  static void FilterCars(eCarTier tier, List& outList, CarFilterOptions options = {});

  // ---- a random car; null if there is no candidate
  static Row<DCar> GetRandomPlayableCar();  // excludes hero cars
  static Row<DCar> GetRandomOwnedCar();
  static Row<DCar> GetRandomCar(RandomCarSelectOptions options = {});
  static Row<DCar> GetRandomCar(RandomCarSelectOptions options, const std::function<bool(Row<DCar>)>& predicate);
  // Returns a car that can reach a performance index between basePi - piOffset and basePi + piOffset.
  static Row<DCar> GetRandomCar(RandomCarSelectOptions options, int basePi, int piOffset);

  // Compares two cars by their order in the garage: returns a negative number if a comes first.
  static int SortCars(Row<DCar> a, Row<DCar> b);

  // ---- restrictions of missions and cases
  struct Restriction {  // a car must match all members that are set
    eCarType type = eCarType::None;
    eCarTier tier = eCarTier::None;
    std::vector<std::string> cars;  // ids; if the list is empty or begins with "", all cars match
  };
  static bool HasCarRestriction(const Restriction& restriction);
  // Returns true if the restriction allows the car. Without a car, returns true if there is no restriction.
  static bool ValidateCarRestriction(Row<DCar> car, const Restriction& restriction);

  // ---- not used by the game yet
  float antiRollStrength = 0;
  float axleConform = 0;
  float xAxisDamp = 0;
  float zAxisDamp = 0;
  std::string GetRandomPresetSerializedDescriptor() const;
  static void GetOwnedCars(List& outList);
  static engine::Color GetTierColor() { return engine::Color::Hex(0xEC0000); }
  static engine::Color GetDamageColor(float damage);
  static void GetUpgrdeReadyCars(List& outList);
  // Unlike FilterCars, this function doesn't accept the categories of the garage, such as eCarType::Owned.
  static void GetCarsOfType(eCarType type, List& outList, CarFilterOptions options = {});

 private:
  static Row<DCar> Choose(const List& cars);
  static bool CanRandomSelectCar(Row<DCar> car, RandomCarSelectOptions options);

  std::vector<std::string> splitParts;
};
