#pragma once
#include "core/MonoSingleton.h"
#include "data/races/DLevel.h"
#include "engine/core/NotBuilt.h"
#include "race/session/GameEngine.h"

namespace engine { class Texture; }

// What a scheme brings for wet roads.
struct ColorGradeScheme { engine::Ref<engine::Texture> puddleTexture, cubeMap; };

// The colours, light and air of the place and hour.
class ColorGradeManager : public MonoSingleton<ColorGradeManager> {
 public:
  void ApplyScheme(COLORGRADE_ENVIRONMENT, bool) { engine::NotBuilt("ColorGradeManager::ApplyScheme"); }
  COLORGRADE_ENVIRONMENT CurrentEnvironment() const { return engine::NotBuilt("ColorGradeManager::CurrentEnvironment"), COLORGRADE_ENVIRONMENT::None; }
  void SetEnvironment(COLORGRADE_ENVIRONMENT) { engine::NotBuilt("ColorGradeManager::SetEnvironment"); }
  void LerpScheme(COLORGRADE_ENVIRONMENT, float) { engine::NotBuilt("ColorGradeManager::LerpScheme"); }
  const ColorGradeScheme* ActiveScheme() const { return engine::NotBuilt("ColorGradeManager::ActiveScheme"); }       // none
  void RemoveGarageScheme() { engine::NotBuilt("ColorGradeManager::RemoveGarageScheme"); }
  void Clear() { engine::NotBuilt("ColorGradeManager::Clear"); }
  static const std::vector<COLORGRADE_ENVIRONMENT>& GradingsOf(DLevel::eEnvironment enviro);           // the weathers that races may have there

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
