#pragma once
#include "engine/core/Scene.h"

// Shows one of its object's children, chosen at random for each copy.
class RandomObjectSelector : public engine::Component {
 public:
  bool isDecoration = false;  // false: drivers have to avoid the object, so it must be the same for all players of a race
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 private:
  int ChooseIndex(int count) const;
};
