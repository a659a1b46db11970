#pragma once
#include "engine/core/Scene.h"

// Moves its object, without those below it, to another layer after a while; once.
class LatentLayerSwitcher : public engine::Component {
 public:
  float switchAfterSeconds = 2;  // s of game time
  std::string switchToLayer;     // by name
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  bool _didSwitch = false;
  float _switchTime = 0;  // s so far
};
