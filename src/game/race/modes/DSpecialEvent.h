#pragma once
#include <string>
#include <vector>
#include "game/race/modes/DLadder.h"

class DConvoData;
class DStoryCharacter;
class SpecialEventInfo;

// A series: a ladder with a story, which lends the player a car. A round unlocks when its time has come, and the player has claimed
// the case of the round before.
class DSpecialEvent : public DLadder {
 public:
  // ---- columns of the data sheet
  std::string eventCar;  // car id
  // Case for players who don't complete the event. The server appends their progress to get the case's id, such as
  // "Fail_HeroEscort_Percent40" from "Fail_HeroEscort".
  std::string consolationCase;
  std::string characterId;  // who speaks

  eGameMode GameMode() const override { return eGameMode::SpecialEvent; }
  Row<DCar> EventCar() const;  // the lent car, which the player can win; null if this version of the game doesn't know it
  engine::Shared<SpecialEventInfo> GetSpecialEventInfo();  // the player's progress in the event; null before it is loaded
  Row<DLadderRound> CurrentRound();                        // the first round before the event is loaded
  bool IsRoundUnlocked(Row<DLadderRound> round) override;

  // ---- the lent car replaces the player's car. While the player doesn't have it, GetPlayerCarData returns null, GetPlayerCarPI
  // returns 0, and the other functions throw.
  engine::Shared<UserCarData> GetPlayerCarData(Row<DRace>) override;
  std::string GetPlayerCarGUID(Row<DRace> race) override;
  KovraEngine::Vehicles::VehicleDescriptor GetPlayerCar(Row<DRace> race) override;
  Row<DCar> GetPlayerCarDCar(Row<DRace> race) override;
  engine::Shared<KovraEngine::CarUpgradeData> GetPlayerCarUpgradeData(Row<DRace> race) override;
  int GetPlayerCarPI(Row<DRace> race) override;
  std::string RestrictedCar() override { return eventCar; }
  eCarType RestrictedCarType() override { return eCarType::None; }
  eCarTier RestrictedCarTier() override { return eCarTier::None; }

  // ---- races
  void SkipRace(Row<DRace> race, int cost, delegateLoaded callback) override;
  void UpdateMissionProgress(const MissionProgressData& progressData) override;
  bool WouldWinningGiveCase(Row<DRace>, bool /*firstWin*/, int /*racePosition*/) override { return false; }

  // ---- dialogues; null if nobody speaks. The first race of a round begins with roundStart, and the last one ends with roundEnd.
  // Other races, and rounds without an entry, use banter.
  Row<DStoryCharacter> GetCharacter() const;
  Row<DConvoData> GetEventIntroDialogue() const { return GetDialogue(eventIntro); }
  Row<DConvoData> GetRaceStartDialogue(Row<DRace> race) const;
  Row<DConvoData> GetRaceWinDialogue(Row<DRace> race) const;
  Row<DConvoData> GetRaceLoseDialogue() const { return GetBanter(banterRaceLose); }

  // ---- columns for dialogues, which no series sets yet. The texts are ids of dialogues.
  std::string eventIntro;
  std::vector<std::string> roundStart;       // one for each round
  std::vector<std::string> roundEnd;         // one for each round
  std::vector<std::string> banterRaceStart;  // one of these is drawn at the start of a race
  std::vector<std::string> banterRaceWin;    // one of these is drawn after a victory
  std::vector<std::string> banterRaceLose;   // one of these is drawn after a defeat
  float banterChance = 1;                    // probability that one of the banter lines is spoken

  // ---- not used by the game yet
  std::string headerImage;
  std::string headerLogo;
  std::vector<float> headerLogoSize;  // width and height in pixels
  float daysAvailable = 0;
  float repeatableAfter = 0;  // days after which the series can be repeated; 0: never
  std::string eventWin;       // id of a dialogue
  std::string eventLose;      // id of a dialogue
  bool IsRepeatable() const { return repeatableAfter > 0; }
  Row<DConvoData> GetEventWinDialogue() const { return GetDialogue(eventWin); }
  Row<DConvoData> GetEventLoseDialogue() const { return GetDialogue(eventLose); }
  bool IsRequiredCarOwned() override { return bool(GetPlayerCarData(/*race=*/nullptr)); }

 protected:
  void OnRaceCompletedReturned(Row<DServerCall> call, int error) override;

 private:
  engine::Shared<UserCarData> CarLentByMode(Row<DRace> race) override { return GetPlayerCarData(race); }
  static Row<DConvoData> GetDialogue(const std::string& id);
  const std::string* DialogueOfRound(const std::vector<std::string>& dialogues, Row<DLadderRound> round) const;
  Row<DConvoData> GetBanter(const std::vector<std::string>& lines) const;
};
