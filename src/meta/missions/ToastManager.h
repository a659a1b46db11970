#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Pointers.h"

class MissionData;

// Tells in a corner of the screen how missions get on.
class ToastManager {
 public:
  static void CanShowToasts(bool) { engine::NotBuilt("ToastManager::CanShowToasts"); } // false: they wait
  static bool AnyToastsPending() { return engine::NotBuilt("ToastManager::AnyToastsPending"); }
  static void ScheduleToastMessage(engine::Shared<MissionData>) { engine::NotBuilt("ToastManager::ScheduleToastMessage"); }
};
