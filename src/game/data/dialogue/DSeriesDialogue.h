#pragma once
#include <string>
#include "game/data/dialogue/DDialogue.h"

// A line that a character says before or after a race of a series (see DSpecialEvent).
class DSeriesDialogue : public DDialogue {
 public:
  Row<DDialogue> FindDialogue(const std::string& id) const override { return Find(id); }
  static Row<DSeriesDialogue> Find(const std::string& id);  // null if there is none
};
