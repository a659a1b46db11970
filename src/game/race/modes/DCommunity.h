#pragma once
#include "game/race/modes/DGameMode.h"

// A goal that all players reach together.
class DCommunity : public DGameMode {
 public:
  eGameMode GameMode() const override { return eGameMode::Community; }
};
