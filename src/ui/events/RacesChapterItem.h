#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "ui/events/RoadSide.h"

class RacesLevelTab;
class RacesRewardItem;

// A chapter of a series: its number, the countdown while it is locked, and the line that leads past the tabs of its races to the
// reward.
//   RacesChapterItem.cpp      the chapter itself
//   RacesChapterItemLine.cpp  the line
class RacesChapterItem : public engine::RectPart {
 public:
  void Initialize(const SpecialEventInfo& series, Row<DLadderRound> round, int index, RoadSide side);  // index: from 0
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
  Row<DLadderRound> round;
  RoadSide side = RoadSide::RightOrAbove;

  // ---- the chapter
  void ArrangeInPortrait();
  void ArrangeInLandscape(bool isLocked);
  void ShowLock(const SpecialEventInfo& series);

  engine::Ref<engine::RectTransform> chapterPanel;  // contains the number
  engine::Ref<engine::TextLabel> chapterLabel;
  engine::Ref<engine::SceneObject> chapterBackground;
  engine::Ref<engine::SceneObject> chapterLockedBackground;
  engine::Ref<engine::RectTransform> sidePanel;  // beside a locked chapter: picture, lock and countdown
  engine::Ref<engine::RawImage> sideBackground;  // the picture
  engine::Ref<engine::RectTransform> border;     // fades out the edge of the picture
  engine::Ref<engine::RectTransform> lockIcon;
  engine::Ref<engine::SceneObject> timer;
  engine::Ref<engine::TextLabel> timerLabel;
  CountdownTimersManager::Timer countdown;

  // ---- the line of an unlocked chapter. It is filled up to the next stop: the next race, or the reward if all races are
  // completed.
  enum class LineEnd { LastCompletedRace, NextStop };
  void SetUpLine();
  void PlaceLineInPortrait();
  void PlaceLineInLandscape();
  void UpdateLineLength();
  float FilledLength(LineEnd end) const;  // units
  void SetLineCompletion(LineEnd end);
  void AnimateLineCompletion(float duration);  // fills the line up to the next stop; duration: s
  void CreateTabs();
  engine::Ref<RacesLevelTab> GetTab(Row<DRace> race) const;  // null if the race is in another chapter

  bool isRewardHidden = false;
  engine::Ref<engine::RectTransform> line;
  engine::Ref<engine::RectTransform> lineCompletion;  // the filled part of the line
  engine::Ref<engine::RectTransform> rewardTab;
  engine::Ref<engine::RectTransform> rewardTabFill;  // the filled part of the tab
  engine::Ref<engine::RectTransform> container;      // parent of the tabs
  engine::Ref<RacesLevelTab> baseTab;                // copied for each race
  std::vector<engine::Ref<RacesLevelTab>> tabs;      // one tab per race
};
