#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Callback.h"
#include "game/data/races/DRaceColumns.h"
#include "game/race/track/NodeID.h"

class DCar;
class DConvoData;
class DGameMode;
class DLevel;
class DOpponent;
class DStoryCharacter;
struct RaceLoadOptions;
struct RaceOpponent;
namespace engine {
class Texture;
}

// A race: a row of a data sheet (see DRaceColumns), and also the state of the run that is being prepared or driven.
//   DRace.cpp              track, race mode, requirements, reward, recommended cars
//   DRaceOpponents.cpp     opponents
//   DRaceTexts.cpp         texts
//   DRaceConversation.cpp  who speaks before the start, and which shots of the track are shown meanwhile
class DRace : public DRaceColumns {
 public:
  Row<DGameMode> gameMode;  // the game mode to which the race belongs

  void Init() override;

  // ---- the run
  int raceExtensions = 0;  // how often the player has continued this run after a defeat
  int raceSeed = 0;        // the same seed gives the same opponents and the same track; -1: none
  std::vector<engine::Shared<RaceOpponent>> raceOpponents;
  // Chooses the opponents, then makes this the current race. A negative seedOverride stands for the seed of the event or mission.
  void SetAsCurrentRace(int seedOverride = -1);
  void SetupOpponents();                        // fills raceOpponents; needed again when their number or IdealPI has changed
  Row<DOpponent> GetOpponent(int index) const;  // wraps around at both ends of the list

  // Starts the race, once a car is chosen: see RaceStart. The callback receives whether the server permits the start. It isn't
  // called if the player declines certain questions.
  using Started = engine::Callback<bool>;
  void StartRace(const RaceLoadOptions& loadOptions, Started onRaceStartReturned = nullptr);
  void StartRace(Started onRaceStartReturned = nullptr);

  // ---- track
  Row<DLevel> Level();  // null if no row has that id
  std::string LevelName();
  std::string GetLevelLoadPath();
  const std::vector<NODE_ID>& SpawnIDs() { return ParsedNodes(spawnIds, SpawnID); }
  const std::vector<NODE_ID>& EndIDs() { return ParsedNodes(endIds, EndID); }
  const std::vector<NODE_ID>& StoryIDs() { return ParsedNodes(storyIds, StoryID); }
  bool HasSpawnID(NODE_ID id) { return HasNodeId(SpawnIDs(), id); }
  bool HasEndID(NODE_ID id) { return HasNodeId(EndIDs(), id); }
  bool HasStoryID(NODE_ID id) { return HasNodeId(StoryIDs(), id); }
  static bool HasNodeId(const std::vector<NODE_ID>& list, NODE_ID id) { return std::ranges::find(list, id) != list.end(); }

  // ---- another track than that of the row, for tests and developer tools
  void SetDynamicLevelReference(Row<DLevel> to) { levelData = to; }
  void SetSpawnIDs(std::vector<NODE_ID> to) { spawnIds = std::move(to); }
  void SetEndIDs(std::vector<NODE_ID> to) { endIds = std::move(to); }
  void SetStoryIDs(std::vector<NODE_ID> to) { storyIds = std::move(to); }

  // ---- race mode, by the columns raceMode and isEndless. Several modes can apply at once.
  bool IsModeDistance() const { return raceMode == eRaceMode::Distance; }
  bool IsModeGhostRace() const { return raceMode == eRaceMode::RaceGhost; }
  bool IsModeWildCard() const { return raceMode == eRaceMode::RaceWildcard; }
  bool IsModeSurvival() const { return raceMode == eRaceMode::Survival; }
  bool IsModeSurvivalWithTimer() const { return IsModeSurvival() && (survivalTime > 0 || timeLimit > 0); }
  bool IsModeEndless() const { return isEndless; }
  bool IsModeEndlessDistance() const { return isEndless && IsModeDistance(); }
  bool IsModeEndlessTakedown() const { return isEndless && raceMode == eRaceMode::Takedown; }

