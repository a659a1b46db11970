#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/NotBuilt.h"

ENUM(Tutorial, Tutorial_Training)

// How far the player has come in each tutorial.
class UserTutorialData {
 public:
  bool IsInRestrictedTutorial() const { return engine::NotBuilt("UserTutorialData::IsInRestrictedTutorial"); }
  bool IsTutorialInProgress(Tutorial) const { return engine::NotBuilt("UserTutorialData::IsTutorialInProgress"); }
  int GetTutorialProgress(Tutorial) const { return engine::NotBuilt("UserTutorialData::GetTutorialProgress"), 1; }
};
