/*
 * Runs one test race at a time from a profile: it loads the race controller, builds the car, race
 * and rivals, applies the profile's settings, then waits for the setup and starts the race.
 * Starting and restarting are coroutines that spread over several frames, while stopping happens
 * at once. Settings of the level can't be applied up front, so they follow when the engine reports
 * that a race is starting, which also covers restarts. The loaded flag, the log and the saved
 * sensitivity link these steps.
 */
#include "tools/tester/EngineTestController.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/takedowns/EndlessTakedownModeOverride.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine {

REGISTER(EngineTestController);

using ProfileQuery = EngineTestProfileExtensions;  // reads settings of a profile; those of disabled modules count as not set
using Profile = EngineTestProfile;

void EngineTestController::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(soundVolume);
  FIELD(musicVolume);
}
void EngineTestController::AtCreation() {
  cam = object->Get<engine::Camera>(engine::Scope::Descendants, engine::Inactive::Include);
  GameEvents::EngineStateChanged.Add<&EngineTestController::OnEngineStateChange>(this);
  GameEvents::EngineHUDEventTriggered.Add<&EngineTestController::OnHUDEvent>(this);
}
// Covers a tester that is destroyed without StopRace, which would otherwise leave the profile's
// sensitivity in the player's settings.
void EngineTestController::AtDestruction() { RestoreSensitivity(); }

void EngineTestController::ShowOwnCamera(bool show) {
  if (cam) cam->object->SetActive(show);
}
void EngineTestController::SetRaceLoaded(bool to) {
  raceLoaded = to;
  ShowOwnCamera(!to);
}

// A race that restarts by itself also needs the tester's camera while it loads.
void EngineTestController::OnEngineStateChange(const EngineStateEvent& event) {
  // Switches only the camera and leaves raceLoaded alone, so RaceLoaded() stays true while a race
  // restarts by itself.
  if (event.newState == ENGINESTATE::loading || event.newState == ENGINESTATE::reload) ShowOwnCamera(true);
  else if (event.newState == ENGINESTATE::starting) {
    ShowOwnCamera(false);
    if (currentProfile) ApplyProfileToLevel();
  }
}

void EngineTestController::OnHUDEvent(const EngineHUDEvent& event) {
  if (event.eventType == HUD_EVENT_TYPE::raceExtenderShown && autoExtend) GameEngine::Instance()->RaceExtenderAccept(/*health=*/1);
}

// ---- start

engine::LogListener::Handler EngineTestController::LogCollector() {
  // Emptied here rather than in the handler, so each start or restart begins with a blank log. The
  // handler captures this, so the listener that holds it must not outlive the controller.
  log.clear();
  return [this](engine::LogLevel level, const std::string& line) {
    if (level == engine::LogLevel::Info) return;
    log += (level == engine::LogLevel::Warning ? "[Warning] - " : "[Error] - ") + line + "\n";
  };
}

engine::Routine EngineTestController::StartRaceAsync(engine::Shared<Profile> profile) {
  // Cleared before anything can fail, so that each early exit leaves RaceLoaded() false.
  SetRaceLoaded(false);
  // Lives in the coroutine's frame until the awaited setup has ended, and so also collects what is
  // logged in later frames.
  const engine::LogListener listener(LogCollector(), engine::LogListener::OnlyListens);
  if (!profile) {
    engine::LogError("Could not start Race. No Test Profile found!");
    co_return;
  }
  engine::Routine start = SetupAndStartRace(profile);
  co_await start;
}

engine::Routine EngineTestController::SetupAndStartRace(engine::Shared<Profile> profile) {
  if (engine::Clock::isRealTime) {  // in a window, the race controller is loaded in the background, as when a menu starts a race
    const auto loading = engine::Resources::LoadAsync<GameEngine>("GameEngine");
    while (!loading->IsDone()) co_await engine::NextFrame();
  }
  const Ref<GameEngine> race = RaceLoader::LoadGameEngine();
  if (!race) {
    engine::LogError("GameEngine could not be loaded!");
    co_return;
  }
  // Removes the takedown settings of the last race; GetRace may create new ones.
  for (auto& mode : SceneObject::AllInScenes<EndlessTakedownModeOverride>(engine::Inactive::Include)) mode->object->Destroy();

  const int trackSeed = ProfileQuery::ValueOrDefault(profile->gameplay, &Profile::Gameplay::trackSeed, -1);
  // The car comes first, because its performance index feeds both the race's difficulty and the
  // rivals.
  const engine::Shared<DGhost> player = GetPlayerCar(*profile);
  const Row<DRace> raceData = GetRace(*profile, trackSeed, player->carPI);
  // Has to follow GetRace, which writes the profile's own colorGradeOverride into a generated
  // race.
  if (!weather.empty()) raceData->colorGradeOverride = weather;
  const std::vector<engine::Shared<DGhost>> rivals = GetVersusRivals(*raceData, player->carPI);
  ApplySettings(*profile, *race);
  engine::Routine setup = race->SetupRaceAsync(raceData, player, rivals, trackSeed);
  co_await setup;
  // A failed setup shows only in this state. Leaving here keeps raceLoaded false and
  // currentProfile unchanged.
  if (race->raceSetupState() != GameEngine::RaceSetupState::Complete) {
    engine::LogError("Was not able to start GameEngine!");
    co_return;
  }
  // Set before StartRace, so that a starting event raised by that call already finds the new
  // profile.
  currentProfile = profile;
  race->StartRace();
  SetRaceLoaded(true);
}

