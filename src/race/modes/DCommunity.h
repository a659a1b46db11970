#pragma once
#include "race/modes/DGameMode.h"

// A goal that all players reach together.
class DCommunity : public DGameMode {
 public:
  eGameMode GameMode() const override { return eGameMode::Community; }
};
