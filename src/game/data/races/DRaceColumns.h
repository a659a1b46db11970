#pragma once
#include <string>
#include <vector>
#include "game/data/DCopy.h"
#include "game/data/Enums.h"
#include "game/data/races/DEndlessTakedown.h"

// The columns that all data sheets of races share. DRace adds the functions, and the state of the run that is being driven. The
// text has the parts name|description|objective.
class DRaceColumns : public DCopy {
 public:
  ENUM_IN_CLASS(eRaceMode, NULL_ = 0, TimeTrial, RaceGhost, RaceAI, Catchup, Collection, Survival, Takedown, Endless, Airtime,
      Destruction, RaceWildcard, Distance)

  eRaceMode raceMode = eRaceMode::NULL_;  // instead of comparing it, ask the IsMode… functions of DRace: several modes can apply
  bool isEndless = false;                 // the race ends when the player fails
  int tutorialIndex = 0;                  // 1 or 2 for the two versus races of the tutorial; 0 for others

  // ---- track
  std::string level;  // id
  // Letters that choose parts of the track, joined by "_": see NodeID.h.
  std::string SpawnID;             // start positions
  std::string EndID;               // finish
  std::string StoryID;             // events and obstacles
  int proceduralDifficulty = 0;    // highest difficulty level that an endless track reaches
  std::string colorGradeOverride;  // time of day and weather; "": the track's own, or drawn by the event

  // ---- before and after the race
  std::string introType = "tacho";    // type of start: see content/race/Intros.cpp
  std::string trackShowcaseOverride;  // id of the camera shots that show the track before the start
  std::string objectiveCharacter;     // id of the character who presents the objective
  std::string preRaceConvo;           // id of a conversation
  std::string postRaceConvo;          // id of a conversation
  std::string levelImage;             // image on the race's button in a series

  // ---- who may drive the race, and in which car
  int userLevelRequired = 0;
  int requiredPI = 0;                           // lowest performance index of the player's car
  std::string restrictedCar;                    // id of the only car that may enter
  eCarType restrictedCarType = eCarType::None;  // only cars of this type may enter
  eCarTier restrictedCarTier = eCarTier::None;  // better cars may enter, too, but the garage only offers cars of this tier
  std::string carOverride;                      // the car that the game provides instead: "Car=suv;Paint=..."
  int carOverrideUpgrade = 0;                   // its upgrade level

  // ---- goals, time and limits; 0: none
  float timeLimit = 0;               // s
  float checkpointTimeOffset = 0;    // s, added to the time that a checkpoint gives
  float secondsPerTakedown = 0;      // s that a takedown gives; 0: the default
  float survivalTime = 0;            // s
  int requiredPlacement = 0;         // the worst place that still wins
  bool mustBeLastRemaining = false;  // the goal: no other car is left
  int requiredDistanceReached = 0;   // m
  float requiredAirTime = 0;         // s
  int destructionTarget = 0;         // points
  int requiredTakedowns = 0;
  Row<DEndlessTakedown> endlessTakedownMode;  // settings of an endless takedown race
  int requiredItemCollectionCount = 0;
  std::string itemCollectionID;    // the type of items that count
  int requiredCarHealthAtEnd = 0;  // %
  float damageLimit = 0;           // 0 to 1

  // ---- reward
  std::string rewardCaseID;        // id of the case for the first win
  std::vector<int> firstWinCash;   // cash for the first win, by the tier of the player's level
  float cashRepeatMultiplier = 0;  // cash for each further win, as a fraction of firstWinCash
  bool canSkip = false;            // the player can skip the race for gold, unless it awards a case

  // ---- driving and damage
  float steeringMultiplier = 0;             // factor for the sensitivity of the player's steering; 0 counts as 1
  float damageMultiplier = 1;               // factor for the damage that all cars take
  float missileDamageRadiusMultiplier = 0;  // 0 counts as 1
  float furyModeDuration = 0;               // s; 0: the default
  bool isMoostMode = false;                 // the race has much more boost; "moost" is its name in the data sheets

  // ---- opponents
  int numberOfOpponents = 0;           // if requiredTakedowns is set, it replaces this number
  std::vector<std::string> opponents;  // ids, used in turn
  int IdealPI = 0;                     // performance index for which the race is made; 0: that of the player's car
  float aiDifficulity = 0;             // opponents drive as if their cars were better: 100 adds 125 to their performance index
  float AIShortcutChance = 0;          // probability that an opponent takes a shortcut, 0 to 1
  std::vector<int> aiHeadStart;        // head start of each opponent in m along the track
  std::vector<float> ghostHeadStart;   // head start of each recorded opponent in s
  float IdealSessionLength = 0;        // time in s during which the first takedown target keeps its distance from the player

  // ---- traffic
  int civilianMax = 0;        // maximum number of traffic cars
  float civilianFreqMin = 0;  // new traffic cars per second

  // ---- unused
  float startSpeedPercentage = 1;
  int group = 0;
  bool useCheckpoints = false;
  bool useDifficultyRamping = false;
  float boostRefillRateMultiplier = 0;  // StatsTracking defines what fills the boost meter
  float civilianFreqMax = 0;
  float civilianSpawnRamp = 0;
  int civilianMin = 0;
  int numPursuitVehicles = 0;
};
