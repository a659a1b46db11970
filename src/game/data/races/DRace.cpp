/*
 * Works out a race's track, modes, reward and recommended cars from its columns, the data sheets
 * and the player's profile. Level() and ParsedNodes() resolve the track at first use and keep the
 * result, which the setters of the class can replace; Init() empties these caches. The performance
 * index of the player's car comes from gameMode, so without a mode the functions that need it fall
 * back to 0 or to IdealPI.
 */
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
  DRaceColumns::Init();
  // Without these resets, a track that was set for a test, or parsed from earlier column values,
  // would outlast the initialization.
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
  // Only a row that was found is kept: an unknown id is looked up again at each call. Once a row
  // is cached, a change of `level` has no effect until Init().
  if (!levelData) levelData = Data_Gameplay::Level().Item(level);
  return levelData;
}

std::string DRace::LevelName() { return Level() ? Level()->id : level; }

std::string DRace::GetLevelLoadPath() {
  // Without a row, the path is built from the id itself, with LosAngeles as the environment.
  return Level() ? Level()->GetLoadPath() : DLevel::GetLevelLoadPath(level, DLevel::eEnvironment::LosAngeles);
}

const std::vector<NODE_ID>& DRace::ParsedNodes(std::optional<std::vector<NODE_ID>>& nodes, const std::string& text) {
  // An optional without a value means "not parsed yet", so a list that turns out empty isn't
  // parsed again.
  if (!nodes) nodes = EnumHelpers::ToEnumArray(text, NODE_ID::NONE);
  return *nodes;
}

// ---- race mode

std::vector<DRace::eRaceMode> DRace::GetApplicableRaceModes() const {
  // A race with opponents and a timeLimit of 60 yields RaceAI and TimeTrial, unless it is endless
  // or requires takedowns.
  std::vector<eRaceMode> modes;
  if (IsModeGhostRace()) modes.push_back(eRaceMode::RaceGhost);
  if (IsModeAIRace()) modes.push_back(eRaceMode::RaceAI);
  if (IsModeCatchup()) modes.push_back(eRaceMode::Catchup);
  if (IsModeTakedown()) modes.push_back(eRaceMode::Takedown);
  if (IsModeTimeTrial()) modes.push_back(eRaceMode::TimeTrial);
  if (IsModeSurvival()) modes.push_back(eRaceMode::Survival);
  if (IsModeCollection()) modes.push_back(eRaceMode::Collection);
  return modes;
}

std::string DRace::GetApplicableRaceModesString() const {
  std::string names;
  for (eRaceMode mode : GetApplicableRaceModes()) names += "|" + std::string(engine::EnumNames<eRaceMode>::Of(mode));
  return names;
}

// ---- certain races

bool DRace::IsTrainingRace() const { return dynamic_cast<const DTrainingRace*>(this); }

bool DRace::IsTutorialRace() const {
  // The position in the sheet decides, so a row inserted before the third changes which races
  // count.
  const auto& training = Data_Gameplay::TrainingRaces();
  return this == training.Item(0) || this == training.Item(1) || this == training.Item(2);
}

bool DRace::IsFirstTutorialRace() const { return this == Data_Gameplay::TrainingRaces().Item(0); }
bool DRace::IsFirstMission() const { return this == Data_Missions::MissionRaces().Tutorial_FirstMissionRace(); }
bool DRace::IsFirstTakedownRace() const { return this == Data_Missions::MissionRaces().Tutorial_SpecialOps(); }

// ---- requirements and reward

int DRace::GetIdealPI() {
  if (IdealPI > 0) return IdealPI;
  return gameMode ? gameMode->GetPlayerCarPI(this) : 0;
}

bool DRace::RefreshedIdealPI() {
  // Overwrites even an IdealPI that the row has set: with 400 in the row and a car of 450, the
  // first call stores 450 and returns true, the next returns false. Without a game mode, nothing
  // changes.
  const int currentPI = gameMode ? gameMode->GetPlayerCarPI(this) : IdealPI;
  const int previousPI = std::exchange(IdealPI, currentPI);
  return currentPI != previousPI;
}

