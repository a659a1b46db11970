#pragma once
#include "engine/core/Scene.h"

// Shows one of its object's children, chosen at random for each copy.
class RandomObjectSelector : public engine::Component {
 public:
  bool isBesideRoad = false;  // doesn't affect the game's random numbers; the same seed gives the same child at the same position
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 private:
  int Draw(int count) const;  // a random index
};
