#pragma once
#include <array>
#include "engine/core/EnumNames.h"
#include "engine/core/Pointers.h"
#include "engine/core/Value.h"
#include "game/profile/Storage.h"
#include "toolkit/framework/UIScreenType.h"

// The names are stored and sent to the server, so they have to stay the same.
ENUM(Tutorial, None = -1,
    // Tutorials
    Training, VersusRace1, Upgrade, VersusRace2, EndlessTakedown, MissionsPanel, DailyDistance,
    // Hints, which have no steps
    CustomiseInfo, Tacho, Rampage, Hint_Braking, Hint_BadDriver, Hint_Boost, MAX)

// The next step of each tutorial that has several. The numbers are stored; 0 means that the tutorial hasn't started. Not listed
// here: the progress of Training is the number of training races won, and that of MissionsPanel is 1 once it has begun.
namespace VersusStep {  // steps of the tutorials VersusRace1 and VersusRace2
// OpenCaseAfterQuestion: the player has been asked whether the game may send notifications.
enum : int { DriveRace = 1, OpenCase, OpenCaseAfterQuestion };
}  // namespace VersusStep
namespace UpgradeStep {
enum : int { BuyUpgrade = 1, HasBoughtUpgrade };
}
namespace EndlessTakedownStep {
enum : int { DriveRace = 1, ReturnToEvents };
}
namespace DailyDistanceStep {
enum : int { OpenEvent = 1, DriveRace };
}

class DTutorialMissionSet;

struct TutorialProgressOptions {
  bool forceIfLess = false;  // allows lowering the progress
};

// The player's progress in each tutorial, which decides what is unlocked. Synchronised as the item "tutorial" of the profile's
// miscellaneous data.
class UserTutorialData : public Storage {
 public:
  static constexpr int TutorialCompleteValue = 99;          // progress of a completed tutorial
  static constexpr int VersusPointsToUnlockMissions = 400;  // points that the player needs in four-player versus races
  using Progress = std::array<int, size_t(Tutorial::MAX)>;  // by tutorial
  UserTutorialData();

  // ---- progress of a tutorial
  int GetTutorialProgress(Tutorial tutorial) const;
  bool HasTutorialStarted(Tutorial tutorial) const { return GetTutorialProgress(tutorial) > 0; }
  bool IsTutorialInProgress(Tutorial tutorial) const { return HasTutorialStarted(tutorial) && !IsTutorialCompleted(tutorial); }
  bool IsTutorialCompleted(Tutorial tutorial) const { return GetTutorialProgress(tutorial) >= TutorialCompleteValue; }
  void SetTutorialProgress(Tutorial tutorial, int progress, TutorialProgressOptions options = {});
  void SetTutorialComplete(Tutorial tutorial) { SetTutorialProgress(tutorial, TutorialCompleteValue); }

  // ---- all tutorials
  // True after both versus races, the upgrade and the takedown race, which lead new players through the game.
  bool HasCompletedTutorial() const;
  void SetAllTutorialsAsCompleted();                                                     // calls SaveTutorialProgress, too
  void ForceSetAllTutorialProgressComplete() { tutorials.fill(TutorialCompleteValue); }  // for tests and demos; saves nothing
  void SaveTutorialProgress() const;                            // stores the progress, and sends it with the next server call
  void ParseServerTutorialProgress(const engine::Value& data);  // a map, or numbers as text: "99,2"

  // ---- what is unlocked
  bool IsInRestrictedTutorial() const { return !IsTutorialCompleted(Tutorial::EndlessTakedown); }  // much of the game is locked
  bool IsCarRestricted() const;           // the player can't choose another car yet
  static bool AreMissionsUnlocked();      // see VersusPointsToUnlockMissions
  static bool IsDistanceEventUnlocked();  // from the player's second level on

  // ---- missions of the tutorials
  // Converts the progress of players of the previous version, which can change the server's missions, too. Then returns the
  // missions of the tutorials.
  engine::Row<DTutorialMissionSet> TutorialMissionSet();

  // ---- start-up
  // Called after signing in. Returns true if it has switched to a tutorial screen, false if the player can go to the home screen.
  bool CheckTutorialAtStartup();
  bool ShouldShowNameSelection() const;  // for guests who have finished the training but haven't picked a name and a picture

  // ---- hints that this device has shown
  // True if the player knows that the game can be played in portrait and landscape.
  static bool HasAknowledgedLandscape() { return Get("aknowledged_landscape", 0) != 0; }
  static void AknowledgeLandscape() { Set("aknowledged_landscape", 1); }
  static bool HasSeenBrakeHint() { return Get("told_of_brakes", false); }  // shown in a race, after driving past the last target
  static void SetBrakeHintSeen() { Set("told_of_brakes", true); }

  void LoadLocalCache() override {}
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  bool HasCompletedOldTutorial() const;    // all tutorials, including the hints
  float GetTotalTutorialProgress() const;  // 0 to 1
  void ResetTutorialProgress();

 private:
  void ConvertPreviousVersion();
  Progress tutorials{};
  engine::Row<DTutorialMissionSet> tutorialMissionSet;  // null: not chosen yet
};
