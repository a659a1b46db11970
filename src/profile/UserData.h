#pragma once
#include "profile/UserCaseData.h"
#include "profile/UserGarageData.h"
#include "profile/UserInventoryData.h"
#include "profile/UserProgressData.h"
#include "profile/UserTutorialData.h"

namespace engine { class Texture; }

// The player's profile.
class UserData {
 public:
  UserGarageData& GarageData() { return garageData; }
  UserInventoryData& InventoryData() { return inventoryData; }
  UserCaseData& CaseData() { return caseData; }
  UserProgressData& ProgressData() { return progressData; }
  UserTutorialData& TutorialData() { return tutorialData; }

  int64_t UserID() const { return engine::NotBuilt("UserData::UserID"); }
  int PowerLevelTier() const { return engine::NotBuilt("UserData::PowerLevelTier"), 1; }
  int UserLevel() const { return engine::NotBuilt("UserData::UserLevel"); }
  int Cash() const { return inventoryData.GetCurrencyAmount(eCurrencyType::Cash); }
  int Gold() const { return inventoryData.GetCurrencyAmount(eCurrencyType::Gold); }
  void GetProfileAvatar(const engine::Callback<engine::Ref<engine::Texture>, bool>&) const {
    engine::NotBuilt("UserData::GetProfileAvatar");
  }

 private:
  UserGarageData garageData;
  UserInventoryData inventoryData;
  UserCaseData caseData;
  UserProgressData progressData;
  UserTutorialData tutorialData;
};
