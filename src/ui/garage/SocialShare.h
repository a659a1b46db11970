#pragma once
#include "engine/core/Scene.h"

// Component of a button in the garage that creates a picture of the car shown, to save and to share.
class SocialShare : public engine::Component {
 public:
  static constexpr int Width = 1280;  // pixels; the picture is a square
  void OnClickShareGif();             // opens SharePopup; despite its name, with a still picture
  void AtCreation() override;
};
