#pragma once
#include <string>
#include <vector>
#include "game/data/store/DRewardable.h"

class DCar;
template <class R> class Rows;

// A part for one slot of a car. It fits either the specified car, or the cars permitted by its lists.
class DPart : public DRewardable {
 public:
  ENUM_IN_CLASS(ePartType, Misc = -1, None = -1, Car = 0, Tyre, Front, Hood, Side, Rear, Wing, Rim, Paint, Decal, MAX)

  ePartType partType = ePartType::Car;
  std::string customiseBrand;  // shown with the part
  Row<DCopy> subCategory;
  int index = 0;                       // sorts the parts of a type
  int levelUnlocked = 0;               // upgrade level at which the car gets the part; below 0: no level unlocks it
  Row<DCar> car;                       // null: the lists apply
  std::vector<Row<DCar>> filterWhite;  // if not empty, the part fits only these cars
  std::vector<Row<DCar>> filterBlack;  // otherwise, it fits all cars but these
  bool IsNonePart = false;             // stands for "no wing"; the decal that stands for "no decal" isn't marked

  void Init() override;
  std::string GetIcon(IconType type) const override;
  int UnlockLevel() const;  // levelUnlocked, but at most the highest upgrade level
  static bool IsPartValidForCar(Row<DCar> car, Row<DPart> part);
  bool IsAllowedForCar(Row<DCar> car) const;  // checks only the part's lists; IsPartValidForCar also checks the field `car`

  // ---- the sheets of parts; empty for types without one. Lookups return the first row with the id, or null.
  static Rows<DPart> GetParts(ePartType type);
  static Row<DPart> GetPart(ePartType type, const std::string& partId);
  // Searches all types that players choose, so no tyres, and cars only with includeCars.
  static Row<DPart> FindPart(const std::string& partId, bool includeCars = false);
  static Row<DPart> GetNonePart(ePartType partType);  // stands for an empty slot; only wings and decals have it

  // ---- parts that fit a car, in the order of the sheet
  static std::vector<Row<DPart>> GetPartsForCar(Row<DCar> car, ePartType partType);
  static std::vector<Row<DPart>> GetPartsForCar(Row<DCar> car);  // parts of all types from Front to Decal
  static int GetPartCountForCar(Row<DCar> car, ePartType partType) { return int(GetPartsForCar(car, partType).size()); }
  static Row<DPart> GetFirstPartForCar(Row<DCar> car, ePartType partType);  // null if no part fits

  // ---- the types
  static std::string GetNameOfPartType(ePartType partType);
  static std::string GetIconOfPartType(ePartType partType);  // only for types from Front to Decal
  static bool IsOptionalPartType(ePartType partType);        // the slot can be empty

  // ---- not called by the game yet
  static Row<DPart> GetRandomPartForCar(Row<DCar> car, ePartType partType);
  static bool IsRequiredPartType(ePartType partType) { return !IsOptionalPartType(partType); }
};
