#pragma once
#include "game/data/DData.h"
#include "game/data/Enums.h"
#include "game/data/store/DCaseName.h"

class DCar;

// A loot case, with the cards and currencies that it can contain.
class DCase : public DData {
 public:
  Row<DCaseName> caseName;
  eCaseType caseType = eCaseType::RunnerUp;
  float timeToOpen = 0;                         // h in a slot
  eCarTier restrictedCarTier = eCarTier::None;  // restrictions on the cars whose cards it can contain
  eCarType restrictedCarType = eCarType::Classic;
  std::vector<std::string> restrictedCars;
  bool mustOwnRestrictedCar = true;
  bool restrictedCarIgnoresGarageLevel = false;  // even cars that the player's level doesn't permit yet
  float cashDropRate = 0, goldDropRate = 0;      // weights of the two, which replace cards if no car matches
  // Numbers of cards in total (totalCards) and by rarity (max…), and maximum numbers of different ones among them (unique…).
  int uniqueCards = 0, totalCards = 0;
  int maxLegendary = 0, maxEpic = 0, maxRare = 0, maxUncommon = 0, maxCommon = 0;
  int uniqueLegendary = 0, uniqueEpic = 0, uniqueRare = 0, uniqueUncommon = 0, uniqueCommon = 0;
  int guaranteedCash = 0, guaranteedGold = 0;
  std::string fixedPartsCar;  // id
  std::vector<std::string> fixedParts;
  bool hasBonusCard = false;  // players can get another card for watching an advert

  CaseOrigin caseOrigin = CaseOrigin::NotSet;
  int AdViews = 0;  // adverts watched for it

  bool HasCarRestriction() const;
  bool ValidateCarRestriction(Row<DCar> car) const;  // true if the case can contain cards of the car
  int RewardsTotal() const { return uniqueCards; }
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
  static bool IsInstantCase(eCaseType type) { return type > eCaseType::Tutorial; }  // it needs no slot
  static Row<DCase> GetCase(const std::string& caseID);
  static Row<DCase> GetCase(eCaseType type);  // the first of the type
};
