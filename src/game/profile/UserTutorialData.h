#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Pointers.h"
#include "engine/core/Value.h"
#include "game/profile/Storage.h"
#include "toolkit/framework/UIScreenType.h"

// Stored and sent by these names.
ENUM(Tutorial, None = -1, Training, VersusRace1, Upgrade, VersusRace2, EndlessTakedown, MissionsPanel, DailyDistance, CustomiseInfo,
    Tacho, Rampage, Hint_Braking, Hint_BadDriver, Hint_Boost, MAX)

class DTutorialMissionSet;

// How far the player has come in each tutorial, and with that what is open to them. It travels as the item "tutorial" of the
// profile's miscellaneous data.
class UserTutorialData : public Storage {
 public:
  static constexpr int TutorialCompleteValue = 99;
  UserTutorialData();

  int GetTutorialProgress(Tutorial tutorial) const;
  bool IsTutorialCompleted(Tutorial tutorial) const { return GetTutorialProgress(tutorial) >= TutorialCompleteValue; }
  bool IsTutorialInProgress(Tutorial tutorial) const { return HasTutorialStarted(tutorial) && !IsTutorialCompleted(tutorial); }
  bool HasTutorialStarted(Tutorial tutorial) const { return GetTutorialProgress(tutorial) > 0; }
  bool IsInRestrictedTutorial() const { return !IsTutorialCompleted(Tutorial::EndlessTakedown); }
  bool HasCompletedTutorial() const;       // what leads a new player through the game
  bool HasCompletedOldTutorial() const;    // all of them
  float GetTotalTutorialProgress() const;  // 0 to 1
  bool IsCarRestricted() const;            // the player can't choose another car yet
  static constexpr int VersusPointsToUnlockMissions = 400;
  static bool AreMissionsUnlocked();  // from those points in races of four
  static bool IsDistanceEventUnlocked();
  void SetTutorialProgress(Tutorial tutorial, int progress, bool forceIfLess);
  void SetTutorialComplete(Tutorial tutorial) { SetTutorialProgress(tutorial, TutorialCompleteValue, false); }
  void SetAllTutorialsAsCompleted();
  void ResetTutorialProgress();
  void ForceSetAllTutorialProgressComplete() { tutorials.fill(TutorialCompleteValue); }  // for this run only
  void SaveTutorialProgress() const;                                                     // goes along with the next call

  // Where a player goes who has signed in: true when it has switched the screen, else the tutorial leads nowhere else than home.
  bool CheckTutorialAtStartup();
  bool ShouldShowNameSelection() const;  // a guest who has finished the training under the name that guests have
  // knows that both ways to hold the device work
  static bool HasAknowledgedLandscape() { return Get("aknowledged_landscape", 0) != 0; }
  static void AknowledgeLandscape() { Set("aknowledged_landscape", 1); }
  static bool KnowsOfBrakes() { return Get("told_of_brakes", false); }  // in a race, after driving past the last target
  static void TellOfBrakes() { Set("told_of_brakes", true); }

  engine::Row<DTutorialMissionSet> TutorialMissionSet();        // the missions that belong to them
  void ParseServerTutorialProgress(const engine::Value& data);  // an object, or numbers in a text: "99,2"

  void LoadLocalCache() override {}
  void DeleteLocalCache() override;

 private:
  std::array<int, size_t(Tutorial::MAX)> tutorials{};
  engine::Row<DTutorialMissionSet> tutorialMissionSet;  // none: not chosen yet
};
