#pragma once
#include "data/DData.h"
#include "engine/core/EnumNames.h"
#include "engine/core/NotBuilt.h"

// An event that the game reports to its analytics services.
class DTracking : public DData {
 public:
  ENUM_IN_CLASS(eTrackingType, ga_screen, ga_event, ga_purchase)

  std::string screenName, eventCategory, eventAction, eventLabel;
  int64_t eventValue = 0;
  bool isTimed = false;
  bool ga = false;                                     // to the web analytics
  bool pf = false, pfMandatory = false;                // to the back end
  bool ad = false, adTrackOnce = false;                // to the attribution service
  std::string adID;
  bool fb = false;
  std::vector<std::string> dimensions, metrics;

  // What is given is added to the row's own texts, each after " - ".
  void LogEvent(const std::vector<std::string>&, const std::vector<std::string>& = {}, const std::vector<std::string>& = {}, int64_t = 0) const {
    engine::NotBuilt("DTracking::LogEvent");           // category, action, label, value
  }
};
