#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/NotBuilt.h"
#include "race/session/GameEngine.h"

// The colours, light and air of the place and hour.
class ColorGradeManager : public MonoSingleton<ColorGradeManager> {
 public:
  void ApplyScheme(COLORGRADE_ENVIRONMENT, bool) { engine::NotBuilt("ColorGradeManager::ApplyScheme"); }
  void RemoveGarageScheme() { engine::NotBuilt("ColorGradeManager::RemoveGarageScheme"); }
  void Clear() { engine::NotBuilt("ColorGradeManager::Clear"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
