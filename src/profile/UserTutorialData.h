#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Value.h"
#include "profile/Storage.h"

// Stored and sent by these names.
ENUM(Tutorial, None = -1, Training, VersusRace1, Upgrade, VersusRace2, EndlessTakedown, MissionsPanel, DailyDistance, CustomiseInfo,
     Tacho, Rampage, Hint_Braking, Hint_BadDriver, Hint_Boost, MAX)

// How far the player has come in each tutorial.
class UserTutorialData : public Storage {
 public:
  static constexpr int TutorialCompleteValue = 99;

  int GetTutorialProgress(Tutorial tutorial) const;
  bool IsTutorialCompleted(Tutorial tutorial) const { return GetTutorialProgress(tutorial) >= TutorialCompleteValue; }
  bool IsTutorialInProgress(Tutorial tutorial) const { return HasTutorialStarted(tutorial) && !IsTutorialCompleted(tutorial); }
  bool HasTutorialStarted(Tutorial tutorial) const { return GetTutorialProgress(tutorial) > 0; }
  bool IsInRestrictedTutorial() const { return !IsTutorialCompleted(Tutorial::EndlessTakedown); }
  bool HasCompletedTutorial() const;                   // what leads a new player through the game
  static bool AreMissionsUnlocked();                   // from 400 points in races of four
  void SetTutorialProgress(Tutorial tutorial, int progress, bool forceIfLess);
  void SetTutorialComplete(Tutorial tutorial) { SetTutorialProgress(tutorial, TutorialCompleteValue, false); }
  void SetAllTutorialsAsCompleted();
  void ForceSetAllTutorialProgressComplete() { tutorials.fill(TutorialCompleteValue); }                // for this run only
  void SaveTutorialProgress() const;                   // goes along with the next call

  // Where a player goes who has signed in: true when it has switched the screen, else the tutorial leads nowhere else than home.
  bool CheckTutorialAtStartup();
  bool ShouldShowNameSelection() const;                // a guest who has finished the training under the name that guests have
  static bool HasAknowledgedLandscape() { return Get("aknowledged_landscape", 0) != 0; }         // knows that both ways to hold the device work
  static void AknowledgeLandscape() { Set("aknowledged_landscape", 1); }

  void ParseServerTutorialProgress(const engine::Value& data);         // an object, or numbers in a text: "99,2"

  void LoadLocalCache() override {}
  void DeleteLocalCache() override;

 private:
  std::array<int, size_t(Tutorial::MAX)> tutorials{};
  std::string tutorialMissionSet;                      // id of the missions that belong to them
};
