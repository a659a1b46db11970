#pragma once
#include "game/race/modes/DLadder.h"

// A ladder that runs as a limited-time event.
class DLadderEvent : public DLadder {
 public:
  eGameMode GameMode() const override { return eGameMode::LadderEvent; }
};
