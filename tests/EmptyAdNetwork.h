#pragma once
#include <string>
#include "game/services/external/AdNetwork.h"

// An advertising network that never has an advert. Tests override what they need.
struct EmptyAdNetwork : AdNetwork {
  void Start(const std::string&, bool, Listener&) override {}
  void SetUserAge(int) override {}
  void SetConsent(bool) override {}
  void LoadInterstitial() override {}
  bool IsReady(Kind) const override { return false; }
  void Show(Kind, const std::string&) override {}
  void Pause(bool) override {}
};
