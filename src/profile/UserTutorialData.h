#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/NotBuilt.h"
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
  void SetTutorialProgress(Tutorial tutorial, int progress, bool forceIfLess);
  void SetTutorialComplete(Tutorial tutorial) { SetTutorialProgress(tutorial, TutorialCompleteValue, false); }
  void SetAllTutorialsAsCompleted();
  void ForceSetAllTutorialProgressComplete() { tutorials.fill(TutorialCompleteValue); }                // for this run only
  void SaveTutorialProgress() const;                   // goes along with the next call

  void ParseServerTutorialProgress(const engine::Value& data);         // an object, or numbers in a text: "99,2"

  void LoadLocalCache() override {}
  void DeleteLocalCache() override;

 private:
  std::array<int, size_t(Tutorial::MAX)> tutorials{};
  std::string tutorialMissionSet;                      // id of the missions that belong to them
};
