#pragma once
#include "data/events/DLadder.h"

// A series: a ladder with a story, which lends the player its car.
class DSpecialEvent : public DLadder {
 public:
  float daysAvailable = 0, repeatableAfter = 0;        // days
  std::string eventIntro, eventWin, eventLose;         // ids of dialogues
  std::vector<std::string> roundStart, roundEnd, banterRaceStart, banterRaceWin, banterRaceLose;
  float banterChance = 1;
  std::string characterId, headerImage, headerLogo;
  std::vector<float> headerLogoSize;
  std::string eventCar;                                // id
  std::string consolationCase;
};
