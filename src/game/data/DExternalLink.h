#pragma once
#include <string>
#include "game/data/DData.h"

// A web page that the game opens.
class DExternalLink : public DData {
 public:
  std::string android;  // the address, also for computers
  std::string ios;      // unused

  const std::string& URL() const { return android; }
  void LinkOut() const;
};
