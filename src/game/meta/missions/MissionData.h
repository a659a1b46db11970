#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string>
#include <vector>
#include "game/race/modes/DMission.h"

class DAdaptiveMissionReward;
class DRewardable;
class DServerCall;
struct CarGroup;

// A mission assigned to the player: its difficulty, requirements, progress and rewards. It occupies one of the slots on the mission
// board, is cached on the device, and is updated by the server.
//   MissionData.cpp        server responses, progress, rewards
//   MissionDataGoal.cpp    difficulty and requirement
//   MissionDataTexts.cpp   texts and dialogues
//   MissionDataCache.cpp   cache on the device
class MissionData : public std::enable_shared_from_this<MissionData> {
 public:
  MissionData(int slot, Row<DMission> mission, int seed, float difficulty);

  int Slot() const { return slot; }
  Row<DMission> Mission() const { return mission; }
  int Seed() const { return seed; }
  float Difficulty() const { return difficulty; }      // 0 to 1
  static constexpr float difficultyScale = 1'000'000;  // the server stores difficulties in millionths
  int DifficultyPI() const { return difficultyPI; }    // performance index of the car for which its race is made

  // ---- server responses. call: the call whose response contained the data. Progress made since the call was sent is kept.
  void SetDataFromServer(const engine::Value& data, const DServerCall& call);
  void SetUpdateDataFromServer(const engine::Value& data, const DServerCall& call);  // updates only the progress

  // ---- permitted cars and game modes
  const std::string& RestrictedCarID() const { return restrictedCarID; }
  eCarType RestrictedCarType() const { return restrictedCarType; }
  eCarTier RestrictedCarTier() const { return restrictedCarTier; }
  Row<DGameMode> RestrictedGameMode() const { return restrictedGameMode; }
  bool HasCarRestriction() const;
  bool HasGameModeRestriction() const { return restrictedGameMode; }
  void SetCarRestriction(const std::string& carID);
  void SetCarRestriction(eCarType type, eCarTier tier);
  bool ValidateCarRestriction(Row<DCar> car) const;
  bool ValidateGameModeRestriction(Row<DGameMode> mode) const { return !restrictedGameMode || mode == restrictedGameMode; }
  bool LoansCar() const { return mission->race && !mission->race->carOverride.empty(); }

  // ---- progress. If the goal has to be reached in a single race, progress stays at 0 until then.
  int Required() const { return required; }
  int Progress() const { return progress; }
  int LastSeenProgress() const { return lastSeenProgress; }
  int Attempts() const { return attempts; }
  bool IsClaimed() const { return isClaimed; }  // the reward was collected or the mission skipped: its slot is free
  bool IsComplete() const { return progress >= required; }
  bool HasProgressChanged() const { return progress != serverProgress || attempts != serverAttempts; }
  void SetProgress(int to);
  void IncrementProgress(int amount);
  void SetProgressAsSeen();
  void IncrementAttempts();
  engine::Shared<UserCarData> LastCarUsed() const;  // may be null
  void SetLastCarUsed(engine::Shared<UserCarData> car);

  // ---- rewards
  int GetGoldAmount() const { return ScaledByDifficulty(mission->goldMin, mission->goldMax); }
  // Stars fill the bar on the mission board, which ends in a case.
  int GetStarsAmount() const { return ScaledByDifficulty(mission->starsMin, mission->starsMax); }
  int GetCardsAmount() const;
  Row<DRewardable> GetCardType();  // the car whose cards are awarded, drawn when first needed; may be null
  // Returns the number of cards for a car, by its next upgrade level. Above the sheet's highest level, the row of that level
  // counts. Null without a car.
  static Row<DAdaptiveMissionReward> GetAdapativeRewardTable(const UserCarData* car);

  // ---- the required amount
  // Rounds to the nearest multiple of 5 below 100, of 10 below 1000, and of 100 from there on.
  static int RoundTakedownScoreRequirement(float score);
  std::string GetRequiredAmountText();                  // in bold; may change the parameters of the mission's race
  static float GetDistanceRoundedAmount(float meters);  // rounded up, in the player's unit
  float GetDistanceRequiredRoundedAmount() const { return GetDistanceRoundedAmount(float(required)); }
  float DistanceProgressAmount() const;  // the distance driven, in the player's unit; at most the rounded goal

  // ---- what the mission's character says; null if there is no line
  Row<DMissionDialogue> GetMissionStartDialogue() const;
  Row<DMissionDialogue> GetMissionWinDialogue() const;
  Row<DMissionDialogue> GetMissionLoseDialogue() const;

  // ---- cache on the device, by slot
  static void SetMissionCache(engine::Shared<MissionData> data, int slot);  // null: the slot is empty
  static engine::Shared<MissionData> LoadMissionCache(int slot);
  static void DeleteMissionCache(int slot);

  // ---- not called by the game yet
  int ServerProgress() const { return serverProgress; }
  float ProgressPercent() const { return required < 1 ? 1 : float(std::max(progress, 0)) / float(required); }  // 0 to 1
  static int RoundDistanceRequirement(float distance);  // like RoundTakedownScoreRequirement, but up, and to whole numbers below 10
  float GetDistanceProgressRoundedAmount() const { return GetDistanceRoundedAmount(float(progress)); }
  std::vector<std::string> GetMissionCharacters() const;  // ids of the characters who speak at its start

 private:
  bool ServerKnowsAllProgress(const DServerCall& call) const;
  // Calculates the values that follow from the mission's row, its difficulty and the permitted cars.
  void CalculateCoreMissionData();
  int CalculateRequiredAmount() const;
  CarGroup PermittedCars() const;
  int ScaledByDifficulty(int min, int max) const { return int(std::floor(engine::Lerp(float(min), float(max), difficulty))); }
  DMissionDialogueSet::eRelationship Relationship() const;

  explicit MissionData(int slot) : slot(slot) {}  // an object without a mission, used only to list the names of stored values
  template <class F> void VisitAll(F visit);
  template <class F> void VisitProgress(F visit);
  void SetMissionProgressCache();  // stores the values that change with the player's progress

  int slot;
  Row<DMission> mission;
  int seed = 0;
  float difficulty = 0;
  std::string restrictedCarID;
  eCarType restrictedCarType = eCarType::None;
  eCarTier restrictedCarTier = eCarTier::None;

  // Derived by CalculateCoreMissionData
  Row<DGameMode> restrictedGameMode;
  int difficultyPI = 0;
  int required = 0;
  Row<DRewardable> cardReward;  // null: not drawn yet

  int progress = 0;
  int serverProgress = 0;
  int lastSeenProgress = 0;
  int attempts = 0;
  int serverAttempts = 0;
  int64_t changeNumber = 0;  // when this device last changed the mission, as a Server::NextSequenceNumber()
  bool isClaimed = false;
  std::string lastCarUsedGuid;
};
