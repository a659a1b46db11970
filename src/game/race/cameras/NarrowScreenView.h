#pragma once
#include "engine/core/Scene.h"

// Fields of view for narrow screens: an upright picture needs a larger vertical angle to show the same width.
namespace KovraEngine {

// fieldOfView: vertical, in degrees, chosen for pictures with the reference aspect ratio. Returns the field of view with which a
// narrower picture shows the same width. For wider pictures, returns fieldOfView unchanged.
float NarrowScreenFieldOfView(float fieldOfView, float aspect, float referenceAspect);
// Adapts the field of view to the current screen if the screen is upright; otherwise returns it unchanged.
float UprightScreenFieldOfView(float fieldOfView, float referenceAspect);
// Adapts the field of view of a rolling start's camera to an upright screen, so that the whole car is visible.
float RollingStartFieldOfView(float fieldOfView);

// Widens its camera's field of view in narrow pictures, so that a whole car fits in.
class MinViewWidth : public engine::Component {
 public:
  float angle = 32;  // minimum horizontal field of view in degrees
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  float wideFieldOfView = 0;  // vertical, in degrees, as set in the scene; used in wide pictures
};

}  // namespace KovraEngine
