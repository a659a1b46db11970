#pragma once
#include "engine/core/Value.h"
#include "game/data/store/DCase.h"

// A case that a chain event awards for a total score in all its races.
struct ChainEventPrizeData {
  explicit ChainEventPrizeData(const engine::Value& data);  // data: from the server

  float required = 0;              // total score
  float percentage = 0;            // place on the event's progress bar, 0 to 1; set by ChainEventInfo
  float total = 0;                 // number of cards in the case
  engine::Shared<DCase> caseInfo;  // the case's contents
};
