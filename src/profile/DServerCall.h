#pragma once
#include "data/DData.h"

// A named call to the game server.
class DServerCall : public DData {
 public:
  std::string altCallID;                               // the call whose address it shares; "": its own
  std::vector<std::string> paramters, optionalParamters;               // their names, in order
  bool canSendMiscData = false;                        // takes the profile's changes along
  std::string hideFlag;                                // the section of the profile that it changes
  float callTimeoutMultiplier = 0;                     // 0: 1
  bool suppressErrors = false;                         // its caller hears of every failure, the player of none
};
