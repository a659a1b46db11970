#pragma once
#include <vector>
#include "game/data/DData.h"
#include "game/data/missions/DMissionArcChapter.h"

// A story told by missions, in chapters.
class DMissionArc : public DData {
 public:
  std::vector<Row<DMissionArcChapter>> chapters;
  int missionsSlotIndex = 0;  // index of the slot on the missions screen where the arc's missions appear

  // Number of filler missions that delay the story after one of its missions was completed or skipped.
  int fillersOnCompletingMission = 0;
  int fillersOnSkippingMission = 0;

  void Init() override;  // sets the links from the chapters and missions back to this arc
};
