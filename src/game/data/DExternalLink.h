#pragma once
#include <string>
#include "game/data/DData.h"

// A web address that the game opens.
class DExternalLink : public DData {
 public:
  std::string android;
  std::string ios;

  const std::string& URL() const { return android; }
  void LinkOut() const;
};
