#pragma once
#include <string>
#include "engine/core/Scene.h"

// Not used by templates yet: moves its object, without its children, to another layer after a delay.
class LatentLayerSwitcher : public engine::Component {
 public:
  float switchAfterSeconds = 2;  // s of game time
  std::string switchToLayer;     // a name from Layers.h

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  float _switchTime = 0;  // s that have passed
  bool _didSwitch = false;
};
