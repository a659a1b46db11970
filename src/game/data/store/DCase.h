#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/data/Enums.h"
#include "game/data/store/DCaseName.h"

class DCar;

// A loot case, with the cards and currencies that it can contain.
class DCase : public DData {
 public:
  Row<DCaseName> caseName;
  eCaseType caseType = eCaseType::RunnerUp;
  float timeToOpen = 0;  // h in a slot

  // Restrictions on the cars whose cards it can contain.
  eCarTier restrictedCarTier = eCarTier::None;
  eCarType restrictedCarType = eCarType::None;
  std::vector<std::string> restrictedCars;  // ids
  bool mustOwnRestrictedCar = true;
  bool restrictedCarIgnoresGarageLevel = false;  // the case can contain cars that the player's level doesn't permit yet

  // If no car matches the restrictions, the case contains cash or gold instead of cards, drawn with these weights.
  float cashDropRate = 0;
  float goldDropRate = 0;

  // Total number of cards, and guaranteed number of cards of each rarity: despite their names, the values for rarities aren't
  // limits. The remaining cards are drawn at random.
  int totalCards = 0;
  int maxCommon = 0;
  int maxUncommon = 0;
  int maxRare = 0;
  int maxEpic = 0;
  int maxLegendary = 0;

  // Maximum number of different cards, in total and by rarity.
  int uniqueCards = 0;
  int uniqueCommon = 0;
  int uniqueUncommon = 0;
  int uniqueRare = 0;
  int uniqueEpic = 0;
  int uniqueLegendary = 0;

  int guaranteedCash = 0;
  int guaranteedGold = 0;
  std::string fixedPartsCar;            // id of the car for the fixed parts
  std::vector<std::string> fixedParts;  // ids of parts that the case always contains
  bool hasBonusCard = false;            // players can get another card for watching an advert

  // State of the case of this kind that is being opened; there is only one at a time.
  CaseOrigin caseOrigin = CaseOrigin::NotSet;
  int AdViews = 0;  // adverts that the player has watched for it

  bool HasCarRestriction() const;
  bool ValidateCarRestriction(Row<DCar> car) const;  // true if the case can contain cards of the car
  int GetCardsAmountOfRarity(eRarity rarity) const;

  Row<DCopy> GetCopy() const { return caseName; }
  std::string GetCopyText() const { return caseName->copy(); }
  engine::Ref<engine::Texture> GetTexture() const { return caseName->GetTexture(); }
  void GetTextureAsync(engine::Ref<engine::RawImage> image) const { caseName->GetTextureAsync(image); }
  engine::Ref<engine::Material> GetMaterial(CasePart part) const { return caseName->GetMaterial(part); }
  engine::Ref<engine::Material> GetLogoMaterial() const { return caseName->GetLogoMaterial(); }
  const std::string& GetClipsName() const { return caseName->clipsName; }
  const std::string& GetEmbersColor() const { return caseName->embersColor; }

  bool IsInstantCase() const { return IsInstantCase(caseType); }
  static bool IsInstantCase(eCaseType type) { return type > eCaseType::Tutorial; }  // eCaseType lists the types with a slot first
  static Row<DCase> GetCase(const std::string& caseID);
  static Row<DCase> GetCase(eCaseType type);  // the first of the type

  // ---- not called by the game yet
  int RewardsTotal() const { return uniqueCards; }  // number of different cards
};
