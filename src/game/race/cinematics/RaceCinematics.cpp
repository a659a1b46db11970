#include "game/race/cinematics/RaceCinematics.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/storage/Resources.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/race/session/intros/TrackShowcaseRaceIntro.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine {

REGISTER(RaceCinematics);

void RaceCinematics::OnAwake() {
  object->KeepAcrossScenes();
  GameEvents::EngineStateChanged.Add<&RaceCinematics::OnEngineStateChanged>(this);
}

// ---- loading

static std::string NameOf(BIOME biome) { return std::string(engine::EnumNames<BIOME>::Of(biome)); }
static std::string BackdropPath(BIOME biome) { return ResourceDirectory::engineRaceFinish + "RaceFinishBackdrop_" + NameOf(biome); }

Ref<engine::RunningRoutine> RaceCinematics::Load() {
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level) return nullptr;
  mEndBiome = level->EndBiome();
  mBackdropBiome = mEndBiome;
  mHasTriedVehicle = false;

  // These tasks run in parallel.
  EnqueueTask([this] { return LoadVehicle(); });
  EnqueueTask([this] { return LoadTrackShowcase(); });
  EnqueueTask([this] { return LoadBackdrop(); });
  EnqueueTask(
      [this] { return LoadScene(ResourceDirectory::engineRaceFinish + "RaceFinishAnimation_RaceWin", &mOutroAnimationWin); });
  EnqueueTask(
      [this] { return LoadScene(ResourceDirectory::engineRaceFinish + "RaceFinishAnimation_RaceLost", &mOutroAnimationLose); });
  return ResourceLoaderSingleton::Load();
}

void RaceCinematics::OnUnload() {
  mRaceOutro = nullptr;
  if (mRaceIntro) mRaceIntro->object->Destroy();
  for (auto* scene : {&mOutroAnimationWin, &mOutroAnimationLose, &mOutroBackdrop})
    if (*scene) (*scene)->Destroy();
  if (mVehicle) mVehicle->object->Destroy();
}

// Builds a second copy of the player's car.
engine::Routine RaceCinematics::LoadVehicle() {
  const std::string descriptor = GameEngine::PlayerCar()->customiseData;
  const Row<DLevel> level = GameEngine::currentRace->Level();
  const Vehicles::VehicleBuildOptions options{.Purpose = DPurpose::ePurpose::opponent,
      .Environment = level ? level->environment : DLevel::eEnvironment::LosAngeles,
      .Quality = UserSettingsData::Quality(),
      .OptimizeVisuals = true};
  const Vehicles::VehicleBuilder::Task task = Vehicles::VehicleBuilder::BuildAsync(descriptor, options);
  while (!task->IsCompleted()) co_await engine::NextFrame();
  mHasTriedVehicle = true;
  if (!task->IsSuccess()) {
    engine::LogError("[RaceCinematics] The player's car can't be built: " + descriptor);
    co_return;
  }
  mVehicle = task->Vehicle();
  mVehicle->object->KeepAcrossScenes();

  // The car is active for one frame, so that it initialises itself.
  constexpr engine::Vector3 outOfSight{9000, -9000, -9000};
  mVehicle->object->Transform()->SetPosition(outOfSight);
  mVehicle->object->SetActive(true);
  co_await engine::NextFrame();
  if (mVehicle) mVehicle->object->SetActive(false);
}

// Loads a copy of a scene. `copy` stays null if the scene doesn't exist.
engine::Routine RaceCinematics::LoadScene(std::string path, Ref<SceneObject>* copy) {
  const auto load = engine::Resources::LoadAsync<SceneObject>(path, engine::LoadPriority::Highest);
  while (!load->IsDone()) co_await engine::NextFrame();
  if (!load->Result()) co_return;
  *copy = load->Result()->Copy(object);
  (*copy)->SetActive(false);
}

// A biome without a backdrop of its own gets that of the river.
engine::Routine RaceCinematics::LoadBackdrop() {
  co_await LoadScene(BackdropPath(mBackdropBiome), &mOutroBackdrop);
  if (!mOutroBackdrop) co_await LoadScene(BackdropPath(BIOME::LA_River), &mOutroBackdrop);
}

