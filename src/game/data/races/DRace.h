#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Callback.h"
#include "game/data/DCopy.h"
#include "game/data/Enums.h"
#include "game/data/races/DEndlessTakedown.h"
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

// A race: its track, opponents and goals, and the run that is being prepared or driven. Its text has the parts
// name|description|objective.
//   DRace.cpp              track, race mode, difficulty and reward
//   DRaceOpponents.cpp     opponents
//   DRaceTexts.cpp         texts
//   DRaceConversation.cpp  who speaks before the start, and which shots of the track are shown meanwhile
class DRace : public DCopy {
 public:
  // Several modes can apply at once. To find out whether one applies, ask the IsMode… functions instead of comparing raceMode.
  ENUM_IN_CLASS(eRaceMode, NULL_ = 0, TimeTrial, RaceGhost, RaceAI, Catchup, Collection, Survival, Takedown, Endless, Airtime,
      Destruction, RaceWildcard, Distance)
  ENUM_IN_CLASS(eRaceDifficulty, Easy, Medium, Hard, Extreme)

  Row<DGameMode> gameMode;                // the game mode that owns it
  eRaceMode raceMode = eRaceMode::NULL_;  // the type of race; the goals below decide who wins
  std::string level;                      // id
  std::string colorGradeOverride;         // time of day and weather; "": the track's own, or drawn by the event
  std::string introType = "tacho";        // type of start: see content/race/Intros.cpp
  std::string objectiveCharacter;         // id of the character who presents the objective
  std::string trackShowcaseOverride;      // id of the shots of the track before the start
  bool isEndless = false;                 // ends when the player fails

  int requiredPI = 0;  // performance index of the player's car
  int userLevelRequired = 0;
  eCarType restrictedCarType = eCarType::None;
  eCarTier restrictedCarTier = eCarTier::None;  // better cars may enter, too, but the garage only offers cars of this tier
  std::string restrictedCar;                    // id
  bool canSkip = false;                         // the player can skip the race for gold, unless it awards a case
  std::string preRaceConvo;                     // id of a conversation
  std::string postRaceConvo;                    // id of a conversation
  std::string rewardCaseID;                     // id of the case for the first win
  std::string levelImage;                       // image on the race's button in a series
  std::vector<int> firstWinCash;                // cash for the first win, by the player's power level
  float cashRepeatMultiplier = 0;               // cash for each further win, as a fraction of firstWinCash

  int numberOfOpponents = 0;           // if requiredTakedowns is set, it replaces this number
  std::vector<std::string> opponents;  // ids, used in turn
  std::string carOverride;             // the car that the player must drive: "Car=suv;Paint=..."
  int carOverrideUpgrade = 0;          // its upgrade level
  // Letters that choose parts of the track, joined by "_": see NodeID.h.
  std::string SpawnID;           // start positions
  std::string EndID;             // finish
  std::string StoryID;           // events and obstacles
  float aiDifficulity = 0;       // opponents drive as if their cars were better: 100 adds 125 to their performance index
  int proceduralDifficulty = 0;  // highest difficulty level that an endless track reaches

  // Goals and limits; 0: none.
  float timeLimit = 0;               // s
  float checkpointTimeOffset = 0;    // s, added to the time that a checkpoint gives
  int requiredDistanceReached = 0;   // m
  int requiredCarHealthAtEnd = 0;    // %
  bool mustBeLastRemaining = false;  // the goal: no other car is left
  float damageLimit = 0;             // 0 to 1
  int requiredPlacement = 0;         // the worst place that still wins
  int requiredItemCollectionCount = 0;
  std::string itemCollectionID;  // the type of items that count
  int requiredTakedowns = 0;
  float requiredAirTime = 0;                  // s
  float survivalTime = 0;                     // s
  int destructionTarget = 0;                  // points
  float secondsPerTakedown = 0;               // added to the remaining time; 0: default
  Row<DEndlessTakedown> endlessTakedownMode;  // settings of an endless takedown race

  // Driving and damage
  float steeringMultiplier = 0;             // factor for the sensitivity of the player's steering; 0 counts as 1
  float damageMultiplier = 1;               // factor for the damage that all cars take
  float missileDamageRadiusMultiplier = 0;  // 0 counts as 1
  float furyModeDuration = 0;               // s; 0: the default duration
  bool isMoostMode = false;                 // the race has much more boost; "moost" is its name in the data sheets

