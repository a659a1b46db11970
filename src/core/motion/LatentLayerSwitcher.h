#pragma once
#include <string>
#include "engine/core/Scene.h"

// Moves its object, without its children, to another layer once after a delay.
class LatentLayerSwitcher : public engine::Component {
 public:
  float switchAfterSeconds = 2;  // s of game time
  std::string switchToLayer;     // name of the layer
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  bool _didSwitch = false;
  float _switchTime = 0;  // s since the start
};
