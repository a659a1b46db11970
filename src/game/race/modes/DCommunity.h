#pragma once
#include "game/race/modes/DGameMode.h"

// A goal that all players work towards together.
class DCommunity : public DGameMode {
 public:
  eGameMode GameMode() const override { return eGameMode::Community; }
};
