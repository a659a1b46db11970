#pragma once
#include "engine/core/NotBuilt.h"

// How far the player has come in each tutorial.
class UserTutorialData {
 public:
  bool IsInRestrictedTutorial() const { return engine::NotBuilt("UserTutorialData::IsInRestrictedTutorial"); }
};
