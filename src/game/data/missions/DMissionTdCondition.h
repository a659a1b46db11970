#pragma once
#include "game/data/DData.h"

// Which takedowns count for a mission; what is empty asks for nothing.
class DMissionTdCondition : public DData {
 public:
  std::string styleType, targetType;
  bool furyModeRequired = false;
};
