#pragma once
#include "data/DCopy.h"
#include "data/Enums.h"
#include "data/races/DEndlessTakedown.h"

class DGameMode;

// One race: where it is driven, against whom, and what wins it. Its text has the parts name|description|objective.
class DRace : public DCopy {
 public:
  ENUM_IN_CLASS(eRaceMode, NULL_ = 0, TimeTrial, RaceGhost, RaceAI, Catchup, Collection, Survival, Takedown, Endless, Airtime,
                Destruction, RaceWildcard, Distance)
  ENUM_IN_CLASS(eRaceDifficulty, Easy, Medium, Hard, Extreme)

  Row<DGameMode> gameMode;                             // the one that owns it
  eRaceMode raceMode = eRaceMode::NULL_;
  std::string level;                                   // id
  std::string colorGradeOverride;
  std::string introType = "tacho";
  std::string objectiveCharacter, trackShowcaseOverride;
  float startSpeedPercentage = 1;
  bool isEndless = false;                              // ends when the player fails

  int requiredPI = 0, userLevelRequired = 0;
  eCarType restrictedCarType = eCarType::None;
  eCarTier restrictedCarTier = eCarTier::None;         // or better
  std::string restrictedCar;                           // id
  bool canSkip = false;
  int group = 0;
  std::string preRaceConvo, postRaceConvo;             // ids of conversations
  std::string rewardCaseID;                            // for the first win
  std::string levelImage;
  std::vector<int> firstWinCash;                       // by the player's power level
  float cashRepeatMultiplier = 0;

  int numberOfOpponents = 0;
  std::vector<std::string> opponents;                  // ids, used in turn
  std::string carOverride;                             // the car that the player must drive: "Car=suv;Paint=..."
  int carOverrideUpgrade = 0;
  std::string SpawnID, EndID, StoryID;                 // nodes of the track, joined by "_"
  bool useCheckpoints = false, useDifficultyRamping = false;
  float aiDifficulity = 0;
  int proceduralDifficulty = 0;                        // of the track

  // Goals and limits; 0: none.
  float timeLimit = 0, checkpointTimeOffset = 0;       // s
  int requiredDistanceReached = 0;                     // m
  int requiredCarHealthAtEnd = 0;
  bool mustBeLastRemaining = false;
  float damageLimit = 0;
  int requiredPlacement = 0;
  int requiredItemCollectionCount = 0;
  std::string itemCollectionID;
  int requiredTakedowns = 0;
  float requiredAirTime = 0;                           // s
  float survivalTime = 0;                              // s
  int destructionTarget = 0;
  float secondsPerTakedown = 0;                        // added to the time
  Row<DEndlessTakedown> endlessTakedownMode;

  float boostRefillRateMultiplier = 0, steeringMultiplier = 0, damageMultiplier = 1;
  float missileDamageRadiusMultiplier = 0, furyModeDuration = 0;
  int tutorialIndex = 0;                               // among the versus races of the tutorial
  int civilianMax = 0;                                 // traffic cars at a time
  float civilianFreqMin = 0, civilianFreqMax = 0;
  int civilianMin = 0;
  float civilianSpawnRamp = 0;
  int numPursuitVehicles = 0;
  std::vector<float> ghostHeadStart;                   // by ghost
  std::vector<int> aiHeadStart;                        // by rival
  bool isMoostMode = false;                            // with much more boost
  int IdealPI = 0;                                     // the car it is made for; 0: the player's
  float IdealSessionLength = 0;                        // s
  float AIShortcutChance = 0;
};
