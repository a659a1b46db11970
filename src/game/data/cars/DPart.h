#pragma once
#include "game/data/store/DRewardable.h"

class DCar;
template <class R> class Rows;

// A part that fills one slot of a car. It fits the one car it names, else those of its lists.
class DPart : public DRewardable {
 public:
  ENUM_IN_CLASS(ePartType, Misc = -1, None = -1, Car = 0, Tyre, Front, Hood, Side, Rear, Wing, Rim, Paint, Decal, MAX)

  ePartType partType = ePartType::Car;
  std::string customiseBrand;  // shown with the part
  Row<DCopy> subCategory;
  int index = 0;                       // sorts the parts of a type
  int levelUnlocked = 0;               // upgrade level of the car that brings it
  Row<DCar> car;                       // none: see the lists
  std::vector<Row<DCar>> filterWhite;  // only these, if there are any
  std::vector<Row<DCar>> filterBlack;  // else all but these
  bool IsNonePart = false;             // it stands for no part

  void Init() override;
  std::string GetIcon(IconType type) const override;
  bool IsAllowedForCar(Row<DCar> car) const;  // by the lists
  int UnlockLevel() const;                    // levelUnlocked; what lies beyond the last level of cars comes with that
  static bool IsPartValidForCar(Row<DCar> car, Row<DPart> part);

  // ---- the sheets of parts; none for a type without one. Look-ups take the first row with the id.
  static Rows<DPart> GetParts(ePartType type);
  static Row<DPart> GetPart(ePartType type, const std::string& partId);
  static Row<DPart> FindPart(const std::string& partId, bool includeCars);  // of any type but tyres
  static Row<DPart> GetNonePart(ePartType partType);

  // ---- what fits a car, in the order of the sheet
  static std::vector<Row<DPart>> GetPartsForCar(Row<DCar> carType, ePartType partType);
  static std::vector<Row<DPart>> GetPartsForCar(Row<DCar> carType);  // from fronts to decals
  static int GetPartCountForCar(Row<DCar> carType, ePartType partType) { return int(GetPartsForCar(carType, partType).size()); }
  static Row<DPart> GetFirstPartForCar(Row<DCar> carType, ePartType partType);  // none when nothing fits
  static Row<DPart> GetRandomPartForCar(Row<DCar> carType, ePartType partType);

  // ---- the types
  static std::string GetNameOfPartType(ePartType partType);
  static std::string GetIconOfPartType(ePartType partType);  // of fronts to decals
  static bool IsOptionalPartType(ePartType partType);        // a car can do without
  static bool IsRequiredPartType(ePartType partType) { return !IsOptionalPartType(partType); }
};
