#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "ui/events/RoadSide.h"

class RacesLevelTab;
class RacesRewardItem;

// A chapter of a series: its number, the countdown while it is locked, and the line that leads past the tabs of its races to the
// reward. The line is filled up to the next race.
class RacesChapterItem : public engine::RectPart {
 public:
  void Initialize(Row<DLadderRound> round, int index, RoadSide side);  // index: of the chapter, from 0
  Row<DLadderRound> Round() const { return round; }
  void HideReward();  // hides the claimed reward; in portrait, the line then ends at the last race
  engine::Callback<engine::Ref<RacesChapterItem>> OnTimerExpired;  // the chapter can be unlocked now

  // ---- animations; duration: s. The functions with "Start" show the first picture of an animation that begins later.
  void StartAnimateUnlock(Row<DRace> unlockedRace);
  void AnimateUnlock(Row<DRace> unlockedRace, float duration);  // fills the line up to the race
  void StartAnimateSnapToCase();
  void AnimateSnapToCase(engine::Ref<RacesRewardItem> reward, float duration);  // fills the line up to the reward

  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateAnchors();  // for the current orientation
  void ArrangeInPortrait();
  void ArrangeInLandscape();  // calls one of the next two
  void PlaceOpenChapter();
  void PlaceLockedChapter();
  void ShowState();
  void CreateTabs();
  engine::Ref<RacesLevelTab> GetTab(Row<DRace> race) const;  // null if the race is in another chapter

  // ---- the line
  // Where the filled part ends. NextStop is the next race, or the reward if all races are completed.
  enum class LineEnd { LastCompletedRace, NextStop };
  void UpdateLineLength();
  void SetLineCompletion(LineEnd end);
  void AnimateLineCompletion(float duration);  // extends the filled part of the line to the next stop; duration: s
  float FilledLength(LineEnd end) const;       // units

  Row<DLadderRound> round;
  engine::Shared<SpecialEventInfo> series;
  int index = 0;
  RoadSide side = RoadSide::RightOrAbove;
  bool isLocked = false;
  bool isRewardHidden = false;
  std::vector<engine::Ref<RacesLevelTab>> tabs;  // one tab per race
  CountdownTimersManager::Timer countdown;
  engine::Ref<engine::RectTransform> chapterPanel;  // number and countdown
  engine::Ref<engine::RectTransform> sidePanel;     // the picture of a locked chapter
  engine::Ref<engine::RectTransform> line;
  engine::Ref<engine::RectTransform> lineCompletion;  // the filled part of the line
  engine::Ref<engine::RectTransform> rewardTab;
  engine::Ref<engine::RectTransform> rewardTabFill;  // the filled part of the tab
  engine::Ref<engine::RectTransform> lockIcon;
  engine::Ref<engine::RectTransform> border;
  engine::Ref<engine::RectTransform> container;  // parent of the tabs
  engine::Ref<engine::SceneObject> chapterBackground;
  engine::Ref<engine::SceneObject> chapterLockedBackground;
  engine::Ref<engine::SceneObject> timer;
  engine::Ref<engine::TextLabel> chapterLabel;
  engine::Ref<engine::TextLabel> timerLabel;
  engine::Ref<engine::RawImage> sideBackground;
  engine::Ref<RacesLevelTab> baseTab;
};
