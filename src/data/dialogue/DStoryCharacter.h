#pragma once
#include "data/DCopy.h"

// A character of the story. Its text has the parts name|role.
class DStoryCharacter : public DCopy {
 public:
  std::string badge, badgeBlack;                       // images
};
