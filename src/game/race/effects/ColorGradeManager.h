#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"
#include "game/data/races/DLevel.h"
#include "game/race/effects/ColorGradeScheme.h"
#include "game/race/session/GameEngine.h"

namespace engine {
class Camera;
}

struct ColorSchemeOptions {
  bool forceUpdate = false;  // applies the scheme even if it is the current one, and updates its changed fields
};

// Manages colours, light and atmosphere of the whole picture. Menus use the garage's scheme, and a race the scheme of its time of
// day and weather; track pieces can blend towards another one. Schemes are loaded on first use and kept until Clear.
class ColorGradeManager : public MonoSingleton<ColorGradeManager>::Default {
 public:
  using Scheme = engine::Ref<ColorGradeScheme>;
  static engine::Static<engine::Event<Scheme>> ActiveSchemeChanged;  // sent whenever a scheme was applied

  static COLORGRADE_ENVIRONMENT CurrentEnvironment();
  static void SetEnvironment(COLORGRADE_ENVIRONMENT environment);  // only stores the value
  static void EnableGrading();
  // Returns a random time of day and weather that races can have in this environment, or None. Uses the game's random number
  // generator.
  static COLORGRADE_ENVIRONMENT RandomGradingFromEnviro(DLevel::eEnvironment enviro);

  void ApplyScheme(COLORGRADE_ENVIRONMENT environment, ColorSchemeOptions options = {});
  // Blends towards another scheme. Call it right after applying the initial scheme with forceUpdate. Doesn't count as a scheme
  // change.
  void LerpScheme(COLORGRADE_ENVIRONMENT towards, float p);
  Scheme ActiveScheme();  // in a race, the scheme of its environment; null before the first scheme
  Scheme LastAppliedScheme() const { return activeScheme; }
  void Clear();
  void RemoveGarageScheme();
  void ForceUpdateHalfNow(bool value);  // for comparison: halves all values of the active scheme
  // For artists: sets a value in all enviroMaterials, or only in those whose current value is valueMask.
  void BatchFloatOnMaterial(const std::string& valueName, float val, std::optional<float> valueMask = {});
  std::vector<engine::Ref<engine::Material>> enviroMaterials;
  void ApplyCameraSettings(engine::Ref<engine::Camera> camera);  // sets its sky
  void ApplyCameraSettings(engine::Ref<engine::Camera> camera, Scheme scheme);

  // ---- not called by the game yet
  static void DisableGrading();
  static bool GradingEnabled();

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override { Clear(); }

 private:
  static Scheme Load(COLORGRADE_ENVIRONMENT environment);
  Scheme FindOrLoad(COLORGRADE_ENVIRONMENT environment);  // tries to load each scheme only once
  void RotateSun(const ColorGradeScheme& scheme, COLORGRADE_ENVIRONMENT environment);

  std::map<COLORGRADE_ENVIRONMENT, Scheme> colorGradeTable;  // null if loading failed
  Scheme activeScheme;
};
