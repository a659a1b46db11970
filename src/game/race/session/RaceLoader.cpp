#include "game/race/session/RaceLoader.h"
#include <malloc.h>
#include "core/QuonLog.h"
#include "engine/interface/PictureCache.h"
#include "engine/render/Quality.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/boot/Splash.h"
#include "game/meta/events/OpponentData.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RacePreparation.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleAssetManager.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleMaterialCache.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/RemoteImages.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;
using KovraEngine::RaceCinematics;

Ref<RunningRoutine> RaceLoader::LoadRaceAndStart(Row<DRace> race, const RaceLoadOptions& options) {
  Ref<RaceLoader> loader = Instance();
  if (!loader) return nullptr;
  if (loader->mRaceActive && !options.ForceUnloadCurrentRace) {
    // This text is fixed.
    LogError(
        "[RaceLoader] Another race is currently active. Only once race can loaded at a time. Ensure UnloadRace() is called first "
        "before loading a new race.");
    return nullptr;
  }
  if (loader->mLoadRaceRoutine) loader->mLoadRaceRoutine->Stop();  // the replaced race may still be loading
  FTUETracker::StartFTUERace(race);
  loader->mLoadRaceRoutine = loader->StartRoutine(loader->LoadRaceAndStartImmediately(race, options));
  return loader->mLoadRaceRoutine;
}

// Loads the race, fades over to it and starts it. If that fails, returns to the menus.
Routine RaceLoader::LoadRaceAndStartImmediately(Row<DRace> race, RaceLoadOptions options) {
  UI::Spinner::Show();
  bool isStarted = false;
  try {
    co_await LoadRace(race, options);
    UI::Spinner::Hide();  // the spinner takes a second to fade out, and must not show over the race
    co_await TransitionToRace();
    isStarted = true;
  } catch (const std::exception& error) {
    LogError("[RaceLoader] " + race->id + " can't be started: " + error.what());
  }
  if (!isStarted) co_await ReturnToMenus();
  UI::Spinner::Hide();
}

// ---- loading

// Returns the damage with which the player's car starts, from 0 to 1.
static float InitialDamage(const RaceLoadOptions& options) {
  if (options.InitialCarDamage >= 0) return options.InitialCarDamage;
  const Row<DGameMode> mode = Progress().currentGameMode;
  const Shared<UserCarData> car = mode ? mode->GetPlayerCarData(Progress().currentRace) : nullptr;
  return car ? car->Damage() : 0;
}

Routine RaceLoader::LoadRace(Row<DRace> race, RaceLoadOptions options) {
  while (mUnloadRaceRoutine) co_await NextFrame();  // it would deactivate this race, too
  mRaceActive = true;
  RacePreparation::Begin(race);
  if (options.ShowLoadingScreen) co_await ShowLoadingScreen(race);
  if (mCurrentRace) co_await InternalUnloadRace({.deactivateRace = false});

  mIsRetry = race == mCurrentRace && mCurrentMission == Progress().currentMission;
  mRaceLoaded = false;
  mCurrentRace = race;
  mCurrentMission = Progress().currentMission;

  if (!Progress().IsServerAwareOfRace()) co_await SendRaceStart();
  co_await ClearUnusedResourcesAndMemory({});
  co_await LoadGhostData(race);
  co_await SetUpRace(InitialDamage(options));

  const Ref<RaceCinematics> cinematics = RaceCinematics::Instance();
  const Ref<RunningRoutine> loadingCinematics = cinematics ? cinematics->Load() : nullptr;
  while (loadingCinematics) co_await NextFrame();
  mRaceLoaded = true;
  RaceLoaded(race);
}

