#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"
#include "game/data/races/DLevel.h"
#include "game/race/effects/ColorGradeScheme.h"
#include "game/race/session/GameEngine.h"

namespace engine {
class Camera;
}

// Colours, light and air of the whole picture. Menus ask for the garage's scheme, a race for that of its hour and weather;
// pieces of a track may blend towards another. Schemes are loaded when first needed and kept until Clear.
class ColorGradeManager : public MonoSingleton<ColorGradeManager>::Default {
 public:
  using Scheme = engine::Ref<ColorGradeScheme>;
  static engine::Static<engine::Event<Scheme>> ActiveSchemeChanged;  // after each one that was applied

  static COLORGRADE_ENVIRONMENT CurrentEnvironment();
  static void SetEnvironment(COLORGRADE_ENVIRONMENT environment);  // only notes it
  static void EnableGrading();
  static void DisableGrading();
  static bool GradingEnabled();
  // An hour and weather that races may have there, by the game's generator as it is; None: there is none.
  static COLORGRADE_ENVIRONMENT RandomGradingFromEnviro(DLevel::eEnvironment enviro);

  // forced: also if it is the current one, with fields that changed
  void ApplyScheme(COLORGRADE_ENVIRONMENT environment, bool forceUpdate);
  // Right after the scheme that it starts from was applied by force. It is no change of scheme.
  void LerpScheme(COLORGRADE_ENVIRONMENT towards, float p);
  Scheme ActiveScheme();  // in a race that of its environment; none before the first
  Scheme LastAppliedScheme() const { return activeScheme; }
  void Clear();
  void RemoveGarageScheme();
  void ForceUpdateHalfNow(bool value);  // to compare: all values of the active scheme by half
  // For makers of looks: one value of all enviroMaterials, or of those alone in which it is `valueMask` now.
  void BatchFloatOnMaterial(const std::string& valueName, float val, std::optional<float> valueMask = {});
  std::vector<engine::Ref<engine::Material>> enviroMaterials;
  void ApplyCameraSettings(engine::Ref<engine::Camera> camera);  // its sky
  void ApplyCameraSettings(engine::Ref<engine::Camera> camera, Scheme scheme);

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override { Clear(); }

 private:
  static Scheme Load(COLORGRADE_ENVIRONMENT environment);
  void TurnSun(const ColorGradeScheme& scheme, COLORGRADE_ENVIRONMENT environment);

  std::map<COLORGRADE_ENVIRONMENT, Scheme> colorGradeTable;  // none: could not be loaded
  Scheme activeScheme;
};
