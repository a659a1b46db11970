#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"

// Tells widgets that the player has turned the device. One stands beside the screen manager. Whoever lays itself out reads the
// flag when it is enabled, and hears the event from then on.
class ResponsiveOrientationTrigger : public MonoSingleton<ResponsiveOrientationTrigger> {
 public:
  static engine::Static<engine::Event<bool>> OnChanged;  // true: portrait
  static engine::Static<bool> currentOrientIsPortrait;   // as last seen

  void AtEnable() override;
  void EachFrame() override { CheckToNotify(); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  void CheckToNotify();
  bool lastRotation = false;
};

inline bool IsPortrait() { return ResponsiveOrientationTrigger::currentOrientIsPortrait; }
