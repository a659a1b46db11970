#pragma once
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/widgets/CountdownTimersManager.h"

class KovraButton;
class UIPopupBase;

// Shows the picture of the race's level, and replaces it once the server's own picture for the race is loaded. The caller has to
// unload the texture with Assets.
void ShowRacePicture(engine::Ref<engine::RawImage> image, Row<DRace> race, const engine::Shared<SpecialEventInfo>& series);

// The number of a race on the road between the cards, with its performance requirement and the button to skip it.
class RacesLevelTab : public engine::RectPart {
 public:
  // side: 1 if the race is right of the road, -1 if it is left; only for portrait
  void Initialize(Row<DRace> race, Row<DLadderRound> round, int side);
  Row<DRace> Race() const { return race; }
  void StartAnimateTab();  // shows the locked look; AnimateTab wipes the open one over it
  void AnimateTab(float delay);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnSkipClick();
  void OnSkipReturned(engine::Ref<UIPopupBase> popup);
  void ShowOpen();
  void ShowLocked();
  Row<DRace> race;
  engine::Ref<engine::RectTransform> numberContainer;
  engine::Ref<engine::RectTransform> numberMaskContainer;
  engine::Ref<engine::RectTransform> piContainer;
  engine::Ref<engine::Image> numberOverlay;
  engine::Ref<engine::TextLabel> numberLabel;
  engine::Ref<engine::TextLabel> numberMaskLabel;
  engine::Ref<engine::TextLabel> piLabel;
  engine::Ref<KovraButton> skipButton;
};

class RacesRewardItem;
// A chapter of the series: its number, the countdown while it is locked, and the line along its races.
class RacesChapterItem : public engine::RectPart {
 public:
  // side: 1 for right of the road or above it, -1 for left or below
  void Initialize(Row<DLadderRound> round, int index, int side);
  Row<DLadderRound> Round() const { return round; }
  void HideReward();                                            // for a claimed reward: the line ends at the last race
  void StartAnimateUnlock(Row<DRace> unlockedRace);             // the state before AnimateUnlock
  void AnimateUnlock(Row<DRace> unlockedRace, float duration);  // s
  void StartAnimateSnapToCase();                                // the state before AnimateSnapToCase
  void AnimateSnapToCase(engine::Ref<RacesRewardItem> reward, float duration);
  engine::Callback<engine::Ref<RacesChapterItem>> OnTimerExpired;  // the chapter can be unlocked now

  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateAnchors();
  void ArrangeInPortrait();
  void ArrangeInLandscape();
  void ShowState();
  void CreateTabs();
  void UpdateLineLength();
  // Fills the line up to the race with this number, which may be 0. duration: s
  void SetLineCompletion(int level, float duration = 0);
  float FilledLength(int level) const;
  engine::Ref<RacesLevelTab> GetTab(Row<DRace> race) const;

  Row<DLadderRound> round;
  engine::Shared<SpecialEventInfo> series;
  int index = 0;
  int side = 1;
  bool isLocked = false;
  std::vector<engine::Ref<RacesLevelTab>> tabs;
  CountdownTimersManager::Timer countdown;
  engine::Ref<engine::RectTransform> chapterPanel;
  engine::Ref<engine::RectTransform> sidePanel;
  engine::Ref<engine::RectTransform> line;
  engine::Ref<engine::RectTransform> lineCompletion;
  engine::Ref<engine::RectTransform> rewardTab;
  engine::Ref<engine::RectTransform> rewardTabFill;
  engine::Ref<engine::RectTransform> lockIcon;
  engine::Ref<engine::RectTransform> border;
  engine::Ref<engine::RectTransform> container;
  engine::Ref<engine::SceneObject> chapterBackground;
  engine::Ref<engine::SceneObject> chapterLockedBackground;
  engine::Ref<engine::SceneObject> timer;
  engine::Ref<engine::TextLabel> chapterLabel;
  engine::Ref<engine::TextLabel> timerLabel;
  engine::Ref<engine::RawImage> sideBackground;
  engine::Ref<RacesLevelTab> baseTab;
};

