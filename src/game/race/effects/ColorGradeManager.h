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
  bool forceUpdate = false;  // applies the scheme even if it is the current one, and reads its fields again, which may have changed
};

// Manages colours, light and atmosphere of the whole picture. A COLORGRADE_ENVIRONMENT stands for a time of day and weather, and
// its ColorGradeScheme holds the look. Menus use the garage's scheme. Each race has its own scheme, and pieces of road can blend it
// with a second scheme. Schemes are loaded on first use and kept until Clear. ActiveScheme is what callers normally need.
class ColorGradeManager : public MonoSingleton<ColorGradeManager>::Default {
 public:
  using Scheme = engine::Ref<ColorGradeScheme>;
  static engine::Static<engine::Event<Scheme>> ActiveSchemeChanged;  // sent whenever a scheme was applied

  void ApplyScheme(COLORGRADE_ENVIRONMENT environment, ColorSchemeOptions options = {});
  // Environment of the last applied scheme, unless SetEnvironment has changed it.
  static COLORGRADE_ENVIRONMENT CurrentEnvironment();
  // Changes the current environment without applying its scheme. Call it after ApplyScheme if that scheme only belongs to a piece
  // of road, so that CurrentEnvironment still returns the level's.
  static void SetEnvironment(COLORGRADE_ENVIRONMENT environment);
  // Blends the current scheme with the scheme of `towards`. Call it right after ApplyScheme with forceUpdate, since it changes the
  // values that the scheme has set. Doesn't count as a scheme change. p: share of the second scheme, 0 to 1
  void LerpScheme(COLORGRADE_ENVIRONMENT towards, float p);

  // In a race, returns the race's scheme, loaded if necessary, or null while the race is being set up. Else returns the last
  // applied scheme.
  Scheme ActiveScheme();
  Scheme LastAppliedScheme() const { return lastAppliedScheme; }  // null before a scheme is applied, and after Clear

  void Clear();               // frees the memory of all schemes; call it after a race
  void RemoveGarageScheme();  // frees the memory of the garage's scheme; call it before a race

  void ApplyCameraSettings(engine::Ref<engine::Camera> camera);  // sets the camera's sky to that of the active scheme
  void ApplyCameraSettings(engine::Ref<engine::Camera> camera, Scheme scheme);

  // Returns a random time of day and weather that races can have in this place, or None. Uses the game's random number generator.
  static COLORGRADE_ENVIRONMENT RandomGradingFromEnviro(DLevel::eEnvironment enviro);

  static void EnableGrading();  // lets schemes affect the picture; called once at the start

  // ---- for the demo "grades"
  std::vector<engine::Ref<engine::Material>> enviroMaterials;
  // Sets a value in all enviroMaterials, or only in those whose current value is valueMask.
  void BatchFloatOnMaterial(const std::string& valueName, float val, std::optional<float> valueMask = {});

  // ---- not called by the game yet
  static void DisableGrading();
  static bool GradingEnabled();
  void ForceUpdateHalfNow(bool halve);  // true halves all values of the last applied scheme, for comparison

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override { Clear(); }

 private:
  static Scheme Load(COLORGRADE_ENVIRONMENT environment);
  Scheme FindOrLoad(COLORGRADE_ENVIRONMENT environment);  // tries to load each scheme only once
  static void ApplyToRace(const ColorGradeScheme& scheme, COLORGRADE_ENVIRONMENT environment);

  std::map<COLORGRADE_ENVIRONMENT, Scheme> colorGradeTable;  // null if loading failed
  Scheme lastAppliedScheme;
};