  // ---- race mode, by the goals, limits and opponents
  // True if the row chooses the opponents. Otherwise, raceOpponents may still contain default opponents.
  virtual bool HasOpponents() const { return !opponents.empty(); }
  bool IsModeAIRace() const { return HasOpponents(); }
  bool IsModeCatchup() const { return !ghostHeadStart.empty() && ghostHeadStart[0] != 0; }
  bool IsModeTakedown() const { return requiredTakedowns > 0; }
  bool IsModeAnyTakedown() const { return IsModeTakedown() || IsModeEndlessTakedown(); }
  bool IsModeTimeTrial() const { return timeLimit > 0 && !isEndless && requiredTakedowns < 1; }
  bool IsModeCollection() const { return requiredItemCollectionCount > 0; }
  bool IsModeDestruction() const { return destructionTarget > 0; }
  bool IsModeAirtime() const { return requiredAirTime > 0; }

  std::vector<eRaceMode> GetApplicableRaceModes() const;  // the most important modes that apply, for the log
  std::string GetApplicableRaceModesString() const;       // "|RaceAI|TimeTrial"

  // ---- certain races
  bool IsTrainingRace() const;       // any race of the training
  bool IsTutorialRace() const;       // one of the first three races of the training
  bool IsFirstTutorialRace() const;  // the first race of the training
  bool IsFirstMission() const;       // the race of the player's first mission
  bool IsFirstTakedownRace() const;  // the race of the first mission with takedowns

  // ---- requirements and reward
  bool HasCarRestriction() const {
    return !restrictedCar.empty() || restrictedCarType != eCarType::None || restrictedCarTier != eCarTier::None;
  }
  bool HasPIRequirement() const { return carOverride.empty() && requiredPI > 0; }
  int GetIdealPI();         // IdealPI if it is set, otherwise the performance index of the player's car
  bool RefreshedIdealPI();  // sets IdealPI to that of the player's car; true if it has changed
  bool HasCase() const { return !rewardCaseID.empty(); }
  bool ShowSkipButton() const { return canSkip && !HasCase(); }
  int GetCashReward(bool firstWin) const;

  // ---- recommended cars
  float GetCarScore(Row<DCar> car) const;  // how well the player's own car suits the race; 0: the player doesn't have the car
  // Adds the player's own cars to outList, beginning with the one that suits the race best.
  void GetRecommendedCars(const std::vector<Row<DCar>>& inCars, std::vector<Row<DCar>>& outList, int maxCars) const;

  // ---- texts, as the game mode defines them
  std::string GetRaceTitle();
  std::string GetRaceDescription();  // includes the numbers of the goals
  std::string GetRaceShortDescription();
  // The goal by race mode, such as "FINISH FIRST", for game modes without a text of their own.
  static std::string GetRaceShortDescription(Row<DRace> race);

  // ---- the objective, and the character who explains it: those of the current mission, or else of the race
  static std::string GetRaceObjectiveText(Row<DRace> race);
  static Row<DStoryCharacter> GetRaceObjectiveCharacter(Row<DRace> race);  // Wrenna if there is none
  static Row<DStoryCharacter> GetRaceObjectiveCharacter(Row<DRace> race, Row<DStoryCharacter> fallbackCharacter);

  // ---- before the start
  // Returns what a tutorial, the series or the race has to say; null if nothing. Missions have their own dialogue.
  static Row<DConvoData> GetPreRaceConvoData(Row<DRace> race);
  // Finds the shots of the track that are shown before the start. requiresShowcase: a character speaks, so there must be some.
  static bool TryGetTrackShowcaseTemplateId(Row<DRace> race, std::string& templateId, bool& requiresShowcase);

  // ---- not called by the game yet
  std::string GetLevelString();  // number and nodes, as the server identifies levels
  std::string GetLevelModifiersString() const { return SpawnID + StoryID + EndID; }
  ENUM_IN_CLASS(eRaceDifficulty, Easy, Medium, Hard, Extreme)
  eRaceDifficulty CalculateDifficulty();
  engine::Ref<engine::Texture> GetLevelImage() const;

 private:
  std::string InsertGoalValues(const std::string& text) const;

  // Reads the letters in the text at the first call, and keeps them in `nodes`.
  static const std::vector<NODE_ID>& ParsedNodes(std::optional<std::vector<NODE_ID>>& nodes, const std::string& text);
  std::optional<std::vector<NODE_ID>> spawnIds;
  std::optional<std::vector<NODE_ID>> endIds;
  std::optional<std::vector<NODE_ID>> storyIds;
  Row<DLevel> levelData;  // cached by Level()
};