// One race of the series.
class RacesLevelItem : public engine::RectPart {
 public:
  void Initialize(Row<DRace> race, Row<DLadderRound> round, int side);
  Row<DRace> Race() const { return race; }
  Row<DLadderRound> Round() const { return round; }
  bool IsLocked() const { return isLocked; }
  bool IsCompleted() const { return isCompleted; }
  void ShowLocked();                        // the state before AnimateState
  void AnimateState(bool isUnlock = true);  // unlocks with a flash; a wipe over the texts is blue if isUnlock, otherwise yellow
  void AnimateSheenBorder();
  void ShiftContainer(float ratio);  // parallax of the picture; ratio: -1 to 1 on the screen
  bool isTutorialState = false;      // disables the parallax
  engine::Callback<engine::Ref<RacesLevelItem>> OnItemClick;

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ArrangeInLandscape();
  void CheckState();
  void ShowLockCondition();
  std::string GetCarRestrictionValue() const;
  void FlashCard();
  void WipeBottom(engine::Color color);
  void OnLevelClick() { OnItemClick(this); }

  Row<DRace> race;
  Row<DLadderRound> round;
  int side = 1;
  bool isLocked = false;
  bool isCompleted = false;
  engine::Ref<KovraButton> button;
  engine::Ref<engine::RectTransform> container;
  engine::Ref<engine::RectTransform> bottomContainer;
  engine::Ref<engine::RectTransform> lockIcon;
  engine::Ref<engine::RectTransform> sheenBorder;
  engine::Ref<engine::Graphic> background;
  engine::Ref<engine::Graphic> leftBorder;
  engine::Ref<engine::Graphic> rightBorder;
  engine::Ref<engine::Graphic> topBorder;
  engine::Ref<engine::Graphic> gradientBackground;
  engine::Ref<engine::Graphic> highlight;
  engine::Ref<engine::Graphic> highlightOver;
  engine::Ref<engine::Graphic> glow;
  engine::Ref<engine::Graphic> outerGlow;
  engine::Ref<engine::Graphic> bottomUnderlay;
  engine::Ref<engine::Graphic> bottomCover1;
  engine::Ref<engine::Graphic> bottomCover2;
  engine::Ref<engine::RawImage> image;
  engine::Ref<engine::TextLabel> typeLabel;
  engine::Ref<engine::TextLabel> nameLabel;
  engine::Ref<engine::TextLabel> piLockLabel;
  engine::Ref<engine::TextLabel> tierLockLabel;
  engine::Ref<engine::TextLabel> carLockLabel;
  engine::Ref<engine::SceneObject> lockContainer;
  engine::Ref<engine::SceneObject> piLockContainer;
  engine::Ref<engine::SceneObject> tierLockContainer;
  engine::Ref<engine::SceneObject> carLockContainer;
  engine::Ref<engine::SceneObject> sheenBorderContainer;
  engine::Ref<engine::SceneObject> particlesLeft;
  engine::Ref<engine::SceneObject> particlesRight;
};

// The reward at the end of a chapter: a case, or the car after the last chapter.
class RacesRewardItem : public engine::RectPart {
 public:
  void Initialize(Row<DLadderRound> round, int index, bool isClaimable, int side);
  Row<DLadderRound> Round() const { return round; }
  int Index() const { return index; }  // of the chapter
  bool IsClaimable() const { return isClaimable; }
  void AnimateClaim();
  engine::Callback<engine::Ref<RacesRewardItem>> OnItemClick;

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowCar(const SpecialEventInfo& series);
  void ShowCase();
  void OnRewardClick() { OnItemClick(this); }

  Row<DLadderRound> round;
  int index = 0;
  int side = 1;
  bool isClaimable = false;
  engine::Ref<KovraButton> button;
  engine::Ref<KovraButton> claimButton;
  engine::Ref<engine::RawImage> image;
  engine::Ref<engine::Texture> caseTexture;  // null if the reward is the car
  engine::Ref<engine::RectTransform> glow;
  engine::Ref<engine::RectTransform> particlesBack;
  engine::Ref<engine::RectTransform> particlesFront;
};
