#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/data/Enums.h"
#include "game/data/store/DCaseName.h"

class DCar;

// A loot case, with the cards and currencies that it can contain. CaseRewardGenerator draws the contents.
class DCase : public DData {
 public:
  Row<DCaseName> caseName;
  eCaseType caseType = eCaseType::RunnerUp;
  float timeToOpen = 0;       // h in a slot
  bool hasBonusCard = false;  // players can get another card for watching an advert

  // ---- which cars the cards can be for
  eCarTier restrictedCarTier = eCarTier::None;
  eCarType restrictedCarType = eCarType::None;
  std::vector<std::string> restrictedCars;  // ids
  bool HasCarRestriction() const;
  bool ValidateCarRestriction(Row<DCar> car) const;
  // These two only matter if there is a restriction, and never for the type IAP.
  bool mustOwnRestrictedCar = true;              // only for cars that the player owns
  bool restrictedCarIgnoresGarageLevel = false;  // also for cars that the player's level doesn't permit yet

  // ---- how many cards there are
  int totalCards = 0;  // number of cards without the league's bonus
  // Cards of each rarity that the case is sure to contain. Despite the names, these aren't limits: the rest of totalCards is drawn
  // from all rarities.
  int maxCommon = 0;
  int maxUncommon = 0;
  int maxRare = 0;
  int maxEpic = 0;
  int maxLegendary = 0;
  int GetCardsAmountOfRarity(eRarity rarity) const;

  // Maximum number of different cards, in total and by rarity.
  int uniqueCards = 0;
  int uniqueCommon = 0;
  int uniqueUncommon = 0;
  int uniqueRare = 0;
  int uniqueEpic = 0;
  int uniqueLegendary = 0;

  // ---- other contents
  int guaranteedCash = 0;
  int guaranteedGold = 0;
  // If there is no car for which the player can get cards, the case contains cash and gold instead, drawn with these weights.
  float cashDropRate = 0;
  float goldDropRate = 0;
  std::string fixedPartsCar;            // id of the car for the fixed parts
  std::vector<std::string> fixedParts;  // ids of parts that the case always contains

  // ---- set while the game runs, and shared by all of the player's cases of this kind
  CaseOrigin caseOrigin = CaseOrigin::NotSet;  // how the player got the latest case of this kind
  int AdViews = 0;                             // adverts watched since the start of the game, to open these cases sooner

  // ---- name and look
  Row<DCopy> GetCopy() const { return caseName; }
  std::string GetCopyText() const { return caseName->copy(); }
  engine::Ref<engine::Texture> GetTexture() const { return caseName->GetTexture(); }
  engine::Ref<engine::Material> GetMaterial(CasePart part) const { return caseName->GetMaterial(part); }
  engine::Ref<engine::Material> GetLogoMaterial() const { return caseName->GetLogoMaterial(); }
  const std::string& GetClipsName() const { return caseName->clipsName; }
  const std::string& GetEmbersColor() const { return caseName->embersColor; }

  // ---- search in both sheets of cases; null if there is none
  static Row<DCase> GetCase(const std::string& caseID);
  static Row<DCase> GetCase(eCaseType type);  // the first of the type

  // Instant cases open at once, the others need a slot. eCaseType lists the types with a slot first.
  static bool IsInstantCase(eCaseType type) { return type > eCaseType::Tutorial; }
  bool IsInstantCase() const { return IsInstantCase(caseType); }

  // ---- not called by the game yet
  void GetTextureAsync(engine::Ref<engine::RawImage> image) const { caseName->GetTextureAsync(image); }
  int RewardsTotal() const { return uniqueCards; }
};
