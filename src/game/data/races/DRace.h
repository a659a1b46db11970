#pragma once
#include <optional>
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

// One race: where it is driven, against whom, and what wins it; and the run that is prepared or driven now. Its text has the
// parts name|description|objective.
//   DRace.cpp           its place, kind, strength and reward
//   DRaceOpponents.cpp  its rivals
//   DRaceTexts.cpp      what is said of it, and by whom
class DRace : public DCopy {
 public:
  ENUM_IN_CLASS(eRaceMode, NULL_ = 0, TimeTrial, RaceGhost, RaceAI, Catchup, Collection, Survival, Takedown, Endless, Airtime,
      Destruction, RaceWildcard, Distance)
  ENUM_IN_CLASS(eRaceDifficulty, Easy, Medium, Hard, Extreme)

  Row<DGameMode> gameMode;                                // the one that owns it
  eRaceMode raceMode = eRaceMode::NULL_;                  // its kind; what wins it, the goals below say
  std::string level;                                      // id
  std::string colorGradeOverride;                         // its hour and weather; "": the place's own, or what the event draws
  std::string introType = "tacho";                        // how it begins: see content/race/Intros.cpp
  std::string objectiveCharacter, trackShowcaseOverride;  // ids: who sets the task; what of the track is shown first
  float startSpeedPercentage = 1;                         // nothing reads this
  bool isEndless = false;                                 // ends when the player fails

  int requiredPI = 0, userLevelRequired = 0;  // of the player's car; of the player
  eCarType restrictedCarType = eCarType::None;
  eCarTier restrictedCarTier = eCarTier::None;  // or better
  std::string restrictedCar;                    // id
  bool canSkip = false;                         // for gold, unless it gives a case
  int group = 0;                                // nothing reads this
  std::string preRaceConvo, postRaceConvo;      // ids of conversations
  std::string rewardCaseID;                     // for the first win
  std::string levelImage;                       // on its button in a series
  std::vector<int> firstWinCash;                // by the player's power level
  float cashRepeatMultiplier = 0;               // share of it for each further win

  int numberOfOpponents = 0;
  std::vector<std::string> opponents;                         // ids, used in turn
  std::string carOverride;                                    // the car that the player must drive: "Car=suv;Paint=..."
  int carOverrideUpgrade = 0;                                 // its upgrade level
  std::string SpawnID, EndID, StoryID;                        // nodes of the track, joined by "_"
  bool useCheckpoints = false, useDifficultyRamping = false;  // nothing reads these
  float aiDifficulity = 0;                                    // rivals race as if their cars were better: 100 as with 125 more PI
  int proceduralDifficulty = 0;                               // of the track: the highest step that an endless one reaches

  // Goals and limits; 0: none.
  float timeLimit = 0, checkpointTimeOffset = 0;  // s; the second is added to what a checkpoint gives
  int requiredDistanceReached = 0;                // m
  int requiredCarHealthAtEnd = 0;                 // %
  bool mustBeLastRemaining = false;               // no rival is left
  float damageLimit = 0;                          // 0 to 1
  int requiredPlacement = 0;                      // or better
  int requiredItemCollectionCount = 0;
  std::string itemCollectionID;  // the kind of things that count
  int requiredTakedowns = 0;
  float requiredAirTime = 0;     // s
  float survivalTime = 0;        // s
  int destructionTarget = 0;     // points
  float secondsPerTakedown = 0;  // added to the time; 0: as usual
  Row<DEndlessTakedown> endlessTakedownMode;

  float boostRefillRateMultiplier = 0;                            // nothing reads this: StatsTracking tells what fills the meter
  float steeringMultiplier = 0, damageMultiplier = 1;             // how sharply the player steers, 0: 1; what any car suffers
  float missileDamageRadiusMultiplier = 0, furyModeDuration = 0;  // 0: 1; s, 0: as usual
  int tutorialIndex = 0;                                          // among the versus races of the tutorial
  int civilianMax = 0;                                            // traffic cars at a time
  float civilianFreqMin = 0;                                      // new ones a second
  float civilianFreqMax = 0, civilianSpawnRamp = 0;               // nothing reads these
  int civilianMin = 0;                                            // nor this
  int numPursuitVehicles = 0;                                     // nothing reads this
  std::vector<float> ghostHeadStart;                              // by ghost, s
  std::vector<int> aiHeadStart;                                   // by rival, m along the track
  bool isMoostMode = false;                                       // with much more boost
  int IdealPI = 0;                                                // the car it is made for; 0: the player's
  float IdealSessionLength = 0;                                   // s that the first one to be taken down keeps away
  float AIShortcutChance = 0;                                     // 0 to 1, for each rival at each shortcut

  // ---- the run that is prepared or driven
  int raceExtensions = 0;  // used
  int raceSeed = 0;        // -1: none
  std::vector<engine::Shared<RaceOpponent>> raceOpponents;
  void SetAsCurrentRace(int seedOverride = -1);  // with its opponents; below 0: the seed of the event or mission
  void SetupOpponents();
  Row<DOpponent> GetOpponent(int index) const;  // its ids in turn

