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

static constexpr engine::LoadPriority loadPriority = engine::LoadPriority::Highest;
static std::string NameOf(BIOME biome) { return std::string(engine::EnumNames<BIOME>::Of(biome)); }

void RaceCinematics::OnAwake() {
  object->KeepAcrossScenes();
  GameEvents::EngineStateChanged.Add<&RaceCinematics::OnEngineStateChanged>(this);
}
void RaceCinematics::OnDestroyed() { GameEvents::EngineStateChanged.Remove<&RaceCinematics::OnEngineStateChanged>(this); }

Ref<engine::RunningRoutine> RaceCinematics::Load() {
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level) return nullptr;
  const BIOME endBiome = level->EndBiome();
  mEndBiome = endBiome;
  mBackdropBiome = endBiome;
  mHasTriedVehicle = false;
  const std::string descriptor = GameEngine::PlayerCar()->customiseData;
  const std::string finishPath = ResourceDirectory::engineRaceFinish + "RaceFinishAnimation_Race";

  // These tasks run in parallel.
  EnqueueTask([this, descriptor] { return LoadVehicle(descriptor); });
  EnqueueTask([this] { return LoadTrackShowcase(); });
  EnqueueTask([this, endBiome] { return LoadBackdrop(endBiome); });
  EnqueueTask([this, finishPath] { return LoadScene(finishPath + "Win", &mOutroAnimationWin); });
  EnqueueTask([this, finishPath] { return LoadScene(finishPath + "Lost", &mOutroAnimationLose); });
  return ResourceLoaderSingleton::Load();
}

void RaceCinematics::OnUnload() {
  mRaceOutro = nullptr;
  if (mRaceIntro) mRaceIntro->object->Destroy();
  for (auto* scene : {&mOutroAnimationWin, &mOutroAnimationLose, &mOutroBackdrop})
    if (*scene) (*scene)->Destroy();
  if (mVehicle) mVehicle->object->Destroy();
}

// ---- loading

engine::Routine RaceCinematics::LoadVehicle(std::string descriptor) {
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
  // The car is active for one frame, so that it initialises itself. Meanwhile, it is far from the race, out of sight.
  mVehicle->object->Transform()->SetPosition({9000, -9000, -9000});
  mVehicle->object->SetActive(true);
  co_await engine::NextFrame();
  if (mVehicle) mVehicle->object->SetActive(false);
}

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
  const LevelController& level = *GameEngine::Instance()->Level();
  const std::string name = ShowcaseName(level);
  if (name.empty()) co_return;
  // If this showcase is missing, loads the showcase of the first biome instead, unless both are the same.
  const bool isFallbackItself = name == NameOf(level.StartBiome());
  co_await LoadShowcase(name, isFallbackItself ? Fallback::None : Fallback::StartBiome);
}

engine::Routine RaceCinematics::SetUpShowcase(Ref<TrackShowcaseRaceIntro> showcase) {
  mRaceIntro = showcase->object->Copy(object)->Get<TrackShowcaseRaceIntro>(engine::Scope::Self, engine::Inactive::Include);
  mRaceIntro->object->SetActive(false);
  while (!mHasTriedVehicle) co_await engine::NextFrame();
  mRaceIntro->SetVehicle(mVehicle);
}

engine::Routine RaceCinematics::LoadShowcase(std::string name, Fallback fallback) {
  if (!name.starts_with("TrackShowcase_")) name = "TrackShowcase_" + name;
  engine::LogInfo("[RaceCinematics] Loading track showcase: " + name);
  const std::string path = ResourceDirectory::engineTrackShowcase + name;
  const auto load = engine::Resources::LoadAsync<TrackShowcaseRaceIntro>(path, loadPriority);
  while (!load->IsDone()) co_await engine::NextFrame();
  if (load->Result()) {
    co_await SetUpShowcase(load->Result());
    co_return;
  }
  engine::LogError("[RaceCinematics] Track showcase not found: " + path);
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (fallback == Fallback::None || !level) co_return;
  const std::string biome = NameOf(level->StartBiome());
  engine::LogError("[RaceCinematics] Falling back to the track showcase of the biome " + biome);
  co_await LoadShowcase(biome, Fallback::None);
}

engine::Routine RaceCinematics::LoadScene(std::string path, Ref<SceneObject>* destination) {
  const auto load = engine::Resources::LoadAsync<SceneObject>(path, loadPriority);
  while (!load->IsDone()) co_await engine::NextFrame();
  if (!load->Result()) co_return;
  *destination = load->Result()->Copy(object);
  (*destination)->SetActive(false);
}

static std::string BackdropPath(BIOME biome) { return ResourceDirectory::engineRaceFinish + "RaceFinishBackdrop_" + NameOf(biome); }

engine::Routine RaceCinematics::LoadBackdrop(BIOME biome) {
  co_await LoadScene(BackdropPath(biome), &mOutroBackdrop);
  // A biome without a backdrop of its own gets that of the river.
  if (!mOutroBackdrop && biome != BIOME::LA_River) co_await LoadScene(BackdropPath(BIOME::LA_River), &mOutroBackdrop);
}

// ---- outro

// Chooses the biome for the outro when the race ends. It is that of the current track piece, since a race can end far from the end
// of the road, by the last takedown or a time limit.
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

// Without a car or a scene, there is no outro, and CinematicStarted isn't sent.
engine::Routine RaceCinematics::PlayOutro(bool win) {
  const Ref<SceneObject> scene = win ? mOutroAnimationWin : mOutroAnimationLose;
  if (!mVehicle || !scene) co_return;
  ChangeBackdrop(mEndBiome);
  if (mOutroBackdrop) mOutroBackdrop->SetActive(true);
  if (ColorGradeManager::IsInstantiated())  // removes the colours that pieces of road have blended in
    ColorGradeManager::Instance()->ApplyScheme(ColorGradeManager::Instance()->CurrentEnvironment(), {.forceUpdate = true});
  scene->SetActive(true);
  mRaceOutro = scene->Get<RaceFinishAnimation>();
  if (!mRaceOutro) co_return;
  if (const auto shadows = ShadowProjectionManager::InstanceOrDefault()) shadows->SetCoreObject(mVehicle->object);
  co_await mRaceOutro->SetupAndPlay(mVehicle);
  if (mVehicle) CinematicStarted();
}

}  // namespace KovraEngine