// Sets up the race that will be driven. In versus races, this is the race that the server has drawn, not the chosen race.
Routine RaceLoader::SetUpRace(float initialDamage) {
  const Row<DRace> drivenRace = Progress().currentRace;
  const Row<DGameMode> mode = Progress().currentGameMode;
  const Shared<DGhost> player = OpponentData::GetPlayerGhost(drivenRace, initialDamage);
  const auto request = Resources::LoadAsync<GameEngine>("GameEngine");
  while (!request->IsDone()) co_await NextFrame();
  const Ref<GameEngine> controller = LoadGameEngine();
  if (!controller) {
    LogError("<color=red>*** FATAL ***</color> GameEngine could not be Loaded!");  // this text is fixed
    throw std::runtime_error("there is no race controller");
  }

  controller->preppedAutoRestart = false;
  const std::vector<Shared<DGhost>> ghosts = mode ? mode->GetOpponentGhosts() : std::vector<Shared<DGhost>>();
  const int seed = mCurrentRace->raceSeed;  // the chosen race has the server's seed, even if a different race is driven
  // This call needs a line of its own, see docs/engine.md.
  Routine setup = controller->SetupRaceAsync(drivenRace, player, ghosts, seed);
  co_await setup;
  if (controller->raceSetupState() != GameEngine::RaceSetupState::Complete) throw std::runtime_error("its set-up failed");
}

Routine RaceLoader::ShowLoadingScreen(Row<DRace> race) {
  const Ref<UIScreenBase> loading = UIScreenManager::GetLoadingScreen();
  if (!loading) co_return;
  loading->ParseHistoryTag(race);  // tells the loading screen which race to announce
  const UIScreenType previousScreen = UIScreenManager::CurrentScreen();
  co_await loading->SetScreenState(UIScreenBase::ScreenState::Open, {});
  UIScreenManager::ForceCloseAllScreensExcept(UIScreenType::Loading);
  UIScreenManager::DestroyScreen(previousScreen);
  UIPopupManager::CloseAllActivePopups();
  // Switching the screen off and on scrolls its lists, such as the tips, back to the beginning.
  loading->object->SetActive(false);
  loading->object->SetActive(true);
}

Routine RaceLoader::SendRaceStart() {
  if (Storage::User().TutorialData().IsTutorialInProgress(Tutorial::Training))
    QuonLog::LogError("Race not active. App must re-send race start call to server.");
  const auto isWaiting = std::make_shared<bool>(true);
  // Ends the wait when the server has answered, also after errors, which the game mode reports.
  const delegateLoaded onAnswer(this, [isWaiting](Row<DServerCall>, int) { *isWaiting = false; });
  Progress().currentGameMode->StartRace(onAnswer);
  while (*isWaiting) co_await NextFrame();
}

Routine RaceLoader::LoadGhostData(Row<DRace> race) {
  if (!race->IsModeEndlessDistance() || !race->gameMode || !race->gameMode->HasGhostReplays()) co_return;
  co_await race->gameMode->AddGhostLoadTasks(mGhostLoader.get(), this);
  co_await mGhostLoader->LoadAsync();
}

Ref<GameEngine> RaceLoader::LoadGameEngine() {
  Ref<GameEngine> controller;
  if (!GameEngine::TryGetInstance(controller))
    if (Ref<GameEngine> prefab = Resources::Load<GameEngine>("GameEngine")) controller = prefab->object->Copy()->Get<GameEngine>();
  if (controller) controller->object->SetActive(true);
  return controller;
}

// ---- from the menus to the race

Routine RaceLoader::TransitionToRace() {
  if (!CurrentRaceHasLoaded())
    throw std::logic_error("TransitionToRace() called before race has been loaded. Ensure LoadRace() has been called first.");
  constexpr float fadeDuration = .5f;    // s
  constexpr float blackDuration = .25f;  // s
  const Ref<UIScreenBase> loading = UIScreenManager::GetLoadingScreen();
  if (loading) co_await loading->WaitUntilRead();
  co_await UI::Fader::WaitFadeToBlack(fadeDuration);
  co_await NextFrame();  // draws the black picture before the screens change

  UIScreenManager::ShowLoadingScreen(false, Transition::Instant);
  // After a retry, the back key must not lead to the old results.
  UIScreenManager::SwitchScreenInstant(
      UIScreenType::Game, {.recordScreenHistory = UIScreenManager::CurrentScreen() != UIScreenType::GameEnd});
  UIScreenManager::CacheScreen(UIScreenType::GameEnd);
  // Unloads what only the menus needed. This can affect the cars, so they get their materials again.
  co_await ClearUnusedResourcesAndMemory({.unloadTexturesAndMaterials = true});
  GameEngine::Instance()->CarManager()->SetupCarMaterials();
  co_await ClearUnusedResourcesAndMemory({});

  if (Splash::IsInstantiated()) QuonLog::Log("Race Loader is waiting for splash screen to close");
  while (Splash::IsInstantiated() && !Splash::MinimumTimeMet()) co_await NextFrame();
  co_await Seconds(blackDuration);

  UI::Fader::FadeToClear(fadeDuration);
  UIScreenManager::ActivateBGCamera(false);
  GameEngine::Instance()->StartRace();
  if (loading) co_await loading->SetScreenState(UIScreenBase::ScreenState::Closed, {});
}

