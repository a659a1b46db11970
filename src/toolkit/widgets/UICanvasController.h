#pragma once
#include "engine/interface/Canvas.h"

// Determines how many units wide and high the screen is in each orientation, and so how large everything on a canvas looks. No
// template uses it yet.
class UICanvasController : public engine::Component {
 public:
  struct OrientationSettings {
    float ScalerMatchWidthOrHeight = 1;  // side that determines the scale: 0 width, 1 height; values in between weigh both
    engine::Vector2 ScalerReferenceResolution{1080, 1920};  // width and height of the screen in units
    void Declare(engine::Declaration& d);
  };
  void UpdateCanvas();  // called at the start, and whenever the size of the screen changes
  void AtCreation() override;
  void AtFirstFrame() override { UpdateCanvas(); }
  void Declare(engine::Declaration& d) override;

 private:
  void AtCanvasResized(bool /*isRotated*/) { UpdateCanvas(); }
  OrientationSettings m_PortraitSettings;
  OrientationSettings m_LandscapeSettings{.ScalerReferenceResolution = {1920, 1080}};
};
