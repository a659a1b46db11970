#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"
#include "engine/interface/Canvas.h"
#include "toolkit/framework/DeviceScreen.h"

// Tells widgets that the player has turned the device, once all templates have their new shape and layout. One stands beside the
// screen manager. Whoever places things by hand asks for the shape when it is enabled, and hears the event from then on.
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
  void AtDimensions(Kovra::ScreenDimensions now, Kovra::ScreenDimensions before);
};

inline bool IsPortrait() { return ResponsiveOrientationTrigger::currentOrientIsPortrait(); }
