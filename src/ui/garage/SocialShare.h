#pragma once
#include "engine/core/Scene.h"

// On a button over a car of the garage: creates a picture of that car, to save and to share.
class SocialShare : public engine::Component {
 public:
  static constexpr int Width = 1280;  // pixels; the picture is square
  void OnClickShareGif();             // opens SharePopup
  void AtCreation() override;
};
