#pragma once
#include "game/data/DData.h"
#include "game/data/missions/DMissionArcChapter.h"

// A story told by missions, in chapters.
class DMissionArc : public DData {
 public:
  std::vector<Row<DMissionArcChapter>> chapters;
  int missionsSlotIndex = 0;  // of the missions screen
  int fillersOnCompletingMission = 0, fillersOnSkippingMission = 0;

  void Init() override;  // its chapters and missions learn of it
};
