/*
 * Loads colour schemes, applies or blends them, and tells the race and its listeners. ApplyScheme
 * is the main path: it gets the scheme from colorGradeTable or the resources, records it as
 * current, applies its settings, updates the race and sends ActiveSchemeChanged. The current
 * environment is static and can be changed on its own, so it may differ from that of
 * lastAppliedScheme. ActiveScheme asks the race first, and the sky functions build on it.
 */
#include "game/race/effects/ColorGradeManager.h"
#include "core/RandomNorv.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/storage/Resources.h"
#include "game/race/track/LevelController.h"

using engine::LogError, engine::LogInfo, engine::Ref;

static engine::Static<COLORGRADE_ENVIRONMENT> currentEnvironment{COLORGRADE_ENVIRONMENT::None};
static engine::Static<bool> gradingEnabled;
engine::Static<engine::Event<ColorGradeManager::Scheme>> ColorGradeManager::ActiveSchemeChanged;

static std::string NameOf(COLORGRADE_ENVIRONMENT environment) {
  return std::string(engine::EnumNames<COLORGRADE_ENVIRONMENT>::Of(environment));
}

COLORGRADE_ENVIRONMENT ColorGradeManager::CurrentEnvironment() { return currentEnvironment; }
void ColorGradeManager::SetEnvironment(COLORGRADE_ENVIRONMENT environment) { currentEnvironment = environment; }

// The flag is for GradingEnabled, and the shaders get the same state as 1 or 0.
static void SetGrading(bool on) {
  static const engine::PropertyId grade = "_EngineGrade";
  gradingEnabled = on;
  engine::ShaderGlobals().SetFloat(grade, on);
}
void ColorGradeManager::EnableGrading() { SetGrading(true); }
void ColorGradeManager::DisableGrading() { SetGrading(false); }
bool ColorGradeManager::GradingEnabled() { return gradingEnabled; }

COLORGRADE_ENVIRONMENT ColorGradeManager::RandomGradingFromEnviro(DLevel::eEnvironment enviro) {
  using enum COLORGRADE_ENVIRONMENT;
  using Environment = DLevel::eEnvironment;
  static const std::map<Environment, std::vector<COLORGRADE_ENVIRONMENT>> gradings = {
      {Environment::LosAngeles, {cgScheme_LA, cgScheme_LADusk}},
      {Environment::Siberia, {cgScheme_siberiaB, cgScheme_SIOvercast, cgScheme_SIDay}},
      {Environment::Cuba, {cgScheme_cuba}},
      {Environment::Tokyo, {cgScheme_tokyo}},
  };
  const auto found = gradings.find(enviro);
  if (found == gradings.end()) return COLORGRADE_ENVIRONMENT::None;
  const std::vector<COLORGRADE_ENVIRONMENT>& choices = found->second;
  // The upper bound has to be exclusive: Siberia has three schemes, so its last valid index is 2.
  return choices[size_t(RandomNorv::Range(0, int(choices.size())))];
}

// ---- schemes

ColorGradeManager::Scheme ColorGradeManager::Load(COLORGRADE_ENVIRONMENT environment) {
  return engine::Resources::Load<ColorGradeScheme>("ColorManagement/Schemes/" + NameOf(environment));
}
ColorGradeManager::Scheme ColorGradeManager::FindOrLoad(COLORGRADE_ENVIRONMENT environment) {
  const auto entry = colorGradeTable.find(environment);
  if (entry != colorGradeTable.end()) return entry->second;
  const Scheme scheme = Load(environment);
  // A failed load is stored as null too, so later calls return null without trying again.
  // ApplyScheme does try again, and Clear forgets the failure.
  colorGradeTable[environment] = scheme;
  return scheme;
}

void ColorGradeManager::ApplyScheme(COLORGRADE_ENVIRONMENT environment, ColorSchemeOptions options) {
  if (environment == COLORGRADE_ENVIRONMENT::None) return LogError("ColorGradeManager.ApplyScheme() Assignment type is NONE");
  // The check of lastAppliedScheme matters after Clear, which leaves the current environment as it
  // was. Without it, the same environment couldn't be applied again.
  if (environment == CurrentEnvironment() && lastAppliedScheme && !options.forceUpdate) return;
  // A reference, so that the loaded scheme lands in the table. If loading fails, the null entry
  // stays, and LerpScheme recognises the failure by it.
  Scheme& entry = colorGradeTable[environment];
  if (!entry) entry = Load(environment);  // tries again if loading has failed before
  const Scheme scheme = entry;
  if (!scheme) return LogError("colorGradeTable[cgEnv] is null. (" + NameOf(environment) + " scheme not loaded)");

  // Reached only with a loaded scheme, so a failure leaves the previous scheme current. Both
  // values are set before the event, whose listeners read them.
  currentEnvironment = environment;
  lastAppliedScheme = scheme;
  // Has to come before ApplySettings, which would otherwise apply the values from before the
  // fields were read again.
  if (options.forceUpdate) scheme->UpdateValues();
  scheme->ApplySettings();
  ApplyToRace(*scheme, environment);
  ActiveSchemeChanged(scheme);
}

