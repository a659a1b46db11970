#include "app/ScreenSamples.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/garage/CarRevealScreen.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;
using KovraEngine::DriftCar;

// ---- a race

static Row<DMission> MissionWithMostOpponents() {
  Row<DMission> fullest;
  for (const Row<DMission> mission : Data_Missions::StoryMissions()) {
    if (!mission->race || mission->race->raceMode != DRace::eRaceMode::RaceAI) continue;
    if (!fullest || mission->race->numberOfOpponents > fullest->race->numberOfOpponents) fullest = mission;
  }
  return fullest;
}

// Selects a race as if the player had chosen its mission, and returns it.
static Row<DRace> SelectSampleRace() {
  const Row<DMission> mission = MissionWithMostOpponents();
  const Row<DMissionRace> race = mission->race;
  race->gameMode = mission;
  race->carOverride = "Car=skylineR34";  // the same car for all players
  race->SetAsCurrentRace(/*seedOverride=*/1);
  return race;
}

static void ShowLoading() {
  UIScreenManager::GetScreen<LoadingScreen>(UIScreenType::Loading)->SetRaceData(SelectSampleRace());
  UIScreenManager::ShowLoadingScreen(true, Transition::Animated);
}

// ---- the results of a race

static StatsTrackingManager& SampleStatistics() {
  static Static<StatsTrackingManager> statistics;  // the results screen keeps a reference to this object
  auto& sheet = Data_Gameplay::StatsTracking();
  statistics.SetStat(sheet.DriftTime(), 21.4f);  // s
  statistics.SetStat(sheet.AirTime(), 4.2f);     // s
  statistics.SetStat(sheet.Takedowns(), 3);
  statistics.SetStat(sheet.CloseCalls(), 11);
  return statistics;
}

namespace {
struct Finisher {
  const char* name;
  const char* car;
  int performanceIndex;
  float lapTime;  // s
};
}  // namespace

// The drivers of the sample race in finishing order. The first one is the player.
static constexpr Finisher finishers[] = {
    {.name = "You", .car = "Car=skylineR34", .performanceIndex = 600, .lapTime = 84.63f},
    {.name = "Mara", .car = "Car=gtx", .performanceIndex = 617, .lapTime = 86.5f},
    {.name = "Yuki", .car = "Car=civic", .performanceIndex = 634, .lapTime = 88.37f},
    {.name = "Brandt", .car = "Car=mini", .performanceIndex = 651, .lapTime = 90.24f},
};

// Creates the car of a finisher. It is inactive, since it only carries the results.
static Ref<DriftCar> MakeCar(const Finisher& finisher) {
  const Ref<SceneObject> object = SceneObject::Create(finisher.name);
  object->SetActive(false);
  const Ref<DriftCar> car = object->Add<DriftCar>();
  car->finalDriverType = DriftCar::DRIVERTYPE::AI;
  car->ghost = MakeShared<DGhost>(/*userID=*/0, finisher.name, DGhost::Descriptor(finisher.car), /*pi=*/finisher.performanceIndex);
  car->ghost->SetAvatar(/*avatarUrl=*/"", /*aiAvatar=*/finisher.name, /*avatarIndex=*/0);
  car->ghost->lapTime = finisher.lapTime;
  return car;
}

static void ShowResultsOfWonRace() {
  SelectSampleRace();
  Storage::User().ProgressData().wasLastRaceFirstWin = true;
  LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);

  UI::GameEndScreen::Cars racers;
  for (const Finisher& finisher : finishers) {
    racers.push_back(MakeCar(finisher));
    racers.back()->FinishPosition = int(racers.size()) - 1;  // from 0
  }
  const Ref<DriftCar> player = racers.front();
  player->IsPlayer = true;
  UI::GameEndScreen::OpenGameOver(SampleStatistics(), racers, player, /*didPlayerCrash=*/false);
  UIScreenManager::SwitchScreen(UIScreenType::GameEnd, {.forceIfTransitioning = true, .showLoadingScreen = false});
}

// ---- other screens

static void ShowRewardsOfCase() {
  const auto pending = MakeShared<PendingCase>(
      /*pendingID=*/"", PendingCase::PendingCategory::instant, /*leagueID=*/"", /*caseID=*/"", eCaseType::Epic);
  pending->GenerateCaseRewards();
  PendingRewards::SetupRewards(pending);
  UIScreenManager::SwitchScreen(UIScreenType::Rewards, {.forceIfTransitioning = true});
}

static void ShowNewCars() {
  // The first car has the longest name, to see whether it fits.
  for (const char* car : {"crown", "skylineR34"}) UI::Garage::CarRevealModule::RegisterRevealCar(Data_Cars::car().Item(car));
  UI::Garage::CarRevealScreen::OpenCarReveal({.forceIfTransitioning = true, .recordScreenHistory = false});
}

bool OpenWithSampleData(UIScreenType screen) {
  switch (screen) {
    case UIScreenType::Loading: ShowLoading(); return true;
    case UIScreenType::GameEnd: ShowResultsOfWonRace(); return true;
    case UIScreenType::Rewards: ShowRewardsOfCase(); return true;
    case UIScreenType::CarReveal: ShowNewCars(); return true;
    default: return false;
  }
}