Routine RaceLoader::ClearUnusedResourcesAndMemory(Clearing options) {
  if (options.unloadTexturesAndMaterials) {
    RemoteImageDatabase::UnloadAllTextureData();
    Assets::UnloadAllResourceTexture();
    CarThumbs::UnloadOldThumbs();
    ClearPictureCacheIfNearlyFull();
  }
  co_await Resources::UnloadUnused();
  co_await NextFrame();
  if (options.unloadTexturesAndMaterials) malloc_trim(0);  // returns freed memory to the system
}

// ---- back to the menus

Ref<RunningRoutine> RaceLoader::UnloadRace() {
  if (mLoadRaceRoutine) {
    mLoadRaceRoutine->Stop();
    UI::Spinner::Hide();  // the stopped routine can't hide the spinner any more
  }
  mLoadRaceRoutine = nullptr;
  if (!mUnloadRaceRoutine) mUnloadRaceRoutine = StartRoutine(InternalUnloadRace({.deactivateRace = true}));
  return mUnloadRaceRoutine;
}

Routine RaceLoader::ReturnToMenus() {
  co_await InternalUnloadRace({.deactivateRace = true});
  if (!Storage::User().TutorialData().CheckTutorialAtStartup())
    UIScreenManager::SwitchScreen(UIScreenType::Home, {.forceIfTransitioning = true});
}

void RaceLoader::UnloadGameEngine() {
  if (!GameEngine::IsInstantiated()) return;
  const Ref<GameEngine> controller = GameEngine::Instance();
  if (auto camera = controller->Camera()) camera->object->SetActive(false);
  controller->Shutdown();
  controller->object->Destroy();
}

// Unloads the race over several frames, so that the interface keeps moving.
Routine RaceLoader::InternalUnloadRace(Unloading options) {
  mGhostLoader->ClearTasks();
  if (RaceCinematics::IsInstantiated()) RaceCinematics::Instance()->Unload();
  UnloadGameEngine();
  // A race screen that is closing isn't destroyed here, since it waits for this routine.
  const bool isClosing = options.deactivateRace && UIScreenManager::CurrentScreen() == UIScreenType::Game;
  if (!isClosing) UIScreenManager::DestroyScreen(UIScreenType::Game);
  UIScreenManager::ActivateBGCamera(true);
  co_await NextFrame();

  KovraAudio::AudioManager::UnloadRace();
  co_await NextFrame();

  if (ColorGradeManager::IsInstantiated()) ColorGradeManager::Instance()->Clear();
  VehicleMaterialCache::Clear();
  KovraEngine::Vehicles::VehicleBuilder::CancelAllBuildTasks();
  if (options.deactivateRace) {  // frees most of the race's memory; the next race uses other assets
    for (const char* folder : {"Development/Trackpieces", "Track", "Tracks"}) Resources::UnloadFolder(folder);
    KovraEngine::Vehicles::VehicleAssetManager::UnloadIdle();
  }
  co_await ClearUnusedResourcesAndMemory({.unloadTexturesAndMaterials = true});

  const Row<DRace> race = mCurrentRace;
  if (options.deactivateRace) {
    mRaceLoaded = mRaceActive = false;
    mCurrentMission = nullptr;
    mCurrentRace = nullptr;
  }
  co_await NextFrame();
  if (race) RaceUnloaded(race);
}
