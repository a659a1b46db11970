#pragma once
#include "ui/home/HomeScreenModule.h"

// Live events, a tab of the home screen.
class HomeLiveEventsModule : public HomeScreenModule {
 public:
  std::string EventIdToSelectWhenLoaded;
};
