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

// Chooses the mission race with the most opponents as the current race, and returns it.
static Row<DRace> SetSampleRace() {
  Row<DMission> fullest;
  for (const Row<DMission> mission : Data_Missions::StoryMissions()) {
    if (!mission->race || mission->race->raceMode != DRace::eRaceMode::RaceAI) continue;
    if (!fullest || mission->race->numberOfOpponents > fullest->race->numberOfOpponents) fullest = mission;
  }
  const Row<DMissionRace> race = fullest->race;
  race->gameMode = fullest;              // normally set when the player selects the mission
  race->carOverride = "Car=skylineR34";  // whatever car the player has
  race->SetAsCurrentRace(/*seedOverride=*/1);
  return race;
}

static void ShowLoading() {
  UIScreenManager::GetScreen<LoadingScreen>(UIScreenType::Loading)->SetRaceData(SetSampleRace());
  UIScreenManager::ShowLoadingScreen(true, Transition::Animated);
}

// place: from 0, the winner
static Ref<DriftCar> MakeFinisher(const char* name, const char* descriptor, int place) {
  const Ref<SceneObject> object = SceneObject::Create(name);
  object->SetActive(false);  // the car never drove
  const Ref<DriftCar> car = object->Add<DriftCar>();
  car->ghost = MakeShared<DGhost>(/*userID=*/0, name, DGhost::Descriptor(descriptor), /*pi=*/600 + 17 * place);
  car->ghost->SetAvatar(/*avatarUrl=*/"", /*aiAvatar=*/name, /*avatarIndex=*/0);
  car->ghost->lapTime = 84.63f + 1.87f * float(place);  // s, later for each place
  car->FinishPosition = place;
  car->finalDriverType = DriftCar::DRIVERTYPE::AI;
  return car;
}

// Shows the results of a won race.
static void ShowGameEnd() {
  static Static<StatsTrackingManager> stats;  // the screen keeps a reference to it
  auto& statSheet = Data_Gameplay::StatsTracking();
  stats.SetStat(statSheet.DriftTime(), 21.4f);
  stats.SetStat(statSheet.AirTime(), 4.2f);
  stats.SetStat(statSheet.Takedowns(), 3);
  stats.SetStat(statSheet.CloseCalls(), 11);
  SetSampleRace();
  Storage::User().ProgressData().wasLastRaceFirstWin = true;
  LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
  const UI::GameEndScreen::Cars racers = {MakeFinisher("You", "Car=skylineR34", 0), MakeFinisher("Mara", "Car=gtx", 1),
      MakeFinisher("Yuki", "Car=civic", 2), MakeFinisher("Brandt", "Car=mini", 3)};
  racers[0]->IsPlayer = true;
  UI::GameEndScreen::OpenGameOver(stats, racers, racers[0], /*didPlayerCrash=*/false);
  UIScreenManager::SwitchScreen(UIScreenType::GameEnd, {.forceIfTransitioning = true, .showLoadingScreen = false});
}

// Shows the rewards of an opened case.
static void ShowRewards() {
  const auto pending = MakeShared<PendingCase>(
      /*pendingID=*/"", PendingCase::PendingCategory::instant, /*leagueID=*/"", /*caseID=*/"", eCaseType::Epic);
  pending->GenerateCaseRewards();
  PendingRewards::SetupRewards(pending);
  UIScreenManager::SwitchScreen(UIScreenType::Rewards, {.forceIfTransitioning = true});
}

static void ShowCarReveal() {  // the car with the longest name first, to see whether it fits
  for (const char* car : {"crown", "skylineR34"}) UI::Garage::CarRevealModule::RegisterRevealCar(Data_Cars::car().Item(car));
  UI::Garage::CarRevealScreen::OpenCarReveal({.forceIfTransitioning = true, .recordScreenHistory = false});
}

bool OpenWithSampleData(UIScreenType screen) {
  switch (screen) {
    case UIScreenType::Game:  // opens the home screen, where races begin
      UIScreenManager::SwitchScreen(UIScreenType::Home, {.forceIfTransitioning = true});
      return true;
    case UIScreenType::Loading: ShowLoading(); return true;
    case UIScreenType::GameEnd: ShowGameEnd(); return true;
    case UIScreenType::Rewards: ShowRewards(); return true;
    case UIScreenType::CarReveal: ShowCarReveal(); return true;
    default: return false;
  }
}
