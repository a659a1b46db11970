/*
 * Adds a story character and a kind to a row's texts; the kind starts as Condition.
 */
#pragma once
#include "data/DCopy.h"
#include "data/dialogue/DStoryCharacter.h"
#include "engine/core/EnumNames.h"

// A hint shown while loading.
class DHotTip : public DCopy {
 public:
  ENUM_IN_CLASS(eHotTipType, Condition, General, Funny)

  Row<DStoryCharacter> character;
  eHotTipType hotTipType = eHotTipType::Condition;
};