int DRace::GetCashReward(bool firstWin) const {
  const int tierIndex = Storage::User().PowerLevelTier() - 1;  // tiers are counted from 1
  // Tier 2 reads firstWinCash[1]. A tier without an entry pays 0.
  const int cash = tierIndex >= 0 && tierIndex < int(firstWinCash.size()) ? firstWinCash[tierIndex] : 0;
  // Rounds down: 1001 with a multiplier of 0.25 pays 250.
  return firstWin ? cash : int(std::floor(float(cash) * cashRepeatMultiplier));
}

// ---- recommended cars

// Returns a factor for the performance index; 1 for the best type.
static float SuitabilityForTakedowns(eCarType type) {
  // A sport car of 500 scores about 300, and so ranks behind a muscle car of 310.
  switch (type) {
    case eCarType::Classic: return .8f;
    case eCarType::Muscle: return 1;
    case eCarType::Street: return .75f;
    case eCarType::Sport: return .6f;
    case eCarType::Super: return .8f;
    case eCarType::Hyper: return .6f;
    default: return 0;
  }
}

float DRace::GetCarScore(Row<DCar> car) const {
  const auto ownedCar = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Exclude);
  if (!ownedCar) return 0;
  const float suitability = raceMode == eRaceMode::Takedown ? SuitabilityForTakedowns(car->carType) : 1;
  return suitability * float(ownedCar->CurrentPerformanceIndex());
}

void DRace::GetRecommendedCars(const std::vector<Row<DCar>>& inCars, std::vector<Row<DCar>>& outList, int maxCars) const {
  if (!gameMode) return;
  std::vector<std::pair<float, Row<DCar>>> owned;
  for (Row<DCar> car : inCars)
    if (Storage::User().GarageData().IsCarInGarage(car, LoanedCars::Exclude)) owned.emplace_back(GetCarScore(car), car);
  // Highest score first. Cars with equal scores keep their order from inCars, since the sort is
  // stable.
  std::ranges::stable_sort(owned, std::greater(), [](const auto& entry) { return entry.first; });
  for (size_t i = 0; i < owned.size() && int(i) < maxCars; ++i) outList.push_back(owned[i].second);
}

// ---- not called by the game yet

std::string DRace::GetLevelString() { return (Level() ? std::to_string(Level()->uniqueID) : "") + GetLevelModifiersString(); }

DRace::eRaceDifficulty DRace::CalculateDifficulty() {
  // Starting from 0 means that opponents weaker than the race's index don't lower the result.
  // Unknown ids are skipped.
  int maxRelativePI = 0;
  for (const std::string& name : opponents)
    if (Row<DOpponent> rival = Data_Gameplay::Opponent().Item(name)) maxRelativePI = std::max(maxRelativePI, rival->relativePI);
  const int playerPI = gameMode ? gameMode->GetPlayerCarPI(this) : 0;
  // With an IdealPI of 500, a strongest rival at +20 and a player's car of 490, the advantage is
  // 30.
  const int rivalsAdvantage = IdealPI + maxRelativePI - playerPI;

  const auto scale = Data_Gameplay::Difficulty().Scale();
  // The limits are inclusive and tested in turn, so they must ascend in the sheet; a medium limit
  // below the easy one would make Medium unreachable.
  if (rivalsAdvantage <= scale->easy) return eRaceDifficulty::Easy;
  if (rivalsAdvantage <= scale->medium) return eRaceDifficulty::Medium;
  if (rivalsAdvantage <= scale->hard) return eRaceDifficulty::Hard;
  return eRaceDifficulty::Extreme;
}

engine::Ref<engine::Texture> DRace::GetLevelImage() const {
  return Assets::LoadTexture(ResourceDirectory::uiRaceLadder, levelImage);
}
