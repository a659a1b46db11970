#pragma once
#include <string>
#include "game/data/dialogue/DDialogue.h"

// A line of the story of a series.
class DSeriesDialogue : public DDialogue {
 public:
  Row<DDialogue> FindDialogue(const std::string& id) const override { return Find(id); }
  static Row<DSeriesDialogue> Find(const std::string& id);
};
