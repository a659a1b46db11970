#pragma once
#include <string>
#include <vector>
#include "game/data/store/DRewardable.h"

class DCar;
template <class R> class Rows;

// A part for one slot of a car, such as a wing or a paint. Cars derive from this class, too: each is the part for its slot Car.
class DPart : public DRewardable {
 public:
  ENUM_IN_CLASS(ePartType, Misc = -1, None = -1, Car = 0, Tyre, Front, Hood, Side, Rear, Wing, Rim, Paint, Decal, MAX)

  ePartType partType = ePartType::Car;
  int index = 0;               // sorts the parts of a type
  std::string customiseBrand;  // the company that makes the part; its logo is shown with the part
  Row<DCopy> subCategory;      // groups the parts of a type in the workshop
  int levelUnlocked = 0;       // upgrade level at which the car gets the part; below 0: no level unlocks it

  // The part fits either a single car, or those that the lists permit.
  Row<DCar> car;                       // null: the lists apply
  std::vector<Row<DCar>> filterWhite;  // if not empty, the part fits only these cars
  std::vector<Row<DCar>> filterBlack;  // otherwise, it fits all cars but these

  bool IsNonePart = false;  // true for the empty wing only; compare with GetNonePart to recognise any empty slot

  void Init() override;
  std::string GetIcon(IconType type) const override;
  int UnlockLevel() const;  // levelUnlocked, but at most the highest upgrade level

  // ---- whether a part fits a car
  static bool IsPartValidForCar(Row<DCar> car, Row<DPart> part);
  bool IsAllowedForCar(Row<DCar> car) const;  // checks only the lists, not the field `car`

  // ---- all parts
  static Rows<DPart> GetParts(ePartType type);                           // the sheet of that type; empty if there is none
  static Row<DPart> GetPart(ePartType type, const std::string& partId);  // null if there is none
  // Searches all types that players choose, so no tyres, and cars only with includeCars. Null if there is no such part.
  static Row<DPart> FindPart(const std::string& partId, bool includeCars = false);
  // Returns the part that stands for an empty slot. Only wings and decals have one; null for other types.
  static Row<DPart> GetNonePart(ePartType partType);

  // ---- the parts that fit a car, in the order of their sheet
  static std::vector<Row<DPart>> GetPartsForCar(Row<DCar> car, ePartType partType);
  static std::vector<Row<DPart>> GetPartsForCar(Row<DCar> car);  // all types from Front to Decal
  static int GetPartCountForCar(Row<DCar> car, ePartType partType) { return int(GetPartsForCar(car, partType).size()); }
  static Row<DPart> GetFirstPartForCar(Row<DCar> car, ePartType partType);  // null if no part fits

  // ---- types
  static std::string GetNameOfPartType(ePartType partType);
  static std::string GetIconOfPartType(ePartType partType);  // throws std::out_of_range for types outside Front to Decal
  static bool IsOptionalPartType(ePartType partType);        // true if the slot can be empty

  // ---- not called by the game yet
  static Row<DPart> GetRandomPartForCar(Row<DCar> car, ePartType partType);
  static bool IsRequiredPartType(ePartType partType) { return !IsOptionalPartType(partType); }
};