  // Opponents and traffic
  std::vector<float> ghostHeadStart;  // head start of each ghost in s
  std::vector<int> aiHeadStart;       // head start of each opponent in m along the track
  int IdealPI = 0;                    // performance index for which the race is made; 0: that of the player's car
  float IdealSessionLength = 0;       // time in s during which the first takedown target keeps its distance from the player
  float AIShortcutChance = 0;         // probability that an opponent takes a shortcut, 0 to 1
  int civilianMax = 0;                // maximum number of traffic cars
  float civilianFreqMin = 0;          // new traffic cars per second

  int tutorialIndex = 0;  // 1 or 2 for the two versus races of the tutorial; 0 for others

  // Unused columns of the sheets
  float startSpeedPercentage = 1;
  int group = 0;
  bool useCheckpoints = false;
  bool useDifficultyRamping = false;
  float boostRefillRateMultiplier = 0;  // StatsTracking defines what fills the boost meter
  float civilianFreqMax = 0;
  float civilianSpawnRamp = 0;
  int civilianMin = 0;
  int numPursuitVehicles = 0;

  // ---- the run that is being prepared or driven. Unlike the columns above, these members change with each run.
  int raceExtensions = 0;  // how often the player has continued this run after a defeat
  int raceSeed = 0;        // -1: none
  std::vector<engine::Shared<RaceOpponent>> raceOpponents;
  // Chooses the opponents, then makes this the current race. seedOverride below 0: the seed of the event or mission.
  void SetAsCurrentRace(int seedOverride = -1);
  void SetupOpponents();
  Row<DOpponent> GetOpponent(int index) const;  // wraps around at the end of the list

  // ---- start, once a car is chosen: see RaceStart. The callback receives whether the server permits the start. It isn't called if
  // the player declines certain questions.
  using Started = engine::Callback<bool>;
  void StartRace(const RaceLoadOptions& loadOptions, Started onRaceStartReturned = nullptr);
  void StartRace(Started onRaceStartReturned = nullptr);

  // ---- track
  Row<DLevel> Level();                                               // null if no row has that id
  void SetDynamicLevelReference(Row<DLevel> to) { levelData = to; }  // for tests: moves the race to another track
  std::string LevelName();
  std::string GetLevelLoadPath();
  const std::vector<NODE_ID>& SpawnIDs() { return Nodes(spawnIds, SpawnID); }
  const std::vector<NODE_ID>& EndIDs() { return Nodes(endIds, EndID); }
  const std::vector<NODE_ID>& StoryIDs() { return Nodes(storyIds, StoryID); }
  void SetSpawnIDs(std::vector<NODE_ID> to) { spawnIds = std::move(to); }
  void SetEndIDs(std::vector<NODE_ID> to) { endIds = std::move(to); }
  void SetStoryIDs(std::vector<NODE_ID> to) { storyIds = std::move(to); }
  bool HasSpawnID(NODE_ID id) { return HasNodeId(SpawnIDs(), id); }
  bool HasEndID(NODE_ID id) { return HasNodeId(EndIDs(), id); }
  bool HasStoryID(NODE_ID id) { return HasNodeId(StoryIDs(), id); }
  static bool HasNodeId(const std::vector<NODE_ID>& list, NODE_ID id) { return std::ranges::find(list, id) != list.end(); }