// ---- track showcase

// Returns the name of the track showcase that the race specifies, or else the name that the level specifies. If neither specifies a
// name, but the race requests a showcase, returns the name of the first biome. Empty: no showcase.
static std::string ShowcaseName(const LevelController& level) {
  std::string name;
  bool isRequested = false;
  DRace::TryGetTrackShowcaseTemplateId(GameEngine::currentRace, /*out*/ name, /*out*/ isRequested);
  if (name.empty()) name = level.trackShowCaseTemplate;
  if (engine::EqualIgnoringCase(name, "none")) return {};
  return name.empty() && isRequested ? NameOf(level.StartBiome()) : name;
}

engine::Routine RaceCinematics::LoadTrackShowcase() {
  if (TrackShowcaseRaceIntro::IsHidden()) co_return;
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  const std::string name = ShowcaseName(*level);
  const std::string fallback = NameOf(level->StartBiome());
  if (name.empty()) co_return;
  co_await LoadShowcase(name);
  if (!mRaceIntro && name != fallback) {
    engine::LogError("[RaceCinematics] Falling back to biom track showcase: " + fallback);
    co_await LoadShowcase(fallback);
  }
  if (!mRaceIntro) co_return;
  while (!mHasTriedVehicle) co_await engine::NextFrame();
  mRaceIntro->SetVehicle(mVehicle);
}

engine::Routine RaceCinematics::LoadShowcase(std::string name) {
  if (!name.starts_with("TrackShowcase_")) name = "TrackShowcase_" + name;
  engine::LogInfo("[RaceCinematics] Loading track showcase: " + name);
  const std::string path = ResourceDirectory::engineTrackShowcase + name;
  Ref<SceneObject> showcase;
  co_await LoadScene(path, &showcase);
  if (showcase) mRaceIntro = showcase->Get<TrackShowcaseRaceIntro>(engine::Scope::Self, engine::Inactive::Include);
  else engine::LogError("[RaceCinematics] Track showcase not found: " + path);
}

// ---- outro

// When the race ends, chooses the biome for the outro: that of the current track piece. A race can end far from the end of the
// road, by the last takedown or a time limit.
void RaceCinematics::OnEngineStateChanged(const EngineStateEvent& event) {
  if (event.newState != ENGINESTATE::wonLevel && event.newState != ENGINESTATE::lostLevel) return;
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level || !level->trackManager || level->endRaceBiomeOverride != BIOME::NA) return;
  if (const auto piece = level->trackManager->ActiveCurrentTrackPiece()) mEndBiome = piece->coreBiome;
}

void RaceCinematics::ChangeBackdrop(BIOME biome) {
  if (biome == mBackdropBiome) return;
  mBackdropBiome = biome;
  const auto backdrop = engine::Resources::Load<SceneObject>(BackdropPath(biome));
  if (!backdrop) return;
  if (mOutroBackdrop) mOutroBackdrop->Destroy();
  mOutroBackdrop = backdrop->Copy(object);
}

// Without a car or a scene, there is no outro, and CinematicStarted isn't raised.
engine::Routine RaceCinematics::PlayOutro(bool win) {
  const Ref<SceneObject> scene = win ? mOutroAnimationWin : mOutroAnimationLose;
  if (!mVehicle || !scene) co_return;
  ChangeBackdrop(mEndBiome);
  if (mOutroBackdrop) mOutroBackdrop->SetActive(true);
  if (ColorGradeManager::IsInstantiated())  // removes the colours that pieces of road have blended in
    ColorGradeManager::Instance()->ApplyScheme(ColorGradeManager::CurrentEnvironment(), {.forceUpdate = true});

  scene->SetActive(true);
  mRaceOutro = scene->Get<RaceFinishAnimation>();
  if (!mRaceOutro) co_return;
  if (const auto shadows = ShadowProjectionManager::InstanceOrDefault()) shadows->SetCoreObject(mVehicle->object);
  co_await mRaceOutro->SetupAndPlay(mVehicle);
  if (mVehicle) CinematicStarted();
}

}  // namespace KovraEngine
