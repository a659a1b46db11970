#pragma once
#include "engine/interface/RectTransform.h"

// Made for a certain height, its part of the screen is shown larger where there is more of it: cards in a row leave no bands
// above and below them on a tablet.
class ZoomToHeight : public engine::RectPart {
 public:
  float height = 0;  // units that it needs; 0: it stays as it is
  float most = 1.4f;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Placement given, zoomed;
};
