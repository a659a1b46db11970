#pragma once
#include "engine/core/EnumNames.h"
#include "game/data/DCopy.h"
#include "game/data/dialogue/DStoryCharacter.h"

// A tip shown while loading, or after a defeat.
class DHotTip : public DCopy {
 public:
  ENUM_IN_CLASS(eHotTipType, Condition, General, Funny)  // Condition: shown when the condition in HotTipFinder applies

  Row<DStoryCharacter> character;  // gives the tip
  eHotTipType hotTipType = eHotTipType::Condition;
};
