#include "game/data/races/DRace.h"
#include "core/extensions/EnumHelpers.h"
#include "game/data/races/DLevel.h"
#include "game/data/races/DOpponent.h"
#include "game/data/races/DTrainingRace.h"
#include "game/data/sheets/gameplay/Difficulty.h"
#include "game/data/sheets/gameplay/Level.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/modes/RaceStart.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/ResourceDirectory.h"

void DRace::Init() {
  DCopy::Init();
  levelData = nullptr;
  spawnIds.reset();
  endIds.reset();
  storyIds.reset();
  if (damageMultiplier <= 0) damageMultiplier = 1;
}

void DRace::StartRace(Started onRaceStartReturned) { StartRace(RaceLoadOptions::Default(), std::move(onRaceStartReturned)); }
void DRace::StartRace(const RaceLoadOptions& loadOptions, Started onRaceStartReturned) {
  RaceStart::Begin(this, loadOptions, std::move(onRaceStartReturned));
}

// ---- track

Row<DLevel> DRace::Level() {
  if (!levelData) levelData = Data_Gameplay::Level().Item(level);
  return levelData;
}
std::string DRace::LevelName() { return Level() ? Level()->id : level; }
std::string DRace::GetLevelLoadPath() {
  if (!Level()) return DLevel::GetLevelLoadPath(level, DLevel::eEnvironment::LosAngeles);
  return DLevel::GetLevelLoadPath(Level()->id.empty() ? level : Level()->id, Level()->environment);
}
engine::Ref<engine::Texture> DRace::GetLevelImage() const {
  return Assets::LoadTexture(ResourceDirectory::uiRaceLadder, levelImage);
}
std::string DRace::GetLevelString() { return (Level() ? std::to_string(Level()->uniqueID) : "") + SpawnID + StoryID + EndID; }

const std::vector<NODE_ID>& DRace::Nodes(std::optional<std::vector<NODE_ID>>& list, const std::string& text) {
  if (!list) list = EnumHelpers::ToEnumArray(text, NODE_ID::NONE);
  return *list;
}

// ---- race mode

// Returns the most important modes that apply. Only log messages contain them.
std::vector<DRace::eRaceMode> DRace::GetApplicableRaceModes() const {
  std::vector<eRaceMode> modes;
  for (auto [mode, applies] :
      {std::pair{eRaceMode::RaceGhost, IsModeGhostRace()}, {eRaceMode::RaceAI, HasOpponents()},
          {eRaceMode::Catchup, IsModeCatchup()}, {eRaceMode::Takedown, IsModeTakedown()}, {eRaceMode::TimeTrial, IsModeTimeTrial()},
          {eRaceMode::Survival, IsModeSurvival()}, {eRaceMode::Collection, IsModeCollection()}})
    if (applies) modes.push_back(mode);
  return modes;
}
std::string DRace::GetApplicableRaceModesString() const {
  std::string names;
  for (eRaceMode mode : GetApplicableRaceModes()) names += "|" + std::string(engine::EnumNames<eRaceMode>::Of(mode));
  return names;
}

static int GetTrainingIndex(const DRace* race) {  // -1: not a training race
  int index = 0;
  for (Row<DRace> row : Data_Gameplay::TrainingRaces()) {
    if (row == race) return index;
    ++index;
  }
  return -1;
}
bool DRace::IsFirstTutorialRace() const { return GetTrainingIndex(this) == 0; }
bool DRace::IsTutorialRace() const {
  constexpr int tutorialRaces = 3;
  const int index = GetTrainingIndex(this);
  return index >= 0 && index < tutorialRaces;
}
bool DRace::IsTrainingRace() const { return dynamic_cast<const DTrainingRace*>(this); }
bool DRace::IsFirstMission() const { return this == Data_Missions::MissionRaces().Tutorial_FirstMissionRace(); }
bool DRace::IsFirstTakedownRace() const { return this == Data_Missions::MissionRaces().Tutorial_SpecialOps(); }

// ---- difficulty and reward

int DRace::GetIdealPI() {
  if (IdealPI > 0) return IdealPI;
  return gameMode ? gameMode->GetPlayerCarPI(this) : 0;
}
bool DRace::RefreshedIdealPI() {  // despite the name, changes IdealPI
  const int currentPI = gameMode ? gameMode->GetPlayerCarPI(this) : IdealPI;
  const int previousPI = std::exchange(IdealPI, currentPI);
  return currentPI != previousPI;
}

DRace::eRaceDifficulty DRace::CalculateDifficulty() {
  int maxRelativePI = 0;
  for (const std::string& name : opponents)
    if (Row<DOpponent> rival = Data_Gameplay::Opponent().Item(name)) maxRelativePI = std::max(maxRelativePI, rival->relativePI);
  const int rivalsAdvantage = IdealPI + maxRelativePI - (gameMode ? gameMode->GetPlayerCarPI(this) : 0);
  const auto scale = Data_Gameplay::Difficulty().Scale();
  if (rivalsAdvantage <= scale->easy) return eRaceDifficulty::Easy;
  if (rivalsAdvantage <= scale->medium) return eRaceDifficulty::Medium;
  return rivalsAdvantage <= scale->hard ? eRaceDifficulty::Hard : eRaceDifficulty::Extreme;
}

int DRace::GetCashReward(bool firstWin) const {
  const int tierIndex = Storage::User().PowerLevelTier() - 1;  // tiers are counted from 1
  const int cash = tierIndex >= 0 && tierIndex < int(firstWinCash.size()) ? firstWinCash[tierIndex] : 0;
  return firstWin ? cash : int(std::floor(float(cash) * cashRepeatMultiplier));
}

// ---- recommended cars

float DRace::GetCarScore(Row<DCar> car) const {
  // Suitability for takedowns, in the order of eCarType: Classic, Muscle, Street, Sport, Super, Hyper
  static constexpr float takedownFactors[] = {.8f, 1, .75f, .6f, .8f, .6f};
  const size_t type = size_t(car->carType);
  const auto ownedCar = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Exclude);
  if (!ownedCar || type >= std::size(takedownFactors)) return 0;
  return (raceMode == eRaceMode::Takedown ? takedownFactors[type] : 1) * float(ownedCar->CurrentPerformanceIndex());
}

void DRace::GetRecommendedCars(const std::vector<Row<DCar>>& inCars, std::vector<Row<DCar>>& outList, int maxCars) const {
  if (!gameMode) return;
  std::vector<std::pair<float, Row<DCar>>> owned;
  for (Row<DCar> car : inCars)
    if (Storage::User().GarageData().IsCarInGarage(car, LoanedCars::Exclude)) owned.emplace_back(GetCarScore(car), car);
  std::ranges::stable_sort(owned, std::greater(), [](const auto& entry) { return entry.first; });
  for (size_t i = 0; i < owned.size() && int(i) < maxCars; ++i) outList.push_back(owned[i].second);
}
