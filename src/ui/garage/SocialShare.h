#pragma once
#include "engine/core/Scene.h"

// Component of a button in the garage that creates a picture of the car shown, to save and to share.
class SocialShare : public engine::Component {
 public:
  static constexpr int Width = 1280;  // width and height of the picture, in pixels
  void OnClickShareGif();             // opens SharePopup, with a still picture
  void AtCreation() override;
};
