/*
 * Checks a case's car restriction, reads its guaranteed cards and finds cases by id or type. DCar
 * holds the rules for restrictions; this only hands it the three columns concerned.
 */
#include "game/data/store/DCase.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/SlotCases.h"

static DCar::Restriction RestrictionOf(const DCase& dCase) {
  return {.type = dCase.restrictedCarType, .tier = dCase.restrictedCarTier, .cars = dCase.restrictedCars};
}
bool DCase::HasCarRestriction() const { return DCar::HasCarRestriction(RestrictionOf(*this)); }
bool DCase::ValidateCarRestriction(Row<DCar> car) const { return DCar::ValidateCarRestriction(car, RestrictionOf(*this)); }

int DCase::GetCardsAmountOfRarity(eRarity rarity) const {
  switch (rarity) {
    case eRarity::Common: return maxCommon;
    case eRarity::Uncommon: return maxUncommon;
    case eRarity::Rare: return maxRare;
    case eRarity::Epic: return maxEpic;
    case eRarity::Legendary: return maxLegendary;
    default: return 0;
  }
}

// Slot cases are searched first, so they win if an id is in both sheets.
Row<DCase> DCase::GetCase(const std::string& caseID) {
  if (Row<DCase> slotCase = Data_Common::SlotCases().Item(caseID)) return slotCase;
  return Data_Common::InstantCases().Item(caseID);
}
Row<DCase> DCase::GetCase(eCaseType type) {
  // The type alone decides which sheet is searched. A row in the other sheet isn't found, even if
  // it has this type.
  const Rows<DCase> cases = IsInstantCase(type) ? Data_Common::InstantCases().As<DCase>() : Data_Common::SlotCases().As<DCase>();
  for (Row<DCase> row : cases)
    if (row->caseType == type) return row;
  return nullptr;
}