  // ---- its start, once a car is chosen: see RaceStart. The callback hears whether the server let it start; of some questions
  // that are answered with no, it hears nothing.
  using Started = engine::Callback<bool>;
  void StartRace(const RaceLoadOptions& loadOptions, Started onRaceStartReturned = nullptr);
  void StartRace(Started onRaceStartReturned = nullptr);

  // ---- where
  Row<DLevel> Level();  // none: no row has that id
  void SetDynamicLevelReference(Row<DLevel> to) { levelData = to; }
  std::string LevelName();
  std::string GetLevelLoadPath();
  std::string GetLevelString();  // number and nodes, as the server keys levels
  std::string GetLevelModifiersString() const { return SpawnID + StoryID + EndID; }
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

  // ---- what kind of race it is
  virtual bool HasOpponents() const { return !opponents.empty(); }
  bool IsModeEndless() const { return isEndless; }
  bool IsModeEndlessDistance() const { return isEndless && IsModeDistance(); }
  bool IsModeEndlessTakedown() const { return isEndless && raceMode == eRaceMode::Takedown; }
  bool IsModeTakedown() const { return requiredTakedowns > 0; }
  bool IsModeAnyTakedown() const { return IsModeTakedown() || IsModeEndlessTakedown(); }
  bool IsModeDistance() const { return raceMode == eRaceMode::Distance; }
  bool IsModeCatchup() const { return !ghostHeadStart.empty() && ghostHeadStart[0] != 0; }
  bool IsModeGhostRace() const { return raceMode == eRaceMode::RaceGhost; }
  bool IsModeWildCard() const { return raceMode == eRaceMode::RaceWildcard; }
  bool IsModeAIRace() const { return HasOpponents(); }
  bool IsModeTimeTrial() const { return timeLimit > 0 && !isEndless && requiredTakedowns < 1; }
  bool IsModeSurvival() const { return raceMode == eRaceMode::Survival; }
  bool IsModeSurvivalWithTimer() const { return IsModeSurvival() && (survivalTime > 0 || timeLimit > 0); }
  bool IsModeCollection() const { return requiredItemCollectionCount > 0; }
  bool IsModeDestruction() const { return destructionTarget > 0; }
  bool IsModeAirtime() const { return requiredAirTime > 0; }
  std::vector<eRaceMode> GetApplicableRaceModes() const;
  std::string GetApplicableRaceModesString() const;  // "|RaceAI|TimeTrial"
  bool IsFirstMission() const;
  bool IsFirstTutorialRace() const;
  bool IsTutorialRace() const;  // one of the first three of the training
  bool IsTrainingRace() const;
  bool IsFirstTakedownRace() const;

  bool HasCarRestriction() const {
    return !restrictedCar.empty() || restrictedCarType != eCarType::None || restrictedCarTier != eCarTier::None;
  }
  bool HasCase() const { return !rewardCaseID.empty(); }
  bool ShowSkipButton() const { return canSkip && !HasCase(); }
  bool HasPIRequirement() const { return carOverride.empty() && requiredPI > 0; }
  int GetIdealPI();         // else that of the player's car
  bool RefreshedIdealPI();  // true: the player's car has another one than before
  eRaceDifficulty CalculateDifficulty();
  int GetCashReward(bool firstWin) const;
  float GetCarScore(Row<DCar> car) const;  // how well the player would do with their own one; 0: has none
  // the best first
  void GetRecommendedCars(const std::vector<Row<DCar>>& inCars, std::vector<Row<DCar>>& outList, int maxCars) const;

  // ---- what is said of it. While the player has a mission, that speaks for the race.
  std::string GetRaceTitle();
  std::string GetRaceDescription();  // with the numbers of its goals
  std::string GetRaceShortDescription();
  static std::string GetRaceShortDescription(Row<DRace> race);  // what wins it: "FINISH FIRST"
  static std::string GetRaceObjectiveText(Row<DRace> race);
  static Row<DStoryCharacter> GetRaceObjectiveCharacter(Row<DRace> race);
  static Row<DStoryCharacter> GetRaceObjectiveCharacter(Row<DRace> race, Row<DStoryCharacter> fallbackCharacter);
  static Row<DConvoData> GetPreRaceConvoData(Row<DRace> race);  // none: nobody speaks
  static bool TryGetTrackShowcaseTemplateId(Row<DRace> race, std::string& templateId, bool& requiresShowcase);
  engine::Ref<engine::Texture> GetLevelImage() const;

  void Init() override;

 private:
  std::string WithNumbers(const std::string& text) const;
  static const std::vector<NODE_ID>& Nodes(std::optional<std::vector<NODE_ID>>& list, const std::string& text);
  Row<DLevel> levelData;  // once looked up
  std::optional<std::vector<NODE_ID>> spawnIds, endIds, storyIds;
};