  // ---- race mode: several can apply at once
  // These modes follow from the columns raceMode and isEndless.
  bool IsModeDistance() const { return raceMode == eRaceMode::Distance; }
  bool IsModeGhostRace() const { return raceMode == eRaceMode::RaceGhost; }
  bool IsModeWildCard() const { return raceMode == eRaceMode::RaceWildcard; }
  bool IsModeSurvival() const { return raceMode == eRaceMode::Survival; }
  bool IsModeSurvivalWithTimer() const { return IsModeSurvival() && (survivalTime > 0 || timeLimit > 0); }
  bool IsModeEndless() const { return isEndless; }
  bool IsModeEndlessDistance() const { return isEndless && IsModeDistance(); }
  bool IsModeEndlessTakedown() const { return isEndless && raceMode == eRaceMode::Takedown; }
  // These modes follow from the goals, limits and opponents.
  virtual bool HasOpponents() const { return !opponents.empty(); }
  bool IsModeAIRace() const { return HasOpponents(); }
  bool IsModeCatchup() const { return !ghostHeadStart.empty() && ghostHeadStart[0] != 0; }
  bool IsModeTakedown() const { return requiredTakedowns > 0; }
  bool IsModeAnyTakedown() const { return IsModeTakedown() || IsModeEndlessTakedown(); }
  bool IsModeTimeTrial() const { return timeLimit > 0 && !isEndless && requiredTakedowns < 1; }
  bool IsModeCollection() const { return requiredItemCollectionCount > 0; }
  bool IsModeDestruction() const { return destructionTarget > 0; }
  bool IsModeAirtime() const { return requiredAirTime > 0; }

  std::vector<eRaceMode> GetApplicableRaceModes() const;
  std::string GetApplicableRaceModesString() const;  // "|RaceAI|TimeTrial"
  bool IsTrainingRace() const;                       // any race of the training
  bool IsTutorialRace() const;                       // one of its first three races
  bool IsFirstTutorialRace() const;                  // its first race
  bool IsFirstMission() const;                       // the race of the player's first mission
  bool IsFirstTakedownRace() const;                  // the race of the first mission with takedowns

  bool HasCarRestriction() const {
    return !restrictedCar.empty() || restrictedCarType != eCarType::None || restrictedCarTier != eCarTier::None;
  }
  bool HasCase() const { return !rewardCaseID.empty(); }
  bool ShowSkipButton() const { return canSkip && !HasCase(); }
  bool HasPIRequirement() const { return carOverride.empty() && requiredPI > 0; }
  int GetIdealPI();         // IdealPI, or the index of the player's car
  bool RefreshedIdealPI();  // updates IdealPI to the player's car; true if it has changed
  int GetCashReward(bool firstWin) const;
  float GetCarScore(Row<DCar> car) const;  // how well the player's own car suits the race; 0: the player doesn't have the car
  // Adds the player's own cars to outList, beginning with the one that suits the race best.
  void GetRecommendedCars(const std::vector<Row<DCar>>& inCars, std::vector<Row<DCar>>& outList, int maxCars) const;

  // ---- texts, as the game mode defines them
  std::string GetRaceTitle();
  std::string GetRaceDescription();  // includes the numbers of the goals
  std::string GetRaceShortDescription();
  // The goal by race mode, such as "FINISH FIRST", for game modes without a text of their own.
  static std::string GetRaceShortDescription(Row<DRace> race);

  // ---- texts and characters before the start. During a mission, they are taken from the mission instead of the race.
  static std::string GetRaceObjectiveText(Row<DRace> race);
  static Row<DStoryCharacter> GetRaceObjectiveCharacter(Row<DRace> race);
  static Row<DStoryCharacter> GetRaceObjectiveCharacter(Row<DRace> race, Row<DStoryCharacter> fallbackCharacter);
  static Row<DConvoData> GetPreRaceConvoData(Row<DRace> race);  // null if there is no conversation
  // Finds the shots of the track that are shown before the start. requiresShowcase: a character speaks, so there must be some.
  static bool TryGetTrackShowcaseTemplateId(Row<DRace> race, std::string& templateId, bool& requiresShowcase);

  void Init() override;

  // ---- not called by the game yet
  std::string GetLevelString();  // number and nodes, as the server identifies levels
  std::string GetLevelModifiersString() const { return SpawnID + StoryID + EndID; }
  eRaceDifficulty CalculateDifficulty();
  engine::Ref<engine::Texture> GetLevelImage() const;

 private:
  std::string InsertGoalValues(const std::string& text) const;
  static const std::vector<NODE_ID>& Nodes(std::optional<std::vector<NODE_ID>>& list, const std::string& text);
  Row<DLevel> levelData;  // cached by Level()
  std::optional<std::vector<NODE_ID>> spawnIds;
  std::optional<std::vector<NODE_ID>> endIds;
  std::optional<std::vector<NODE_ID>> storyIds;
};