void EngineTestController::ApplySettings(const Profile& profile, GameEngine& race) {
  // Must precede saving. If the player has 0.5 and the last profile set 0.8, a second profile
  // would otherwise save 0.8 as the player's own value.
  RestoreSensitivity();
  if (ProfileQuery::Greater(profile.controls, &Profile::Controls::sensitivity, 0)) {
    savedSensitivity = UserSettingsData::ControlSensitivty();
    UserSettingsData::SetControlSensitivty(profile.controls.sensitivity);
  }
  UserSettingsData::SetSfxVolume(soundVolume);
  UserSettingsData::SetMusicVolume(musicVolume);
  autoExtend = ProfileQuery::ValueOrDefault(profile.gameplay, &Profile::Gameplay::autoExtend, true);
  race.isTest = true;
  race.restartsAtEnd = ProfileQuery::ValueOrDefault(profile.gameplay, &Profile::Gameplay::autoRestart, true);
  race.useAIPlayer = ProfileQuery::True(profile.player, &Profile::Player::useAI);
  race.skipsIntro = ProfileQuery::True(profile.gameplay, &Profile::Gameplay::skipIntro);
  // This and the next setting are static and outlast a race, so they are written at each start,
  // even if the profile doesn't set them.
  DriftCar::DBES_raceDebug = ProfileQuery::True(profile.diagnostics, &Profile::Diagnostics::displayRaceRivalDebug);
  // 0: each rival keeps its own strength
  DriftCar::testingRelativePIOverride = ProfileQuery::ValueOrDefault(profile.rivals, &Profile::Rivals::relativePI, 0);
}

// The level can override an ability of all its cars. Sets this override from the profile; 0 removes it.
static void Override(float profileValue, float& levelValue, bool& isOverridden) {
  // A value of 1.2 is stored and switches the override on; 0 or less is stored too, but switches
  // it off.
  levelValue = profileValue;
  isOverridden = profileValue > 0;
}

// Applies the profile to the level. Each restart creates a new level.
void EngineTestController::ApplyProfileToLevel() {
  LevelController& level = *GameEngine::Instance()->Level();
  level.hollywoodEnabled =
      ProfileQuery::ValueOrDefault(currentProfile->gameplay, &Profile::Gameplay::hollywoodEnabled, level.hollywoodEnabled);
  const Profile::Cars& cars = currentProfile->cars;
  // A disabled module keeps the overrides that the level brings along, whereas an enabled one with
  // a value of 0 switches them off.
  if (!cars.enabled) return;
  Override(cars.speedOverride, level.CPSpeedP, level.OverrideCarSpeed);
  Override(cars.accelOverride, level.CPAccelP, level.OverrideCarAccel);
  Override(cars.handlingOverride, level.CPHandlingP, level.OverrideCarHandling);
  Override(cars.boostOverride, level.CPBoostSpeedP, level.OverrideCarBoost);
  // Speed and duration of the boost share one profile value and one flag, so this second call
  // can't contradict the first.
  Override(cars.boostOverride, level.CPBoostDurationP, level.OverrideCarBoost);
  Override(cars.armorOverride, level.CPArmourP, level.OverrideCarArmour);
  Override(cars.hittingPowerOverride, level.CPHittingPowerP, level.OverrideHittingPower);
  // Called last, when all values and flags of the level are in place.
  GameEngine::PlayerCar()->Handling()->SetLevelOverrideParams();
}

// ---- restarting and stopping

engine::Routine EngineTestController::ResetRaceAsync() {
  SetRaceLoaded(false);
  const engine::LogListener listener(LogCollector(), engine::LogListener::OnlyListens);
  Ref<GameEngine> race;
  if (!GameEngine::TryGetInstance(race)) co_return;
  race->Reset();
  while (race && race->raceSetupState() == GameEngine::RaceSetupState::Loading) co_await engine::NextFrame();
  // The reference is tested again after the wait, as StopRace can unload the race controller in
  // the meantime. Any state but Complete leaves the race marked as not loaded.
  if (race && race->raceSetupState() == GameEngine::RaceSetupState::Complete) SetRaceLoaded(true);
}

void EngineTestController::RestoreSensitivity() {
  if (savedSensitivity) UserSettingsData::SetControlSensitivty(*savedSensitivity);
  // Emptying it makes further calls harmless: they can't overwrite a sensitivity that the player
  // chooses later.
  savedSensitivity.reset();
}

void EngineTestController::StopRace() {
  SetRaceLoaded(false);
  // Kept for the next race, since the player may have changed the volumes in the pause menu
  soundVolume = UserSettingsData::SfxVolume();
  musicVolume = UserSettingsData::MusicVolume();
  // Unlike the volumes, a sensitivity changed during the race is dropped if the profile had
  // replaced the player's.
  RestoreSensitivity();
  if (RaceCinematics::IsInstantiated()) RaceCinematics::Instance()->Unload();
  RaceLoader::UnloadGameEngine();
  // Remembered so that audio which was off before stays off after the switching below.
  const bool isAudioEnabled = KovraAudio::AudioManager::IsAudioEnabled();
  KovraAudio::AudioManager::UnloadRace();
  KovraAudio::AudioManager::EnableAudio(false);  // stops all sounds
  KovraAudio::AudioManager::EnableAudio(isAudioEnabled);
  if (ColorGradeManager::IsInstantiated()) ColorGradeManager::Instance()->Clear();
  // Comes last, since resources that the race still holds wouldn't count as unused.
  engine::Resources::UnloadUnused();
}

}  // namespace KovraEngine
