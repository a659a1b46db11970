#pragma once
#include "data/races/DGameMode.h"

// A run of races, each scored by distance or takedowns.
class DChainEvent : public DGameMode {
 public:
  std::string characterId, prizeCaseType, thumbTextureName;
  bool hasSponsor = false;
  std::string logoTextureName;
  std::string socialCopy, descriptionCopy, eventCompletedCopy, eventIncompleteCopy, eventPartialCopy;  // ids of texts
  std::string sponsorURL;
  std::string supportArticle;                          // of the customer support
  std::vector<int> distanceCheckpointsCash;
};