// Turns the level's sun, and tells the race its new time of day and weather.
void ColorGradeManager::ApplyToRace(const ColorGradeScheme& scheme, COLORGRADE_ENVIRONMENT environment) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Level() || !scheme.lightDirection) return;
  if (Ref<engine::Light> light = race->Level()->object->Get<engine::Light>(engine::Scope::Descendants))
    light->object->Transform()->SetForward(scheme.lightDirection->Forward());
  race->SetCGEnvironment(environment);
}

void ColorGradeManager::LerpScheme(COLORGRADE_ENVIRONMENT towards, float p) {
  if (!ActiveScheme()) return;  // blending starts from the scheme that is applied
  const auto entry = colorGradeTable.find(towards);
  // An absent entry means that loading hasn't been tried, and a null entry means that it failed.
  // Only the first case goes on to FindOrLoad.
  const bool hasFailedBefore = entry != colorGradeTable.end() && !entry->second;
  if (hasFailedBefore) return LogError("ColorGradeManager::LerpScheme: something went wrong loading it, bail.");
  const Scheme scheme = FindOrLoad(towards);
  if (!scheme) return LogError("ColorGradeManager::LerpScheme: > FAILED TO LOAD CG SCHEME: " + NameOf(towards));
  scheme->BlendSettings(p);
}

ColorGradeManager::Scheme ColorGradeManager::ActiveScheme() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return lastAppliedScheme;
  const COLORGRADE_ENVIRONMENT environment = race->CGEnvironment();
  if (environment == COLORGRADE_ENVIRONMENT::None) return nullptr;  // the race hasn't started
  // Loads the scheme if necessary but doesn't apply it, so the result can differ from
  // lastAppliedScheme. It is null if loading failed.
  return FindOrLoad(environment);
}

void ColorGradeManager::Clear() {
  lastAppliedScheme = nullptr;
  colorGradeTable.clear();
}
void ColorGradeManager::RemoveGarageScheme() {
  const auto garage = colorGradeTable.find(COLORGRADE_ENVIRONMENT::cgScheme_garage);
  if (garage == colorGradeTable.end()) return;
  // Compared before erasing, which invalidates the iterator. Another scheme that was applied in
  // the meantime stays the last one.
  if (lastAppliedScheme == garage->second) lastAppliedScheme = nullptr;
  colorGradeTable.erase(garage);
}

// ---- sky

void ColorGradeManager::ApplyCameraSettings(Ref<engine::Camera> camera) {
  if (camera) ApplyCameraSettings(camera, ActiveScheme());
}
void ColorGradeManager::ApplyCameraSettings(Ref<engine::Camera> camera, Scheme scheme) {
  if (!camera) return;
  Ref<engine::Skybox> sky = camera->object->Get<engine::Skybox>();
  if (!sky) sky = camera->object->Add<engine::Skybox>();
  // Without a scheme, the sky is switched off but keeps its old material. The camera is given a
  // Skybox if it has none.
  sky->SetEnabled(scheme && scheme->skyBoxMaterial);
  if (scheme) sky->material = scheme->skyBoxMaterial;
}

// ---- for the demo "grades"

// Stops at the first material without this property, since its name is probably misspelt.
void ColorGradeManager::BatchFloatOnMaterial(const std::string& valueName, float val, std::optional<float> valueMask) {
  int changed = 0, ignored = 0;
  for (const auto& material : enviroMaterials) {
    if (!material) continue;
    if (!material->HasProperty(valueName)) {
      LogError("### BatchFloatOnMaterial() material " + material->name + " doesn't have property: " + valueName);
      break;
    }
    // The comparison is exact: with a mask of 0.5, a material at 0.4 is counted as ignored and
    // keeps its value.
    if (valueMask && material->GetFloat(valueName) != *valueMask) {
      ++ignored;
      continue;
    }
    material->SetFloat(valueName, val);
    ++changed;
  }
  LogInfo(">>> " + std::to_string(changed) + " materials were changed. " +
      (valueMask ? std::to_string(ignored) + " materials were ignored due to not matching the value mask." : ""));
}

// ---- not called by the game yet

void ColorGradeManager::ForceUpdateHalfNow(bool halve) {
  if (!lastAppliedScheme) return;
  if (halve) lastAppliedScheme->UpdateValuesByHalf();
  else lastAppliedScheme->UpdateValues();
  // Sends no ActiveSchemeChanged, unlike ApplyScheme, so cameras and weather effects don't react
  // to it.
  lastAppliedScheme->ApplySettings();
}
