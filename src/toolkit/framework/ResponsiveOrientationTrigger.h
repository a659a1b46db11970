#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"
#include "engine/interface/Canvas.h"
#include "toolkit/framework/DeviceScreen.h"

// Notifies widgets that the device was rotated, once all templates have their new layout. There is one instance, beside the screen
// manager. A component that positions widgets by itself asks IsPortrait(), below, when it is enabled, and listens to OnChanged from
// then on.
class ResponsiveOrientationTrigger : public MonoSingleton<ResponsiveOrientationTrigger> {
 public:
  static engine::Static<engine::Event<bool>> OnChanged;  // true: portrait
  static bool currentOrientIsPortrait() { return engine::Canvas::shape == engine::eShape::Portrait; }

  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  void OnDimensionsChanged(Kovra::ScreenDimensions newDimensions, Kovra::ScreenDimensions oldDimensions);
};

// Returns true if the templates have their portrait layout now. After a rotation of the device, the dimensions of the screen change
// a little earlier, so DeviceScreen::IsPortrait() may differ for a moment.
inline bool IsPortrait() { return ResponsiveOrientationTrigger::currentOrientIsPortrait(); }
