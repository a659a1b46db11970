/*
 * Adds up game time frame by frame and, once it exceeds the delay, changes the object's layer a
 * single time.
 */
#include "core/LatentLayerSwitcher.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(LatentLayerSwitcher);

void LatentLayerSwitcher::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(switchAfterSeconds);
  FIELD(switchToLayer);
}

void LatentLayerSwitcher::EachFrame() {
  if (_didSwitch) return;
  _switchTime += Timers::GameDT();
  if (_switchTime <= switchAfterSeconds) return;
  // Set before the lookup, so that an unknown name is logged once instead of in each frame.
  _didSwitch = true;
  if (const std::optional<int> layer = Layers::NumberOf(switchToLayer)) object->layer = *layer;
  else engine::LogWarning("unknown layer \"" + switchToLayer + "\"", this);
}
